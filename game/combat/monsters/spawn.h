// Data for the spawning of monsters: the mission's spawn tables, and the spawn points created from them.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"
#include "game/combat/world/creature.h" // for AtkValue
#include "game/shell/table_enums.h"

#include <cstdint>
#include <vector>

namespace Combat {
using namespace engine;

// How a spawn point creates monsters: one by one, as a group, as a formation or as a stream of waves. With BattleNotice
// it only shows a notice on the screen.
enum class ESpawnMode : int { RandomPoint, RandomPointGroup, Formation, Linear, BattleNotice };
// The outline on which monsters appear. Horiz uses only its left and right edges, Vert only the upper and lower ones.
enum class ESpawnShape : int { Ellipse, Rectangle, Horiz, Vert };
NAMES(ESpawnShape, Ellipse, Rectangle, Horiz, Vert)
// Notice that appears on the screen during a battle.
enum class EBattleNotice : int { None, Boss, Elite, LargeEnemies, TimeOver, Sunrise };

// How a monster moves. The meaning of the parameters depends on the mode, see FIELDS in the mode's monster_move_*.cpp.
struct MonsterMoveConfig {
  EMonsterMoveMode MoveMode = EMonsterMoveMode::None;
  float MoveParam1 = 0, MoveParam2 = 0, MoveParam3 = 0, MoveParam4 = 0, MoveParam5 = 0, MoveParam6 = 0;
  FIELDS(MonsterMoveConfig, MoveMode, MoveParam1, MoveParam2, MoveParam3, MoveParam4, MoveParam5, MoveParam6)
};

// ---- Tables of the mission: lists on the entity with CacheProperties, rebuilt for every battle.

// One row of the mission's timeline. It applies from second Sec until the next row begins.
struct TimelineTable {
  int Id = 0;
  float Sec = 0;        // mission second at which the row begins
  float Exp = 0;        // total experience that should have dropped by that second
  float TotalGold = 0;  // total gold that should have dropped by that second
  int Count = 0;        // number of ordinary monsters that appear until the next row
  float Hp = 0;         // hit point factor
  float SmallHpFac = 0; // additional hit point factor for ordinary monsters; 0 or less: none
  float Speed = 0;
  int Score = 0; // budget for spawn templates that are picked at random
  // MonsterIdIndex: which monsters of the pool appear; empty: all. ForcePool: the pool. If it is empty, one of
  // RandomNormalPool is picked; if that is empty, too, the mission's pool. DefaultTemplate: spawn templates that the
  // row always adds.
  std::vector<int> MonsterIdIndex, DefaultTemplate, RandomNormalPool, ForcePool;
};

// A pool of monsters, with a list of monster ids for each purpose.
struct SpawnPoolConfig {
  int id = 0;
  std::vector<int> MonsterIds[14]; // indexed by ESpawnPoolType
};

// A spawn template: one or more waves of monsters that a timeline row can add, such as a boss or a group.
struct SpawnTemplateConfig {
  int id = 0;
  int Score = 0;                               // cost when a row picks the template at random; below 1: never picked
  ESpawnTemplate API = ESpawnTemplate::Normal; // what the template adds
  ESpawnPoolType PoolName = ESpawnPoolType::normal;
  int Count = 0;
  float HpFac = 0; // hit point factor
  int Wave = 0;    // number of waves; -1: depends on the battle's gold
  // Interval: seconds between two waves; Delay: seconds before the first one. The other values are for monsters that
  // surround the hero: radius of the ring, distance between neighbours, lifetime in seconds.
  float Interval = 0, Delay = 0, Radius = 0, DistInterval = 0, ContTime = 0;
  MonsterMoveConfig MoveConfig;
  std::vector<int> AllowMissionId; // missions in which the template can be picked at random
};

// ---- Spawn points

// The outline around the hero on which monsters appear, up to RandomRange / 2 away from it. A monster that gets farther
// away from the hero than OverDist (0: no limit) is moved back to the outline.
struct SpawnArea {
  ESpawnShape Shape = ESpawnShape::Ellipse;
  float Width = 0, Height = 0, RandomRange = 0, OverDist = 0;
};

// Parameters of the spawn modes RandomPoint and RandomPointGroup.
struct SpawnMonsterPoint {
  SpawnArea Area;
  int TotalCount = 0;
  // TimeInterval: seconds between two monsters; DistInterval: spacing in a group
  float TimeInterval = 0, DistInterval = 0;
};

// Parameters of the spawn mode Formation.
struct SpawnMonsterFormation {
  ESpawnShape Shape = ESpawnShape::Ellipse;
  float SplitInterval = 0; // distance between neighbours; on an ellipse the angle between them in degrees
  float Width = 0, Height = 0;
  float DelayDestroy = 0; // lifetime of each member in seconds, 0: no limit
  int LRMonsterId = 0;    // monster id for the left and right columns; 0: like the rows
  int DependSpawnId = 0;  // the members die when the spawn point with this id ends; 0: none
  vec3 CenterOffset{0};   // centre of the formation relative to the hero
  bool BanDrop = false;
};

// Parameters of the spawn mode Linear, a stream of monsters: WaveCount + 1 waves within TotalSec seconds.
struct SpawnLinear {
  SpawnArea Area;
  int MaxAliveLimit = 0; // the stream pauses while this many of its monsters are alive; 0: no limit
  float TotalSec = 0;
  int WaveCount = 0, StartCount = 0, CountInterval = 0; // wave w creates StartCount + w × CountInterval monsters
  // The hit point factor rises by HpInterval after every HpWaveNeedCount monsters.
  int HpWaveNeedCount = 0;
  float HpInterval = 0;
};

// The id of a monster that a spawn point can create. Each spawn point has a list of them.
struct SpawnMonsterId {
  int Value = 0;
};

// A spawn point (not a monster): which monsters it creates, when and where, and how many it has created.
struct SpawnMonsterProperties {
  int Id = 0;       // from kFirstDensityPointId on: created by SpawnDynamicSystem
  float Hp = 0;     // hit point factor
  float WaveHp = 0; // hit point factor of the monster's wave
  // Chances that a dying monster drops experience and gold, and factors for the amounts.
  float ExpDropProb = 0, ExpFactor = 0, GoldDropProb = 0, GoldFactor = 0;
  Combat::AtkValue AtkValue;
  ESpawnMode Mode = ESpawnMode::RandomPoint;
  SpawnMonsterPoint PointData;         // for the modes RandomPoint and RandomPointGroup
  SpawnMonsterFormation FormationData; // for the mode Formation
  SpawnLinear LinearData;              // for the mode Linear
  ECreatureType CreatureType = ECreatureType::Small;
  ESpawnTemplate Template = ESpawnTemplate::Normal;
  // RefreshedCount monsters have been created so far, and AliveCount of them are still alive.
  int RefreshedCount = 0, AliveCount = 0;
  int ReadyCount = 0; // 1 while a point of SpawnDynamicSystem still has to create its monster, else 0
  // Whether the last monster has been created.
  bool RefreshFinished = false;
  float StartTime = 0;                  // mission second at which the point starts
  float Timer = 0;                      // seconds until the next monster or wave
  float TimerBorn = 0;                  // seconds until the monster that has been chosen appears
  bool WaitBorn = false;                // true while a chosen monster is about to appear
  vec3 CacheBornPos{0};                 // where the chosen monster appears
  int CacheMonsterId = 0;               // id of the chosen monster
  int CurrWaveId = 0, CurrHpWaveId = 0; // CurrWaveId: number of waves so far; CurrHpWaveId: how often Hp has risen
  EBattleNotice NoticeId = EBattleNotice::None; // notice to show, for the mode BattleNotice
  int TimelineId = 0;                           // timeline row that created the point, 0: none
  float ExtraScale = 0;                         // above 0: enlarges ordinary monsters
  MonsterMoveConfig MoveConfig;                 // replaces the move mode of the monster's row, unless it is None
  bool MoveLeft = false;                        // for the move mode PatrolLR: true if the first pass goes right
  bool BanSummonTarget = false;                 // summons never target these monsters
  int BossIdx = 0;     // 1, 2, 3 ...: number of this boss or elite within its spawn template; 0 for others
  int DailyBossId = 0; // 1 to 3: boss of the daily challenge; 0: none
};

// First id of the spawn points that SpawnDynamicSystem creates.
inline constexpr int kFirstDensityPointId = 1000000;
// Position of a new boss relative to the hero.
inline constexpr vec3 kBossOffset{0, 5, 0};

// On the global entity until the mission's timeline has been converted to spawn points. Counts the seconds and frames
// since the battle began.
struct SpawnTimelineInitTag {
  float Timer = 0;
  int FrameCount = 0;
};

// State of SpawnDynamicSystem, which adds monsters when there are too few. On the global entity as soon as the timeline
// has been converted.
struct SpawnDensity {
  float PrevUpdateTime = 0;               // mission second of the last check
  int LastPointId = kFirstDensityPointId; // id of the last spawn point that the system has created
};

} // namespace Combat
