// Chooses the target of every monster and summon.
#include "engine/ecs/transform.h"
#include "game/combat/actors/states.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/physics_helper.h"

#include <limits>

namespace Combat {
namespace {

// Rewrites MonsterTarget, which the movement and attack code reads. Creatures on the player's team
// get the nearest enemy from a physics query. The others get the target of an enabled
// ForceTargetTag, or else the hero's position, and have HasTarget set in both cases.
constexpr float kSummonSightRange = 10;

MonsterTarget nearestEnemy(World& world, Entity summon, vec3 position) {
  // Only summons that are themselves monsters respect BanSummonTarget below.
  const bool isSummonedMonster = world.get<SummonParent>(summon) && world.get<MonsterProperties>(summon);
  MonsterTarget target;
  // Starts at the largest float, so the first valid enemy is accepted.
  float leastSquaredDistance = std::numeric_limits<float>::max();
  for (const Entity enemy : PhysicsHelper::OverlapEnemies(world, summon, position, kSummonSightRange)) {
    if (isSummonedMonster && world.get<CreatureProperties>(enemy)->BanSummonTarget) continue;
    const LocalTransform* transform = world.get<LocalTransform>(enemy);
    if (!transform) continue;
    const vec3 offset = transform->position - position;
    // At equal distance the enemy found first stays: of the squared distances 9, 4 and 4, the
    // second is kept.
    if (glm::dot(offset, offset) >= leastSquaredDistance) continue;
    leastSquaredDistance = glm::dot(offset, offset);
    target = {true, transform->position};
  }
  // Still the default target if no enemy qualified.
  return target;
}

} // namespace

void MonsterHatredSystem::run(World& world) {
  const bool monstersPaused = world.singleton<GlobalMonsterPause>()->InMonsterPause;
  const LocalTransform* hero = world.get<LocalTransform>(LocalPlayer(world));
  const vec3 heroPosition = hero ? hero->position : vec3(0);
  world.each<MonsterTarget, CreatureProperties, LocalTransform>(
      [&](Entity monster, MonsterTarget& target, const CreatureProperties& creature, const LocalTransform& transform) {
        // A paused monster keeps the target it had before.
        if (monstersPaused && !creature.IsSummon) return;
        if (creature.AtkValue.Team == ETeamId::Player) target = nearestEnemy(world, monster, transform.position);
        else if (world.isEnabled<ForceTargetTag>(monster)) target = {true, world.get<ForceTargetTag>(monster)->Target};
        else target = {true, heroPosition};
      });
}

} // namespace Combat
