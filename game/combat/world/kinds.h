// What makes a kind of skill action, of movement or of buff a matter of one file: a struct tells once what the numbered
// parameters of its rows mean, and the kind enters itself in a list under the name that the tables use. The battle and
// the content checker read both.
//
//   struct Heal {
//     float Share = 0;
//     RowOf<"Resource"> Effect;
//     FIELDS(Heal, Share, Effect) // Param1, Param2
//   };
//
// One without parameters has no fields.
#pragma once

#include "engine/base/fields.h"
#include "engine/base/maths.h"
#include "game/shell/table_enums.h"

#include <algorithm>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace Combat {
using namespace engine;

template<std::size_t N> struct TableName {
  char text[N];
  consteval TableName(const char (&name)[N]) { std::copy_n(name, N, text); }
};

// A parameter that is the id of a row; one that is needed may not be 0.
template<TableName Name, bool IsNeeded = false> struct RowOf {
  static constexpr std::string_view Table{Name.text};
  static constexpr bool Needed = IsNeeded;
  int Id = 0;
  constexpr operator int() const { return Id; }
};
template<TableName Name> using NeededRow = RowOf<Name, true>;

struct Unused {}; // a parameter that this kind leaves alone

// Whole numbers are cut off, and only 1 means yes.
template<class Params, class Number> Params readParams(std::span<const Number> numbers) {
  Params params;
  std::size_t next = 0;
  if constexpr (Record<Params>)
    forEachField(params, [&]<class T>(std::string_view, T& field) {
      const Number number = next < numbers.size() ? numbers[next] : Number(0);
      ++next;
      if constexpr (std::is_same_v<T, float>) field = static_cast<float>(number);
      else if constexpr (std::is_same_v<T, bool>) field = toInt(number) == 1;
      else if constexpr (requires { field.Id; }) field.Id = toInt(number);
      else if constexpr (!std::is_same_v<T, Unused>) field = static_cast<T>(toInt(number));
    });
  return params;
}

// For the content checker: one entry for each parameter, in order.
struct Parameter {
  std::string_view Name;
  std::string_view Table; // whose row it names; empty for a plain number
  bool Needed = false, Read = true;
};
template<class Params> std::vector<Parameter> describeParams() {
  std::vector<Parameter> all;
  Params params;
  if constexpr (Record<Params>)
    forEachField(params, [&]<class T>(std::string_view name, const T&) {
      if constexpr (requires { T::Table; }) all.push_back({name, T::Table, T::Needed});
      else all.push_back({.Name = name, .Read = !std::is_same_v<T, Unused>});
    });
  return all;
}
// What is wrong with a row. A kind that can tell has Fault Check() const.
struct Fault {
  int Parameter = 0; // its number
  const char* Why = nullptr;
};
template<class Params, class Number> Fault checkParams(std::span<const Number> numbers) {
  if constexpr (requires(const Params& params) { params.Check(); }) return readParams<Params>(numbers).Check();
  return {};
}

// All kinds of one sort, found by the member of their enumeration. Kind has a field `Member`.
template<class Kind> class KindRegistry {
public:
  static void add(Kind kind) {
    const auto index = static_cast<std::size_t>(kind.Member);
    if (index >= all().size()) all().resize(index + 1);
    all()[index] = std::make_unique<Kind>(std::move(kind));
  }
  // Null for a member that nobody has made.
  static const Kind* find(auto member) {
    const auto index = static_cast<std::size_t>(member);
    return index < all().size() ? all()[index].get() : nullptr;
  }
  template<class Visit> static void each(Visit&& visit) {
    for (const std::unique_ptr<Kind>& kind : all())
      if (kind) visit(*kind);
  }

private:
  static std::vector<std::unique_ptr<Kind>>& all() {
    static std::vector<std::unique_ptr<Kind>> kinds;
    return kinds;
  }
};

} // namespace Combat
