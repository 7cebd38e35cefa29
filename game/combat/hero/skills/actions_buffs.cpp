// Skill actions that add and remove buffs, or change their damage over time.
#include "game/combat/actors/buff_helper.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/world/physics_helper.h"

namespace Combat {
namespace {

struct AddBuff {
  static constexpr bool GivesBuffs = true;
  NeededRow<"Buff"> Buff;
  float Seconds = 0;     // 0: duration in the Buff table
  bool ToMaster = false; // the master gets the buff, else the target
  FIELDS(AddBuff, Buff, Seconds, ToMaster)
};
void act(const ActionContext& c, const AddBuff& p) {
  const Entity receiver = p.ToMaster ? c.master : c.target;
  if (creature(c, receiver) && p.Buff >= 1)
    BuffHelper::AppendCreateBuffData(c.world, p.Buff, receiver, c.master, p.Seconds);
}
ACTION(AddBuff)

// Applies one of up to four buffs to the target, chosen at random.
struct AddRandomBuff {
  static constexpr bool GivesBuffs = true;
  NeededRow<"Buff"> First;
  RowOf<"Buff"> Second, Third, Fourth;
  FIELDS(AddRandomBuff, First, Second, Third, Fourth)
};
void act(const ActionContext& c, const AddRandomBuff& p) {
  if (!creature(c, c.target)) return;
  int buffs[4];
  uint32_t count = 0;
  for (const int buff : {int(p.First), int(p.Second), int(p.Third), int(p.Fourth)})
    if (buff >= 1) buffs[count++] = buff;
  const uint32_t pick = c.world.singleton<RandomSeeds>()->index(count);
  if (count > 0) BuffHelper::AppendCreateBuffData(c.world, buffs[pick], c.target, c.master);
}
ACTION(AddRandomBuff)

// Applies a buff to all enemies around the target.
struct AddBuffRange {
  static constexpr bool GivesBuffs = true;
  NeededRow<"Buff"> Buff;
  float Seconds = 0, Radius = 0; // duration of the buff, and radius around the target
  FIELDS(AddBuffRange, Buff, Seconds, Radius)
};
void act(const ActionContext& c, const AddBuffRange& p) {
  for (const Entity enemy : PhysicsHelper::OverlapEnemies(c.world, c.master, c.point, p.Radius))
    BuffHelper::AppendCreateBuffData(c.world, p.Buff, enemy, c.master, p.Seconds);
}
ACTION(AddBuffRange)

struct RemoveBuff {
  NeededRow<"Buff"> Buff;
  FIELDS(RemoveBuff, Buff)
};
void act(const ActionContext& c, const RemoveBuff& p) {
  if (creature(c, c.target) && p.Buff >= 1) BuffHelper::RemoveBuffById(c.world, p.Buff, c.target);
}
ACTION(RemoveBuff)

// ---- remaining damage over time of a buff

// Deals the remaining damage of a buff immediately, multiplied by `Factor`, and ends the buff.
struct CalcDot {
  NeededRow<"Buff"> Buff;
  float Factor = 0; // 0 counts as 1
  // IsMelt: shows the number as melting damage; IsCurse: deals the damage of one hit instead of all remaining ones
  bool IsMelt = false, IsCurse = false;
  FIELDS(CalcDot, Buff, Factor, IsMelt, IsCurse)
};
void act(const ActionContext& c, const CalcDot& p) {
  c.world.frameEnd.append(c.target, CreatureDotAction{.Type = EDotAction::CalcDot,
                                                      .BuffId = p.Buff,
                                                      .AddFac = p.Factor > 0 ? p.Factor : 1,
                                                      .IsMelt = p.IsMelt,
                                                      .IsCurse = p.IsCurse});
}
ACTION(CalcDot)

// Makes a buff deal its next damage earlier.
struct AddDotTimer {
  NeededRow<"Buff"> Buff;
  float Seconds = 0; // despite its name a share: 0.5 skips half of the remaining wait
  FIELDS(AddDotTimer, Buff, Seconds)
};
void act(const ActionContext& c, const AddDotTimer& p) {
  c.world.frameEnd.append(c.target,
                          CreatureDotAction{.Type = EDotAction::AddDotTimer, .BuffId = p.Buff, .AddFac = p.Seconds});
}
ACTION(AddDotTimer)

struct SetDotDamageFac {
  NeededRow<"Buff"> Buff;
  float Factor = 0; // factor for the buff's further damage
  FIELDS(SetDotDamageFac, Buff, Factor)
};
void act(const ActionContext& c, const SetDotDamageFac& p) {
  c.world.frameEnd.append(c.target,
                          CreatureDotAction{.Type = EDotAction::SetDotDamageFac, .BuffId = p.Buff, .AddFac = p.Factor});
}
ACTION(SetDotDamageFac)

} // namespace
} // namespace Combat
