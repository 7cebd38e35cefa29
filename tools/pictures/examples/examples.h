// Opens windows as the game would, for tools/pictures and tools/journey. There is a file of examples for each area of
// the game:
//
//   EXAMPLE("UIHelp", [] { UIHelp::Show(G::R("...")); })
#pragma once

#include "engine/base/types.h"

#include <functional>
#include <map>
#include <string>

namespace pictures {

inline std::map<std::string, std::function<void()>>& examples() {
  static std::map<std::string, std::function<void()>> all;
  return all;
}

#define EXAMPLE(name, ...)                                                                                             \
  [[maybe_unused]] static const bool VT_JOIN(example, __COUNTER__) =                                                   \
      pictures::examples().emplace(name, __VA_ARGS__).second;

} // namespace pictures
