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

// What a handler needs for one event. The members refer to the creature's components and to the
// event inside the queue itself, so handlers change the creature directly, and isLastChange can
// look at the events behind this one.
struct EventContext {
  World& world;
  Entity entity;
  CreatureProperties& creature;
  LocalTransform& transform;
  const CreatureEvents& event;

  // Event parameters are floats, even when they carry a flag or an id. Only 1 counts as set.
  bool isSet(float param) const { return toInt(param) == 1; }
  bool hasBuff(::BuffType type) const { return BuffHelper::HasRow(world, entity, type); }
  // The element is added at the end of the frame, not during the loop over creatures.
  template<class T> void send(T element) const { world.frameEnd.append(entity, std::move(element)); }
  void showHp() const { send(HybridEvent{EHybridEvent::UpdateHp, creature.CurHp, creature.MaxHp, creature.ExtraHp}); }
};

// Starts a knockback unless the creature is immune, still in its cooldown or already being pushed.
// A running knockback is therefore never replaced or strengthened by a second hit.
void addForce(const EventContext& c) {
  RepelTag* const repel = c.world.get<RepelTag>(c.entity);
  RepelCdTag& cd = *c.world.get<RepelCdTag>(c.entity);
  if (c.world.isEnabled<DisableHitForceTag>(c.entity) || c.creature.RepelDistFactor <= 0 || !cd.CanRepel ||
      repel == nullptr || c.world.isEnabled<RepelTag>(c.entity))
    return;
  // The factor scales the push: a force of (4, 0, 0) with a factor of 0.5 becomes (2, 0, 0).
  repel->HitForce = c.event.ParamFloat3 * c.creature.RepelDistFactor;
  c.world.setEnabled<RepelTag>(c.entity, true);
  // Starts the cooldown. CanRepel stays false until other code sets it again, and until then
  // addForce ignores further events.
  cd.Timer = cd.Max;
  cd.CanRepel = false;
}

// Gives the creature a full shield. It replaces the old shield instead of adding to it, whatever
// was left of that one.
void addShield(const EventContext& c) {
  Shield& shield = c.creature.Shield;
  shield.EffectId = toInt(c.event.Param3);
  // An effect that is already running is kept, so repeated events do not stack effects on the
  // creature.
  if (shield.ShieldEffectUid == 0) shield.ShieldEffectUid = LoopEffect::Start(c.world, c.entity, shield.EffectId);
  // A fixed part plus a share of the maximum hit points, the share as a whole number. With Param1
  // = 5, Param2 = 0.25 and MaxHp = 100 the shield gets 5 + 25 = 30.
  shield.MaxValue = c.event.Param1 + static_cast<float>(toInt(c.event.Param2 * c.creature.MaxHp));
  shield.Value = shield.MaxValue;
  shield.BreakSound = toInt(c.event.Param4);
}

// Sets the animation speed (0 stops it, 1 is normal) and blends a colour over the picture. A
// creature may lack either material component; that part is then skipped.
void tint(const EventContext& c, float animationSpeed, vec4 colour, float strength) {
  if (MatCommon* const material = c.world.get<MatCommon>(c.entity)) material->FpsFactor = animationSpeed;
  if (MatBlend* const blend = c.world.get<MatBlend>(c.entity)) {
    blend->Color = colour;
    blend->Value = strength;
  }
}

void enterFreeze(const EventContext& c) {
  c.creature.InFreeze = true;
  // Param1 chooses the colour: yellow if it is 1, otherwise light blue.
  tint(c, 0, c.isSet(c.event.Param1) ? vec4(1, 1, 0, 1) : vec4(0, 0.8f, 1, 1), 0.3f);
}

void removeFreeze(const EventContext& c) {
  c.creature.InFreeze = false;
  // A global pause also stops the animations of monsters. A monster that thaws during the pause
  // must stay still, so only its colour is reset.
  const bool stillPaused =
      c.world.singleton<GlobalMonsterPause>()->InMonsterPause && c.world.get<MonsterProperties>(c.entity) != nullptr;
  tint(c, stillPaused ? 0 : 1, vec4(1), 0);
}

