// Move mode PatrolLR: moves left and right across the target, with a vertical wobble. At the start of each pass the
// monster jumps to one side of the target.
#include "engine/base/maths.h"
#include "game/combat/monsters/movement.h"
#include "game/combat/monsters/systems.h"

namespace Combat {
namespace {

// Parameters of the move mode.
struct PatrolLR {
  float Speed = 0, Distance = 0; // Distance: length of one pass
  float Amplitude = 0, Frequency = 0;
  float Seconds = 0; // lifetime of the monster; 0: lifetime of its formation
  FIELDS(PatrolLR, Speed, Distance, Amplitude, Frequency, Seconds)
};
void begin(const MoveInit& monster, const PatrolLR& params) {
  if (params.Seconds > 0) monster.lifeTime = params.Seconds;
  monster.put(MonsterMovePatrolLR{.CanTurn = monster.canTurn,
                                  .LocalCenterPos = monster.spawnParams.CenterPos - monster.spawnParams.BornPos,
                                  .Speed = params.Speed,
                                  .MaxDist = params.Distance,
                                  .Amplitude = params.Amplitude,
                                  .Frequency = params.Frequency,
                                  .MoveLeft = monster.spawn.MoveLeft});
}

void walk(MoveContext& monster, MonsterMovePatrolLR& mode) {
  if (!monster.target.HasTarget || monster.isRooted()) return monster.standStill();
  if (!mode.Init || mode.TotalMoveDist >= mode.MaxDist) {
    mode.Init = true;
    mode.MoveLeft = !mode.MoveLeft;
    mode.TotalMoveDist = 0;
    const float startX = (mode.MoveLeft ? mode.MaxDist : -mode.MaxDist) / 2;
    monster.position = monster.target.Pos + mode.LocalCenterPos + vec3(startX, 0, 0);
  }
  const float step = monster.speed(mode.Speed) * monster.dt;
  const float side = mode.MoveLeft ? -1.0f : 1.0f;
  const float wobble = monster.dt * mode.Amplitude * sine(mode.TotalTime * mode.Frequency + kPi / 2);
  monster.moveTo(monster.position + vec3(side * step, wobble, 0), step);
  mode.TotalMoveDist += step;
  mode.TotalTime += monster.dt;
  if (mode.CanTurn) monster.face(monster.position + vec3(side, 0, 0));
}

MOVE(PatrolLR, MonsterMovePatrolLRSystem::run)

} // namespace

void MonsterMovePatrolLRSystem::run(World& world) { moveMonsters<MonsterMovePatrolLR>(world, walk); }

} // namespace Combat
