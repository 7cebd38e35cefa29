// Runs doodads: damaging areas, auras and traps.
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/bullet_helper.h"
#include "game/combat/actors/systems.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/damage_helper.h"
#include "game/combat/world/physics_helper.h"
#include "game/combat/world/requests.h"
#include "game/shell/math_helper.h"

#include <algorithm>

namespace Combat {
namespace {

// Runs each doodad through a fixed sequence: expiry, movement, then either the trap check or a
// timed area scan. DoodadSystem bundles the entity with its config in a Doodad, which the helpers
// share. Traps and areas both reach their victims through hit, which queues damage and buffs
// instead of changing the victim directly. Areas remember recent victims in a DoodadHitCreatures
// list, whose cooldowns DoodadHitCreaturesSystem counts down. Destruction is likewise only
// requested.
constexpr float kScanInterval = 0.1f; // seconds between two searches for victims in an area
constexpr float kTrapRadius = 0.2f;   // distance at which an enemy triggers a trap

// Holds references into components and the config, so it is meant for a single visit and must not
// be stored.
struct Doodad {
  World& world;
  Entity entity;
  const DoodadProperties& properties;
  const BulletConfig& config;
  const WorldTransform& transform; // before this frame's movement

  // Returns the value changed by the owner's modifiers of the given type.
  float scaled(float value, ::BuffType type) const {
    // The config id goes along with the query, so that a modifier can depend on the kind of
    // doodad.
    const BuffResult sum = BuffHelper::GetBuffResult(world, properties.Attacker, type, {.checkInt = config.Id});
    return BuffHelper::CalcFactor(value, sum.AddFactor);
  }
  FrameList<Entity> enemies(float radius) const {
    return PhysicsHelper::OverlapEnemies(world, properties.AtkValue.Team, transform.position, radius,
                                         config.HitSameTeam);
  }
};

void hurt(const Doodad& d, Entity victim, vec3 victimPos) {
  // If the victim lacks the required buff, this default result is sent. The request is queued all
  // the same, so the hit effect and direction still reach the victim.
  DamageResult damage;
  // A DamageCheckBuffId of 0 or less means that the damage has no condition.
  if (d.config.DamageCheckBuffId <= 0 || BuffHelper::CheckHasBuffId(d.world, d.config.DamageCheckBuffId, victim))
    damage = DamageHelper::CalcDamage(d.world, victim,
                                      {.DamageType = d.config.DamageClass,
                                       .From = EDamageFrom::Doodad,
                                       .FromParam = d.config.Id,
                                       .Attacker = d.properties.Attacker,
                                       .Calc = d.config.DamageCalc,
                                       .Factor = d.config.DamageFactor,
                                       .AtkValue = d.properties.AtkValue});
  d.world.frameEnd.append(
      victim, DamageBuffer{.DamageFrom = EDamageFrom::Doodad,
                           .FromParam = d.config.Id,
                           .Damage = damage.Damage,
                           .Attacker = d.properties.Attacker,
                           .Display = {.HitForward = MathHelper::GetForward(victimPos, d.transform.position),
                                       .HitEffectId = d.config.HitEffectId},
                           .IsCrit = damage.IsCrit,
                           .IsSuperCrit = damage.IsSuperCrit,
                           .Percent = damage.Percent});
}

void hit(const Doodad& d, Entity victim) {
  const LocalTransform* const transform = d.world.get<LocalTransform>(victim);
  if (transform == nullptr) return;
  const Entity owner = d.properties.Attacker;
  // A doodad without a damage factor deals no damage but still applies its buffs below.
  if (d.config.DamageFactor > 0) hurt(d, victim, transform->position);
  BuffHelper::CheckSummonEntitiesAppendBuff(d.world, owner, victim);
  if (d.config.HitBuffId > 0)
    BuffHelper::AppendCreateBuffData(d.world, d.config.HitBuffId, victim, owner, d.config.HitBuffTime);
  // These extra buffs come from the owner's own modifiers and are added even if the config has no
  // HitBuffId.
  for (const BuffAppendInfo& buff :
       BuffHelper::GetBuffAppend(d.world, owner, ::BuffType::AppendBuffToDoodad, d.config.Id))
    BuffHelper::AppendCreateBuffData(d.world, buff.Id, victim, owner, buff.Param1);
}

void showEnd(const Doodad& d, float scale) {
  const int effect = BulletHelper::GetBombEffectId(d.world, d.config, d.properties.Attacker);
  // Low effect quality drops only the picture. The damage of an explosion does not depend on it.
  if (effect > 0 && !d.world.singleton<SettingData>()->LowEffect)
    Request(d.world, EffectCreateBuffer{.ResourceId = effect, .Pos = d.transform.position, .Scale = scale});
}

// Ends a trap with a blast, either because an enemy stepped on it or because its time ran out. It
// hits each enemy in BombRadius, not just the one that triggered it.
void explode(const Doodad& d) {
  const float radius = d.scaled(d.config.BombRadius, ::BuffType::AttackerDoodadRange);
  // The effect is scaled by diameter: a radius of 1.5 gives a scale of 3.
  showEnd(d, 2 * radius);
  if (d.config.BombSound > 0) Request(d.world, PlaySoundBuffer{.SoundId = d.config.BombSound});
  if (d.config.BombCameraShake != ECameraShake::None)
    d.world.frameEnd.put(GlobalEntity(d.world), PlayCameraShakeTag{d.config.BombCameraShake, d.transform.position});
  // The owner's skills are triggered before the victims are hit.
  SkillHelper::DoSkillTrigger(d.world, d.properties.Attacker,
                              {.Type = ESkillTrigger::OnTrapTrigger, .BulletId = d.config.Id});
  for (const Entity victim : d.enemies(radius)) hit(d, victim);
  RequestDestroy(d.world, d.entity);
}

// Called when the lifetime is over. Areas show their end effect, traps explode if the config says
// so, and other traps vanish without an effect.
void end(const Doodad& d) {
  if (!d.properties.IsTrap) showEnd(d, d.transform.scale);
  else if (d.config.DoodadOverExplosion) return explode(d);
  RequestDestroy(d.world, d.entity);
}

void move(const Doodad& d, DoodadMoveInfo& info, vec3& position, float dt) {
  // The modifier scales only this step and is not written back to info.Speed, otherwise it would
  // compound each frame.
  position += info.Forward * (d.scaled(info.Speed, ::BuffType::DoodadMoveSpeed) * dt);
  info.RunTime += dt;
  info.Speed += info.Acc * info.RunTime;
}

// Returns whether an equal buff request is still queued. Without this check, auras would add another one at each scan.
bool isRequested(World& world, Entity creature, int buffId, Entity attacker) {
  // The list must exist on the global entity, as it is dereferenced without a check. Only waiting
  // requests are compared, not buffs that already run.
  const auto& requests = *world.get<List<CreateBuffData>>(GlobalEntity(world));
  return std::any_of(requests.begin(), requests.end(), [&](const CreateBuffData& r) {
    return r.Master == creature && r.BuffId == buffId && r.Attacker == attacker;
  });
}

void applyArea(const Doodad& d, List<DoodadHitCreatures>& hitCooldowns) {
  float interval = d.config.DoodadInterval;
  // The modifier changes the frequency, so the interval is inverted before and after. An interval
  // of 0.5 is 2 hits per second; if the modifier makes that 4, the interval becomes 0.25.
  if (interval > 0) interval = 1 / d.scaled(1 / interval, ::BuffType::AttackerDoodadFrequency);
  // The scale is the diameter of the area, so a scale of 3 reaches 1.5 units from the centre.
  const float radius = 0.5f * d.transform.scale;
  for (const Entity victim : d.enemies(radius)) {
    // A victim on the list is still on cooldown. Others are hit now and then added.
    if (std::any_of(hitCooldowns.begin(), hitCooldowns.end(),
                    [&](const DoodadHitCreatures& hit) { return hit.Value == victim; }))
      continue;
    hit(d, victim);
    // With an interval of 0 or less, the entry is dropped at the next run of
    // DoodadHitCreaturesSystem, so the victim can be hit again at the next scan.
    hitCooldowns.push({victim, interval});
  }

  const auto* const teamBuffs = d.world.get<List<DoodadTeamBuffs>>(d.entity);
  if (teamBuffs == nullptr || teamBuffs->empty()) return;
  const Entity owner = d.properties.Attacker;
  // Team buffs have no cooldown list. They are requested for each friendly at each scan unless an
  // equal request is waiting.
  for (const Entity friendly : PhysicsHelper::OverlapTeams(d.world, owner, d.transform.position, radius))
    for (const DoodadTeamBuffs& buff : *teamBuffs)
      if (!isRequested(d.world, friendly, buff.Value, owner))
        BuffHelper::AppendCreateBuffData(d.world, buff.Value, friendly, owner);
}

} // namespace

void DoodadHitCreaturesSystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<Present<List<DoodadHitCreatures>>>([&](List<DoodadHitCreatures>& hitCooldowns) {
    // Goes backwards so that a removal does not disturb the entries still to be visited.
    for (std::size_t i = hitCooldowns.size(); i-- > 0;) {
      hitCooldowns[i].Timer -= dt;
      if (hitCooldowns[i].Timer <= 0) hitCooldowns.removeAt(i);
    }
  });
}