void cure(const EventContext& c) {
  const auto trigger = [&](ESkillTrigger type) { SkillHelper::DoSkillTrigger(c.world, c.entity, {.Type = type}); };
  // With this buff a cure restores nothing, but its triggers still fire. The check comes before
  // DisableHp, so they fire even if the creature has both buffs.
  if (c.hasBuff(::BuffType::HeartToBlack)) {
    trigger(ESkillTrigger::AfterCure);
    return trigger(ESkillTrigger::OnHeartToBlackCure);
  }
  if (c.hasBuff(::BuffType::DisableHp)) return;

  CreatureProperties& creature = c.creature;
  // The share of MaxHp is rounded up before the buffs apply. With Param1 = 0.25, Param2 = 3 and
  // MaxHp = 50 this is 3 + 13 = 16.
  float amount = c.event.Param2 + std::ceil(c.event.Param1 * creature.MaxHp);
  amount = static_cast<float>(toInt(BuffHelper::CalcFactor(
      amount, BuffHelper::GetBuffResult(c.world, c.entity, ::BuffType::CureHpFactor).AddFactor)));
  const float before = creature.CurHp, total = creature.MaxHp + creature.ExtraHp;
  // A cure fills CurHp up to MaxHp at most and leaves ExtraHp alone.
  creature.CurHp = std::min(creature.CurHp + amount, creature.MaxHp);
  const float totalBefore = before + creature.ExtraHp, totalAfter = creature.CurHp + creature.ExtraHp;
  // The trigger sees totals that include ExtraHp. If CurHp rises from 60 to 80 with MaxHp 100 and
  // ExtraHp 20, the values are 80 and 100, the shares 80/120 and 100/120. It also fires if the
  // creature was already at full health, with equal values.
  SkillHelper::DoSkillTrigger(c.world, c.entity,
                              {.Type = ESkillTrigger::HpChange,
                               .BeforeValue = totalBefore,
                               .AfterValue = totalAfter,
                               .BeforePercent = total > 0 ? totalBefore / total : 0,
                               .AfterPercent = total > 0 ? totalAfter / total : 0});
  trigger(ESkillTrigger::AfterCure);
  // The number on the screen is what was really gained: a cure of 30 at 90 of 100 hit points shows
  // 10. Param3 = 1 hides it.
  const float gain = creature.CurHp - before;
  if (!c.isSet(c.event.Param3) && gain > 0)
    c.send(CreateDamageNumberBuffer{.Value = toInt(gain), .IsCure = true, .Dir = {1, 0, 0}});
  c.showHp();
}

// Sets the hit points to those of a saved fight. Replaces invalid and negative values by 0.
void resetHp(const EventContext& c) {
  // The check for finite values has to come first, because std::max(hp, 0.0f) would return NaN
  // unchanged. Infinity becomes 0, too.
  const auto sanitized = [](float hp) { return std::isfinite(hp) ? std::max(hp, 0.0f) : 0.0f; };
  // MaxHp has to be set before CurHp, which is limited by the new maximum.
  c.creature.MaxHp = sanitized(c.event.Param2);
  c.creature.CurHp = std::min(sanitized(c.event.Param1), c.creature.MaxHp);
  c.creature.ExtraHp = sanitized(c.event.Param3);
  c.showHp();
}

void addMaxHp(const EventContext& c) {
  if (c.hasBuff(::BuffType::DisableHp)) return;
  // The share refers to OriginMaxHp, so repeated bonuses do not compound: two events of 0.25 on an
  // original 100 add 25 each and give 150, not 156.
  const float amount = c.event.Param2 + static_cast<float>(toInt(c.event.Param1 * c.creature.OriginMaxHp));
  // With HeartToBlack, gains go to ExtraHp instead. Losses still take the other branch and lower
  // MaxHp.
  if (amount > 0 && c.hasBuff(::BuffType::HeartToBlack)) c.creature.ExtraHp += amount;
  else {
    c.creature.MaxHp += amount;
    // CurHp moves by the same amount, so the number of missing hit points stays the same unless
    // CurHp would drop below 0.
    c.creature.CurHp = std::max(c.creature.CurHp + amount, 0.0f);
  }
  c.showHp();
}

