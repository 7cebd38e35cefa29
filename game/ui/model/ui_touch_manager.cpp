#include "game/ui/model/ui_touch_manager.h"

#include "engine/input/input.h"
#include "game/shell/game_event.h"

#include <cmath>

using namespace engine;

namespace {

constexpr float kFastDistance = 20, kFastTime = 0.4f; // pixels and seconds of a fast swipe
constexpr float kSideways = 10, kUpright = 10;        // pixels of movement that turn a touch into a drag
// seconds and pixels: a finger that moves less is at rest, and its next movement starts a new swipe
constexpr float kRestInterval = 0.1f, kRestDistance = 4;

} // namespace

void UITouchManager::update(float deltaTime) {
  if (!init_) return;
  const PrimaryPointer& finger = input().primary();
  if (finger.pressed) {
    InTouch = true;
    dragTimer_ = 0;
    StartTouchPos = CurrTouchPos = DragStartTouchPos = finger.position;
    moveDir_ = UITouchMoveDir::Idle;
  }
  if (finger.released) End();
  if (!InTouch) return;
  CurrTouchPos = finger.position;
  Drag(deltaTime);
}

void UITouchManager::Drag(float deltaTime) {
  timer_ += deltaTime;
  if (timer_ > kRestInterval) {
    timer_ = 0;
    if (std::abs(CurrTouchPos.x - previous_.x) < kRestDistance) {
      dragTimer_ = 0;
      DragStartTouchPos = CurrTouchPos;
    }
    previous_ = CurrTouchPos;
  }
  CurTouchDragDelta = CurrTouchPos - StartTouchPos;
  dragTimer_ += deltaTime;

  using enum UITouchMoveDir;
  const vec2 moved = CurTouchDragDelta, far = glm::abs(moved);
  if (far.x > far.y && far.x > kSideways && far.y < kUpright) {
    const UITouchMoveDir now = moved.x > 0 ? Right : Left;
    if (moveDir_ == now || moveDir_ == Up || moveDir_ == Down) return;
    moveDir_ = now;
    GameEventCenter::Send(GameEvent::Touch_StartDrag, now);
  } else if (far.y > far.x && far.y > kUpright && moveDir_ == Idle) {
    moveDir_ = moved.y > 0 ? Up : Down;
  }
}

void UITouchManager::End() {
  if (!InTouch) return;
  GameEventCenter::Send(GameEvent::Touch_ClickedScreen);
  const bool fast = dragTimer_ < kFastTime && std::abs(CurrTouchPos.x - DragStartTouchPos.x) > kFastDistance;
  GameEventCenter::Send(fast ? GameEvent::Touch_EndDragFast : GameEvent::Touch_EndDrag, moveDir_);
  dragTimer_ = 0;
  CurTouchDragDelta = vec2(0);
  moveDir_ = UITouchMoveDir::Idle;
  InTouch = false;
}
