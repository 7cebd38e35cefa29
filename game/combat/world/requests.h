// What systems ask of the factories: lists on the global entity, served at the beginning of the next frame. A request
// that names nothing but its first fields leaves the rest neutral.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"
#include "game/combat/actors/bullets.h"
#include "game/combat/hero/skills.h"
#include "game/combat/monsters/spawn.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/creature.h"

namespace Combat {
using namespace engine;

struct BulletCreateBuffer {
  int BulletId = 0;
  Entity Gun; // none: no bonus bounces and penetrations
  bool DisableSplit = false;
  vec3 ShootPos{0};
  vec3 Direction{0};
  Entity ParentCreature;
  Combat::AtkValue AtkValue;
  EDamageType DamageType{}; // None: the row's
  float ScaleFactor = 0;
  float DistanceFactor = 0; // the factors count when above 0
  float BombRangeFactor = 0;
  float SpeedFactor = 0;
  float ForceBombRange = 0; // above 0: replaces the radius
  bool ImmediatelyBomb = false;
  float ForceDistance = 0; // above 0: replaces the range
  Entity SkillEntity;
  bool IsSkillBullet = false;
  int FromSkillId = 0;
  bool AllowSkillEndAction = false;
  Entity ForceHitCreature; // hit wherever it is
  int ExtraPenetrationCount = 0;
  bool DisableHitForce = false;
  bool DisableBounce = false;
  bool DisablePene = false;
  bool DisableBuff = false;      // the shooter's buffs leave the bullet alone
  bool DisableSplitBuff = false; // those that split bullets
};

struct DoodadCreateBuffer {
  int DoodadId = 0;
  float ContTime = 0; // 0: the row's
  vec3 Position{0};   // where it stands without a parent
  Entity Parent;
  Entity Attacker;
  Combat::AtkValue AtkValue;
  Entity SkillEntity;
  DoodadMoveInfo MoveInfo;
  float ScaleFactor = 1;
};

struct EffectCreateBuffer {
  uint32_t Uid = 0; // 0: nobody needs to find it again
  int ResourceId = 0;
  vec3 Pos{0}; // place and rotation count without a parent
  quat Rotation{1, 0, 0, 0};
  float DelayDestroy = 0;
  float Scale = 0; // 0: 1
  bool IgnoreParentScale = false;
  bool FlipToLeft = false;
  bool AutoFlip = false; // faces the way its parent does
  Entity Parent;
  bool RotByParentMove = false; // points away from where the parent goes
  AnimationFollowData FollowData;
  AnimationStretchData StretchData;
  AnimationScaleData ScaleAni;
  AnimationRotateData RotateData;
  bool IsLoop = false;
  float Length = 0;
  Entity Link;        // the creature that it ends with
  int LimitGroup = 0; // 1 and 2 have a limit a second
};

struct DropItemCreateBuffer {
  int DropItemId = 0;
  vec3 Pos{0};
  int Count = 0;
  float RandomRange = 0;
  int DynamicParam1 = 0, DynamicParam2 = 0, DynamicParam3 = 0, DynamicParam4 = 0;
};

// A dying monster's chance to leave experience, and gold.
struct DynamicExpDropEvents {
  vec3 Pos{0};
  float Prob = 0;
  float Factor = 0;
};

struct DynamicGoldDropEvents {
  vec3 Pos{0};
  float Prob = 0;
  float Factor = 0;
  ECreatureType FromType{};
};

struct DamageNumberCreateBuffer {
  int Number = 0;
  vec3 Position{0};
  float ToScale = 0;
  vec4 Color{0};
  int PrefixMark = 0; // marks: 1 "+", 2 "-", 3 ".", 4 "/", 5 "%", 6 "*"
  int SuffixMark = 0;
  bool IsMiss = false;
  vec3 FlyDir{0};
  bool IsMelt = false;
};

// Monsters without a spawn point, in rings round BornPos.
struct CreateMonsterBuffer {
  int MonsterId = 0;
  vec3 BornPos{0};
  ECreatureType Type{};
  float HpFac = 0;
  int Count = 0;
  bool BTest = false; // called by a developer
};

struct SummonMonsterCreateBuffer {
  int MonsterId = 0;
  Entity Parent;
  vec3 BornPos{0};
  float BornAngle = 0;
  float DelayDestroy = 0;
  float Hp = 0;
  bool BSetType = false; // takes CreatureType instead of the team's
  float AddAtkFac = 0;
  ECreatureType CreatureType{};
};

struct SpawnFormationBuffer {
  int MonsterId = 0;
  float Hp = 0;
  ESpawnShape Shape{};
  float Interval = 0;
  float Width = 0;
  float Height = 0;
  float DelayDestroy = 0;
  vec3 Position{0};
  bool BanDrop = false;
};

struct ProgressBarCreateBuffer { // hit points
  vec3 StartPos{0};
  float Value = 0;
  Entity Parent;
};

struct ProgressBarDotsBuffer { // spores
  vec3 StartPos{0};
  float Value = 0;
  Entity Parent;
};

struct CreateBuffData {
  Entity Master;
  int BuffId = 0;
  Entity Attacker;
  float ContTime = 0; // 0: the row's
};

// Skills come and go in the order in which they were asked for.
struct CreateSkillBuffer {
  Entity Master;
  int SkillId = 0;
  bool Remove = false; // it has to go; the rest is for those that come
  Combat::AtkValue AtkValue;
  Entity StartEntity;
  vec3 StartPos{0};
  bool IsFromSkill = false;
  float CastDelay = 0;
  int Recursion = 0;
  int RootSkillId = 0;
  SkillPrevTarget PrevTarget;
  float DelayTimer = 0;
};

// The first flag that is set decides; without any the sound plays once.
struct PlaySoundBuffer {
  int SoundId = 0;
  bool IsLoop = false;
  bool IsStop = false;
  bool PauseBgm = false;
  bool ResumeBgm = false;
};

struct EntityDestroyBuffer {
  Entity Value;
};

// ---- single requests on the global entity: fill in and switch on

struct PlayCameraShakeTag {
  ECameraShake Type{};
  vec3 Pos{0};
};

struct ControllerShakeTag {
  int ShakeType = 0; // pattern of the vibration, 0 to 6
};

} // namespace Combat
