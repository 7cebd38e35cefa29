// The game as a program: opened, run until the player leaves, closed.
#pragma once

#include "engine/device/device.h"

#include <string>

struct App {
  // An empty text, or what is missing, in one line for the player. The game starts with the next frames.
  static std::string Open(const engine::DeviceSettings& settings);
  static void Close();
  // The program's exit code.
  static int Run(const engine::DeviceSettings& settings);
};
