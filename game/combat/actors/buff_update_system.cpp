// Buffs at work: they write their rows onto their master, take them off when their time is up, and tell about it.
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/buff_rows.h"
#include "game/combat/actors/gun_helper.h"
#include "game/combat/actors/loop_effect.h"
#include "game/combat/actors/states.h"
#include "game/combat/actors/systems.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/creature_helper.h"
#include "game/combat/world/damage_helper.h"
#include "game/combat/world/requests.h"
#include "game/shell/data_transfer.h"

#include <cmath>
#include <cstdlib>

namespace Combat {
namespace {

// One event of one buff. What is not a removal adds.
struct Moment {
  World& world;
  Entity entity;
  BuffProperties& buff;
  const BuffConfig& config;
  bool remove;
};

template<class Row> void dropRows(List<Row>& rows, int buffId) {
  for (std::size_t i = rows.size(); i-- > 0;)
    if (rows[i].BuffId == buffId) rows.removeAt(i);
}

// Adds the row, or takes all rows of the buff away.
void writeRow(const Moment& m, const BuffData& row) {
  auto* const rows = m.world.get<List<BuffData>>(m.buff.Master);
  if (rows == nullptr) return;
  if (m.remove) dropRows(*rows, m.buff.BuffId);
  else rows->push(row);
  if (BuffRowIndex* const index = m.world.get<BuffRowIndex>(m.buff.Master)) index->Rows = 0;
}

void writeRow(const Moment& m, const BuffAppendData& row) {
  auto* const rows = m.world.get<List<BuffAppendData>>(m.buff.Master);
  if (rows == nullptr) return;
  if (m.remove) dropRows(*rows, m.buff.BuffId);
  else rows->push(row);
}

BuffData plainRow(const Moment& m) { return {.BuffType = m.config.BuffType, .BuffId = m.buff.BuffId}; }

int countRows(const Moment& m, ::BuffType type) {
  int count = 0;
  if (const auto* const rows = m.world.get<List<BuffData>>(m.buff.Master))
    for (const BuffData& row : *rows) count += row.BuffType == type;
  return count;
}

// ---- clips. A buff that ends lets the gun count its clip anew, so that nothing is left of a bonus or of a limit.

void sendToGun(const Moment& m, const GunEvents& event) {
  const Entity gun = m.world.get<CreatureProperties>(m.buff.Master)->EquipGun;
  if (m.world.get<GunProperties>(gun) != nullptr) m.world.frameEnd.append(gun, event);
}

void changeClip(const Moment& m) {
  const int value = toInt(m.config.Param1);
  const float factor = static_cast<float>(m.config.Param2);
  writeRow(m, {.BuffType = m.config.BuffType,
               .BuffId = m.buff.BuffId,
               .AddFactor = factor,
               .AddValue = static_cast<float>(value)});
  if (m.remove) return sendToGun(m, {.Type = EGunEvent::ResetClip});
  if (BuffHelper::HasRow(m.world, m.buff.Master, ::BuffType::ForceSetClipCount)) return;

  const GunProperties* const gun = GunHelper::GetGun(m.world, m.buff.Master);
  if (gun == nullptr) return;
  const int share =
      toInt(BuffHelper::CalcFactor(static_cast<float>(gun->MaxClipOrigin), std::abs(factor))) - gun->MaxClipOrigin;
  int change = value + (factor < 0 ? -share : share);
  if (change < 0 && std::abs(value) >= gun->MaxClip) change = 1 - gun->MaxClip; // one bullet stays
  sendToGun(m, {.Type = EGunEvent::AddClip, .Param2 = static_cast<float>(change)});
}

// ---- other rules of their own

void makeAura(const Moment& m) {
  auto* const rows = m.world.get<List<BuffCollisionDamage>>(m.buff.Master);
  if (rows == nullptr) return log(Log::Error, "A creature without a list for auras got one");
  if (m.remove) dropRows(*rows, m.buff.BuffId);
  else
    rows->push({.BuffId = m.buff.BuffId,
                .DamageCalc = static_cast<EDamageCalc>(toInt(m.config.Param1)),
                .Factor = static_cast<float>(m.config.Param2),
                .Interval = static_cast<float>(m.config.Param3),
                .Range = static_cast<float>(m.config.Param4)});
  m.world.set<List<BuffCollisionDamage>>(m.buff.Master, !rows->empty());
}

void scaleSummons(const Moment& m) {
  const int monsterId = toInt(m.config.Param1);
  float change = static_cast<float>(m.config.Param2);
  if (m.remove) {
    change = 0;
    if (const auto* const rows = m.world.get<List<BuffData>>(m.buff.Master))
      for (const BuffData& row : *rows)
        if (row.BuffId == m.buff.BuffId) change -= row.AddFactor;
  }
  const auto* const summons = m.world.get<List<SummonEntities>>(m.buff.Master);
  if (change != 0 && summons != nullptr)
    for (const SummonEntities& summon : *summons) {
      const CreatureProperties* const creature = m.world.get<CreatureProperties>(summon.Value);
      if (creature != nullptr && (monsterId == 0 || creature->MonsterId == monsterId))
        m.world.frameEnd.append(summon.Value, CreatureEvents{.Type = ECreatureEvent::AddScale, .Param1 = change});
    }
  BuffData row = plainRow(m);
  row.CheckInt1 = monsterId;
  row.AddFactor = static_cast<float>(m.config.Param2);
  writeRow(m, row);
}

void raiseWind(const Moment& m) {
  RandomSeeds& random = *m.world.one<RandomSeeds>();
  BuffData row = plainRow(m);
  row.FloatParam = 360 * random.unit();
  row.AddFactor = random.range(static_cast<float>(m.config.Param1), static_cast<float>(m.config.Param2));
  writeRow(m, row);
}

// ---- statuses: damage over time, and standing still

float tickInterval(const Moment& m) {
  // A curse strikes once, just before it ends.
  float interval = m.world.get<BuffTimeProperty>(m.entity)->ContTime - 0.05f;
  if (m.config.BuffType != ::BuffType::Curse) {
    const BuffResult sum = BuffHelper::GetBuffResult(m.world, CreatureHelper::OwnerOf(m.world, m.buff.Attacker),
                                                     ::BuffType::AttackerDotInterval, {.checkInt = m.buff.BuffId});
    interval = BuffHelper::CalcFactor(static_cast<float>(m.config.Param3), sum.AddFactor);
  }
  return interval > 0 ? interval : 1;
}

void addDot(const Moment& m, List<BuffDotDamage>& rows) {
  const CreatureProperties* const attacker = m.world.get<CreatureProperties>(m.buff.Attacker);
  if (attacker == nullptr)
    return log(Log::Error, compose("Buff {0} deals damage, but its attacker is gone", m.buff.BuffId));

  float factor = static_cast<float>(m.config.Param2);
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
                                                      .Calc = static_cast<EDamageCalc>(toInt(m.config.Param1)),
                                                      .Factor = factor,
                                                      .AtkValue = {1, 0, attacker->AtkValue.Team}});
  for (BuffDotDamage& row : rows)
    if (row.BuffType == m.config.BuffType) {
      row.Damage += tick.Damage;
      return;
    }
  rows.push({.BuffId = m.buff.BuffId,
             .Interval = tickInterval(m),
             .Damage = tick.Damage,
             .DamageFactor = 1,
             .Attacker = m.buff.Attacker,
             .BuffType = m.config.BuffType,
             .Percent = tick.Percent});
}

