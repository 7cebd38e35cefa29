// Checks the numbered parameters of a row, such as MoveParam1. What they mean depends on the row's way of moving, buff,
// trigger or action.
#pragma once

#include "game/combat/world/kinds.h"
#include "tools/check/problems.h"

#include <span>

namespace check {

// `column` is the pattern of the parameters' columns, such as "MoveParam{0}".
template<engine::Record Row, class Kind, class Number>
void checkParameters(const Row& row, const Kind& kind, std::span<const Number> numbers, std::string_view column) {
  if constexpr (requires { kind.Check; }) {
    const Combat::Fault fault = kind.Check(numbers);
    if (fault.Message) return addProblem(row, engine::formatText(column, fault.Parameter), fault.Message);
  }
  for (std::size_t i = 0; i < numbers.size(); ++i)
    if (numbers[i] != 0 && (i >= kind.Parameters.size() || !kind.Parameters[i].Read))
      addProblem(row, engine::formatText(column, i + 1),
                 engine::formatText("{0} doesn't use it, it has to be 0", engine::enumName(kind.Member)));
}

} // namespace check
