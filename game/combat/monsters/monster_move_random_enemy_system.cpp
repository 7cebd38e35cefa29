// Move mode RandomEnemy: a summon moves from one random enemy to the next, near its master.
#include "game/combat/monsters/movement.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/physics_helper.h"

namespace Combat {
namespace {

// Parameters of the move mode.
struct RandomEnemy {
  float MinDist = 0, MaxDist = 0;             // allowed distance between the summon and its next target
  float ParentMinDist = 0, ParentMaxDist = 0; // allowed distance between its master and the next target
  float Speed = 0, TurnSpeed = 0;
  FIELDS(RandomEnemy, MinDist, MaxDist, ParentMinDist, ParentMaxDist, Speed, TurnSpeed)
  Fault Check() const { return TurnSpeed > 10 ? Fault{6, "it has to be at most 10"} : Fault{}; }
};
void begin(const MoveInit& monster, const RandomEnemy& params) {
  monster.speed = params.Speed;
  monster.offsetBornPos(params.MinDist);
  monster.put(MonsterMoveRandomEnemy{.CanTurn = monster.canTurn,
                                     .MinDist = params.MinDist,
                                     .MaxDist = params.MaxDist,
                                     .ParentMinDist = params.ParentMinDist,
                                     .ParentMaxDist = params.ParentMaxDist,
                                     .Speed = params.Speed,
                                     .TurnSpeed = params.TurnSpeed});
}

constexpr vec3 kRestPoint{-1.5f, 0, 0};         // position relative to the master while there is no enemy
constexpr float kSquaredArrivalDistance = 0.5f; // square of the distance at which a target counts as reached

float squaredDistance(vec3 a, vec3 b) { return glm::dot(a - b, a - b); }

// Picks a suitable enemy at random. The result is an empty entity if there is none; walk then
// heads for the rest point and asks again in the next frame.
Entity chooseTarget(const MoveContext& monster, const MonsterMoveRandomEnemy& mode, const WorldTransform* master) {
  World& world = monster.world;
  FrameList<Entity> candidates;
  // MaxDist is applied by this query alone; the loop checks the remaining limits.
  for (const Entity enemy : PhysicsHelper::OverlapEnemies(world, monster.entity, monster.position, mode.MaxDist)) {
    const WorldTransform* transform = world.get<WorldTransform>(enemy);
    // Skipping PrevTarget keeps the summon from choosing the enemy that it has just reached. If no
    // other enemy is suitable, it sets out for its rest point instead.
    if (!transform || enemy == mode.PrevTarget || world.get<CreatureProperties>(enemy)->BanSummonTarget) continue;
    if (squaredDistance(transform->position, monster.position) < mode.MinDist * mode.MinDist) continue;
    if (master) {
      const float squaredMasterDistance = squaredDistance(transform->position, master->position);
      if (squaredMasterDistance < mode.ParentMinDist * mode.ParentMinDist ||
          squaredMasterDistance > mode.ParentMaxDist * mode.ParentMaxDist)
        continue;
    }
    candidates.push(enemy);
  }
  if (candidates.empty()) return {};
  return candidates[world.singleton<RandomSeeds>()->index(static_cast<uint32_t>(candidates.size()))];
}

void walk(MoveContext& monster, MonsterMoveRandomEnemy& mode) {
  if (monster.isRooted()) return monster.standStill();
  World& world = monster.world;
  const SummonParent* parent = world.get<SummonParent>(monster.entity);
  const WorldTransform* master = parent ? world.get<WorldTransform>(parent->Value) : nullptr;

  // A target is kept until it is reached or loses its transform, even if it leaves the allowed
  // distances in the meantime.
  if (!mode.CurrentTarget) mode.CurrentTarget = chooseTarget(monster, mode, master);
  vec3 goal = (master ? master->position : monster.position) + kRestPoint;
  if (mode.CurrentTarget) {
    const WorldTransform* transform = world.get<WorldTransform>(mode.CurrentTarget);
    // The summon skips its movement in this frame and chooses again in the next one.
    if (!transform) {
      mode.CurrentTarget = {};
      return;
    }
    goal = transform->position;
  }

  // Dir closes a share of dt * TurnSpeed of its gap to the wanted direction, which bends the path
  // into a curve. With dt 0.02 and TurnSpeed 5 the share is 0.1, so a reversal from (1, 0, 0) to
  // (-1, 0, 0) begins with (0.8, 0, 0). The limit of 10 in Check keeps the share at 1 or less for
  // dt up to 0.1; above 1, Dir would overshoot.
  mode.Dir += (normalizeOrZero(goal - monster.position) - mode.Dir) * (monster.dt * mode.TurnSpeed);
  if (mode.CanTurn) monster.face(goal);
  // Dir starts at zero and gets shorter during a sharp turn, so the summon speeds up gradually and
  // slows down when it reverses.
  monster.moveTo(monster.position + mode.Dir * (monster.speed(mode.Speed) * monster.dt));
  monster.creature.FaceForward = monster.creature.MoveForward = mode.Dir;
  if (squaredDistance(goal, monster.position) < kSquaredArrivalDistance) {
    // This also happens at the rest point, where CurrentTarget is empty. PrevTarget is then
    // cleared, and the enemy reached last can be chosen again.
    mode.PrevTarget = mode.CurrentTarget;
    mode.CurrentTarget = {};
  }
}

MOVE(RandomEnemy, MonsterMoveRandomEnemySystem::run)

} // namespace

void MonsterMoveRandomEnemySystem::run(World& world) {
  constexpr bool includeFrozen = true; // frozen monsters with this mode keep moving
  moveMonsters<MonsterMoveRandomEnemy>(world, walk, includeFrozen);
}

} // namespace Combat
