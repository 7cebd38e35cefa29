// The meanings of table cells: ids of rows in other tables, and names of texts, pictures, sounds and other assets.
#pragma once

#include "tools/check/sheets.h"

#include <functional>

namespace check {

enum class MeaningKind { Row, Text, Icon, Offer, Template, Sound, Font };

struct Meaning {
  MeaningKind kind{};
  std::string_view table; // the table, if `kind` is Row
  bool required = false;  // must not be 0 or empty
};

// Calls visit(table, line, cell, meaning) for each cell with a meaning.
void eachMeaning(const Sheets& sheets,
                 const std::function<void(std::string_view, const Line&, const Cell&, const Meaning&)>& visit);

// Calls visit(table, line, column, id, meaning) for each id of a row in another table. This includes parameters whose
// meaning depends on another column, such as TriggerParam1 in the table Skill.
using ReferenceVisitor = std::function<void(std::string_view, const Line&, std::string_view, double, const Meaning&)>;
void eachReference(const Sheets& sheets, const ReferenceVisitor& visit);

// Reports references to rows that don't exist.
void checkReferences(const Sheets& sheets);

} // namespace check
