// The faults that were found in the content, one line each, with table, row and column.
#pragma once

#include "engine/base/fields.h"
#include "engine/base/text.h"

#include <string>
#include <string_view>
#include <vector>

namespace check {

inline std::vector<std::string> problems;

inline void addProblem(std::string_view table, std::string_view row, std::string_view column, std::string_view why) {
  problems.push_back(engine::formatText("{0}.tab, row {1}, {2}: {3}", table, row, column, why));
}

// Returns the id of a row as it is written in the table, or another key if the table has no ids.
template<engine::Record Row> std::string keyOf(const Row& row) {
  std::string key;
  const auto assign = [&](const auto& value) {
    if constexpr (engine::NamedEnum<std::remove_cvref_t<decltype(value)>>) key = engine::enumName(value);
    else if constexpr (requires { engine::toText(value); }) key = engine::toText(value);
  };
  if constexpr (requires { row.id; }) assign(row.id);
  else if constexpr (requires { row.level; }) assign(row.level);
  else assign(row.LocID);
  return key;
}

template<engine::Record Row>
void addProblem(const Row& row, std::string_view column, std::string_view why,
                std::string_view table = Row::TableName) {
  addProblem(table, keyOf(row), column, why);
}
// Reports a fault of the row unless `condition` is true.
template<engine::Record Row>
void require(bool condition, const Row& row, std::string_view column, std::string_view why) {
  if (!condition) addProblem(row, column, why);
}
// Reports a fault of the table unless `condition` is true.
inline void require(bool condition, std::string_view table, std::string_view why) {
  if (!condition) problems.push_back(engine::formatText("{0}.tab: {1}", table, why));
}

} // namespace check
