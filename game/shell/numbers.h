// Formats numbers as usual in the player's language.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct Numbers {
  static std::string formatTime(int64_t seconds);                         // 02:05
  static std::string toPercent(float fraction, bool addPlusMark = false); // 0.25: 25%, in Turkish %25
  static std::string doTransNumTo_K_M(float num);                         // 12500: 12.5K, in Chinese 1.25万
  static std::string doTransNumTo_K_M(int num) { return doTransNumTo_K_M(static_cast<float>(num)); }
  static std::string formatFloat(float num);          // with at most two decimals
  static std::string toFixed(double num, int digits); // with exactly this many decimals
  static std::string withPercentSign(std::string number);

  // Number symbols of a language.
  struct Symbols {
    struct Unit {
      float size;
      std::string name;
    };
    std::string point = ".";
    bool percentFirst = false;
    std::vector<Unit> units; // units for abbreviated numbers, the largest first: 万 and 亿, or K and M
  };
  static const Symbols& CurrentSymbols(); // for the player's language; the reference stays valid
};
