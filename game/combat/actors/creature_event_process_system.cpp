// Handles the events that systems queue on creatures instead of changing them directly.
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/bullets.h"
#include "game/combat/actors/guns.h"
#include "game/combat/actors/loop_effect.h"
#include "game/combat/actors/states.h"
#include "game/combat/actors/systems.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/factory_helper.h"
#include "game/shell/data_transfer.h"

#include <algorithm>
#include <cmath>

namespace Combat {
namespace {

struct EventContext {
  World& world;
  Entity entity;
  CreatureProperties& creature;
  LocalTransform& transform;
  const CreatureEvents& event;

  bool flag(float param) const { return toInt(param) == 1; }
  bool hasBuff(::BuffType type) const { return BuffHelper::HasRow(world, entity, type); }
  template<class T> void send(T element) const { world.frameEnd.append(entity, std::move(element)); }
  void showHp() const { send(HybridEvent{EHybridEvent::UpdateHp, creature.CurHp, creature.MaxHp, creature.ExtraHp}); }
};

void addForce(const EventContext& m) {
  RepelTag* const repel = m.world.get<RepelTag>(m.entity);
  RepelCdTag& cd = *m.world.get<RepelCdTag>(m.entity);
  if (m.world.isEnabled<DisableHitForceTag>(m.entity) || m.creature.RepelDistFactor <= 0 || !cd.CanRepel ||
      repel == nullptr || m.world.isEnabled<RepelTag>(m.entity))
    return;
  repel->HitForce = m.event.ParamFloat3 * m.creature.RepelDistFactor;
  m.world.setEnabled<RepelTag>(m.entity, true);
  cd.Timer = cd.Max;
  cd.CanRepel = false;
}

void addShield(const EventContext& m) {
  Shield& shield = m.creature.Shield;
  shield.EffectId = toInt(m.event.Param3);
  if (shield.ShieldEffectUid == 0) shield.ShieldEffectUid = LoopEffect::Start(m.world, m.entity, shield.EffectId);
  shield.MaxValue = m.event.Param1 + static_cast<float>(toInt(m.event.Param2 * m.creature.MaxHp));
  shield.Value = shield.MaxValue;
  shield.BreakSound = toInt(m.event.Param4);
}

void tint(const EventContext& m, float fps, vec4 colour, float strength) {
  if (MatCommon* const view = m.world.get<MatCommon>(m.entity)) view->FpsFactor = fps;
  if (MatBlend* const blend = m.world.get<MatBlend>(m.entity)) {
    blend->Color = colour;
    blend->Value = strength;
  }
}

void enterFreeze(const EventContext& m) {
  m.creature.InFreeze = true;
  tint(m, 0, m.flag(m.event.Param1) ? vec4(1, 1, 0, 1) : vec4(0, 0.8f, 1, 1), 0.3f);
}

void removeFreeze(const EventContext& m) {
  m.creature.InFreeze = false;
  const bool stillPaused =
      m.world.singleton<GlobalMonsterPause>()->InMonsterPause && m.world.get<MonsterProperties>(m.entity) != nullptr;
  tint(m, stillPaused ? 0 : 1, vec4(1), 0);
}

void cure(const EventContext& m) {
  const auto trigger = [&](ESkillTrigger type) { SkillHelper::DoSkillTrigger(m.world, m.entity, {.Type = type}); };
  if (m.hasBuff(::BuffType::HeartToBlack)) {
    trigger(ESkillTrigger::AfterCure);
    return trigger(ESkillTrigger::OnHeartToBlackCure);
  }
  if (m.hasBuff(::BuffType::DisableHp)) return;

  CreatureProperties& creature = m.creature;
  float amount = m.event.Param2 + std::ceil(m.event.Param1 * creature.MaxHp);
  amount = static_cast<float>(toInt(BuffHelper::CalcFactor(
      amount, BuffHelper::GetBuffResult(m.world, m.entity, ::BuffType::CureHpFactor).AddFactor)));
  const float before = creature.CurHp, total = creature.MaxHp + creature.ExtraHp;
  creature.CurHp = std::min(creature.CurHp + amount, creature.MaxHp);
  const float totalBefore = before + creature.ExtraHp, totalAfter = creature.CurHp + creature.ExtraHp;
  SkillHelper::DoSkillTrigger(m.world, m.entity,
                              {.Type = ESkillTrigger::HpChange,
                               .BeforeValue = totalBefore,
                               .AfterValue = totalAfter,
                               .BeforePercent = total > 0 ? totalBefore / total : 0,
                               .AfterPercent = total > 0 ? totalAfter / total : 0});
  trigger(ESkillTrigger::AfterCure);
  const float gain = creature.CurHp - before;
  if (!m.flag(m.event.Param3) && gain > 0)
    m.send(CreateDamageNumberBuffer{.Value = toInt(gain), .IsCure = true, .Dir = {1, 0, 0}});
  m.showHp();
}

// Replaces invalid and negative values by 0, because the UI passes on the values of an earlier fight.
void resetHp(const EventContext& m) {
  const auto sanitized = [](float hp) { return std::isfinite(hp) ? std::max(hp, 0.0f) : 0.0f; };
  m.creature.MaxHp = sanitized(m.event.Param2);
  m.creature.CurHp = std::min(sanitized(m.event.Param1), m.creature.MaxHp);
  m.creature.ExtraHp = sanitized(m.event.Param3);
  m.showHp();
}

void addMaxHp(const EventContext& m) {
  if (m.hasBuff(::BuffType::DisableHp)) return;
  const float amount = m.event.Param2 + static_cast<float>(toInt(m.event.Param1 * m.creature.OriginMaxHp));
  if (amount > 0 && m.hasBuff(::BuffType::HeartToBlack)) m.creature.ExtraHp += amount;
  else {
    m.creature.MaxHp += amount;
    m.creature.CurHp = std::max(m.creature.CurHp + amount, 0.0f);
  }
  m.showHp();
}

void manualShield(const EventContext& m) {
  if (m.creature.CurHp <= 1) return;
  m.creature.CurHp -= 1;
  m.creature.Shield.RecoveryTimer = m.creature.Shield.RecoveryNeedTime;
  m.showHp();
}

void respaceSummons(const EventContext& m) {
  const Entity summon = m.event.EntityValue;
  if (const auto* const follow = m.world.get<MonsterMoveFollowMaster>(summon))
    CreatureEventProcessSystem::ResetSummonFollowAngle(m.world, m.entity, follow->CircleId);
  if (const auto* const around = m.world.get<MonsterAroundMove>(summon))
    CreatureEventProcessSystem::ResetSummonAroundAngle(m.world, m.entity, around->CircleId);
}

void removeSummon(const EventContext& m) {
  auto& summons = *m.world.get<List<SummonEntities>>(m.entity);
  for (std::size_t i = summons.size(); i-- > 0;)
    if (summons[i].Value == m.event.EntityValue) summons.removeAt(i);
  const int circle = toInt(m.event.Param3);
  if (circle < 1) return;
  if (m.flag(m.event.Param1)) CreatureEventProcessSystem::ResetSummonAroundAngle(m.world, m.entity, circle);
  if (m.flag(m.event.Param2)) CreatureEventProcessSystem::ResetSummonFollowAngle(m.world, m.entity, circle);
}

void countKill(const EventContext& m) {
  const auto notify = [&](EEventCommand command, double id = 0, double type = 0) {
    m.send(UIUpdateBuffer{command, 1, id, type});
  };
  const int gun = toInt(m.event.Param1), summon = toInt(m.event.Param2), hero = m.event.Param5;
  notify(EEventCommand::KillCount, toInt(m.event.Param4), toInt(m.event.Param3));
  if (gun >= 1 && summon == 0) notify(EEventCommand::GunKillCount, gun);
  if (hero >= 1) notify(EEventCommand::HeroKillCount, hero);
  if (summon >= 1) notify(EEventCommand::SummonKillCount);
}

// Returns whether no later event of this frame changes the gun again. Only the last change is made, because a new gun
// exists only from the next frame on.
bool isLastChange(const EventContext& m) {
  const auto& events = *m.world.get<List<CreatureEvents>>(m.entity);
  return std::none_of(&m.event + 1, events.end(),
                      [](const CreatureEvents& event) { return event.Type == ECreatureEvent::ChangeGun; });
}

void changeGun(const EventContext& m) {
  if (!isLastChange(m)) return;
  const int id = toInt(m.event.Param1);
  const GunConfig* const config = CacheHelper::GetGunConfig(m.world, id);
  if (config == nullptr) return; // keeps the old gun

  m.creature.InShoot = false;
  const Entity old = m.creature.EquipGun;
  if (const GunProperties* const gun = m.world.get<GunProperties>(old)) {
    if (const GunConfig* const oldConfig = CacheHelper::GetGunConfig(m.world, gun->Id))
      SkillHelper::RemoveSkill(m.world, m.entity, oldConfig->SkillId);
    FactoryHelper::RemoveAllEffect(m.world, old);
    RequestDestroy(m.world, old);
  }
  const AtkValue& atkValue = m.creature.AtkValue;
  m.creature.EquipGun = FactoryHelper::CreateGun(m.world, m.world.frameEnd, id, atkValue, m.entity);
  SkillHelper::AddSkill(m.world, m.entity, config->SkillId, atkValue, m.transform.position);
  m.send(HybridEvent{EHybridEvent::ChangeGun, static_cast<float>(id)});
  if (m.flag(m.event.Param2)) m.world.frameEnd.append(m.creature.EquipGun, GunEvents{.Type = EGunEvent::ResetClip});
}

void addViewRange(const EventContext& m) {
  PlayerProperties* const player = m.world.get<PlayerProperties>(m.entity);
  if (player == nullptr) return;
  player->ViewRange = BuffHelper::CalcFactor(player->ViewRange, m.event.Param1);
  m.send(HybridEvent{EHybridEvent::UpdateViewRange, player->ViewRange, m.event.Param1});
}

void unbindDoodad(const EventContext& m) {
  const Children* const children = m.world.get<Children>(m.entity);
  if (children == nullptr) return;
  for (const Entity child : *children) {
    const DoodadProperties* const doodad = m.world.get<DoodadProperties>(child);
    if (doodad != nullptr && doodad->Id == toInt(m.event.Param1) && !m.world.pendingDestroy(child))
      return RequestDestroy(m.world, child);
  }
}

void carryOut(const EventContext& m) {
  const CreatureEvents& event = m.event;
  switch (event.Type) {
  case ECreatureEvent::AddForce: return addForce(m);
  case ECreatureEvent::AddShield: return addShield(m);
  case ECreatureEvent::AddShieldCoolDown: m.creature.Shield.RecoveryNeedTime += event.Param1; return;
  case ECreatureEvent::AddShieldRecoveryTimer: m.creature.Shield.RecoveryTimer += event.Param1; return;
  case ECreatureEvent::EnterFreeze: return enterFreeze(m);
  case ECreatureEvent::RemoveFreeze: return removeFreeze(m);
  case ECreatureEvent::PauseFps:
    if (MatCommon* const view = m.world.get<MatCommon>(m.entity)) view->FpsFactor = m.flag(event.Param1) ? 0 : 1;
    return;
  case ECreatureEvent::ManualShield: return manualShield(m);
  case ECreatureEvent::Cure: return cure(m);
  case ECreatureEvent::ResetHp: return resetHp(m);
  case ECreatureEvent::AddMaxHp: return addMaxHp(m);
  case ECreatureEvent::AddExtraHp: m.creature.ExtraHp += event.Param1; return m.showHp();
  case ECreatureEvent::ResetSummonsAngle: return respaceSummons(m);
  case ECreatureEvent::AddScale: m.transform.scale += event.Param2 + event.Param1 * m.creature.OriginScale; return;
  case ECreatureEvent::KillEnemy: return countKill(m);
  case ECreatureEvent::ChangeGun: return changeGun(m);
  case ECreatureEvent::SummonEntitiesDie: return removeSummon(m);
  case ECreatureEvent::AddViewRange: return addViewRange(m);
  case ECreatureEvent::ViewRangeColor:
    return m.send(HybridEvent{EHybridEvent::ViewRangeColor, event.Param1, event.Param2, event.Param3, event.Param4});
  case ECreatureEvent::UnbindDoodad: return unbindDoodad(m);
  case ECreatureEvent::DisableAutoTarget: m.creature.DisableAutoTarget2 = m.flag(event.Param1); return;
  case ECreatureEvent::BanTurn: m.creature.BanTurn = m.flag(event.Param1); return;
  case ECreatureEvent::SetInLaser: m.creature.InLaser = m.flag(event.Param1); return;
  case ECreatureEvent::Transport: m.transform.position = event.ParamFloat3; return;
  case ECreatureEvent::Blind: return m.send(HybridEvent{EHybridEvent::Blind, static_cast<float>(toInt(event.Param1))});
  }
  log(Log::Error, formatText("A creature got an unknown event: {0}", static_cast<int>(event.Type)));
}

// Dead creatures ignore events, except those that end a state: a revived hero must not still be frozen or enlarged.
bool appliesToDead(const CreatureProperties& creature, const CreatureEvents& event) {
  switch (event.Type) {
  case ECreatureEvent::RemoveFreeze:
  case ECreatureEvent::UnbindDoodad:
  case ECreatureEvent::SummonEntitiesDie: return true;
  case ECreatureEvent::PauseFps:
  case ECreatureEvent::DisableAutoTarget:
  case ECreatureEvent::BanTurn:
  case ECreatureEvent::SetInLaser:
  case ECreatureEvent::Blind: return toInt(event.Param1) != 1; // only if it switches the state off
  case ECreatureEvent::AddScale:
  case ECreatureEvent::AddViewRange:
  case ECreatureEvent::ViewRangeColor: return creature.Type == ECreatureType::Character; // undone by the opposite value
  default: return false;
  }
}

// Spaces the summons of one circle evenly, starting on the right.
template<class Move> void spread(World& world, Entity master, int circleId, float Move::*angle) {
  const auto* const summons = world.get<List<SummonEntities>>(master);
  if (summons == nullptr) return;
  FrameList<Entity> circle;
  for (const SummonEntities& summon : *summons) {
    const Move* const move = world.get<Move>(summon.Value);
    if (move != nullptr && move->CircleId == circleId) circle.push(summon.Value);
  }
  for (std::size_t i = 0; i < circle.size(); ++i)
    world.get<Move>(circle[i])->*angle = 90 + static_cast<float>(i) * 360 / static_cast<float>(circle.size());
}

} // namespace

void CreatureEventProcessSystem::ResetSummonAroundAngle(World& world, Entity master, int circleId) {
  spread(world, master, circleId, &MonsterAroundMove::AroundAngle);
}

void CreatureEventProcessSystem::ResetSummonFollowAngle(World& world, Entity master, int circleId) {
  spread(world, master, circleId, &MonsterMoveFollowMaster::Angle);
}

void CreatureEventProcessSystem::run(World& world) {
  world.each<Present<List<CreatureEvents>>, CreatureProperties, LocalTransform>(
      [&](Entity entity, List<CreatureEvents>& events, CreatureProperties& creature, LocalTransform& transform) {
        for (const CreatureEvents& event : events)
          if (!creature.InDead || appliesToDead(creature, event)) carryOut({world, entity, creature, transform, event});
        events.clear();
      });
}

} // namespace Combat
