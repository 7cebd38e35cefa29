// Skill triggers that react to events of the battle. An id or type of 0 in the parameters matches everything.
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/hero/hero.h"
#include "game/combat/hero/skills/skill_trigger_system.h"
#include "game/combat/world/creature.h"
#include "game/combat/world/enums.h"
#include "game/shell/data_transfer.h"

namespace Combat {
namespace {

using enum ESkillTrigger;

bool matches(int wanted, int value) { return wanted == 0 || wanted == value; }

bool hasBuffType(const TriggerContext& c, Entity creature, BuffType type) {
  return type == BuffType::None || BuffHelper::CheckHasBuffType(c.world, type, creature);
}

// Fires after every `Count` events, with the given chance.
struct Counted {
  float Chance = 0;
  int Count = 0;
  FIELDS(Counted, Chance, Count)
};
// Counts the event. Returns whether the needed count is reached and the chance succeeds.
bool countAndRoll(const TriggerContext& c, float chance, int needed, int added = 1) {
  return SkillTriggerSystem::CalcCountAndProb(c.world, c.tag, needed, chance, added);
}
bool firesOn(const TriggerContext& c, const SkillTriggerData&, const Counted& p) {
  return countAndRoll(c, p.Chance, p.Count);
}

struct Always {};
bool firesOn(const TriggerContext&, const SkillTriggerData&, const Always&) { return true; }

struct ByChance {
  float Chance = 0;
  FIELDS(ByChance, Chance)
};
bool firesOn(const TriggerContext& c, const SkillTriggerData&, const ByChance& p) {
  return countAndRoll(c, p.Chance, 1);
}

// ---- bullets

struct BulletHit {
  float Chance = 0;
  int Count = 0;
  RowOf<"Bullet"> Bullet;
  bool OfSkills = false; // also counts bullets of skills
  Unused Fifth;
  BuffType Carried{};     // status that the victim needs to have
  bool OfSummons = false; // also counts bullets of summons
  int ClipAbove = 0;      // only if the clip capacity is above this
  FIELDS(BulletHit, Chance, Count, Bullet, OfSkills, Fifth, Carried, OfSummons, ClipAbove)
};
bool firesOn(const TriggerContext& c, const SkillTriggerData& event, const BulletHit& p) {
  if (event.RootSkillId == c.tag.RootSkillId) return false; // ignores the skill's own bullets
  if (event.IsSummon && !p.OfSummons) return false;
  if (event.BoolValue1 && !p.OfSkills) return false;
  if (!matches(p.Bullet, event.BulletId) || !hasBuffType(c, event.EntityValue, p.Carried)) return false;
  if (p.ClipAbove >= 1) {
    const GunProperties* gun = GunHelper::GetGun(c.world, c.tag.Master);
    if (!gun || gun->MaxClip <= p.ClipAbove) return false;
  }
  return countAndRoll(c, p.Chance, p.Count);
}

struct OfBullet {
  float Chance = 0;
  RowOf<"Bullet"> Bullet;
  FIELDS(OfBullet, Chance, Bullet)
};
bool firesOn(const TriggerContext& c, const SkillTriggerData& event, const OfBullet& p) {
  return matches(p.Bullet, event.BulletId) && countAndRoll(c, p.Chance, 1);
}

struct Bounce {
  float Chance = 0;
  RowOf<"Bullet"> Bullet;
  bool LastOnly = false; // only the last bounce of a bullet
  FIELDS(Bounce, Chance, Bullet, LastOnly)
};
bool firesOn(const TriggerContext& c, const SkillTriggerData& event, const Bounce& p) {
  return matches(p.Bullet, event.BulletId) && (!p.LastOnly || event.BoolValue1) && countAndRoll(c, p.Chance, 1);
}

// Like Counted, but counts the bullets that were fired or added to the clip. One event can report several bullets.
struct Bullets : Counted {};
bool firesOn(const TriggerContext& c, const SkillTriggerData& event, const Bullets& p) {
  return countAndRoll(c, p.Chance, p.Count, event.IntValue1);
}

// ---- enemies

struct SummonHit {
  float Chance = 0;
  RowOf<"Monster"> Summon;
  FIELDS(SummonHit, Chance, Summon)
};
bool firesOn(const TriggerContext& c, const SkillTriggerData& event, const SummonHit& p) {
  return matches(p.Summon, event.IntValue1) && countAndRoll(c, p.Chance, 1);
}

struct BuffAdded {
  float Chance = 0;
  RowOf<"Buff"> Buff;
  bool SmallOnly = false; // only if the enemy is a small monster
  Unused Fourth;
  RowOf<"Buff"> Carried; // another buff that the enemy needs to have
  int Layers = 0;        // minimum layers of that other buff
  FIELDS(BuffAdded, Chance, Buff, SmallOnly, Fourth, Carried, Layers)
};
bool firesOn(const TriggerContext& c, const SkillTriggerData& event, const BuffAdded& p) {
  if (event.IntValue1 != p.Buff) return false;
  if (p.SmallOnly) {
    const auto* creature = c.world.get<CreatureProperties>(event.EntityValue);
    if (!creature || creature->Type != ECreatureType::Small) return false;
  }
  if (p.Carried >= 1) {
    if (!BuffHelper::CheckHasBuffId(c.world, p.Carried, event.EntityValue)) return false;
    if (p.Layers >= 1 && BuffHelper::GetBuffLayer(c.world, p.Carried, event.EntityValue) < p.Layers) return false;
  }
  return countAndRoll(c, p.Chance, 1);
}

struct Kill {
  float Chance = 0;
  BuffType Carried{}; // status that the victim needs to have
  RowOf<"Bullet"> Bullet;
  int Count = 0;
  float NotBySkill = 0; // id of a skill whose kills do not count, 0: none
  Unused Sixth, Seventh;
  int Shown = 0; // UI counter to update, 1: UpdateFireKill, 2: UpdateBloodKill
  FIELDS(Kill, Chance, Carried, Bullet, Count, NotBySkill, Sixth, Seventh, Shown)
};
bool firesOn(const TriggerContext& c, const SkillTriggerData& event, const Kill& p) {
  if (p.NotBySkill >= 1 && event.IntValue2 == toInt(p.NotBySkill)) return false;
  if (!hasBuffType(c, event.EntityValue, p.Carried)) return false;
  const auto source = static_cast<EDamageFrom>(event.IntValue1);
  if (p.Bullet >= 1 && (source == EDamageFrom::Bullet || source == EDamageFrom::SkillBullet) &&
      event.BulletId != p.Bullet)
    return false;
  const bool fires = countAndRoll(c, p.Chance, p.Count);
  if ((p.Shown == 1 || p.Shown == 2) && c.world.get<LocalPlayerTag>(c.tag.Master)) {
    const auto command = p.Shown == 1 ? EEventCommand::UpdateFireKill : EEventCommand::UpdateBloodKill;
    c.world.frameEnd.append(c.tag.Master, UIUpdateBuffer{command, c.tag.TriggerCounter, static_cast<double>(p.Count)});
  }
  return fires;
}

struct BuffKill {
  float Chance = 0;
  BuffType Buff{};
  int Count = 0;
  FIELDS(BuffKill, Chance, Buff, Count)
};
bool firesOn(const TriggerContext& c, const SkillTriggerData& event, const BuffKill& p) {
  return event.IntValue1 == static_cast<int>(p.Buff) && countAndRoll(c, p.Chance, p.Count);
}

struct DotHit {
  BuffType Buff{};
  FIELDS(DotHit, Buff)
};
bool firesOn(const TriggerContext&, const SkillTriggerData& event, const DotHit& p) {
  return event.IntValue1 == static_cast<int>(p.Buff);
}

// ---- the master's hit points, as a share of the maximum or as an amount

struct Hurt {
  float Pause = 0; // seconds between two firings
  FIELDS(Hurt, Pause)
};
bool firesOn(const TriggerContext& c, const SkillTriggerData&, const Hurt& p) {
  if (p.Pause <= 0) return true;
  if (c.now - c.tag.CacheTime <= p.Pause) return false;
  c.tag.CacheTime = c.now;
  return true;
}

// Fires when the hit points fall to `Share` of the maximum or, if `Share` is 0, to the amount `Hp`.
struct HpFell {
  float Share = 0, Hp = 0;
  FIELDS(HpFell, Share, Hp)
};
bool firesOn(const TriggerContext&, const SkillTriggerData& event, const HpFell& p) {
  if (p.Share > 0) return event.BeforePercent > p.Share && p.Share >= event.AfterPercent;
  return p.Hp > 0 && event.BeforeValue > p.Hp && p.Hp >= event.AfterValue;
}

// Fires when the hit points rise to `Share` of the maximum or, if `Share` is 0, to the amount `Hp`.
struct HpRose {
  float Share = 0, Hp = 0;
  FIELDS(HpRose, Share, Hp)
};
bool firesOn(const TriggerContext&, const SkillTriggerData& event, const HpRose& p) {
  if (p.Share > 0) return event.BeforePercent < p.Share && p.Share <= event.AfterPercent;
  return p.Hp > 0 && event.BeforeValue < p.Hp && p.Hp <= event.AfterValue;
}

struct HpLost {
  float Chance = 0;
  float Share = 0; // share of the maximum that has to be lost since the last firing
  FIELDS(HpLost, Chance, Share)
};
bool firesOn(const TriggerContext& c, const SkillTriggerData& event, const HpLost& p) {
  if (event.AfterValue >= event.BeforeValue) return false;
  const auto* master = c.world.get<CreatureProperties>(c.tag.Master);
  if (p.Share > 0 && master && master->MaxHp > 0) {
    c.tag.SumFlag += (event.BeforeValue - event.AfterValue) / master->MaxHp;
    if (c.tag.SumFlag < p.Share) return false;
    c.tag.SumFlag = 0;
  }
  return countAndRoll(c, p.Chance, 1);
}

struct HeartPicked {
  bool WhenWhole = false; // only if the master has full hit points
  FIELDS(HeartPicked, WhenWhole)
};
bool firesOn(const TriggerContext&, const SkillTriggerData& event, const HeartPicked& p) {
  return !p.WhenWhole || event.BoolValue1;
}

// ---- skills and summons

struct SkillCast {
  NeededRow<"Skill"> Skill;
  float Delay = 0;
  bool StartsThere = false; // this skill starts at the target of the skill that triggered it
  FIELDS(SkillCast, Skill, Delay, StartsThere)
};
bool firesOn(const TriggerContext& c, const SkillTriggerData& event, const SkillCast& p) {
  if (event.IntValue1 != p.Skill) return false;
  if (p.StartsThere) {
    c.tag.StartInfo.StartEntity = event.EntityValue;
    c.tag.StartInfo.StartPos = event.Pos;
  }
  return true;
}

struct Summoned {
  float Chance = 0;
  int Count = 0;
  RowOf<"Monster"> Monster;
  FIELDS(Summoned, Chance, Count, Monster)
};
bool firesOn(const TriggerContext& c, const SkillTriggerData& event, const Summoned& p) {
  return (p.Monster <= 0 || event.IntValue1 == p.Monster) && countAndRoll(c, p.Chance, p.Count);
}

// ---- registration

// Registers a trigger with its parameters and the event that it listens to.
template<class Params> bool on(ESkillTrigger kind, EventTarget target, ESkillTrigger event, bool oncePerFrame = false) {
  TriggerKinds::add({.Member = kind,
                     .Event = event,
                     .Parameters = describeParams<Params>(),
                     .FiresOn = [](const TriggerContext& c,
                                   const SkillTriggerData& event) { return firesOn(c, event, c.params<Params>()); },
                     .Hands = target,
                     .OncePerFrame = oncePerFrame});
  return true;
}
template<class Params> bool on(ESkillTrigger kind, EventTarget target = EventTarget::None) {
  return on<Params>(kind, target, kind);
}

constexpr EventTarget kNoTarget = EventTarget::None, kCreature = EventTarget::Creature,
                      kPosition = EventTarget::Position;
// Handles only one event a frame, because a gun may report an empty clip or a reload several times.
constexpr bool kOncePerFrame = true;

[[maybe_unused]] const bool kTriggers[] = {
    on<Hurt>(OnHit),
    on<BulletHit>(BulletHitEnemy, kCreature),
    on<SummonHit>(SummonHitEnemy, kCreature),
    on<ByChance>(OnShootLastBullet, kNoTarget, OnShootLastBullet, kOncePerFrame),
    on<Bullets>(OnShootBulletCount, kPosition),
    on<ByChance>(OnReload, kNoTarget, OnReload, kOncePerFrame),
    on<ByChance>(AfterReload, kNoTarget, AfterReload, kOncePerFrame),
    on<BuffAdded>(AddBuffToEnemy, kCreature),
    on<Kill>(KillEnemy, kCreature),
    on<BuffKill>(KillEnemyViaBuff, kCreature),
    on<SkillCast>(AfterSkillCast, kPosition),
    on<HpFell>(OnHpLessThan, kNoTarget, HpChange),
    on<HpRose>(OnHpMoreThan, kNoTarget, HpChange),
    on<HpLost>(OnHpLoss, kNoTarget, HpChange),
    on<ByChance>(AfterCure),
    on<Counted>(OnMove1M),
    on<Counted>(OnPickupExp),
    on<Counted>(OnPickupGold),
    on<HeartPicked>(OnPickHp),
    on<Counted>(OnLevelUp),
    on<Bullets>(OnAddClip),
    on<Counted>(OnShieldBreak),
    on<ByChance>(OnDead),
    on<Always>(OnRevive),
    on<Bounce>(OnBulletBounce, kPosition),
    on<OfBullet>(OnBulletPene, kPosition),
    on<OfBullet>(OnBulletExplosion, kPosition),
    on<OfBullet>(OnTrapTrigger),
    on<Counted>(OnCrit, kCreature),
    on<Counted>(OnSummonCrit, kCreature),
    on<Summoned>(OnSummonMonster),
    on<Always>(OnHeartToBlackCure),
    on<DotHit>(OnDotHitEnemy, kCreature),
};

// Returns the part of the event that is passed to the target selection.
SkillTargetTags makeTargetTags(const TriggerContext& c, const TriggerKind& kind, const SkillTriggerData& event) {
  SkillTargetTags tags;
  if (kind.Hands == kCreature) tags.EntityValue = event.EntityValue;
  if (kind.Hands == kPosition) tags.PosValue = event.Pos;
  if (kind.Member == AfterSkillCast) tags.CastDelay = c.params<SkillCast>().Delay;
  return tags;
}

} // namespace

void fireForEvents(const TriggerContext& context, const List<SkillTriggerData>& events) {
  const TriggerKind* kind = TriggerKinds::find(context.config.Trigger.Method);
  if (!kind) return;
  for (const SkillTriggerData& event : events) {
    if (kind->FiresOn(context, event)) context.fire(makeTargetTags(context, *kind, event));
    if (kind->OncePerFrame) return;
  }
}

} // namespace Combat
