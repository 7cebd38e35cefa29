// Move mode RandomEnemy: moves from one random enemy to the next, near its master.
#include "game/combat/monsters/movement.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/physics_helper.h"

namespace Combat {
namespace {

struct RandomEnemy {
  float MinDist = 0, MaxDist = 0;             // allowed distance of the next enemy from itself
  float ParentMinDist = 0, ParentMaxDist = 0; // allowed distance of the next enemy from its master
  float Speed = 0, TurnSpeed = 0;
  FIELDS(RandomEnemy, MinDist, MaxDist, ParentMinDist, ParentMaxDist, Speed, TurnSpeed)
  Fault Check() const { return TurnSpeed > 10 ? Fault{6, "it has to be at most 10"} : Fault{}; }
};
void begin(const MoveInit& monster, const RandomEnemy& p) {
  monster.speed = p.Speed;
  monster.offsetBornPos(p.MinDist);
  monster.put(MonsterMoveRandomEnemy{.CanTurn = monster.canTurn,
                                     .MinDist = p.MinDist,
                                     .MaxDist = p.MaxDist,
                                     .ParentMinDist = p.ParentMinDist,
                                     .ParentMaxDist = p.ParentMaxDist,
                                     .Speed = p.Speed,
                                     .TurnSpeed = p.TurnSpeed});
}

constexpr vec3 kRestPoint{-1.5f, 0, 0}; // relative to the master, used when there is no enemy
constexpr float kReached2 = 0.5f;       // squared distance

float distance2(vec3 a, vec3 b) { return glm::dot(a - b, a - b); }

Entity chooseTarget(const MoveContext& monster, const MonsterMoveRandomEnemy& mode, const WorldTransform* master) {
  World& world = monster.world;
  FrameList<Entity> accepted;
  for (const Entity enemy : PhysicsHelper::OverlapEnemies(world, monster.entity, monster.position, mode.MaxDist)) {
    const WorldTransform* transform = world.get<WorldTransform>(enemy);
    if (!transform || enemy == mode.PrevTarget || world.get<CreatureProperties>(enemy)->BanSummonTarget) continue;
    if (distance2(transform->position, monster.position) < mode.MinDist * mode.MinDist) continue;
    if (master) {
      const float fromMaster2 = distance2(transform->position, master->position);
      if (fromMaster2 < mode.ParentMinDist * mode.ParentMinDist ||
          fromMaster2 > mode.ParentMaxDist * mode.ParentMaxDist)
        continue;
    }
    accepted.push(enemy);
  }
  if (accepted.empty()) return {};
  return accepted[world.singleton<RandomSeeds>()->index(static_cast<uint32_t>(accepted.size()))];
}

void walk(MoveContext& monster, MonsterMoveRandomEnemy& mode) {
  if (monster.rooted()) return monster.stand();
  World& world = monster.world;
  const SummonParent* parent = world.get<SummonParent>(monster.entity);
  const WorldTransform* master = parent ? world.get<WorldTransform>(parent->Value) : nullptr;

  if (!mode.CurrentTarget) mode.CurrentTarget = chooseTarget(monster, mode, master);
  vec3 goal = (master ? master->position : monster.position) + kRestPoint;
  if (mode.CurrentTarget) {
    const WorldTransform* transform = world.get<WorldTransform>(mode.CurrentTarget);
    if (!transform) {
      mode.CurrentTarget = {};
      return;
    }
    goal = transform->position;
  }

  mode.Dir += (normalizeOrZero(goal - monster.position) - mode.Dir) * (monster.dt * mode.TurnSpeed);
  if (mode.CanTurn) monster.face(goal);
  monster.moveTo(monster.position + mode.Dir * (monster.speed(mode.Speed) * monster.dt));
  monster.creature.FaceForward = monster.creature.MoveForward = mode.Dir;
  if (distance2(goal, monster.position) < kReached2) {
    mode.PrevTarget = mode.CurrentTarget;
    mode.CurrentTarget = {};
  }
}

MOVE(RandomEnemy, MonsterMoveRandomEnemySystem::run)

} // namespace

void MonsterMoveRandomEnemySystem::run(World& world) {
  constexpr bool includeFrozen = true; // being frozen does not stop this mode
  moveMonsters<MonsterMoveRandomEnemy>(world, walk, includeFrozen);
}

} // namespace Combat
