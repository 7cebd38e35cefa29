// Numbers as the player reads them.
#pragma once

#include <cstdint>
#include <string>

struct Numbers {
  static std::string formatTime(int64_t seconds);                  // 02:05
  static std::string toPercent(float n, bool addPlusMark = false); // 0.25: 25%
  static std::string doTransNumTo_K_M(float num);                  // 12500: 12.5K
  static std::string doTransNumTo_K_M(int num) { return doTransNumTo_K_M(static_cast<float>(num)); }
  static std::string formatFloat(float num); // up to two decimals
};
