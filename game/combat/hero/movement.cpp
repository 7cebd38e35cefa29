// Moves the local hero by the player's input, and the side heroes on a ring around the local hero.
#include "engine/ecs/transform.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/hero_systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/creature_helper.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

// Moves the local hero first, by the stored input, and then places the other heroes around the new
// position. Side heroes do not walk by themselves: their place follows from SlotId, and their
// movement state is copied from the leader. A dead leader stays where it is, but the ring is still
// updated.
constexpr float kRingRadius = 3;

void walk(World& world, Entity hero, CreatureProperties& creature, vec3& position) {
  const InputProperties& input = *world.singleton<InputProperties>();
  const float speed = CreatureHelper::CalcCharacterMoveSpeed(world, hero);
  const bool canMove = !creature.InDash && !creature.InFreeze && !world.isEnabled<DisableMoveTag>(hero);
  const vec3 direction(input.MoveDirection, 0);
  // A hero that stands still reports its full speed in MoveSpeedResult, not 0.
  if (input.MoveMode != EMoveJoyMode::Walk || !canMove || MathHelper::IsZero(direction)) {
    creature.InMove = false;
    creature.MoveSpeedResult = speed;
    return;
  }
  const vec3 before = position;
  creature.MoveSpeedResult = input.MovePercent * speed;
  // The direction has length 1 here, so only MovePercent scales the speed: 0.5 * 4 over a frame of
  // 0.02 s moves the hero by 0.04.
  position += normalizeOrZero(direction) * (creature.MoveSpeedResult * FrameDelta(world));
  CreatureHelper::CountMoveDist(world, hero, glm::length(position - before));
  creature.InMove = true;
  creature.MoveForward = direction;
  if (!creature.InShoot) creature.FaceForward = direction;
}

} // namespace

void PlayerMoveSystem::run(World& world) {
  const Entity local = LocalPlayer(world);
  CreatureProperties& leader = *world.get<CreatureProperties>(local);
  // A reference, so the ring below already uses the position after walk.
  vec3& centre = world.get<LocalTransform>(local)->position;
  if (!leader.InDead) {
    walk(world, local, leader, centre);
    CreatureHelper::CalcWindPos(world, leader, centre);
  }

  const auto sideHeroes = static_cast<float>(world.count<PlayerProperties>() - 1);
  world.each<PlayerProperties, CreatureProperties, LocalTransform, Not<LocalPlayerTag>>(
      [&](Entity hero, const PlayerProperties& player, CreatureProperties& creature, LocalTransform& transform) {
        // Spreads the slots evenly, starting at 90 degrees: with two side heroes, slots 0 and 1
        // get 90 and 270.
        const float angle = 360.0f / sideHeroes * static_cast<float>(player.SlotId) + 90;
        const vec3 position = centre + MathHelper::GetCirclePos(angle, kRingRadius);
        const float moved = glm::length(position - transform.position);
        transform.position = position;
        if (leader.InMove) {
          CreatureHelper::CountMoveDist(world, hero, moved);
          if (!creature.InShoot) creature.FaceForward = leader.FaceForward;
        }
        // walk is skipped for a dead leader, whose InMove may still be true from before, hence the
        // second test.
        creature.InMove = leader.InMove && !leader.InDead;
        creature.MoveSpeedResult = leader.MoveSpeedResult;
      });
}

} // namespace Combat
