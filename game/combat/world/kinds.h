// Registries of skill actions, movement modes and buff types. Each action, mode or type is defined in one file: a
// struct that names the numbered parameters of its table rows, registered under the name that the tables use. The
// battle and the content checker read the same registries.
//
//   struct Heal {
//     float Share = 0;
//     RowOf<"Resource"> Effect;
//     FIELDS(Heal, Share, Effect) // Param1, Param2
//   };
//
// A struct without parameters needs no FIELDS.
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

// A parameter that is a row id of another table. With IsNeeded the id must not be 0.
template<TableName Name, bool IsNeeded = false> struct RowOf {
  static constexpr std::string_view Table{Name.text};
  static constexpr bool Needed = IsNeeded;
  int Id = 0;
  constexpr operator int() const { return Id; }
};
template<TableName Name> using NeededRow = RowOf<Name, true>;

struct Unused {}; // type of a parameter that a skill action, movement mode or buff type ignores

// Copies a row's numbers to the fields of `Params`, in order. Integers are truncated; a bool is true only for 1.
template<class Params, class Number> Params readParams(std::span<const Number> numbers) {
  Params params;
  std::size_t nextIndex = 0;
  if constexpr (Record<Params>)
    forEachField(params, [&]<class T>(std::string_view, T& field) {
      const Number number = nextIndex < numbers.size() ? numbers[nextIndex] : Number(0);
      ++nextIndex;
      if constexpr (std::is_same_v<T, float>) field = static_cast<float>(number);
      else if constexpr (std::is_same_v<T, bool>) field = toInt(number) == 1;
      else if constexpr (requires { field.Id; }) field.Id = toInt(number);
      else if constexpr (!std::is_same_v<T, Unused>) field = static_cast<T>(toInt(number));
    });
  return params;
}

// Describes one parameter of a skill action, movement mode or buff type to the content checker.
struct Parameter {
  std::string_view Name;
  std::string_view Table;           // table to which the parameter refers by row id; empty for a plain number
  bool Needed = false, Read = true; // Needed: must not be 0; Read: false if the game ignores the parameter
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
// An error in the parameters of a table row. Structs that can detect errors define `Fault Check() const`.
struct Fault {
  int Parameter = 0; // number of the parameter, from 1
  // Error message; null if the row is valid.
  const char* Message = nullptr;
};
template<class Params, class Number> Fault checkParams(std::span<const Number> numbers) {
  if constexpr (requires(const Params& params) { params.Check(); }) return readParams<Params>(numbers).Check();
  return {};
}

// A registry of all skill actions, all movement modes or all buff types, in which an entry is found by its enumerator.
// `Kind` is the type of the entries and has to store the enumerator in a field `Member`.
template<class Kind> class KindRegistry {
public:
  static void add(Kind kind) {
    const auto index = static_cast<std::size_t>(kind.Member);
    if (index >= all().size()) all().resize(index + 1);
    all()[index] = std::make_unique<Kind>(std::move(kind));
  }
  // Returns null if no kind is registered for the enumerator.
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