// The creature stands still as long as one of its rows says so.
void freeze(const Moment& m) {
  writeRow(m, plainRow(m));
  const int paralysed = countRows(m, ::BuffType::Paralysis), frozen = countRows(m, ::BuffType::Freeze);
  if (!m.remove && paralysed + frozen == 1)
    m.world.frameEnd.append(
        m.buff.Master, CreatureEvents{.Type = ECreatureEvent::EnterFreeze, .Param1 = paralysed >= 1 ? 1.0f : 0.0f});
  if (m.remove && paralysed + frozen == 0)
    m.world.frameEnd.append(m.buff.Master, CreatureEvents{.Type = ECreatureEvent::RemoveFreeze});
}

void changeStatus(const Moment& m) {
  if (auto* const rows = m.world.get<List<BuffDotDamage>>(m.buff.Master)) {
    if (m.remove) dropRows(*rows, m.buff.BuffId);
    else addDot(m, *rows);
    m.world.set<List<BuffDotDamage>>(m.buff.Master, !rows->empty());
  } else log(Log::Error, "A creature without a list for damage over time got some");
  if (m.config.BuffType == ::BuffType::Freeze || m.config.BuffType == ::BuffType::Paralysis) freeze(m);
}

void applyType(const Moment& m) {
  switch (m.config.BuffType) {
  case ::BuffType::ClipCount: return changeClip(m);
  case ::BuffType::ForceSetClipCount:
    writeRow(m, *ModifierOf(m.config));
    return sendToGun(m, {.Type = EGunEvent::ResetClip});
  case ::BuffType::GenerateCollisionDamage: return makeAura(m);
  case ::BuffType::SummonScale: return scaleSummons(m);
  case ::BuffType::MissionBuff_Wind: return raiseWind(m);
  case ::BuffType::Curse:
  case ::BuffType::FireDot:
  case ::BuffType::Freeze:
  case ::BuffType::Paralysis:
  case ::BuffType::PoisonDot: return changeStatus(m);
  default: break;
  }
  if (const auto row = ModifierOf(m.config)) writeRow(m, *row);
  else if (const auto passedOn = PassedOnBy(m.config)) writeRow(m, *passedOn);
  else
    log(Log::Error,
        compose("Buff {0} has a type without effect: {1}", m.config.Id, static_cast<int>(m.config.BuffType)));
}

