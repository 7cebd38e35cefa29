// Begins and ends the lobby: everything that stands on its root goes with it.
#pragma once

#include "engine/scene/node.h"

#include <functional>
#include <string>

struct LobbyManager {
  static inline std::function<void(engine::Node)> Build; // the game puts itself here, on the root
  static inline engine::Node Root;

  static void StartRun();
  static void Restart();      // anew from the player's records
  static void DelayRestart(); // after a moment in which the window that asked for it can close
  static void Quit();
  static void DoOpenURL(const std::string& url);
  static bool IsDisposed() { return !Root; }
};
