// What the rules ask the player and tell him. They know no window: the windows put themselves here.
#pragma once

#include "engine/async/task.h"

#include <functional>
#include <string>
#include <string_view>

struct PlayerPrompts {
  // True when he agrees. One with a single button has nothing to refuse.
  static inline std::function<engine::Task<bool>(std::string_view text, bool isSingle, std::string title)> Ask;
  static inline std::function<void(std::string_view text)> ShowMessage; // something has failed
};
