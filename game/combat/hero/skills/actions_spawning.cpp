// Skill actions that cast skills, create creatures and drop items.
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/hero/skills/actions.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/requests.h"

namespace Combat {
namespace {

// ---- skills

struct CastSkill {
  NeededRow<"Skill"> Skill;
  float Delay = 0;            // seconds until the skill is cast
  bool FromTheTarget = false; // starts at the target, else at the master
  FIELDS(CastSkill, Skill, Delay, FromTheTarget)
};
void act(const ActionContext& c, const CastSkill& p) {
  if (p.Skill < 1) return;
  if (c.config.MaxRecursion != 0 && c.tag.RecursionCount >= c.config.MaxRecursion) return;
  CreateSkillBuffer cast;
  cast.Master = c.master;
  cast.SkillId = p.Skill;
  cast.AtkValue = c.tag.AtkValue;
  if (p.FromTheTarget) {
    cast.StartEntity = c.target;
    cast.StartPos = c.point;
  } else {
    const vec3* masterPosition = positionOf(c, c.master);
    cast.StartEntity = c.master;
    cast.StartPos = masterPosition ? *masterPosition : c.tag.StartInfo.StartPos;
  }
  cast.IsFromSkill = true;
  cast.CastDelay = p.Delay;
  cast.Recursion = c.tag.RecursionCount + 1;
  cast.RootSkillId = c.tag.RootSkillId;
  cast.PrevTarget = {.Enable = true, .Target = c.tag.TargetCacheEntity, .Pos = c.tag.TargetCachePos};
  Request(c.world, cast);
}
ACTION(CastSkill)

// Adds a permanent skill to the master.
struct BindSkill {
  NeededRow<"Skill"> Skill;
  FIELDS(BindSkill, Skill)
};
void act(const ActionContext& c, const BindSkill& p) {
  if (const vec3* masterPosition = positionOf(c, c.master))
    SkillHelper::AddSkill(c.world, c.master, p.Skill, c.tag.AtkValue, *masterPosition);
}
ACTION(BindSkill)

// Removes a permanent skill from the master.
struct UnbindSkill {
  NeededRow<"Skill"> Skill;
  FIELDS(UnbindSkill, Skill)
};
void act(const ActionContext& c, const UnbindSkill& p) { SkillHelper::RemoveSkill(c.world, c.master, p.Skill); }
ACTION(UnbindSkill)

// ---- creatures

// Returns the hit point factor of the master's wave. Monsters that the master creates inherit it.
float waveHp(const ActionContext& c) {
  const auto* monster = c.world.get<MonsterProperties>(c.master);
  return monster && monster->WaveHp > 0 ? monster->WaveHp : 1;
}

float reloadTime(const ActionContext& c) {
  const GunProperties* gun = GunHelper::GetGun(c.world, c.master);
  const GunConfig* config = gun ? CacheHelper::GetGunConfig(c.world, gun->Id) : nullptr;
  return config ? GunHelper::CalcReloadTime(c.world, *config, *gun, c.master) : 0;
}

struct SummonMonster {
  NeededRow<"Monster"> Monster;
  bool WhileReloading = false; // lives only as long as the gun reloads
  FIELDS(SummonMonster, Monster, WhileReloading)
};
void act(const ActionContext& c, const SummonMonster& p) {
  SummonMonsterCreateBuffer summon;
  summon.MonsterId = p.Monster;
  summon.Parent = c.master;
  summon.BornPos = c.point;
  if (p.WhileReloading) {
    summon.DelayDestroy = reloadTime(c);
    return Request(c.world, summon);
  }
  const BuffResult bonus = BuffHelper::GetBuffResult(c.world, c.master, BuffType::SummonCount);
  const int extra = toInt(bonus.AddValue);
  if (extra < 0) return;
  summon.AddAtkFac = bonus.AddFactor;
  const int count = clampCount(extra, kMaxSummons - 1, c.tag.Id) + 1;
  for (int i = 0; i < count; ++i) {
    SkillHelper::DoSkillTrigger(c.world, c.master,
                                {.Type = ESkillTrigger::OnSummonMonster, .IntValue1 = summon.MonsterId});
    Request(c.world, summon);
  }
}
ACTION(SummonMonster)

// Summons a copy of the master for `Seconds`, with `Hp` times its initial hit points.
struct SummonSelf {
  float Hp = 0, Seconds = 0;
  FIELDS(SummonSelf, Hp, Seconds)
};
void act(const ActionContext& c, const SummonSelf& p) {
  const auto* monster = c.world.get<MonsterProperties>(c.master);
  const CreatureProperties* master = creature(c, c.master);
  if (!monster || !master) return;
  Request(c.world, SummonMonsterCreateBuffer{.MonsterId = monster->Id,
                                             .Parent = c.master,
                                             .BornPos = c.point,
                                             .DelayDestroy = p.Seconds,
                                             .Hp = p.Hp * monster->SpawnHp,
                                             .BSetType = true,
                                             .CreatureType = master->Type});
}
ACTION(SummonSelf)

struct CreateMonster {
  NeededRow<"Monster"> Monster;
  int Count = 0;
  bool OfMastersType = false; // creates monsters of the master's ECreatureType, else small ones
  float Hp = 0;               // factor for the monsters' hit points, 0 counts as 1
  FIELDS(CreateMonster, Monster, Count, OfMastersType, Hp)
  Fault Check() const { return Count > kMaxSummons ? Fault{2, "at most 64 monsters"} : Fault{}; }
};
void act(const ActionContext& c, const CreateMonster& p) {
  const CreatureProperties* master = creature(c, c.master);
  Request(c.world, CreateMonsterBuffer{.MonsterId = p.Monster,
                                       .BornPos = c.point,
                                       .Type = p.OfMastersType && master ? master->Type : ECreatureType::Small,
                                       .HpFac = (p.Hp > 0 ? p.Hp : 1) * waveHp(c),
                                       .Count = clampCount(p.Count, kMaxSummons, c.tag.Id)});
}
ACTION(CreateMonster)

// Creates a formation of monsters at the position that the target had when it was chosen. The target may have moved
// since.
struct SpawnFormation {
  NeededRow<"Monster"> Monster;
  int Hp = 0; // hit point factor
  ESpawnShape Shape{};
  float Spacing = 0; // units between the monsters; degrees on an ellipse
  float Width = 0, Height = 0, Seconds = 0;
  FIELDS(SpawnFormation, Monster, Hp, Shape, Spacing, Width, Height, Seconds)
  Fault Check() const {
    if (Spacing <= 0) return {4, "it has to be above 0"};
    const float count = Shape == ESpawnShape::Ellipse ? 360 / Spacing : (Width / Spacing + 1) * (Height / Spacing + 1);
    return count > kMaxSummons ? Fault{4, "at most 64 monsters"} : Fault{};
  }
};
void act(const ActionContext& c, const SpawnFormation& p) {
  if (p.Monster < 1) return;
  Request(c.world, SpawnFormationBuffer{.MonsterId = p.Monster,
                                        .Hp = static_cast<float>(p.Hp) * waveHp(c),
                                        .Shape = p.Shape,
                                        .Interval = p.Spacing,
                                        .Width = p.Width,
                                        .Height = p.Height,
                                        .DelayDestroy = p.Seconds,
                                        .Position = c.chosenAt,
                                        .BanDrop = true});
}
ACTION(SpawnFormation)

// ---- drops

struct DropItem {
  NeededRow<"DropItem"> Item;
  int Count = 0;
  FIELDS(DropItem, Item, Count)
};
void act(const ActionContext& c, const DropItem& p) {
  Request(c.world, DropItemCreateBuffer{.DropItemId = p.Item,
                                        .Pos = c.point,
                                        .Count = clampCount(std::max(1, p.Count), kMaxPerAction, c.tag.Id),
                                        .RandomRange = 0.5f});
}
ACTION(DropItem)

} // namespace
} // namespace Combat
