// The attributes of a gun as rows of text.
#pragma once

#include <string>
#include <vector>

struct GunStats {
  struct Row {
    std::string name, value; // if `value` is empty, `name` is a whole sentence
  };
  static std::vector<Row> RowsOf(int gunItemId, bool withBlastRadius);
  static std::string OwnershipBonus(int gunItemId); // the permanent bonus for owning the gun, "" if none
};
