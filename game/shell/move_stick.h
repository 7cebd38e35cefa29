// Current state of the player's move stick. Written by VirtualMoveJoystick, read by the battle.
#pragma once

#include "engine/base/types.h"

enum class EMoveJoyMode : int { None, Walk };

struct MoveStick {
  static inline EMoveJoyMode Mode = EMoveJoyMode::None;
  static inline engine::vec2 Direction{0}; // unit vector, or zero
  static inline float Percent = 0;         // fraction of the full speed, 0 to 1; ignored in mode None
};
