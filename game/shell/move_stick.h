// What the player's move stick says at the moment. The stick of the battle's window writes it, the battle reads it.
#pragma once

#include "engine/base/types.h"

enum class EMoveJoyMode : int { None, Walk };

struct MoveStick {
  static inline EMoveJoyMode Mode = EMoveJoyMode::None;
  static inline engine::vec2 Direction{0}; // of length 1, or zero
  static inline float Percent = 0;         // how far it is pushed
};