void manualShield(const EventContext& c) {
  // The price is one hit point. Creatures with 1 or less do not pay, so this can never bring CurHp
  // down to 0.
  if (c.creature.CurHp <= 1) return;
  c.creature.CurHp -= 1;
  c.creature.Shield.RecoveryTimer = c.creature.Shield.RecoveryNeedTime;
  c.showHp();
}

// Spaces the circle of the given summon anew. The circle id is read from the summon's own movement
// component, so the summon must still exist.
void respaceSummons(const EventContext& c) {
  const Entity summon = c.event.EntityValue;
  if (const auto* const follow = c.world.get<MonsterMoveFollowMaster>(summon))
    CreatureEventProcessSystem::ResetSummonFollowAngle(c.world, c.entity, follow->CircleId);
  if (const auto* const around = c.world.get<MonsterAroundMove>(summon))
    CreatureEventProcessSystem::ResetSummonAroundAngle(c.world, c.entity, around->CircleId);
}

void removeSummon(const EventContext& c) {
  auto& summons = *c.world.get<List<SummonEntities>>(c.entity);
  // Runs backwards, so that removing an entry does not make the loop skip the one after it.
  for (std::size_t i = summons.size(); i-- > 0;)
    if (summons[i].Value == c.event.EntityValue) summons.removeAt(i);
  // The event brings the circle id along, since the dead summon may no longer have components to
  // read it from.
  const int circleId = toInt(c.event.Param3);
  if (circleId < 1) return;
  // Comes after the removal, so that the remaining summons close the gap.
  if (c.isSet(c.event.Param1)) CreatureEventProcessSystem::ResetSummonAroundAngle(c.world, c.entity, circleId);
  if (c.isSet(c.event.Param2)) CreatureEventProcessSystem::ResetSummonFollowAngle(c.world, c.entity, circleId);
}

void countKill(const EventContext& c) {
  const auto notify = [&](EEventCommand command, double id = 0, double type = 0) {
    c.send(UIUpdateBuffer{command, 1, id, type});
  };
  const int gunId = toInt(c.event.Param1), summonId = toInt(c.event.Param2), heroId = c.event.Param5;
  notify(EEventCommand::KillCount, toInt(c.event.Param4), toInt(c.event.Param3));
  // A summon's kill does not count for the gun, even if the event names one: gun 7 with summon 3
  // raises KillCount and SummonKillCount, but not GunKillCount.
  if (gunId >= 1 && summonId == 0) notify(EEventCommand::GunKillCount, gunId);
  if (heroId >= 1) notify(EEventCommand::HeroKillCount, heroId);
  if (summonId >= 1) notify(EEventCommand::SummonKillCount);
}

// Returns whether the event is the last gun change in the queue. Earlier ones are skipped, because a gun created in
// this frame cannot be removed before the next.
bool isLastChange(const EventContext& c) {
  const auto& events = *c.world.get<List<CreatureEvents>>(c.entity);
  // Searches from the next element to the end of the queue. This works only because c.event is the
  // element itself; with a copy, the pointers would not belong to the same list.
  return std::none_of(&c.event + 1, events.end(),
                      [](const CreatureEvents& event) { return event.Type == ECreatureEvent::ChangeGun; });
}

