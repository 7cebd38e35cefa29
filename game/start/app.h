// The game as a program: opens it, runs it until the player quits, and closes it.
#pragma once

#include "engine/device/device.h"

#include <string>

struct App {
  // Returns an error message for the player, empty on success. The game itself starts in the first frames.
  static std::string Open(const engine::DeviceSettings& settings);
  static void Close();
  // Simulates `elapsed` seconds, 0.1 at most, in steps of about 1/60 s and draws only the last step. Guns, hits and
  // monsters depend on the length of a step, so long steps would change the game on slow computers.
  static void Frame(float elapsed);
  // Opens, runs and closes the game. Returns the program's exit code.
  static int Run(const engine::DeviceSettings& settings);
};
