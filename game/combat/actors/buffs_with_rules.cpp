// Buff types that do more than add a modifier: clip size, damaging auras, size of summons, wind, and status effects.
#include "engine/base/log.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/buff_types.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/actors/states.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/damage_helper.h"

#include <cmath>
#include <cstdlib>

namespace Combat {
namespace {

// ---- clip size. When one of these buffs ends, the gun recalculates its capacity from the remaining buffs.

void sendToGun(const BuffContext& c, const GunEvents& event) {
  const Entity gun = c.world.get<CreatureProperties>(c.buff.Master)->EquipGun;
  if (c.world.get<GunProperties>(gun) != nullptr) c.world.frameEnd.append(gun, event);
}

struct ClipCount {
  int AddValue = 0;    // bullets added to the clip capacity
  float AddFactor = 0; // relative change of the clip capacity
  FIELDS(ClipCount, AddValue, AddFactor)
};
// Applies the effect of the buff, or undoes it if c.remove is set. Like every `change` in this file, this function is
// called when a buff of its type starts, gains a layer or ends.
void change(const BuffContext& c, const ClipCount& p) {
  writeRow(c, makeRow(p));
  if (c.remove) return sendToGun(c, {.Type = EGunEvent::ResetClip});
  if (BuffHelper::HasRow(c.world, c.buff.Master, ::BuffType::ForceSetClipCount)) return;

  const GunProperties* const gun = GunHelper::GetGun(c.world, c.buff.Master);
  if (gun == nullptr) return;
  const int bonus =
      toInt(BuffHelper::CalcFactor(static_cast<float>(gun->MaxClipOrigin), std::abs(p.AddFactor))) - gun->MaxClipOrigin;
  int delta = p.AddValue + (p.AddFactor < 0 ? -bonus : bonus);
  if (delta < 0 && std::abs(p.AddValue) >= gun->MaxClip) delta = 1 - gun->MaxClip; // leaves a capacity of 1
  sendToGun(c, {.Type = EGunEvent::AddClip, .Param2 = static_cast<float>(delta)});
}
BUFF(ClipCount)

struct ForceSetClipCount {
  int FloatParam = 0; // new clip capacity, in bullets
  FIELDS(ForceSetClipCount, FloatParam)
};
void change(const BuffContext& c, const ForceSetClipCount& p) {
  writeRow(c, makeRow(p));
  sendToGun(c, {.Type = EGunEvent::ResetClip});
}
BUFF(ForceSetClipCount)

// ---- damaging auras

struct GenerateCollisionDamage {
  EDamageCalc Calc{}; // what the damage is calculated from
  float Factor = 0;   // share of that value that one hit deals
  float Interval = 0; // seconds until a victim can be hit again
  float Range = 0;    // radius, multiplied by the creature's scale
  FIELDS(GenerateCollisionDamage, Calc, Factor, Interval, Range)
};
// Adds the damaging aura to the creature, or removes it when the buff ends.
void change(const BuffContext& c, const GenerateCollisionDamage& p) {
  auto* const rows = c.world.get<List<BuffCollisionDamage>>(c.buff.Master);
  if (rows == nullptr)
    return log(Log::Error, "Collision damage buff ignored: the creature has no BuffCollisionDamage list");
  if (c.remove) removeRows(*rows, c.buff.BuffId);
  else
    rows->push(
        {.BuffId = c.buff.BuffId, .DamageCalc = p.Calc, .Factor = p.Factor, .Interval = p.Interval, .Range = p.Range});
  c.world.setEnabled<List<BuffCollisionDamage>>(c.buff.Master, !rows->empty());
}
BUFF(GenerateCollisionDamage)

// ---- the size of summons

struct SummonScale {
  RowOf<"Monster"> CheckInt1; // summons of this monster id, 0: all summons
  float AddFactor = 0;        // added size, as a share of the original size
  FIELDS(SummonScale, CheckInt1, AddFactor)
};
// Resizes the creature's summons, or restores their size when the buff ends.
void change(const BuffContext& c, const SummonScale& p) {
  float delta = p.AddFactor;
  if (c.remove) {
    delta = 0;
    if (const auto* const rows = c.world.get<List<BuffData>>(c.buff.Master))
      for (const BuffData& row : *rows)
        if (row.BuffId == c.buff.BuffId) delta -= row.AddFactor;
  }
  const auto* const summons = c.world.get<List<SummonEntities>>(c.buff.Master);
  if (delta != 0 && summons != nullptr)
    for (const SummonEntities& summon : *summons) {
      const CreatureProperties* const creature = c.world.get<CreatureProperties>(summon.Value);
      if (creature != nullptr && (p.CheckInt1 == 0 || creature->MonsterId == p.CheckInt1))
        c.world.frameEnd.append(summon.Value, CreatureEvents{.Type = ECreatureEvent::AddScale, .Param1 = delta});
    }
  writeRow(c, makeRow(p));
}
BUFF(SummonScale)

// ---- the mission's wind

struct MissionBuff_Wind {
  float Least = 0, Most = 0; // lowest and highest speed of the wind, in units per second
  FIELDS(MissionBuff_Wind, Least, Most)
};
// Chooses a random direction (FloatParam) and speed (AddFactor) for the wind.
void change(const BuffContext& c, const MissionBuff_Wind& p) {
  RandomSeeds& random = *c.world.singleton<RandomSeeds>();
  BuffData row;
  row.FloatParam = 360 * random.unit();
  row.AddFactor = random.range(p.Least, p.Most);
  writeRow(c, row);
}
BUFF(MissionBuff_Wind)

// ---- statuses: damage over time, and freezing

float tickInterval(const BuffContext& c, const Status& p) {
  // A curse deals its damage once, just before it ends.
  float interval = c.world.get<BuffTimeProperty>(c.entity)->ContTime - 0.05f;
  if (c.config.BuffType != ::BuffType::Curse) {
    const BuffResult sum = BuffHelper::GetBuffResult(c.world, CreatureHelper::OwnerOf(c.world, c.buff.Attacker),
                                                     ::BuffType::AttackerDotInterval, {.checkInt = c.buff.BuffId});
    interval = BuffHelper::CalcFactor(p.Interval, sum.AddFactor);
  }
  return interval > 0 ? interval : 1;
}

void addDot(const BuffContext& c, const Status& p, List<BuffDotDamage>& rows) {
  const CreatureProperties* const attacker = c.world.get<CreatureProperties>(c.buff.Attacker);
  if (attacker == nullptr) return log(Log::Error, "Damage over time ignored: its attacker no longer exists");

  float factor = p.Factor;
  if (factor <= 0) {
    const bool isSmall = c.world.get<CreatureProperties>(c.buff.Master)->Type == ECreatureType::Small;
    const BuffResult active = BuffHelper::GetBuffResult(c.world, c.buff.Attacker, ::BuffType::ActiveDotDamage,
                                                        {.checkInt = c.buff.BuffId, .hasBool = isSmall});
    if (active.HasMatch) factor = active.Param1;
  }
  const DamageResult tick = DamageHelper::CalcDamage(c.world, c.buff.Master,
                                                     {.DamageType = c.config.DamageType,
                                                      .From = EDamageFrom::Buff,
                                                      .FromParam = static_cast<int>(c.config.BuffType),
                                                      .Attacker = c.buff.Attacker,
                                                      .Calc = p.Calc,
                                                      .Factor = factor,
                                                      .AtkValue = {1, 0, attacker->AtkValue.Team}});
  for (BuffDotDamage& row : rows)
    if (row.BuffType == c.config.BuffType) {
      row.Damage += tick.Damage;
      return;
    }
  rows.push({.BuffId = c.buff.BuffId,
             .Interval = tickInterval(c, p),
             .Damage = tick.Damage,
             .DamageFactor = 1,
             .Attacker = c.buff.Attacker,
             .BuffType = c.config.BuffType,
             .Percent = tick.Percent});
}

int countModifiers(const BuffContext& c, ::BuffType type) {
  int count = 0;
  if (const auto* const rows = c.world.get<List<BuffData>>(c.buff.Master))
    for (const BuffData& row : *rows) count += row.BuffType == type;
  return count;
}

// Freezes the creature while it has at least one Freeze or Paralysis modifier.
void freeze(const BuffContext& c) {
  writeRow(c, BuffData{});
  const int paralysed = countModifiers(c, ::BuffType::Paralysis), frozen = countModifiers(c, ::BuffType::Freeze);
  if (!c.remove && paralysed + frozen == 1)
    c.world.frameEnd.append(
        c.buff.Master, CreatureEvents{.Type = ECreatureEvent::EnterFreeze, .Param1 = paralysed >= 1 ? 1.0f : 0.0f});
  if (c.remove && paralysed + frozen == 0)
    c.world.frameEnd.append(c.buff.Master, CreatureEvents{.Type = ECreatureEvent::RemoveFreeze});
}

struct Dot : Status {}; // damage over time
// Adds the damage over time to the creature, or removes it when the buff ends.
void change(const BuffContext& c, const Dot& p) {
  if (auto* const rows = c.world.get<List<BuffDotDamage>>(c.buff.Master)) {
    if (c.remove) removeRows(*rows, c.buff.BuffId);
    else addDot(c, p, *rows);
    c.world.setEnabled<List<BuffDotDamage>>(c.buff.Master, !rows->empty());
  } else log(Log::Error, "Damage over time ignored: the creature has no BuffDotDamage list");
  if (c.config.BuffType == ::BuffType::Freeze || c.config.BuffType == ::BuffType::Paralysis) freeze(c);
}
BUFFS(Dot, Curse, FireDot, Freeze, Paralysis, PoisonDot)

} // namespace
} // namespace Combat
