#include "game/ui/model/ui_touch_manager.h"

#include "engine/input/input.h"
#include "game/shell/game_event.h"

#include <cmath>

using namespace engine;

namespace {

// a fast swipe: minimum distance in pixels, maximum duration in seconds
constexpr float kFastDistance = 20, kFastTime = 0.4f;
constexpr float kMinSidewaysDrag = 10, kMinVerticalDrag = 10; // pixels of movement that turn a touch into a drag
// A finger that moves less than kRestDistance pixels in kRestInterval seconds is at rest. Its next movement starts a
// new swipe.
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
  restTimer_ += deltaTime;
  if (restTimer_ > kRestInterval) {
    restTimer_ = 0;
    if (std::abs(CurrTouchPos.x - lastCheckedPos_.x) < kRestDistance) {
      dragTimer_ = 0;
      DragStartTouchPos = CurrTouchPos;
    }
    lastCheckedPos_ = CurrTouchPos;
  }
  CurTouchDragDelta = CurrTouchPos - StartTouchPos;
  dragTimer_ += deltaTime;

  using enum UITouchMoveDir;
  const vec2 moved = CurTouchDragDelta, distance = glm::abs(moved);
  if (distance.x > distance.y && distance.x > kMinSidewaysDrag && distance.y < kMinVerticalDrag) {
    const UITouchMoveDir direction = moved.x > 0 ? Right : Left;
    if (moveDir_ == direction || moveDir_ == Up || moveDir_ == Down) return;
    moveDir_ = direction;
    GameEventCenter::Send(GameEvent::Touch_StartDrag, direction);
  } else if (distance.y > distance.x && distance.y > kMinVerticalDrag && moveDir_ == Idle) {
    moveDir_ = moved.y > 0 ? Up : Down;
  }
}

void UITouchManager::End() {
  if (!InTouch) return;
  GameEventCenter::Send(GameEvent::Touch_ClickedScreen);
  const bool isFastSwipe = dragTimer_ < kFastTime && std::abs(CurrTouchPos.x - DragStartTouchPos.x) > kFastDistance;
  GameEventCenter::Send(isFastSwipe ? GameEvent::Touch_EndDragFast : GameEvent::Touch_EndDrag, moveDir_);
  dragTimer_ = 0;
  CurTouchDragDelta = vec2(0);
  moveDir_ = UITouchMoveDir::Idle;
  InTouch = false;
}
