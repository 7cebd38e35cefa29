// Requests to create entities, play sounds and so on. They are queued in lists on the global entity and processed at
// the start of the next frame. A field with its default value has no effect.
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

// Creates a bullet.
struct BulletCreateBuffer {
  int BulletId = 0;
  Entity Gun;                // gun that fires the bullet; null: buffs add no bounces and penetrations
  bool DisableSplit = false; // the bullet can't split
  vec3 ShootPos{0};
  vec3 Direction{0};
  Entity ParentCreature; // the shooter
  Combat::AtkValue AtkValue;
  EDamageType DamageType{}; // None: damage type of the bullet's row
  // Factors of 0 or less count as 1.
  float ScaleFactor = 0;
  float DistanceFactor = 0;
  float BombRangeFactor = 0; // for the radius of the explosion
  float SpeedFactor = 0;
  float ForceBombRange = 0;     // above 0: replaces the radius of the explosion
  bool ImmediatelyBomb = false; // the bullet explodes immediately
  float ForceDistance = 0;      // above 0: replaces the range of the bullet
  Entity SkillEntity;
  bool IsSkillBullet = false;
  int FromSkillId = 0;
  bool AllowSkillEndAction = false; // the explosion triggers the end actions of SkillEntity
  Entity ForceHitCreature;          // creature that the bullet hits wherever it is
  int ExtraPenetrationCount = 0;
  bool DisableHitForce = false; // the bullet knocks nothing back
  bool DisableBounce = false;
  bool DisablePene = false;      // the bullet can't penetrate
  bool DisableBuff = false;      // ignores the shooter's buffs
  bool DisableSplitBuff = false; // ignores the shooter's buffs that split bullets
};

// Creates a doodad: an area or a trap, on the ground or attached to a creature.
struct DoodadCreateBuffer {
  int DoodadId = 0;
  float ContTime = 0; // seconds; 0: duration of the doodad's row
  vec3 Position{0};   // ignored if there is a parent
  Entity Parent;
  Entity Attacker;
  Combat::AtkValue AtkValue;
  Entity SkillEntity;
  DoodadMoveInfo MoveInfo;
  float ScaleFactor = 1;
};

// Creates a visual effect.
struct EffectCreateBuffer {
  uint32_t Uid = 0;   // id by which the effect can be removed later; 0: none
  int ResourceId = 0; // row id in "Resource"
  vec3 Pos{0};        // Pos and Rotation are ignored if there is a parent
  quat Rotation{1, 0, 0, 0};
  float DelayDestroy = 0; // lifetime in seconds
  float Scale = 0;        // 0 counts as 1
  bool IgnoreParentScale = false;
  bool FlipToLeft = false;
  bool AutoFlip = false; // the effect flips with its parent's direction
  Entity Parent;
  bool RotByParentMove = false; // the effect points against its parent's movement
  AnimationFollowData FollowData;
  AnimationStretchData StretchData;
  AnimationScaleData ScaleAni;
  AnimationRotateData RotateData;
  bool IsLoop = false;
  float Length = 0;   // above 0: length of a beam, multiplied by Scale
  Entity Link;        // the effect ends when this creature dies
  int LimitGroup = 0; // groups 1 and 2 are limited to about 50 effects at a time
};

// Creates items on the ground.
struct DropItemCreateBuffer {
  int DropItemId = 0;
  vec3 Pos{0};
  int Count = 0;
  float RandomRange = 0; // largest random distance from Pos on each axis
  // Values above 0 replace the parameters of the item's row, for example the amount of experience.
  int DynamicParam1 = 0, DynamicParam2 = 0, DynamicParam3 = 0, DynamicParam4 = 0;
};

// A dying monster's chance to drop experience.
struct DynamicExpDropEvents {
  vec3 Pos{0};
  float Prob = 0;   // chance, 0 to 1
  float Factor = 0; // multiplies the planned average of a drop
};

// A dying monster's chance to drop gold.
struct DynamicGoldDropEvents {
  vec3 Pos{0};
  float Prob = 0;           // chance, 0 to 1
  float Factor = 0;         // multiplies the average amount of a drop
  ECreatureType FromType{}; // type of the dying monster
};

