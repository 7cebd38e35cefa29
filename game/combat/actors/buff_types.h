// A buff type is a struct whose fields are the numbered parameters of its rows in the Buff table. They are named like
// the fields of BuffData (modifiers) or BuffAppendData (ids that are passed on to bullets, doodads and summons). While
// a buff lasts, its creature has an entry with these values, and game rules look it up by type through BuffHelper.
//
//   struct Thorns {
//     float AddFactor = 0;
//     FIELDS(Thorns, AddFactor) // Param1 in the Buff table
//   };
//   BUFF(Thorns)
//
// A buff type that does more than add such an entry has a function next to its struct: void change(const BuffContext&,
// const Thorns&). It is called when a buff of this type starts, gains a layer or ends.
#pragma once

#include "game/combat/actors/buffs.h"
#include "game/combat/world/config.h"
#include "game/combat/world/kinds.h"

#include <array>

namespace Combat {

// Passed to a buff type when a buff starts, gains a layer or ends.
struct BuffContext {
  World& world;
  Entity entity; // the buff, not its creature
  BuffProperties& buff;
  const BuffConfig& config; // the buff's row in the Buff table
  bool remove;              // true: the buff ends
};

// Adds the row to the creature's list of BuffData or BuffAppendData. If `remove` is set in the context, removes all
// rows of this buff from the list instead.
void writeRow(const BuffContext& c, BuffData row);
void writeRow(const BuffContext& c, BuffAppendData row);
template<class Row> void removeRows(List<Row>& rows, int buffId) {
  for (std::size_t i = rows.size(); i-- > 0;)
    if (rows[i].BuffId == buffId) rows.removeAt(i);
}

// Creates a BuffData or BuffAppendData row from the fields of Params that have the same names.
template<class Params> auto makeRow(const Params& p) {
// Copies a field if Params has one of that name.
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

// A registered buff type. Member is its value in the enum ::BuffType.
struct BuffKind {
  ::BuffType Member{};
  std::vector<Parameter> Parameters;
  void (*Change)(const BuffContext&) = nullptr;      // called when a buff of this type starts, gains a layer or ends
  Fault (*Check)(std::span<const double>) = nullptr; // returns the first error in a table row's parameters
};
using BuffKinds = KindRegistry<BuffKind>;

// Returns the parameters of a row in the Buff table as a struct.
template<class Params> Params paramsOf(const BuffConfig& c) {
  return readParams<Params, double>(std::array{c.Param1, c.Param2, c.Param3, c.Param4, c.Param5, c.Param6});
}

// Registers buff types, for example "Crit" or "Crit, CritDamage": types with equal parameters share one struct.
bool registerBuffs(std::string_view names, BuffKind kind);

template<class Params> bool addBuffs(std::string_view names) {
  return registerBuffs(names, {.Parameters = describeParams<Params>(),
                               .Change =
                                   [](const BuffContext& c) {
                                     const Params params = paramsOf<Params>(c.config);
                                     if constexpr (requires { change(c, params); }) change(c, params);
                                     else writeRow(c, makeRow(params));
                                   },
                               .Check = checkParams<Params, double>});
}
// BUFF registers a struct as the buff type of the same name. BUFFS registers several buff types that share one struct.
#define BUFF(Type) BUFFS(Type, Type)
#define BUFFS(Params, ...) [[maybe_unused]] const bool has##Params = addBuffs<Params>(#__VA_ARGS__);

// Table parameters of the status effects Curse, FireDot, Freeze, Paralysis and PoisonDot.
struct Status {
  EDamageCalc Calc{}; // what the damage is calculated from
  float Factor = 0;   // share of that value that one hit deals
  float Interval = 0; // seconds between two hits
  FIELDS(Status, Calc, Factor, Interval)
};

} // namespace Combat
