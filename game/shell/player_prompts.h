// Hooks through which game rules show dialogs and messages. Set by the UI.
#pragma once

#include "engine/async/task.h"

#include <functional>
#include <string>
#include <string_view>

struct PlayerPrompts {
  // Shows a dialog and returns whether the player agreed. `isSingle`: it has one button only, which agrees.
  static inline std::function<engine::Task<bool>(std::string_view text, bool isSingle, std::string title)> Ask;
  static inline std::function<void(std::string_view text)> ShowMessage; // shows a short message, such as an error
};
