// What a battle has once: its global entity with templates, clock, mission data and random source, and its map.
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

// The length of the present frame in seconds, paused or not. On an entity of its own, like the collision world.
struct FrameTime {
  float Delta = 0;
};

// ---- global entity, from the moment the battle's scene is there

// Entities are copied from these with all parts that begin empty, zero or switched off.
struct GlobalTemplates {
  Prototype Empty; // a place and nothing else
  Prototype MapSide;
  Prototype Player, Monster;
  Prototype Gun, Bullet, Doodad, Effect, DropItem;
  Prototype Skill, Buff; // have no kind of their own
};

struct GlobalInitTag {};  // the battle is still to be set up
struct GlobalInitFailed { // it cannot be: mission, scene or hero do not exist
  bool Reported = false;  // to the lobby
};

// List: the heroes to create.
struct InitCharacters {
  int ChrId = 0;
  int GunId = 0;
  ChrProps Props;
  int Sacrifice = 0;
  float Weak = 0;
};

// List: the monsters of a resumed fight.
struct StartMonsters {
  int Id = 0;
  ECreatureType Type{};
  int Count = 0;
  float HpFac = 0;
};

// ---- global entity, from the set-up on

struct GlobalInitialized {};

// The one random source of the battle, and the last unique id given out.
struct RandomSeeds : Random {
  uint32_t Uid = 0;
};

struct GlobalTime {
  float Time = 0;        // battle seconds, those of the saved fight included
  float MissionTime = 0; // the same at the mission's speed; may stand still while a boss lives
  int TotalTime = 0;
  bool InPause = false;
  bool PauseTag = false; // a pause has just begun
  bool UnpauseTag = false;
  float TimeFactor = 0; // of MissionTime; 0 or less counts as 1
  float DynamicSpawnStartTime = 0;
};

// Monsters stand still while heroes go on.
struct GlobalMonsterPause {
  bool InMonsterPause = false;
  bool PauseMonsterTag = false; // has just begun
  bool UnpauseMonsterTag = false;
  float Timer = 0;
  float ContTime = 0;
  int SoundId = 0; // loop played meanwhile
};

struct GlobalClearMonsterTag {}; // on: all small monsters die

// How much experience and gold the battle wants to drop, has dropped, and the hero has not got yet.
struct DynamicExpData {
  float AvgExp = 0;
  int TotalExp = 0;
  int TotalDropExp = 0;
  int Uncollected = 0;
};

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
  int LimitGroup1 = 0; // effects of the two limited groups shown lately
  float Group1Timer = 0;
  int LimitGroup2 = 0;
  float Group2Timer = 0;
};

struct GlobalData {
  int MissionId = 0;
  int TemplateId = 0;
  int PoolId = 0;
  int EliteWordCount = 0;
  int StartExp = 0; // what a resumed fight had gained and left on the ground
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
  int MissionEndStep = 0; // 0 playing, 1 collecting, 2 announcing, 3 done
  float MissionEndTimer = 0;
  bool IsResume = false;
  vec4 ScreenBound{0}; // smallest x and y, largest x and y seen by the camera
  bool TimePauseBoss = false;
  int KillBoss = 0;
};

// ---- the map; on the global entity, too

// A piece of art that the map may use on one side.
struct MapPiece {
  int Id = 0;
  float Prob = 0;
};

struct MapProperties {
  int SceneId = 0;
  float ChunkSize = 0;
  int WidthLimit = 0; // in pieces, 0: endless
  int HeightLimit = 0;
  std::vector<MapPiece> Pieces[5];        // by EMapChunkSide
  std::unordered_set<uint64_t> Generated; // places that have their piece
  bool Started = false;
  int CenterX = 0, CenterY = 0; // the place around which the map was last completed
};

} // namespace Combat
