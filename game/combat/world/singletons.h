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
  Prototype Empty; // only a LocalTransform
  Prototype MapSide;
  Prototype Player, Monster;
  Prototype Gun, Bullet, Doodad, Effect, DropItem;
  Prototype Skill, Buff; // without an EntityType
};

struct GlobalInitTag {};  // present until the battle is set up
struct GlobalInitFailed { // a table row of the mission, scene or hero is missing
  bool Reported = false;  // already reported to the lobby
};

// List item: a hero to create.
struct InitCharacters {
  int ChrId = 0;
  int GunId = 0;
  ChrProps Props;
  int Sacrifice = 0;
  float Weak = 0;
};

// List item: monsters of a resumed fight.
struct StartMonsters {
  int Id = 0;
  ECreatureType Type{};
  int Count = 0;
  float HpFac = 0;
};

// ---- on the global entity, after the set-up

struct GlobalInitialized {};

// The battle's only random source, and the last id returned by GetUid.
struct RandomSeeds : Random {
  uint32_t Uid = 0;
};

struct GlobalTime {
  float Time = 0;        // seconds of battle, including those before a saved fight was resumed
  float MissionTime = 0; // Time multiplied by TimeFactor; can stop while a boss is alive
  int TotalTime = 0;
  bool InPause = false;
  bool PauseTag = false; // a pause has just begun
  bool UnpauseTag = false;
  float TimeFactor = 0; // speed of MissionTime; 0 or less counts as 1
  float DynamicSpawnStartTime = 0;
};

// A timed pause for monsters only. Heroes keep moving.
struct GlobalMonsterPause {
  bool InMonsterPause = false;
  bool PauseMonsterTag = false; // the pause has just begun
  bool UnpauseMonsterTag = false;
  float Timer = 0;
  float ContTime = 0;
  int SoundId = 0; // looped sound that plays during the pause
};

struct GlobalClearMonsterTag {}; // enabled: all small monsters die

// The battle's experience: planned average of a drop, planned total, dropped so far, and dropped but not collected yet.
struct DynamicExpData {
  float AvgExp = 0;
  int TotalExp = 0;
  int TotalDropExp = 0;
  int Uncollected = 0;
};

// The battle's gold, like DynamicExpData. Extra is the gold planned for additional monsters.
struct DynamicGoldData {
  float AvgGold = 0;
  float TotalGold = 0;
  int TotalDropGold = 0;
  int Uncollected = 0;
  float Extra = 0;
};

struct SettingData {
  bool EffectAlpha = false;
  bool BanHurtNumber = false;
  bool LowEffect = false;
  int LimitGroup1 = 0; // number of recent effects, see EffectCreateBuffer::LimitGroup
  float Group1Timer = 0;
  int LimitGroup2 = 0;
  float Group2Timer = 0;
};

struct GlobalData {
  int MissionId = 0;
  int TemplateId = 0;
  int PoolId = 0;
  int EliteWordCount = 0;
  // For a resumed fight: StartExp and StartGold had dropped before it was saved, StartDropExp and StartDropGold were
  // still on the ground.
  int StartExp = 0;
  int StartGold = 0;
  int StartDropExp = 0;
  int StartDropGold = 0;
  int CurrBossCount = 0; // alive; counted every frame
  int CurrEliteCount = 0;
  int MapWidthLimit = 0; // in pieces of the map, 0: endless
  int MapHeightLimit = 0;
  float MapChunkSize = 0;
  int CityLevel = 0;
  EChallengeType Type{};
  ::PlayerProps PlayerProps;
  ::MonsterProps MonsterProps;
  int MissionEndStep = 0; // 0 playing, 1 won, 2 collecting drops, 3 victory reported
  float MissionEndTimer = 0;
  bool IsResume = false;
  vec4 ScreenBound{0}; // area visible to the camera: minimum x and y, maximum x and y
  bool TimePauseBoss = false;
  int KillBoss = 0;
};

// ---- the map, also on the global entity

// A row of "MapList" that can fill a grid cell of the map. Prob is its weight in the random choice.
struct MapPiece {
  int Id = 0;
  float Prob = 0;
};

struct MapProperties {
  int SceneId = 0;
  float ChunkSize = 0;
  int WidthLimit = 0; // in pieces, 0: endless
  int HeightLimit = 0;
  std::vector<MapPiece> Pieces[5];             // indexed by EMapChunkSide
  std::unordered_set<uint64_t> GeneratedCells; // grid cells that have their piece
  bool Started = false;
  int CenterX = 0, CenterY = 0; // grid cell around which pieces were last added
};

} // namespace Combat
