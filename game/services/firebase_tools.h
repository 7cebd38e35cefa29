// Accounts of the player, and events and reports about the game.
#pragma once

#include "engine/async/task.h"

#include <string>
#include <string_view>

struct FirebaseTools {
  static engine::Task<bool> InitRoutine(); // whether accounts can be used

  static std::string CurrentUid(); // empty: nobody has signed in
  static bool HasLocalUserCache(); // somebody has, perhaps long ago
  static bool IsLinked();          // and he is no guest

  // Whoever has signed in before; else a new guest. Empty when neither works.
  static engine::Task<std::string> SilentLogin();
  static void Logout();

  static void Log(std::string_view eventName); // an event for the statistics, with the next frame

private:
  static inline bool ready_ = false;
  static inline std::string _currentUid; // of this run's last sign-in
};
