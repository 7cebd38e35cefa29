// What the game knows of the device it runs on.
#pragma once

#include <string>

struct XPlatform {
  enum class EPlatform : int { Developer = 1, Standalone = 3, Android = 4, Ios = 5, WebGL = 6 };
  static inline EPlatform Platform = EPlatform::Standalone;
  static inline bool DefaultLowQuality = false; // for players who have not chosen yet

  static void Init(); // by the settings and the device's strength
  static bool isMobile() { return Platform == EPlatform::Android || Platform == EPlatform::Ios; }
  static bool isDeveloper() { return Platform == EPlatform::Developer; }

  static float DeviceDiagonalSizeInInches(); // 0 when the device doesn't know its dots per inch
  static bool CheckIsTablet();
  // Made at random on the first run and kept with the player's records.
  static const std::string& GetDeviceId();
};
