// All tables in a generic form, whose cells are found by column name, for checks that apply to many tables.
#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace check {

struct Cell {
  std::string_view column;
  std::vector<double> numbers; // the value, or all elements of a list; enumerators as integers
  std::string_view text;
  bool isAmount = false; // a number or a list of numbers; false for texts, flags and enumerators
  bool isInFile = false; // the table's file contains the column
};

// A row of a table. `key` is its id as text, or another key if the table has no ids.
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

// Loads all tables again, also those that only cells of other tables name. Adds the errors of the game's table loader
// to `problems`.
Sheets readSheets();

} // namespace check