// Replaces the gun together with the skill that belongs to it. The new gun is looked up before
// anything changes, so an unknown id leaves the creature as it was.
void changeGun(const EventContext& c) {
  if (!isLastChange(c)) return;
  const int id = toInt(c.event.Param1);
  const GunConfig* const config = CacheHelper::GetGunConfig(c.world, id);
  if (config == nullptr) return; // keeps the old gun

  c.creature.InShoot = false;
  const Entity old = c.creature.EquipGun;
  // A creature without a gun skips the removal and just gets the new one.
  if (const GunProperties* const gun = c.world.get<GunProperties>(old)) {
    if (const GunConfig* const oldConfig = CacheHelper::GetGunConfig(c.world, gun->Id))
      SkillHelper::RemoveSkill(c.world, c.entity, oldConfig->SkillId);
    FactoryHelper::RemoveAllEffect(c.world, old);
    RequestDestroy(c.world, old);
  }
  const AtkValue& atkValue = c.creature.AtkValue;
  c.creature.EquipGun = FactoryHelper::CreateGun(c.world, c.world.frameEnd, id, atkValue, c.entity);
  SkillHelper::AddSkill(c.world, c.entity, config->SkillId, atkValue, c.transform.position);
  c.send(HybridEvent{EHybridEvent::ChangeGun, static_cast<float>(id)});
  // Queued behind the creation of the gun in frameEnd, so the gun exists when the event is added
  // to it.
  if (c.isSet(c.event.Param2)) c.world.frameEnd.append(c.creature.EquipGun, GunEvents{.Type = EGunEvent::ResetClip});
}

void addViewRange(const EventContext& c) {
  PlayerProperties* const player = c.world.get<PlayerProperties>(c.entity);
  if (player == nullptr) return;
  // Builds on the current range, not on an original one, so successive events act on each other's
  // result.
  player->ViewRange = BuffHelper::CalcFactor(player->ViewRange, c.event.Param1);
  c.send(HybridEvent{EHybridEvent::UpdateViewRange, player->ViewRange, c.event.Param1});
}

void unbindDoodad(const EventContext& c) {
  const Children* const children = c.world.get<Children>(c.entity);
  if (children == nullptr) return;
  for (const Entity child : *children) {
    const DoodadProperties* const doodad = c.world.get<DoodadProperties>(child);
    // Removes one doodad per event. Children that already wait for destruction are skipped, so a
    // second event with the same id takes the next doodad instead of the same one again.
    if (doodad != nullptr && doodad->Id == toInt(c.event.Param1) && !c.world.pendingDestroy(child))
      return RequestDestroy(c.world, child);
  }
}

void applyEvent(const EventContext& c) {
  const CreatureEvents& event = c.event;
  // Each case returns, so only types without a case reach the error message below the switch.
  switch (event.Type) {
  case ECreatureEvent::AddForce: return addForce(c);
  case ECreatureEvent::AddShield: return addShield(c);
  case ECreatureEvent::AddShieldCoolDown: c.creature.Shield.RecoveryNeedTime += event.Param1; return;
  case ECreatureEvent::AddShieldRecoveryTimer: c.creature.Shield.RecoveryTimer += event.Param1; return;
  case ECreatureEvent::EnterFreeze: return enterFreeze(c);
  case ECreatureEvent::RemoveFreeze: return removeFreeze(c);
  case ECreatureEvent::PauseFps:
    if (MatCommon* const material = c.world.get<MatCommon>(c.entity))
      material->FpsFactor = c.isSet(event.Param1) ? 0 : 1;
    return;
  case ECreatureEvent::ManualShield: return manualShield(c);
  case ECreatureEvent::Cure: return cure(c);
  case ECreatureEvent::ResetHp: return resetHp(c);
  case ECreatureEvent::AddMaxHp: return addMaxHp(c);
  case ECreatureEvent::AddExtraHp: c.creature.ExtraHp += event.Param1; return c.showHp();
  case ECreatureEvent::ResetSummonsAngle: return respaceSummons(c);
  // The share refers to OriginScale, so the opposite event restores the size exactly: with an
  // original scale of 2, 0.5 gives 3 and -0.5 gives 2 again.
  case ECreatureEvent::AddScale: c.transform.scale += event.Param2 + event.Param1 * c.creature.OriginScale; return;
  case ECreatureEvent::KillEnemy: return countKill(c);
  case ECreatureEvent::ChangeGun: return changeGun(c);
  case ECreatureEvent::SummonEntitiesDie: return removeSummon(c);
  case ECreatureEvent::AddViewRange: return addViewRange(c);
  case ECreatureEvent::ViewRangeColor:
    return c.send(HybridEvent{EHybridEvent::ViewRangeColor, event.Param1, event.Param2, event.Param3, event.Param4});
  case ECreatureEvent::UnbindDoodad: return unbindDoodad(c);
  case ECreatureEvent::DisableAutoTarget: c.creature.DisableAutoTarget2 = c.isSet(event.Param1); return;
  case ECreatureEvent::BanTurn: c.creature.BanTurn = c.isSet(event.Param1); return;
  case ECreatureEvent::SetInLaser: c.creature.InLaser = c.isSet(event.Param1); return;
  case ECreatureEvent::Transport: c.transform.position = event.ParamFloat3; return;
  case ECreatureEvent::Blind: return c.send(HybridEvent{EHybridEvent::Blind, static_cast<float>(toInt(event.Param1))});
  }
  log(Log::Error, formatText("A creature got an unknown event: {0}", static_cast<int>(event.Type)));
}

