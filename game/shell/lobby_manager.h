// Starts and ends the lobby. All its objects are children of Root and are destroyed with it.
#pragma once

#include "engine/scene/node.h"

#include <functional>
#include <string>

struct LobbyManager {
  static inline std::function<void(engine::Node)> Build; // adds the lobby's GameMain to the root; set in game_main.cpp
  static inline engine::Node Root;

  static void StartRun();                        // creates the lobby
  static void Restart();                         // rebuilds the lobby from the player's records
  static void DelayRestart();                    // restarts after 0.1 s, so that the calling window can close
  static void Quit();                            // ends the game
  static void DoOpenURL(const std::string& url); // opens the browser
  static bool IsDisposed() { return !Root; }
};
