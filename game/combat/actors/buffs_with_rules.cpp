// Buff types with more effects than a modifier: clip size, damaging auras, size of summons, wind, and the statuses.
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

// ---- clip size. When such a buff ends, the gun recalculates its capacity from the remaining buffs.

void sendToGun(const BuffContext& m, const GunEvents& event) {
  const Entity gun = m.world.get<CreatureProperties>(m.buff.Master)->EquipGun;
  if (m.world.get<GunProperties>(gun) != nullptr) m.world.frameEnd.append(gun, event);
}

struct ClipCount {
  int AddValue = 0;
  float AddFactor = 0;
  FIELDS(ClipCount, AddValue, AddFactor)
};
void change(const BuffContext& m, const ClipCount& p) {
  writeRow(m, makeRow(p));
  if (m.remove) return sendToGun(m, {.Type = EGunEvent::ResetClip});
  if (BuffHelper::HasRow(m.world, m.buff.Master, ::BuffType::ForceSetClipCount)) return;

  const GunProperties* const gun = GunHelper::GetGun(m.world, m.buff.Master);
  if (gun == nullptr) return;
  const int share =
      toInt(BuffHelper::CalcFactor(static_cast<float>(gun->MaxClipOrigin), std::abs(p.AddFactor))) - gun->MaxClipOrigin;
  int more = p.AddValue + (p.AddFactor < 0 ? -share : share);
  if (more < 0 && std::abs(p.AddValue) >= gun->MaxClip) more = 1 - gun->MaxClip; // keeps a capacity of 1
  sendToGun(m, {.Type = EGunEvent::AddClip, .Param2 = static_cast<float>(more)});
}
BUFF(ClipCount)

struct ForceSetClipCount {
  int FloatParam = 0; // bullets
  FIELDS(ForceSetClipCount, FloatParam)
};
void change(const BuffContext& m, const ForceSetClipCount& p) {
  writeRow(m, makeRow(p));
  sendToGun(m, {.Type = EGunEvent::ResetClip});
}
BUFF(ForceSetClipCount)

// ---- damaging auras

struct GenerateCollisionDamage {
  EDamageCalc Calc{};
  float Factor = 0;
  float Interval = 0; // seconds until a victim can be hit again
  float Range = 0;    // radius, multiplied by the creature's scale
  FIELDS(GenerateCollisionDamage, Calc, Factor, Interval, Range)
};
void change(const BuffContext& m, const GenerateCollisionDamage& p) {
  auto* const rows = m.world.get<List<BuffCollisionDamage>>(m.buff.Master);
  if (rows == nullptr)
    return log(Log::Error, "Collision damage buff ignored: the creature has no BuffCollisionDamage list");
  if (m.remove) removeRows(*rows, m.buff.BuffId);
  else
    rows->push(
        {.BuffId = m.buff.BuffId, .DamageCalc = p.Calc, .Factor = p.Factor, .Interval = p.Interval, .Range = p.Range});
  m.world.setEnabled<List<BuffCollisionDamage>>(m.buff.Master, !rows->empty());
}
BUFF(GenerateCollisionDamage)

// ---- the size of summons

struct SummonScale {
  RowOf<"Monster"> CheckInt1; // 0: all
  float AddFactor = 0;
  FIELDS(SummonScale, CheckInt1, AddFactor)
};
void change(const BuffContext& m, const SummonScale& p) {
  float more = p.AddFactor;
  if (m.remove) {
    more = 0;
    if (const auto* const rows = m.world.get<List<BuffData>>(m.buff.Master))
      for (const BuffData& row : *rows)
        if (row.BuffId == m.buff.BuffId) more -= row.AddFactor;
  }
  const auto* const summons = m.world.get<List<SummonEntities>>(m.buff.Master);
  if (more != 0 && summons != nullptr)
    for (const SummonEntities& summon : *summons) {
      const CreatureProperties* const creature = m.world.get<CreatureProperties>(summon.Value);
      if (creature != nullptr && (p.CheckInt1 == 0 || creature->MonsterId == p.CheckInt1))
        m.world.frameEnd.append(summon.Value, CreatureEvents{.Type = ECreatureEvent::AddScale, .Param1 = more});
    }
  writeRow(m, makeRow(p));
}
BUFF(SummonScale)

// ---- the mission's wind