// Creates a damage number.
struct DamageNumberCreateBuffer {
  int Number = 0;
  vec3 Position{0};
  float ToScale = 0; // the number grows to the scale 0.9 + ToScale
  vec4 Color{0};
  int PrefixMark = 0;  // sign before the number: 1 "+", 2 "-", 3 ".", 4 "/", 5 "%", 6 "*"
  int SuffixMark = 0;  // sign after the number, with the same values
  bool IsMiss = false; // shows the word MISS
  vec3 FlyDir{0};      // direction in which the number rises
  bool IsMelt = false; // shows the word MELT before the number
};

// Creates monsters without a spawn point, in rings around BornPos.
struct CreateMonsterBuffer {
  int MonsterId = 0;
  vec3 BornPos{0};
  ECreatureType Type{};
  float HpFac = 0; // multiplies the hit points
  int Count = 0;
  bool BTest = false; // requested by a developer's command
};

// Creates a summon.
struct SummonMonsterCreateBuffer {
  int MonsterId = 0;
  Entity Parent; // master of the summon
  vec3 BornPos{0};
  float BornAngle = 0;    // degrees; where the summon starts to circle its master
  float DelayDestroy = 0; // lifetime in seconds; 0: lifetime of the monster's row
  float Hp = 0;           // above 0: multiplies the hit points
  bool BSetType = false;  // the summon gets CreatureType; if false, its type follows from its team
  float AddAtkFac = 0;    // share by which the summon's attack value is raised
  ECreatureType CreatureType{};
};

// Creates monsters in a formation around Position.
struct SpawnFormationBuffer {
  int MonsterId = 0;
  float Hp = 0; // hit point factor
  ESpawnShape Shape{};
  float Interval = 0; // distance between two monsters; for an ellipse, the angle in degrees
  float Width = 0;
  float Height = 0;
  float DelayDestroy = 0; // lifetime of the monsters in seconds
  vec3 Position{0};
  bool BanDrop = false; // the monsters drop nothing
};

struct ProgressBarCreateBuffer { // bar that shows a monster's hit points
  vec3 StartPos{0};
  float Value = 0;
  Entity Parent; // the monster
};

struct ProgressBarDotsBuffer { // dots that show a monster's spores
  vec3 StartPos{0};
  float Value = 0;
  Entity Parent; // the monster
};

// Adds a buff to a creature.
struct CreateBuffData {
  Entity Master; // creature that gets the buff
  int BuffId = 0;
  Entity Attacker;
  float ContTime = 0; // seconds; 0: duration of the buff's row
};

// Adds or removes a skill. A later request overrides earlier ones for the same skill or skill group.
struct CreateSkillBuffer {
  Entity Master; // creature that gets or loses the skill
  int SkillId = 0;
  bool Remove = false; // removes the skill; the fields below are for adding one
  Combat::AtkValue AtkValue;
  Entity StartEntity; // where the skill starts; StartPos is used if this entity doesn't exist
  vec3 StartPos{0};
  bool IsFromSkill = false; // cast by another skill or after a dash
  float CastDelay = 0;      // seconds until the skill is added
  int Recursion = 0;        // number of skills in the chain that led to this one
  int RootSkillId = 0;      // first skill of the chain
  SkillPrevTarget PrevTarget;
  float DelayTimer = 0; // seconds since the request, compared with CastDelay
};

// Plays or stops a sound, or pauses the background music. Set at most one flag; without a flag the sound plays once.
struct PlaySoundBuffer {
  int SoundId = 0;
  bool IsLoop = false;
  bool IsStop = false;
  bool PauseBgm = false;
  bool ResumeBgm = false;
};

// Destroys an entity.
struct EntityDestroyBuffer {
  Entity Value;
};

// ---- single requests on the global entity: set the fields and enable the component

// Shakes the camera.
struct PlayCameraShakeTag {
  ECameraShake Type{};
  vec3 Pos{0};
};

// Makes the phone vibrate.
struct ControllerShakeTag {
  int ShakeType = 0; // pattern of the vibration, 0 to 6
};

} // namespace Combat
