// A type of buff is a struct with the meaning of its parameters, entered under its name. The names of its fields tell
// what it writes onto its master as long as it lasts: those of a modifier (BuffData), or ids that the master passes on
// (BuffAppendData). The rules that a modifier changes ask for it by its type, through BuffHelper.
//
//   struct Thorns {
//     float AddFactor = 0;
//     FIELDS(Thorns, AddFactor) // Param1
//   };
//   BUFF(Thorns)
//
// A type with rules of its own has a function beside it: void change(const BuffMoment&, const Thorns&).
#pragma once

#include "game/combat/actors/buffs.h"
#include "game/combat/world/config.h"
#include "game/combat/world/kinds.h"

#include <array>

namespace Combat {

// A buff begins, gets another layer, or ends.
struct BuffContext {
  World& world;
  Entity entity;
  BuffProperties& buff;
  const BuffConfig& config;
  bool remove;
};

// Adds the row to the master's, or takes all rows of the buff away.
void writeRow(const BuffContext& m, BuffData row);
void writeRow(const BuffContext& m, BuffAppendData row);
template<class Row> void removeRows(List<Row>& rows, int buffId) {
  for (std::size_t i = rows.size(); i-- > 0;)
    if (rows[i].BuffId == buffId) rows.removeAt(i);
}

// A row made of the fields that a type has.
template<class Params> auto makeRow(const Params& p) {
#define TAKE(field)                                                                                                    \
  if constexpr (requires { p.field; }) row.field = static_cast<decltype(row.field)>(p.field)
  if constexpr (requires { p.Append1; }) {
    BuffAppendData row;
    TAKE(Append1);
    TAKE(Append2);
    TAKE(Append3);
    TAKE(Append4);
    TAKE(CheckInt1);
    TAKE(Param1);
    return row;
  } else {
    BuffData row;
    TAKE(AddFactor);
    TAKE(AddValue);
    TAKE(NeedBool);
    TAKE(FloatParam);
    TAKE(CheckInt1);
    TAKE(CheckInt2);
    TAKE(ContainSummons);
    TAKE(NeedLessLimit);
    TAKE(NeedMaxLimit);
    TAKE(InfluenceSkill);
    return row;
  }
#undef TAKE
}

struct BuffKind {
  ::BuffType Member{};
  std::vector<Parameter> Parameters;
  void (*Change)(const BuffContext&) = nullptr;
  Fault (*Check)(std::span<const double>) = nullptr;
};
using BuffKinds = KindRegistry<BuffKind>;

template<class Params> Params paramsOf(const BuffConfig& c) {
  return readParams<Params, double>(std::array{c.Param1, c.Param2, c.Param3, c.Param4, c.Param5, c.Param6});
}

// "Name" or "Name, Name": several types may mean the same by their parameters.
bool registerBuffs(std::string_view names, BuffKind kind);

template<class Params> bool addBuffs(std::string_view names) {
  return registerBuffs(names, {.Parameters = describeParams<Params>(),
                               .Change =
                                   [](const BuffContext& m) {
                                     const Params params = paramsOf<Params>(m.config);
                                     if constexpr (requires { change(m, params); }) change(m, params);
                                     else writeRow(m, makeRow(params));
                                   },
                               .Check = checkParams<Params, double>});
}
#define BUFF(Type) BUFFS(Type, Type)
#define BUFFS(Params, ...) [[maybe_unused]] const bool has##Params = addBuffs<Params>(#__VA_ARGS__);

// Curse, FireDot and the other statuses.
struct Status {
  EDamageCalc Calc{};
  float Factor = 0;
  float Interval = 0; // seconds between two hits
  FIELDS(Status, Calc, Factor, Interval)
};

} // namespace Combat