// Dead creatures ignore events, except those that can end a state: a revived hero must not still be frozen or enlarged.
// Skills end the effects of AddScale, AddViewRange and ViewRangeColor with a second event of the opposite value.
bool appliesToDead(const CreatureProperties& creature, const CreatureEvents& event) {
  switch (event.Type) {
  case ECreatureEvent::RemoveFreeze:
  case ECreatureEvent::UnbindDoodad:
  case ECreatureEvent::SummonEntitiesDie: return true;
  case ECreatureEvent::PauseFps:
  case ECreatureEvent::DisableAutoTarget:
  case ECreatureEvent::BanTurn:
  case ECreatureEvent::SetInLaser:
  case ECreatureEvent::Blind: return toInt(event.Param1) != 1; // true if the event switches the state off
  case ECreatureEvent::AddScale:
  case ECreatureEvent::AddViewRange:
  case ECreatureEvent::ViewRangeColor: return creature.Type == ECreatureType::Character;
  // Cure and ResetHp end up here, too, so neither can give hit points to a dead creature.
  default: return false;
  }
}

// Spaces the summons of one circle evenly, starting on the right.
template<class Move> void spaceEvenly(World& world, Entity master, int circleId, float Move::*angle) {
  const auto* const summons = world.get<List<SummonEntities>>(master);
  if (summons == nullptr) return;
  // The circle is collected first, because the angles depend on how many summons it has. Summons
  // of other circles or without this kind of movement take no place.
  FrameList<Entity> circle;
  for (const SummonEntities& summon : *summons) {
    const Move* const move = world.get<Move>(summon.Value);
    if (move != nullptr && move->CircleId == circleId) circle.push(summon.Value);
  }
  // Three summons get 90, 210 and 330 degrees, in the order of the master's list. For an empty
  // circle the loop does not run, so nothing is divided by 0.
  for (std::size_t i = 0; i < circle.size(); ++i)
    world.get<Move>(circle[i])->*angle = 90 + static_cast<float>(i) * 360 / static_cast<float>(circle.size());
}

} // namespace

// Counts only summons with MonsterAroundMove. Those that follow the master have their own spacing,
// even under the same circle id.
void CreatureEventProcessSystem::ResetSummonAroundAngle(World& world, Entity master, int circleId) {
  spaceEvenly(world, master, circleId, &MonsterAroundMove::AroundAngle);
}

void CreatureEventProcessSystem::ResetSummonFollowAngle(World& world, Entity master, int circleId) {
  spaceEvenly(world, master, circleId, &MonsterMoveFollowMaster::Angle);
}

void CreatureEventProcessSystem::run(World& world) {
  world.each<Present<List<CreatureEvents>>, CreatureProperties, LocalTransform>(
      [&](Entity entity, List<CreatureEvents>& events, CreatureProperties& creature, LocalTransform& transform) {
        // Events apply in the order in which they were queued, and each one sees the changes of
        // those before it. InDead is checked anew for each event.
        for (const CreatureEvents& event : events)
          if (!creature.InDead || appliesToDead(creature, event))
            applyEvent({world, entity, creature, transform, event});
        // Also drops the events that a dead creature ignored, so they do not take effect after a
        // revival.
        events.clear();
      });
}

} // namespace Combat
