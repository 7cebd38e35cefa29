// What the cells of the tables stand for: rows of other tables, texts, pictures, sounds.
#pragma once

#include "tools/check/sheets.h"

#include <functional>

namespace check {

enum class Kind { Row, Text, Icon, Offer, Template, Sound, Font };

struct Meaning {
  Kind kind{};
  std::string_view table; // of a row
  bool required = false;  // neither 0 nor empty
};

// Calls visit(table, line, cell, meaning) for each cell that stands for something.
void eachMeaning(const Sheets& sheets,
                 const std::function<void(std::string_view, const Line&, const Cell&, const Meaning&)>& visit);

// Calls visit(table, line, column, number, meaning) for each row that is named, in numbered parameters as well.
using ReferenceVisitor = std::function<void(std::string_view, const Line&, std::string_view, double, const Meaning&)>;
void eachReference(const Sheets& sheets, const ReferenceVisitor& visit);

// Rows that cells name have to be there.
void checkReferences(const Sheets& sheets);

} // namespace check
