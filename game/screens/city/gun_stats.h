// A gun's figures as rows of a list.
#pragma once

#include <string>
#include <vector>

struct GunStats {
  struct Row {
    std::string name, value; // without a value it is one sentence
  };
  static std::vector<Row> Of(int gunItemId, bool all); // all: also how far its bullets burst
  static std::string OwnershipBonus(int gunItemId);    // what it gives to whoever owns it; "" for nothing
};