// ---- what an event does besides

// The fight counts how often the hero sets something on fire, and so on.
std::optional<EEventCommand> noticeOf(::BuffType type) {
  switch (type) {
  case ::BuffType::Curse: return EEventCommand::VirusMonster;
  case ::BuffType::FireDot: return EEventCommand::FireMonster;
  case ::BuffType::Freeze: return EEventCommand::IceMonster;
  case ::BuffType::PoisonDot: return EEventCommand::PoisonMonster;
  default: return std::nullopt;
  }
}

void tellAttacker(const Moment& m, bool overlap) {
  const Entity owner = CreatureHelper::OwnerOf(m.world, m.buff.Attacker);
  SkillHelper::DoSkillTrigger(m.world, owner,
                              {.Type = ESkillTrigger::AddBuffToEnemy,
                               .EntityValue = m.buff.Master,
                               .IntValue1 = m.buff.BuffId,
                               .BoolValue1 = overlap});
  const auto notice = noticeOf(m.config.BuffType);
  if (!overlap && notice && owner && owner == LocalPlayer(m.world))
    m.world.frameEnd.append(owner, UIUpdateBuffer{*notice});
}

void addLayer(const Moment& m) {
  if (!m.config.OverlapBanTime) m.world.get<BuffTimeProperty>(m.entity)->StartTime = m.world.one<GlobalTime>()->Time;
  m.buff.Layer += 1;
  tellAttacker(m, true);
}

void end(const Moment& m) {
  LoopEffect::End(m.world, m.buff.Master, m.buff.LoopEffectUid);
  const LocalTransform* const place = m.world.get<LocalTransform>(m.buff.Master);
  if (m.config.RemoveEffectId > 0 && place != nullptr)
    Request(m.world, EffectCreateBuffer{.ResourceId = m.config.RemoveEffectId, .Pos = place->position});

  // The creature is free of the buff at once: whoever applies it again makes a new one instead of adding a layer to
  // this.
  if (auto* const buffs = m.world.get<List<BuffEntities>>(m.buff.Master))
    for (std::size_t i = buffs->size(); i-- > 0;)
      if ((*buffs)[i].Value == m.entity) buffs->removeAt(i);
  RequestDestroy(m.world, m.entity);
}

} // namespace

void BuffRemoveSystem::run(World& world) {
  const GlobalTime& clock = *world.one<GlobalTime>();
  world.each<BuffTimeProperty>([&](Entity buff, BuffTimeProperty& time) {
    if (time.ContTime <= 0 || clock.Time - time.StartTime <= time.ContTime) return;
    time.ContTime = 0; // so that it is removed once
    world.frameEnd.append(buff, BuffUpdateBuffer{EBuffUpdate::Remove});
  });
}

void BuffUpdateSystem::run(World& world) {
  world.each<List<BuffUpdateBuffer>, BuffProperties>(
      [&](Entity entity, List<BuffUpdateBuffer>& events, BuffProperties& buff) {
        const BuffConfig* const config = CacheHelper::GetBuffConfig(world, buff.BuffId);
        if (config == nullptr) return;
        if (world.get<CreatureProperties>(buff.Master) == nullptr) return RequestDestroy(world, entity);

        // The newest first: a removal that waits beside a new layer has the last word.
        while (!events.empty()) {
          const EBuffUpdate event = events.back().Value;
          events.removeAt(events.size() - 1);
          const Moment moment{world, entity, buff, *config, event == EBuffUpdate::Remove};
          applyType(moment);
          switch (event) {
          case EBuffUpdate::Add: tellAttacker(moment, false); break;
          case EBuffUpdate::Overlap: addLayer(moment); break;
          case EBuffUpdate::Remove: return end(moment); // whatever else waits would write rows that nobody takes off
          default: log(Log::Error, compose("Buff {0} got an unknown event: {1}", buff.BuffId, static_cast<int>(event)));
          }
        }
        world.set<List<BuffUpdateBuffer>>(entity, false);
      });
}

void CreatureDebuffCdSystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<Any<List<DebuffCd>>, CreatureProperties>(
      [&](Entity entity, List<DebuffCd>& waiting, const CreatureProperties& creature) {
        if (creature.InDead) waiting.clear();
        for (std::size_t i = waiting.size(); i-- > 0;) {
          if (BuffHelper::CheckHasBuffId(world, waiting[i].BuffId, entity)) continue; // counts from its end on
          waiting[i].Cont -= dt;
          if (waiting[i].Cont <= 0) waiting.removeAt(i);
        }
      });
}

} // namespace Combat
