// The game as a program: opened, run until the player leaves, closed.
#pragma once

#include "engine/device/device.h"

#include <string>

struct App {
  // An empty text, or what is missing, in one line for the player. The game starts with the next frames.
  static std::string Open(const engine::DeviceSettings& settings);
  static void Close();
  // Simulates a long frame in steps of about 1/60 s and draws only the last one: guns, hits and monsters depend on the
  // length of a step, and a slow computer has to play the same game. `elapsed`: seconds since the last frame.
  static void Frame(float elapsed);
  // The program's exit code.
  static int Run(const engine::DeviceSettings& settings);
};
