// Singletons of a battle: entity prototypes, clock, mission data, random source and map.
#pragma once

#include "engine/base/random.h"
#include "engine/base/types.h"
#include "engine/ecs/world.h"
#include "game/shell/mission_param.h"
#include "game/shell/table_enums.h"

#include <unordered_set>
#include <vector>

namespace Combat {
using namespace engine;

// Length of the current frame in seconds, even while the battle is paused. On a separate entity, with CollisionWorld.
struct FrameTime {
  float Delta = 0;
};

// ---- on the global entity, as soon as the battle's scene is open

// Prototypes of the battle's entities. They hold all components that start empty, zero or disabled.
struct GlobalTemplates {
  Prototype Empty;   // has only a LocalTransform
  Prototype MapSide; // wall around a map with limited size
  Prototype Player, Monster;
  Prototype Gun, Bullet, Doodad, Effect, DropItem;
  Prototype Skill, Buff; // have no EntityType
};

struct GlobalInitTag {};  // present until GlobalInitialSystem has set up the battle
struct GlobalInitFailed { // present if a table row of the mission, scene or hero is missing
  bool Reported = false;  // the lobby has been notified
};

// A hero to create. The global entity has a list of them.
struct InitCharacters {
  int ChrId = 0; // the hero's row id in "Character"
  int GunId = 0;
  ChrProps Props;
  int Sacrifice = 0; // how many times a summon dies instead of the hero
  float Weak = 0;    // divides the hero's speed and damage by 1 + Weak
};

// Monsters of one kind with which a resumed fight starts. The global entity has a list of them.
struct StartMonsters {
  int Id = 0;
  ECreatureType Type{};
  int Count = 0;
  float HpFac = 0; // multiplies the hit points
};

// ---- on the global entity, after the set-up

struct GlobalInitialized {}; // present once the battle has been set up

// The battle's only random number generator. Uid is the last id returned by GetUid.
struct RandomSeeds : Random {
  uint32_t Uid = 0;
};

struct GlobalTime {
  float Time = 0;        // seconds of battle, including those before a saved fight was resumed
  float MissionTime = 0; // Time multiplied by TimeFactor; can stop while a boss is alive
  int TotalTime = 0;     // length of the mission in mission seconds
  bool InPause = false;
  bool PauseTag = false;           // true in the frame in which a pause begins
  bool UnpauseTag = false;         // true in the frame in which a pause ends
  float TimeFactor = 0;            // speed of MissionTime; 0 or less counts as 1
  float DynamicSpawnStartTime = 0; // mission second from which SpawnDynamicSystem adds monsters
};

// A timed pause for monsters only. Heroes keep moving.
struct GlobalMonsterPause {
  bool InMonsterPause = false;
  bool PauseMonsterTag = false; // true in the frame in which the pause begins
  bool UnpauseMonsterTag = false;
  float Timer = 0;    // seconds since the pause began
  float ContTime = 0; // duration of the pause in seconds
  int SoundId = 0;    // looped sound that plays during the pause
};

struct GlobalClearMonsterTag {}; // enable this to kill all small monsters

// The experience that the battle's monsters drop.
struct DynamicExpData {
  float AvgExp = 0;     // planned average of a drop
  int TotalExp = 0;     // planned total
  int TotalDropExp = 0; // dropped so far
  int Uncollected = 0;  // dropped, but not collected yet
};

// The gold that the battle's monsters drop.
struct DynamicGoldData {
  float AvgGold = 0;     // planned average of a drop
  float TotalGold = 0;   // planned total
  int TotalDropGold = 0; // dropped so far
  int Uncollected = 0;   // dropped, but not collected yet
  float Extra = 0;       // planned for the monsters that SpawnDynamicSystem adds
};

// Settings that reduce effects and numbers, and counters that limit the effects.
struct SettingData {
  bool EffectAlpha = false;   // draws effects nearly transparent
  bool BanHurtNumber = false; // shows no damage numbers
  bool LowEffect = false;     // shows fewer effects
  int LimitGroup1 = 0;        // number of recent effects in group 1, see EffectCreateBuffer::LimitGroup
  float Group1Timer = 0;      // seconds since LimitGroup1 was lowered
  int LimitGroup2 = 0;        // number of recent effects in group 2
  float Group2Timer = 0;      // seconds since LimitGroup2 was lowered
};

// Data and progress of the current mission.
struct GlobalData {
  int MissionId = 0;
  int TemplateId = 0;     // row of MissionTemplateConfig, which lists the waves
  int PoolId = 0;         // pool from which the waves take their monsters
  int EliteWordCount = 0; // number of affixes that each elite gets
  // For a resumed fight, 0 in a new one:
  int StartExp = 0;       // experience that had dropped before the fight was saved
  int StartGold = 0;      // gold that had dropped before the fight was saved
  int StartDropExp = 0;   // experience that was still on the ground then
  int StartDropGold = 0;  // gold that was still on the ground then
  int CurrBossCount = 0;  // number of living bosses, counted every frame
  int CurrEliteCount = 0; // number of living elites, counted every frame
  int MapWidthLimit = 0;  // width of the map in map pieces; 0: endless
  int MapHeightLimit = 0; // height of the map in map pieces; 0: endless
  float MapChunkSize = 0; // width and height of a map piece in units
  int CityLevel = 0;
  EChallengeType Type{};
  ::PlayerProps PlayerProps;
  ::MonsterProps MonsterProps;
  int MissionEndStep = 0;     // 0 playing, 1 won, 2 collecting drops, 3 victory reported
  float MissionEndTimer = 0;  // seconds since MissionEndStep changed
  bool IsResume = false;      // the battle continues a saved fight
  vec4 ScreenBound{0};        // area visible to the camera: minimum x and y, maximum x and y
  bool TimePauseBoss = false; // a living boss stops MissionTime
  int KillBoss = 0;           // number of killed bosses
};

// ---- the map, also on the global entity

// A map piece that can fill a grid cell: a row of the table "MapList". Prob is its weight in the random choice.
struct MapPiece {
  int Id = 0;
  float Prob = 0;
};

struct MapProperties {
  int SceneId = 0;
  float ChunkSize = 0;                         // width and height of a map piece in units
  int WidthLimit = 0;                          // width of the map in pieces; 0: endless
  int HeightLimit = 0;                         // height of the map in pieces; 0: endless
  std::vector<MapPiece> Pieces[5];             // indexed by EMapChunkSide
  std::unordered_set<uint64_t> GeneratedCells; // grid cells that already have their piece
  bool Started = false;                        // the first pieces have been added
  int CenterX = 0, CenterY = 0;                // the hero's grid cell when pieces were last added
};

} // namespace Combat
