// Data of spawning: the mission's spawn tables, and the spawn points created from them.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"
#include "game/combat/world/creature.h" // AtkValue
#include "game/shell/table_enums.h"

#include <cstdint>
#include <vector>

namespace Combat {
using namespace engine;

// How a spawn point creates its monsters.
enum class ESpawnMode : int { RandomPoint, RandomPointGroup, Formation, Linear, BattleNotice };
enum class ESpawnShape : int { Ellipse, Rectangle, Horiz, Vert };
NAMES(ESpawnShape, Ellipse, Rectangle, Horiz, Vert)
enum class EBattleNotice : int { None, Boss, Elite, LargeEnemies, TimeOver, Sunrise };

// The meaning of the parameters depends on the mode, see the FIELDS in monster_move_*.cpp.
struct MonsterMoveConfig {
  EMonsterMoveMode MoveMode = EMonsterMoveMode::None;
  float MoveParam1 = 0, MoveParam2 = 0, MoveParam3 = 0, MoveParam4 = 0, MoveParam5 = 0, MoveParam6 = 0;
  FIELDS(MonsterMoveConfig, MoveMode, MoveParam1, MoveParam2, MoveParam3, MoveParam4, MoveParam5, MoveParam6)
};

// ---- Tables of the mission: lists on the entity with CacheProperties, rebuilt for every battle.

struct TimelineTable {
  int Id = 0;
  float Sec = 0;       // mission second at which the row begins
  float Exp = 0;       // experience that should have dropped by then
  float TotalGold = 0; // gold that should have dropped by then
  int Count = 0;
  float Hp = 0;
  float SmallHpFac = 0;
  float Speed = 0;
  int Score = 0; // budget for templates picked at random
  std::vector<int> MonsterIdIndex, DefaultTemplate, RandomNormalPool, ForcePool;
};

struct SpawnPoolConfig {
  int id = 0;
  std::vector<int> MonsterIds[14]; // by ESpawnPoolType
};

struct SpawnTemplateConfig {
  int id = 0;
  int Score = 0; // cost in a row's budget; below 1 it is never picked at random
  ESpawnTemplate API = ESpawnTemplate::Normal;
  ESpawnPoolType PoolName = ESpawnPoolType::normal;
  int Count = 0;
  float HpFac = 0;
  int Wave = 0; // number of waves; -1: depends on the battle's gold
  float Interval = 0, Delay = 0, Radius = 0, DistInterval = 0, ContTime = 0;
  MonsterMoveConfig MoveConfig;
  std::vector<int> AllowMissionId;
};

// ---- Spawn points

// Area around the hero in which a monster appears. A monster farther away than OverDist (0: no limit) is moved back
// into it.
struct SpawnArea {
  ESpawnShape Shape = ESpawnShape::Ellipse;
  float Width = 0, Height = 0, RandomRange = 0, OverDist = 0;
};

struct SpawnMonsterPoint {
  SpawnArea Area;
  int TotalCount = 0;
  float TimeInterval = 0, DistInterval = 0;
};

struct SpawnMonsterFormation {
  ESpawnShape Shape = ESpawnShape::Ellipse;
  float SplitInterval = 0; // spacing, or degrees between neighbours on an ellipse
  float Width = 0, Height = 0;
  float DelayDestroy = 0; // lifetime of each member in seconds, 0: no limit
  int LRMonsterId = 0;    // other monster for the left and right columns
  int DependSpawnId = 0;  // spawn point whose end kills the members
  vec3 CenterOffset{0};   // from the hero
  bool BanDrop = false;
};

// A stream: WaveCount + 1 waves spread over TotalSec.
struct SpawnLinear {
  SpawnArea Area;
  int MaxAliveLimit = 0; // 0: no limit
  float TotalSec = 0;
  int WaveCount = 0, StartCount = 0, CountInterval = 0; // wave w creates StartCount + w × CountInterval monsters
  int HpWaveNeedCount = 0;                              // number of monsters after which Hp rises by HpInterval
  float HpInterval = 0;
};

struct SpawnMonsterId {
  int Value = 0;
};

struct SpawnMonsterProperties {
  int Id = 0;       // kFirstDensityPointId or above: created by SpawnDynamicSystem
  float Hp = 0;     // hit point factor
  float WaveHp = 0; // hit point factor of the wave
  float ExpDropProb = 0, ExpFactor = 0, GoldDropProb = 0, GoldFactor = 0;
  Combat::AtkValue AtkValue;
  ESpawnMode Mode = ESpawnMode::RandomPoint;
  SpawnMonsterPoint PointData;
  SpawnMonsterFormation FormationData;
  SpawnLinear LinearData;
  ECreatureType CreatureType = ECreatureType::Small;
  ESpawnTemplate Template = ESpawnTemplate::Normal;
  // Monsters created so far, and those still alive.
  int RefreshedCount = 0, AliveCount = 0;
  int ReadyCount = 0; // 1: created by SpawnDynamicSystem, and its monster has not appeared yet
  // The last monster has been created.
  bool RefreshFinished = false;
  float StartTime = 0; // mission second
  float Timer = 0;     // seconds until the next monster or wave
  float TimerBorn = 0; // seconds until the chosen monster appears
  bool WaitBorn = false;
  vec3 CacheBornPos{0};
  int CacheMonsterId = 0;
  int CurrWaveId = 0, CurrHpWaveId = 0;
  EBattleNotice NoticeId = EBattleNotice::None;
  int TimelineId = 0; // timeline row that created the point, 0: none
  float ExtraScale = 0;
  MonsterMoveConfig MoveConfig; // overrides the monster's own unless its mode is None
  bool MoveLeft = false;
  bool BanSummonTarget = false;
  int BossIdx = 0; // 1, 2, 3 ... for the bosses and elites of one template
  int DailyBossId = 0;
};

// First id of the spawn points that SpawnDynamicSystem creates.
inline constexpr int kFirstDensityPointId = 1000000;
// Position of a new boss relative to the hero.
inline constexpr vec3 kBossOffset{0, 5, 0};

// On the global entity until the timeline has been converted to spawn points.
struct SpawnTimelineInitTag {
  float Timer = 0;
  int FrameCount = 0;
};

// On the global entity afterwards: state of SpawnDynamicSystem, which adds monsters when there are too few.
struct SpawnDensity {
  float PrevUpdateTime = 0; // mission second
  int LastPointId = kFirstDensityPointId;
};

} // namespace Combat
