// Finds the creatures that bullets hit, and decides whether a bullet pierces, bounces, is reflected or explodes.
#include "engine/ecs/transform.h"
#include "game/combat/actors/buff_helper.h"
#include "game/combat/actors/bullet_helper.h"
#include "game/combat/actors/states.h"
#include "game/combat/actors/systems.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/physics_helper.h"

#include <algorithm>

namespace Combat {
namespace {

bool canHit(World& world, const BulletProperties& bullet, const BulletConfig& config,
            const List<BulletHitCreature>& alreadyHit, Entity target) {
  const CreatureProperties* const creature = world.get<CreatureProperties>(target);
  if (creature == nullptr || creature->InDead || world.isEnabled<DisableHurtTag>(target)) return false;
  if (creature->AtkValue.Team == bullet.AtkValue.Team && (!config.HitSameTeam || target == bullet.MasterCreature))
    return false;
  return std::none_of(alreadyHit.begin(), alreadyHit.end(),
                      [&](const BulletHitCreature& hit) { return hit.Value == target; });
}

constexpr int kMonsterShotView = 2101; // picture of a monster's bullet, a row of the Resource table

// Makes a bullet look and count as a monster's, after a monster has reflected it.
void markAsMonsterBullet(World& world, Entity bullet, float scale) {
  world.frameEnd.put(bullet, MonsterBulletTag{});
  world.frameEnd.put(bullet, HybridLinkTag{.Id = kMonsterShotView, .Type = HybridType::Bullet, .Scale = scale});
}

// Sends the bullet back: it changes teams and drops its target. Its damage is still credited to the original shooter.
void reflect(BulletProperties& properties, BulletRunningData& flight, BulletDirectMove& move,
             List<BulletHitCreature>& alreadyHit, vec2 normal) {
  flight.Direction = glm::reflect(flight.Direction, vec3(normal, 0));
  flight.RunningTime = 0;
  move.Velocity = 2;
  move.Acceleration = 1;
  move.CurrDist = 0;
  move.HeadingToTarget = {};
  move.HeadingOverBomb = false;
  alreadyHit.clear();
  properties.AtkValue.Team = properties.AtkValue.Team == ETeamId::Monster ? ETeamId::Player : ETeamId::Monster;
}

} // namespace

void BulletHitSystem::run(World& world) {
  Bodies& bodies = PhysicsHelper::GetBodies(world);

  world.each<BulletDirectMove, BulletProperties, BulletRunningData, LocalTransform, List<BulletHitCreature>>(
      [&](Entity bullet, BulletDirectMove& move, BulletProperties& properties, BulletRunningData& flight,
          const LocalTransform& transform, List<BulletHitCreature>& alreadyHit) {
        if (properties.BombFlag) return;
        const BulletConfig* const config = CacheHelper::GetBulletConfig(world, properties.BulletId);
        if (config == nullptr) return;
        if (world.get<LocalTransform>(properties.ForceHitCreature) != nullptr) {
          BulletHelper::HitCreature(world, bullet, *config, properties.ForceHitCreature, transform.position, false);
          properties.BombFlag = true;
          return;
        }
        if (properties.BanHit) return;

        const uint32_t layers = PhysicsHelper::GetLayer(properties.AtkValue.Team, config->HitSameTeam);
        for (const Hit& hit :
             bodies.sweep(layers, vec2(transform.position), vec2(flight.Direction), properties.Width, 0.05f)) {
          if (!canHit(world, properties, *config, alreadyHit, hit.entity)) continue;
          BulletHelper::HitCreature(world, bullet, *config, hit.entity, vec3(hit.point, 0), false);
          // Bullets without a picture, such as laser beams, are not reflected: the player could not see them come back.
          if (BuffHelper::HasRow(world, hit.entity, ::BuffType::ReflectBullet) && config->ResourceId > 0) {
            reflect(properties, flight, move, alreadyHit, hit.normal);
            if (properties.AtkValue.Team == ETeamId::Monster) markAsMonsterBullet(world, bullet, transform.scale);
            return;
          }
          if (flight.PenetratingCount < flight.MaxPenetratingCount) {
            flight.PenetratingCount += 1;
            return SkillHelper::DoSkillTrigger(
                world, properties.MasterCreature,
                {.Type = ESkillTrigger::OnBulletPene, .BulletId = properties.BulletId, .Pos = transform.position});
          }
          if (!BulletHelper::CheckBounce(world, bullet, vec3(hit.normal, 0), hit.entity)) {
            properties.BombFlag = true;
            return;
          }
        }
      });
}

} // namespace Combat
