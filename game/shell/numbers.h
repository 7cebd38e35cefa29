// Numbers as players write them in their language.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct Numbers {
  static std::string formatTime(int64_t seconds);                  // 02:05
  static std::string toPercent(float n, bool addPlusMark = false); // 0.25: 25%, in Turkish %25
  static std::string doTransNumTo_K_M(float num);                  // 12500: 12.5K, in Chinese 1.25万
  static std::string doTransNumTo_K_M(int num) { return doTransNumTo_K_M(static_cast<float>(num)); }
  static std::string formatFloat(float num);          // up to two decimals
  static std::string toFixed(double num, int digits); // with exactly so many
  static std::string withPercentSign(std::string number);

  // What a language writes beside its digits.
  struct Symbols {
    struct Unit {
      float size;
      std::string name;
    };
    std::string point = ".";
    bool percentFirst = false;
    std::vector<Unit> units; // 万 and 亿, or K and M; the largest first
  };
  static const Symbols& CurrentSymbols(); // the player's; the same object for as long as he keeps it
};
