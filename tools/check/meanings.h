// What the cells of the tables stand for: rows of other tables, texts, pictures, sounds.
#pragma once

#include "tools/check/sheets.h"

#include <functional>

namespace check {

enum class Kind { Row, Text, Icon, Offer, Template, Sound, Font };

struct Meaning {
  Kind kind{};
  std::string_view table; // of a row
  bool needed = false;    // neither 0 nor empty
};

// Calls visit(table, line, cell, meaning) for each cell that stands for something.
void eachMeaning(const Sheets& sheets,
                 const std::function<void(std::string_view, const Line&, const Cell&, const Meaning&)>& visit);

// Rows that cells name, those in the parameters of skills, buffs and guns as well, have to be there.
void checkReferences(const Sheets& sheets);

} // namespace check
