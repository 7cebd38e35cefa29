// Buffs, and the damage over time that some of them deal.
#include "game/combat/actors/buff_helper.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/world/physics_helper.h"

namespace Combat::Actions {

void AddBuff(const ActionContext& c) {
  const Entity receiver = isOne(c.params.Param3) ? c.master : c.target;
  const int buffId = toInt(c.params.Param1);
  if (creature(c, receiver) && buffId >= 1)
    BuffHelper::AppendCreateBuffData(c.world, buffId, receiver, c.master, c.params.Param2);
}

void AddRandomBuff(const ActionContext& c) {
  if (!creature(c, c.target)) return;
  const SkillActionConfig& p = c.params;
  int buffs[4];
  uint32_t count = 0;
  for (const float param : {p.Param1, p.Param2, p.Param3, p.Param4})
    if (toInt(param) >= 1) buffs[count++] = toInt(param);
  const uint32_t pick = c.world.one<RandomSeeds>()->index(count);
  if (count > 0) BuffHelper::AppendCreateBuffData(c.world, buffs[pick], c.target, c.master);
}

void AddBuffRange(const ActionContext& c) {
  for (const Entity enemy : PhysicsHelper::OverlapEnemies(c.world, c.master, c.point, c.params.Param3))
    BuffHelper::AppendCreateBuffData(c.world, toInt(c.params.Param1), enemy, c.master, c.params.Param2);
}

void RemoveBuff(const ActionContext& c) {
  const int buffId = toInt(c.params.Param1);
  if (creature(c, c.target) && buffId >= 1) BuffHelper::RemoveBuffById(c.world, buffId, c.target);
}

void CalcDot(const ActionContext& c) {
  c.world.frameEnd.append(c.target, CreatureDotAction{.Type = EDotAction::CalcDot,
                                                      .BuffId = toInt(c.params.Param1),
                                                      .AddFac = c.params.Param2 > 0 ? c.params.Param2 : 1,
                                                      .IsMelt = isOne(c.params.Param3),
                                                      .IsCurse = isOne(c.params.Param4)});
}

void AddDotTimer(const ActionContext& c) {
  c.world.frameEnd.append(
      c.target,
      CreatureDotAction{.Type = EDotAction::AddDotTimer, .BuffId = toInt(c.params.Param1), .AddFac = c.params.Param2});
}

void SetDotDamageFac(const ActionContext& c) {
  c.world.frameEnd.append(c.target, CreatureDotAction{.Type = EDotAction::SetDotDamageFac,
                                                      .BuffId = toInt(c.params.Param1),
                                                      .AddFac = c.params.Param2});
}

} // namespace Combat::Actions
