// The platform, and what the device is capable of.
#pragma once

#include <string>

struct XPlatform {
  // Developer: a build for developers, with the debug overlay.
  enum class EPlatform : int { Developer = 1, Standalone = 3, Android = 4, Ios = 5, WebGL = 6 };
  static inline EPlatform Platform = EPlatform::Standalone;
  static inline bool DefaultLowQuality = false; // used until the player chooses a quality

  static void Init(); // reads the platform from the settings, and sets DefaultLowQuality
  static bool isMobile() { return Platform == EPlatform::Android || Platform == EPlatform::Ios; }
  static bool isDeveloper() { return Platform == EPlatform::Developer; }

  static float DeviceDiagonalSizeInInches(); // 0 if the device's DPI are unknown
  static bool CheckIsTablet();
  // Returns a random id, created on the first run and stored with the player's records.
  static const std::string& GetDeviceId();
};
