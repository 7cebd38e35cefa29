// Further skills, creatures and drops.
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/requests.h"

namespace Combat {
namespace {

// Monsters that a monster calls are as tough as its wave.
float waveHp(const ActionContext& c) {
  const auto* monster = c.world.get<MonsterProperties>(c.master);
  return monster && monster->WaveHp > 0 ? monster->WaveHp : 1;
}

float reloadTime(const ActionContext& c) {
  const GunProperties* gun = GunHelper::GetGun(c.world, c.master);
  const GunConfig* config = gun ? CacheHelper::GetGunConfig(c.world, gun->Id) : nullptr;
  return config ? GunHelper::CalcReloadTime(c.world, *config, *gun, c.master) : 0;
}

} // namespace

namespace Actions {

void CastSkill(const ActionContext& c) {
  const int skillId = toInt(c.params.Param1);
  if (skillId < 1) return;
  if (c.config.MaxRecursion != 0 && c.tag.RecursionCount >= c.config.MaxRecursion) return;
  CreateSkillBuffer cast;
  cast.Master = c.master;
  cast.SkillId = skillId;
  cast.AtkValue = c.tag.AtkValue;
  if (isOne(c.params.Param3)) {
    cast.StartEntity = c.target;
    cast.StartPos = c.point;
  } else {
    const vec3* master = place(c, c.master);
    cast.StartEntity = c.master;
    cast.StartPos = master ? *master : c.tag.StartInfo.StartPos;
  }
  cast.IsFromSkill = true;
  cast.CastDelay = c.params.Param2;
  cast.Recursion = c.tag.RecursionCount + 1;
  cast.RootSkillId = c.tag.RootSkillId;
  cast.PrevTarget = {.Enable = true, .Target = c.tag.TargetCacheEntity, .Pos = c.tag.TargetCachePos};
  Request(c.world, cast);
}

void BindSkill(const ActionContext& c) {
  if (const vec3* master = place(c, c.master))
    SkillHelper::AddSkill(c.world, c.master, toInt(c.params.Param1), c.tag.AtkValue, *master);
}

void UnbindSkill(const ActionContext& c) { SkillHelper::RemoveSkill(c.world, c.master, toInt(c.params.Param1)); }

void SummonMonster(const ActionContext& c) {
  SummonMonsterCreateBuffer summon;
  summon.MonsterId = toInt(c.params.Param1);
  summon.Parent = c.master;
  summon.BornPos = c.point;
  if (isOne(c.params.Param2)) { // stands in for the gun while that is reloaded
    summon.DelayDestroy = reloadTime(c);
    return Request(c.world, summon);
  }
  const BuffResult more = BuffHelper::GetBuffResult(c.world, c.master, BuffType::SummonCount);
  const int extra = toInt(more.AddValue);
  if (extra < 0) return;
  summon.AddAtkFac = more.AddFactor;
  const int count = limited(extra, kMostSummons - 1, c.tag.Id) + 1;
  for (int i = 0; i < count; ++i) {
    SkillHelper::DoSkillTrigger(c.world, c.master,
                                {.Type = ESkillTrigger::OnSummonMonster, .IntValue1 = summon.MonsterId});
    Request(c.world, summon);
  }
}

void SummonSelf(const ActionContext& c) {
  const auto* monster = c.world.get<MonsterProperties>(c.master);
  const CreatureProperties* master = creature(c, c.master);
  if (!monster || !master) return;
  Request(c.world, SummonMonsterCreateBuffer{.MonsterId = monster->Id,
                                             .Parent = c.master,
                                             .BornPos = c.point,
                                             .DelayDestroy = c.params.Param2,
                                             .Hp = c.params.Param1 * monster->SpawnHp,
                                             .BSetType = true,
                                             .CreatureType = master->Type});
}

void CreateMonster(const ActionContext& c) {
  const SkillActionConfig& p = c.params;
  const CreatureProperties* master = creature(c, c.master);
  Request(c.world, CreateMonsterBuffer{.MonsterId = toInt(p.Param1),
                                       .BornPos = c.point,
                                       .Type = isOne(p.Param3) && master ? master->Type : ECreatureType::Small,
                                       .HpFac = (p.Param4 > 0 ? p.Param4 : 1) * waveHp(c),
                                       .Count = limited(toInt(p.Param2), kMostSummons, c.tag.Id)});
}

// Stands round the place that was chosen, whatever the target has done since.
void SpawnFormation(const ActionContext& c) {
  const SkillActionConfig& p = c.params;
  if (toInt(p.Param1) < 1) return;
  Request(c.world, SpawnFormationBuffer{.MonsterId = toInt(p.Param1),
                                        .Hp = whole(p.Param2) * waveHp(c),
                                        .Shape = static_cast<ESpawnShape>(toInt(p.Param3)),
                                        .Interval = p.Param4,
                                        .Width = p.Param5,
                                        .Height = p.Param6,
                                        .DelayDestroy = p.Param7,
                                        .Position = c.chosenAt,
                                        .BanDrop = true});
}

void DropItem(const ActionContext& c) {
  Request(c.world, DropItemCreateBuffer{.DropItemId = toInt(c.params.Param1),
                                        .Pos = c.point,
                                        .Count = limited(std::max(1, toInt(c.params.Param2)), kMostAtOnce, c.tag.Id),
                                        .RandomRange = 0.5f});
}

} // namespace Actions
} // namespace Combat