struct MissionBuff_Wind {
  float Least = 0, Most = 0; // units a second
  FIELDS(MissionBuff_Wind, Least, Most)
};
void change(const BuffContext& m, const MissionBuff_Wind& p) {
  RandomSeeds& random = *m.world.singleton<RandomSeeds>();
  BuffData row;
  row.FloatParam = 360 * random.unit();
  row.AddFactor = random.range(p.Least, p.Most);
  writeRow(m, row);
}
BUFF(MissionBuff_Wind)

// ---- statuses: damage over time, and freezing

float tickInterval(const BuffContext& m, const Status& p) {
  // A curse strikes once, just before it ends.
  float interval = m.world.get<BuffTimeProperty>(m.entity)->ContTime - 0.05f;
  if (m.config.BuffType != ::BuffType::Curse) {
    const BuffResult sum = BuffHelper::GetBuffResult(m.world, CreatureHelper::OwnerOf(m.world, m.buff.Attacker),
                                                     ::BuffType::AttackerDotInterval, {.checkInt = m.buff.BuffId});
    interval = BuffHelper::CalcFactor(p.Interval, sum.AddFactor);
  }
  return interval > 0 ? interval : 1;
}

void addDot(const BuffContext& m, const Status& p, List<BuffDotDamage>& rows) {
  const CreatureProperties* const attacker = m.world.get<CreatureProperties>(m.buff.Attacker);
  if (attacker == nullptr) return log(Log::Error, "Damage over time ignored: its attacker no longer exists");

  float factor = p.Factor;
  if (factor <= 0) {
    const bool small = m.world.get<CreatureProperties>(m.buff.Master)->Type == ECreatureType::Small;
    const BuffResult active = BuffHelper::GetBuffResult(m.world, m.buff.Attacker, ::BuffType::ActiveDotDamage,
                                                        {.checkInt = m.buff.BuffId, .hasBool = small});
    if (active.BHas) factor = active.Param1;
  }
  const DamageResult tick = DamageHelper::CalcDamage(m.world, m.buff.Master,
                                                     {.DamageType = m.config.DamageType,
                                                      .From = EDamageFrom::Buff,
                                                      .FromParam = static_cast<int>(m.config.BuffType),
                                                      .Attacker = m.buff.Attacker,
                                                      .Calc = p.Calc,
                                                      .Factor = factor,
                                                      .AtkValue = {1, 0, attacker->AtkValue.Team}});
  for (BuffDotDamage& row : rows)
    if (row.BuffType == m.config.BuffType) {
      row.Damage += tick.Damage;
      return;
    }
  rows.push({.BuffId = m.buff.BuffId,
             .Interval = tickInterval(m, p),
             .Damage = tick.Damage,
             .DamageFactor = 1,
             .Attacker = m.buff.Attacker,
             .BuffType = m.config.BuffType,
             .Percent = tick.Percent});
}

int countRows(const BuffContext& m, ::BuffType type) {
  int count = 0;
  if (const auto* const rows = m.world.get<List<BuffData>>(m.buff.Master))
    for (const BuffData& row : *rows) count += row.BuffType == type;
  return count;
}

// Freezes the creature while it has at least one Freeze or Paralysis modifier.
void freeze(const BuffContext& m) {
  writeRow(m, BuffData{});
  const int paralysed = countRows(m, ::BuffType::Paralysis), frozen = countRows(m, ::BuffType::Freeze);
  if (!m.remove && paralysed + frozen == 1)
    m.world.frameEnd.append(
        m.buff.Master, CreatureEvents{.Type = ECreatureEvent::EnterFreeze, .Param1 = paralysed >= 1 ? 1.0f : 0.0f});
  if (m.remove && paralysed + frozen == 0)
    m.world.frameEnd.append(m.buff.Master, CreatureEvents{.Type = ECreatureEvent::RemoveFreeze});
}

struct Dot : Status {};
void change(const BuffContext& m, const Dot& p) {
  if (auto* const rows = m.world.get<List<BuffDotDamage>>(m.buff.Master)) {
    if (m.remove) removeRows(*rows, m.buff.BuffId);
    else addDot(m, p, *rows);
    m.world.setEnabled<List<BuffDotDamage>>(m.buff.Master, !rows->empty());
  } else log(Log::Error, "Damage over time ignored: the creature has no BuffDotDamage list");
  if (m.config.BuffType == ::BuffType::Freeze || m.config.BuffType == ::BuffType::Paralysis) freeze(m);
}
BUFFS(Dot, Curse, FireDot, Freeze, Paralysis, PoisonDot)

} // namespace
} // namespace Combat
