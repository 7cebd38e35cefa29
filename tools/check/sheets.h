// All tables, each cell under the name of its column: for rules that hold for many of them.
#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace check {

struct Cell {
  std::string_view column;
  std::vector<double> numbers; // also of lists; enumerations by their numbers
  std::string_view text;
  bool isAmount = false; // a number or several, no text, flag or member of an enumeration
  bool isInFile = false; // the file has its column
};

struct Line {
  std::string key;
  std::vector<Cell> cells;

  const Cell& operator[](std::string_view column) const;
  double number(std::string_view column) const;
};

struct Sheet {
  std::vector<Line> lines;
  std::set<int> ids;
};

using Sheets = std::map<std::string, Sheet, std::less<>>;

// Reads every table anew, those that are named by other tables as well. What the game's loader has to say becomes
// problems.
Sheets readSheets();

} // namespace check
