// Handles hits on heroes, their death and their revival.
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/guns.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/hero_systems.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/requests.h"
#include "game/shell/data_transfer.h"

namespace Combat {
namespace {

// Handles three requests that arrive as tags on a hero: hit, death and revival. Each system
// switches its tag off and answers with sounds, effects, UI entries and events for the hero's
// view. InDead links death and revival: the first acts on living heroes only, the second on dead
// ones only. Fields of the creature change at once, while tags and events are queued in
// world.frameEnd.
constexpr int kHeavyImpact = 6;           // vibration pattern of the controller
constexpr float kReviveProtection = 0.5f; // seconds for which a revived hero cannot be hurt

// The entry goes to the list of the local hero, even when the event concerns a side hero.
void notify(World& world, EEventCommand command) { world.frameEnd.append(LocalPlayer(world), UIUpdateBuffer{command}); }

void playSound(World& world, int soundId) {
  // Ids of 0 or below mean that no sound is configured.
  if (soundId > 0) Request(world, PlaySoundBuffer{.SoundId = soundId});
}

void playEffectAt(World& world, int effectId, vec3 position) {
  if (effectId <= 0) return;
  EffectCreateBuffer effect;
  effect.ResourceId = effectId;
  effect.Pos = position;
  Request(world, effect);
}

// Knocks back all enemies around a hero that was hit.
void pushBack(World& world, Entity hero, vec3 position, const PlayerConfig& config) {
  // The force is the same at every distance within ReactionRadius, as only the direction is taken
  // from the positions. An enemy exactly at the hero's position gets no push.
  for (const Entity enemy : PhysicsHelper::OverlapEnemies(world, hero, position, config.ReactionRadius))
    if (const auto* transform = world.get<LocalTransform>(enemy))
      world.frameEnd.append(
          enemy, CreatureEvents{.Type = ECreatureEvent::AddForce,
                                .ParamFloat3 = normalizeOrZero(transform->position - position) * config.ReactionForce});
}

// Sets the hit points after a revival. With DisableHp they stay untouched, and a negative addMaxHp
// counts as 0.
void restoreHp(World& world, Entity hero, CreatureProperties& creature, int addMaxHp) {
  if (BuffHelper::HasRow(world, hero, BuffType::DisableHp)) return;
  const auto added = static_cast<float>(std::max(0, addMaxHp));
  // With this buff, the hero lives on ExtraHp alone: OriginMaxHp 6 and 2 added points give ExtraHp
  // 8, with CurHp and MaxHp at 0.
  if (BuffHelper::HasRow(world, hero, BuffType::HeartToBlack)) {
    creature.CurHp = creature.MaxHp = 0;
    creature.ExtraHp = creature.OriginMaxHp + added;
  } else {
    // The maximum must grow before it is copied: 6 plus 2 gives 8 of 8 hit points.
    creature.MaxHp += added;
    creature.CurHp = creature.MaxHp;
  }
}

} // namespace

void PlayerHitSystem::run(World& world) {
  world.each<EnterHitTag, PlayerProperties, LocalTransform>(
      [&](Entity hero, const EnterHitTag& hit, const PlayerProperties& player, const LocalTransform& transform) {
        // Switched off before the config is checked, so the hit is used up even if the hero's row
        // is missing.
        world.frameEnd.setEnabled<EnterHitTag>(hero, false);
        const PlayerConfig* config = CacheHelper::GetPlayerConfig(world, player.Id);
        if (!config) return;
        const auto* attacker = world.get<CreatureProperties>(hit.Attacker);
        // Only attackers that still have CreatureProperties and are not characters cause the
        // knockback.
        if (attacker && attacker->Type != ECreatureType::Character) pushBack(world, hero, transform.position, *config);
        playSound(world, config->HitSound);
        if (config->HitEffect > 0) {
          EffectCreateBuffer effect;
          effect.ResourceId = config->HitEffect;
          effect.Parent = hero;
          Request(world, effect);
        }
        if (world.get<LocalPlayerTag>(hero))
          world.frameEnd.put(GlobalEntity(world), ControllerShakeTag{.ShakeType = kHeavyImpact});
        notify(world, EEventCommand::PlayerHit);
      });
}

void PlayerDeadSystem::run(World& world) {
  world.each<EnterDieTag, PlayerProperties, CreatureProperties, LocalTransform>(
      [&](Entity hero, const EnterDieTag&, const PlayerProperties& player, CreatureProperties& creature,
          const LocalTransform& transform) {
        // A null config stands for two cases, a hero that is already dead and a missing row. The
        // first keeps the death from being handled twice.
        const PlayerConfig* config = creature.InDead ? nullptr : CacheHelper::GetPlayerConfig(world, player.Id);
        if (!config) return;
        world.frameEnd.setEnabled<EnterDieTag>(hero, false);
        creature.InDead = true;
        if (player.IsLocalPlayer) notify(world, EEventCommand::Dead);
        playSound(world, config->DieSound);
        playEffectAt(world, config->DieEffect, transform.position);
        // Stops the gun on both sides: the flag on the hero now, the tag and the Sync event on the
        // gun entity at the end of the frame.
        creature.InShoot = false;
        world.frameEnd.setEnabled<GunStopShootTag>(creature.EquipGun, true);
        world.frameEnd.append(creature.EquipGun, GunEvents{.Type = EGunEvent::Sync});
        world.frameEnd.append(hero, HybridEvent{EHybridEvent::Fall, 1});
        SkillHelper::DoSkillTrigger(world, hero, {.Type = ESkillTrigger::OnDead});
      });
}

void PlayerReviveSystem::run(World& world) {
  world.each<EnterReviveTag, PlayerProperties, CreatureProperties,
             LocalTransform>([&](Entity hero, const EnterReviveTag& revive, const PlayerProperties& player,
                                 CreatureProperties& creature, const LocalTransform& transform) {
    // The reverse of the test in PlayerDeadSystem: a request for a living hero has no effect here.
    const PlayerConfig* config = creature.InDead ? CacheHelper::GetPlayerConfig(world, player.Id) : nullptr;
    if (!config) return;
    world.frameEnd.setEnabled<EnterReviveTag>(hero, false);
    // Drops a death or hit that is still pending. Otherwise PlayerDeadSystem could kill the hero
    // again, since InDead is false from now on.
    world.frameEnd.setEnabled<EnterDieTag>(hero, false);
    world.frameEnd.setEnabled<EnterHitTag>(hero, false);
    restoreHp(world, hero, creature, revive.AddMaxHp);
    creature.InDead = creature.DisableShoot = false;
    world.frameEnd.put(hero, DisableHurtTag{.ContTime = kReviveProtection});
    SkillHelper::DoSkillTrigger(world, hero, {.Type = ESkillTrigger::OnRevive});
    world.frameEnd.append(hero, HybridEvent{EHybridEvent::Active, 1});
    // Takes back the Fall event with value 1 that PlayerDeadSystem sent.
    world.frameEnd.append(hero, HybridEvent{EHybridEvent::Fall, 0});
    playEffectAt(world, config->ReviveEffect, transform.position);
    playSound(world, config->ReviveSound);
    // Has to come after restoreHp, because the event carries the hit points as they are at this
    // moment.
    world.frameEnd.append(hero, HybridEvent{EHybridEvent::UpdateHp, creature.CurHp, creature.MaxHp, creature.ExtraHp});
  });
}

} // namespace Combat
