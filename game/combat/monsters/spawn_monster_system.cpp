// Creates the monsters of all spawn points whose start time has come.
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/ecs/transform.h"
#include "game/combat/monsters/formations.h"
#include "game/combat/monsters/monsters.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/factory_helper.h"
#include "game/shell/data_transfer.h"

#include <algorithm>

namespace Combat {
namespace {

constexpr float kWarningSeconds = 1.5f;
constexpr int kWarningEffect = 35, kBoxBornEffect = 36;
// Far above what the game needs, so that a mistake in a table cannot flood the battle.
constexpr int kMaxGroupSize = 1000;

// Functions take this by const reference and still change the spawn point, because data refers to
// the component itself. It is built anew for each point on each run, so state that must last until
// a later frame belongs in data.
struct SpawnPoint {
  World& world;
  Entity entity;
  SpawnMonsterProperties& data;
  List<SpawnMonsterId>* monsterIds; // monsters to choose from; can be null
  vec3 heroPosition;
};

// The list must exist and hold at least one id, so callers check hasNoMonsterIds first. An id that
// is listed twice is twice as likely to be chosen.
int randomMonsterId(const SpawnPoint& point) {
  const auto count = static_cast<uint32_t>(point.monsterIds->size());
  return (*point.monsterIds)[point.world.singleton<RandomSeeds>()->index(count)].Value;
}

bool hasNoMonsterIds(const SpawnPoint& point) {
  if (point.monsterIds && !point.monsterIds->empty()) return false;
  log(Log::Error, formatText("刷怪配置中没有MonsterId, id: {0}", point.data.Id));
  return true;
}

// Marks the spawn point as finished if it has created its last monster. SpawnMonsterDestroySystem removes finished
// points when their last monster dies. If none is alive, this function itself reports a death.
void finishIfLast(const SpawnPoint& point, bool isLast) {
  point.data.RefreshFinished = isLast;
  // SpawnMonsterDestroySystem looks at a point only when a death carries its id. Without this
  // event, a finished point whose monsters are already dead or were never created would stay
  // forever. The extra death does no harm to the count, which is held at 0 or above.
  if (isLast && point.data.AliveCount <= 0)
    point.world.get<List<MonsterDieEvent>>(GlobalEntity(point.world))->push({point.data.Id});
}

// Returns the area in which a monster appears. Monsters that never move have to appear in sight of the hero.
SpawnArea spawnAreaFor(const MonsterConfig& monster, const SpawnArea& area) {
  const MonsterMoveConfig& move = monster.Move;
  const bool neverMoves =
      move.MoveMode == EMonsterMoveMode::None || (move.MoveMode == EMonsterMoveMode::Direct && move.MoveParam1 <= 0);
  return neverMoves ? SpawnArea{ESpawnShape::Vert, 8, 12, 0, 0} : area;
}

MonsterSpawnParams monsterParams(const SpawnPoint& point, int monsterId, vec3 position, vec3 centre) {
  MonsterSpawnParams params;
  params.MonsterId = monsterId;
  params.Hp = point.data.Hp;
  params.AtkValue = point.data.AtkValue;
  params.BornPos = position;
  params.CenterPos = centre;
  return params;
}

// Returns a null entity after logging if creation fails. Callers have to test it before they raise
// AliveCount, since a monster that does not exist can never report its death.
Entity spawnMonster(const SpawnPoint& point, const MonsterSpawnParams& params) {
  const Entity monster = FactoryHelper::CreateMonster(point.world, point.data, params);
  if (!monster) log(Log::Error, formatText("刷怪失败, 刷怪表ID:{0}", point.data.Id));
  return monster;
}

// The area passed in is the spawn point's own, even where spawnAreaFor chose another one for the
// monster's first position.
void enableTeleport(const SpawnPoint& point, Entity monster, const MonsterConfig& row, const SpawnArea& area) {
  if (area.OverDist > 0 && !row.BanOverDist) point.world.initEnd.put(monster, MonsterTeleportData{area});
}

// ---- Single monsters; bosses and elites appear after a warning

// Returns the position of the next monster. Bosses and elites of one spawn template appear side by side above the hero.
vec3 chooseBornPos(const SpawnPoint& point, const MonsterConfig& monster) {
  const int bossNumber = point.data.BossIdx;
  if (bossNumber >= 1) return point.heroPosition + kBossOffset + vec3(4 * (bossNumber / 2), 0, 0);
  return CreatureHelper::GetRandomShapePosition(point.world, spawnAreaFor(monster, point.data.PointData.Area),
                                                point.heroPosition);
}

// Reads CacheBornPos, so the position must have been chosen before. The effect lasts as long as
// the wait that runSingle starts with the same constant.
void showWarning(const SpawnPoint& point) {
  EffectCreateBuffer effect;
  effect.ResourceId = kWarningEffect;
  effect.Pos = point.data.CacheBornPos;
  effect.DelayDestroy = kWarningSeconds;
  effect.Scale = point.data.CreatureType == ECreatureType::Elite ? 1 : 2;
  point.world.initEnd.append(GlobalEntity(point.world), effect);
}

void spawnSingle(const SpawnPoint& point, const MonsterConfig& monster) {
  SpawnMonsterProperties& data = point.data;
  MonsterSpawnParams params = monsterParams(point, monster.Id, data.CacheBornPos, data.CacheBornPos);
  if (data.BossIdx >= 1) params.BornEffect = int(EResourceId::BornPurple);
  else if (data.CreatureType == ECreatureType::Box) params.BornEffect = kBoxBornEffect;
  const Entity entity = spawnMonster(point, params);
  if (!entity) return;
  // Each increase is matched by a death that SpawnMonsterDestroySystem subtracts, and the point
  // can end only when the count is back at 0.
  ++data.AliveCount;
  if (data.CreatureType != ECreatureType::Boss && data.CreatureType != ECreatureType::Elite)
    enableTeleport(point, entity, monster, data.PointData.Area);
}

// Works in steps spread over several frames: wait for Timer, choose a monster and its position,
// wait for TimerBorn, then create the monster. The progress is kept in the component, and each
// call does at most one step.
void runSingle(const SpawnPoint& point, float dt) {
  SpawnMonsterProperties& data = point.data;
  if (data.RefreshFinished) return;
  if (data.Timer > 0) {
    data.Timer -= dt;
    return;
  }
  // Finishing the point here keeps the error from being logged again in every frame.
  if (hasNoMonsterIds(point)) return finishIfLast(point, true);

  if (!data.WaitBorn) {
    data.WaitBorn = true;
    // The monster and its position are fixed before the wait, so that the warning is shown exactly
    // where the monster appears later.
    data.CacheMonsterId = randomMonsterId(point);
    const MonsterConfig* monster = CacheHelper::GetMonsterConfig(point.world, data.CacheMonsterId);
    // WaitBorn is already set, so a later call still counts this attempt without creating a
    // monster, and the point can reach its end.
    if (!monster) return;
    data.CacheBornPos = chooseBornPos(point, *monster);
    if (data.BossIdx < 1) return;
    data.TimerBorn = kWarningSeconds;
    return showWarning(point);
  }
  data.TimerBorn -= dt;
  if (data.TimerBorn > 0) return;
  data.Timer = data.PointData.TimeInterval;
  // The monster now counts through AliveCount. SpawnDynamicSystem adds both numbers, so leaving
  // this set would count it twice, or count a monster whose creation failed.
  data.ReadyCount = 0;
  ++data.RefreshedCount;
  if (const MonsterConfig* monster = CacheHelper::GetMonsterConfig(point.world, data.CacheMonsterId))
    spawnSingle(point, *monster);
  // Has to come after spawnSingle, because a living monster in AliveCount is what keeps
  // finishIfLast from reporting a death.
  finishIfLast(point, data.RefreshedCount >= data.PointData.TotalCount);
}

// ---- Groups, in rings around a random position

void runGroup(const SpawnPoint& point) {
  const SpawnMonsterPoint& group = point.data.PointData;
  if (hasNoMonsterIds(point)) return;
  // Drawn once, so the whole group consists of the same monster.
  const int monsterId = randomMonsterId(point);
  const vec3 centre = CreatureHelper::GetRandomShapePosition(point.world, group.Area, point.heroPosition);
  CreatureHelper::RingPositions positions(centre, group.DistInterval);
  // The first failure ends the group, since the same id would most likely fail again. These
  // monsters are not added to AliveCount, because run removes the point right after this call.
  for (int i = 0; i < std::min(group.TotalCount, kMaxGroupSize); ++i)
    if (!spawnMonster(point, monsterParams(point, monsterId, positions.next(), centre))) return;
}

void runFormation(const SpawnPoint& point) {
  if (hasNoMonsterIds(point)) return;
  const SpawnMonsterProperties& data = point.data;
  const vec3 centre = point.heroPosition + data.FormationData.CenterOffset;
  CreatureHelper::SpawnFormation(point.world, randomMonsterId(point), data, data.Hp, data.AtkValue, centre,
                                 data.FormationData);
}

// ---- Streams of waves

void spawnFromStream(const SpawnPoint& point) {
  SpawnMonsterProperties& data = point.data;
  const SpawnLinear& stream = data.LinearData;
  const int monsterId = randomMonsterId(point);
  // Read before the increase below, so the monster that completes a step still has the old health.
  // With HpWaveNeedCount 10 and counters starting at 0, monsters 1 to 10 get no bonus and monsters
  // 11 to 20 get one HpInterval.
  const int hpStep = data.CurrHpWaveId;
  if (++data.RefreshedCount >= stream.HpWaveNeedCount * (hpStep + 1)) ++data.CurrHpWaveId;
  const MonsterConfig* monster = CacheHelper::GetMonsterConfig(point.world, monsterId);
  if (!monster) return;
  const vec3 position =
      CreatureHelper::GetRandomShapePosition(point.world, spawnAreaFor(*monster, stream.Area), point.heroPosition);
  MonsterSpawnParams params = monsterParams(point, monsterId, position, position);
  params.Hp += stream.HpInterval * static_cast<float>(hpStep);
  const Entity entity = spawnMonster(point, params);
  if (!entity) return;
  ++data.AliveCount;
  enableTeleport(point, entity, *monster, stream.Area);
}

void runLinear(const SpawnPoint& point, float dt) {
  SpawnMonsterProperties& data = point.data;
  const SpawnLinear& stream = data.LinearData;
  // The limit is checked before a wave and not within it: with a limit of 20 and 19 alive, a wave
  // of 5 still brings 24. A limit below 1 means none. Timer stands still while the limit or a boss
  // holds the stream back.
  if (data.RefreshFinished || (stream.MaxAliveLimit >= 1 && data.AliveCount >= stream.MaxAliveLimit)) return;
  const GlobalData& battle = *point.world.singleton<GlobalData>();
  if (battle.TimePauseBoss && battle.CurrBossCount >= 1) return;
  if (data.Timer > 0) {
    data.Timer -= dt;
    return;
  }
  if (hasNoMonsterIds(point)) return finishIfLast(point, true);
  // Waves count from 0 up to and including WaveCount. With WaveCount 4 and TotalSec 20, five waves
  // come about 5 seconds apart. The last one returns before the division below, so a WaveCount of
  // 0 gives a single wave and no division by zero.
  const int wave = data.CurrWaveId++;
  const int count = std::min(stream.StartCount + wave * stream.CountInterval, kMaxGroupSize);
  for (int i = 0; i < count; ++i) spawnFromStream(point);
  if (wave >= stream.WaveCount) return finishIfLast(point, true);
  data.Timer = stream.TotalSec / static_cast<float>(stream.WaveCount);
}

// Modes that return here run over many frames and end through finishIfLast. Those that break do
// their work once, and the request at the end removes the point so that it does not run again. An
// unknown mode is removed in the same way.
void run(const SpawnPoint& point, float dt) {
  switch (point.data.Mode) {
  case ESpawnMode::RandomPoint: return runSingle(point, dt);
  case ESpawnMode::Linear: return runLinear(point, dt);
  case ESpawnMode::RandomPointGroup: runGroup(point); break;
  case ESpawnMode::Formation: runFormation(point); break;
  case ESpawnMode::BattleNotice:
    point.world.initEnd.append(LocalPlayer(point.world),
                               UIUpdateBuffer{EEventCommand::BattleNotice, static_cast<double>(point.data.NoticeId)});
    break;
  default: log(Log::Error, formatText("配置了不存在的刷怪模式:{0}", static_cast<int>(point.data.Mode)));
  }
  RequestDestroy(point.world, point.entity);
}

} // namespace

void SpawnMonsterSystem::run(World& world) {
  const GlobalTime& time = *world.singleton<GlobalTime>();
  // Skipping the whole loop also stops the points' timers, so delayed waves are put off and not
  // lost.
  if (world.singleton<GlobalMonsterPause>()->InMonsterPause || world.singleton<GlobalData>()->MissionEndStep > 0 ||
      CreatureHelper::HasTooManyMonsters(world))
    return;
  const LocalTransform* hero = world.get<LocalTransform>(LocalPlayer(world));
  const float dt = FrameDelta(world);
  world.each<SpawnMonsterProperties>([&](Entity entity, SpawnMonsterProperties& data) {
    if (data.StartTime > time.MissionTime) return;
    // The qualified name is needed because the member function run hides the free one here.
    // Without a hero transform, positions are measured from the origin.
    Combat::run({world, entity, data, world.get<List<SpawnMonsterId>>(entity), hero ? hero->position : vec3(0)}, dt);
  });
}

} // namespace Combat
