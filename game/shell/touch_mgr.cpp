/*
 * Polls the pointers once per frame and tells the registered controllers when a touch begins or
 * ends. Movement isn't passed on: a controller keeps the finger id and asks GetTouchPos for the
 * position. The list holds plain pointers, so a controller must be removed before it is destroyed.
 */
#include "game/shell/touch_mgr.h"

#include "engine/input/input.h"
#include "engine/scene/loop.h"

#include <algorithm>

using namespace engine;

void TouchMgr::Init() {
  // Before Step::Update, in which a pressed button shrinks: a finger at its edge would be outside.
  static const int running = Loop::on(Step::Input, [](float) { Update(); });
  static_cast<void>(running);
}

void TouchMgr::RegController(ITouchX* controller) {
  if (std::ranges::find(controllers, controller) == controllers.end()) controllers.push_back(controller);
}
void TouchMgr::RemoveController(ITouchX* controller) { std::erase(controllers, controller); }

void TouchMgr::Update() {
  for (const Pointer& pointer : input().pointers()) {
    const bool ended = pointer.phase == TouchPhase::Ended || pointer.phase == TouchPhase::Cancelled;
    if (pointer.phase != TouchPhase::Began && !ended) continue;
    // Controllers must not register or remove themselves inside these calls, because that would
    // invalidate the loop's iterators.
    for (ITouchX* controller : controllers) {
      if (ended) controller->TouchEnd(pointer.id, pointer.position);
      else controller->TouchBegan(pointer.id, pointer.position);
    }
  }
}

std::optional<vec2> TouchMgr::GetTouchPos(int fingerId) {
  for (const Pointer& pointer : input().pointers())
    if (pointer.id == fingerId) return pointer.position;
  return std::nullopt;
}
