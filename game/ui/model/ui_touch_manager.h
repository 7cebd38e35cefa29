// Tracks where the primary finger went down and in which direction it moves, for tips and swipes.
#pragma once

#include "engine/base/types.h"

enum class UITouchMoveDir : int { Idle, Left, Right, Up, Down };

// Positions are in pixels from the lower left corner.
struct UITouchManager {
  // DragStartTouchPos: where the current swipe began. A finger that rests and moves on starts a new swipe.
  static inline engine::vec2 CurrTouchPos{0}, StartTouchPos{0}, DragStartTouchPos{0};
  static inline engine::vec2 CurTouchDragDelta{0}; // distance from StartTouchPos
  static inline bool InTouch = false;

  static void Init() { init_ = true, InTouch = false; } // drops a touch that began before a restart
  static void update(float deltaTime);

private:
  static void Drag(float deltaTime); // updates direction and distance of the movement
  static void End();                 // handles the release of the finger

  static inline bool init_ = false;
  // Seconds since the current swipe began, and since the last check whether the finger rests.
  static inline float dragTimer_ = 0, restTimer_ = 0;
  static inline engine::vec2 lastCheckedPos_{0};
  static inline UITouchMoveDir moveDir_ = UITouchMoveDir::Idle;
};
