// Move mode ToFormationCenter: a formation closes in on its centre. With Loop it then opens and closes again.
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "game/combat/monsters/movement.h"
#include "game/combat/monsters/systems.h"
#include "game/shell/math_helper.h"

namespace Combat {
namespace {

// Parameters of the move mode.
struct ToFormationCenter {
  static constexpr bool NeedsFormation = true;
  float Speed = 0;
  float StopDist = 0; // distance from the centre at which the monsters stop
  bool Loop = false;  // whether the closed formation opens and closes again
  FIELDS(ToFormationCenter, Speed, StopDist, Loop)
  Fault Check() const { return Speed != 0 ? Fault{} : Fault{1, "it has to be other than 0"}; }
};
void begin(const MoveInit& monster, const ToFormationCenter& params) {
  const MonsterSpawnParams& spawnParams = monster.spawnParams;
  const float radius = spawnParams.FormationMinDist;
  if (radius <= 0)
    return log(Log::Error,
               formatText("Monster {0} of spawn point {1} needs a formation for the move mode ToFormationCenter",
                          spawnParams.MonsterId, monster.spawn.Id));
  monster.put(
      MonsterMoveToCenter{.CanTurn = monster.canTurn,
                          .Speed = glm::distance(spawnParams.BornPos, spawnParams.CenterPos) / radius * params.Speed,
                          .Loop = params.Loop,
                          .BornPos = spawnParams.BornPos,
                          .CenterPos = spawnParams.CenterPos,
                          .ToCenter = true,
                          .MaxMoveTime = (radius - params.StopDist) / params.Speed});
}

void walk(MoveContext& monster, MonsterMoveToCenter& mode) {
  if (monster.isRooted()) return monster.standStill();
  const vec3 goal = mode.ToCenter ? mode.CenterPos : mode.BornPos;
  const float step = mode.Speed * monster.dt;
  mode.Timer += monster.dt;
  if (mode.Timer < mode.MaxMoveTime && mode.Speed > 0) {
    monster.moveTo(MathHelper::MoveTowards(monster.position, goal, step), step);
  } else {
    monster.standStill();
    if (mode.Loop && !(mode.Timer < mode.MaxMoveTime)) {
      mode.Timer = 0;
      mode.ToCenter = !mode.ToCenter;
    }
  }
  if (mode.CanTurn) monster.face(goal);
}

MOVE(ToFormationCenter, MonsterMove_ToCenter::run)

} // namespace

void MonsterMove_ToCenter::run(World& world) { moveMonsters<MonsterMoveToCenter>(world, walk); }

} // namespace Combat