void DoodadSystem::run(World& world) {
  const float dt = FrameDelta(world);
  world.each<DoodadProperties, WorldTransform, LocalTransform, DoodadAttackTimer, DoodadAliveTimer, DoodadMoveInfo,
             Present<List<DoodadHitCreatures>>>([&](Entity entity, const DoodadProperties& properties,
                                                    const WorldTransform& transform, LocalTransform& local,
                                                    DoodadAttackTimer& attackTimer, DoodadAliveTimer& aliveTimer,
                                                    DoodadMoveInfo& moveInfo, List<DoodadHitCreatures>& hitCooldowns) {
    // Without its owner the doodad disappears at once, with no end effect or explosion, since the
    // modifiers and damage below are taken from the owner.
    if (world.get<CreatureProperties>(properties.Attacker) == nullptr) return RequestDestroy(world, entity);
    const BulletConfig* const config = CacheHelper::GetBulletConfig(world, properties.Id);
    if (config == nullptr) return;
    const Doodad doodad{world, entity, properties, *config, transform};

    // A ContTime of 0 or less means that the doodad does not expire by time.
    if (properties.ContTime > 0) {
      aliveTimer.Value += dt;
      // The lifetime is scaled anew each frame, so modifiers gained later still count. An expired
      // doodad neither moves nor scans in this frame.
      if (aliveTimer.Value >= doodad.scaled(properties.ContTime, ::BuffType::AttackerDoodadTime)) return end(doodad);
    }
    // Changes the local position only. The searches below still use the world transform from
    // before the move.
    if (moveInfo.Enable) move(doodad, moveInfo, local.position, dt);
    if (properties.IsTrap) {
      // Traps look for enemies each frame, while areas wait for their scan timer.
      if (!doodad.enemies(kTrapRadius).empty()) explode(doodad);
    } else if (attackTimer.Value > 0) {
      attackTimer.Value -= dt;
    } else {
      // The timer starts again at the full interval, and the countdown resumes in the next frame.
      attackTimer.Value = kScanInterval;
      applyArea(doodad, hitCooldowns);
    }
  });
}

} // namespace Combat
