// The meanings of table cells: ids of rows in other tables, and names of texts, pictures, sounds and other assets.
#pragma once

#include "tools/check/sheets.h"

#include <functional>

namespace check {

enum class MeaningKind { Row, Text, Icon, Offer, Template, Sound, Font };

struct CellMeaning {
  MeaningKind kind{};
  std::string_view table; // the table that contains the row, if `kind` is Row
  bool required = false;  // must not be 0 or empty
};

// Calls visit(table, line, cell, meaning) for each cell that refers to a row, a text, a picture or another asset.
void eachMeaning(const Sheets& sheets,
                 const std::function<void(std::string_view, const Line&, const Cell&, const CellMeaning&)>& visit);

// Calls visit(table, line, column, id, meaning) for each id that refers to a row of another table. This includes
// parameters whose meaning depends on another column, such as TriggerParam1 in the table Skill.
using ReferenceVisitor =
    std::function<void(std::string_view, const Line&, std::string_view, double, const CellMeaning&)>;
void eachReference(const Sheets& sheets, const ReferenceVisitor& visit);

// Reports references to rows that don't exist.
void checkReferences(const Sheets& sheets);

} // namespace check
