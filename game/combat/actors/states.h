// States of a creature: its event queue, timed states, dashes and pulls, and shots fired by skills. Every creature has
// all of these components, disabled until needed.
#pragma once

#include "engine/ecs/world.h"
#include "game/combat/actors/enums.h"
#include "game/combat/world/creature.h"

namespace Combat {
using namespace engine;

// An entry in the creature's list of events, which are handled in order once a frame. ECreatureEvent documents the
// parameters.
struct CreatureEvents {
  ECreatureEvent Type{};
  Entity EntityValue;
  float Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0;
  int Param5 = 0;
  vec3 ParamFloat3{0};
};

// ---- timed states; a duration (DestroyDelay or ContTime) of 0 never ends

struct ForceTargetTag { // taunted: moves to Target
  vec3 Target{0};
  float Timer = 0;
  float DestroyDelay = 0;
};

struct DisableHitForceTag { // cannot be pushed
  float Timer = 0;
  float DestroyDelay = 0;
};

struct DisableHurtTag { // cannot be hurt
  float Timer = 0;
  float ContTime = 0;
};

struct DisableMoveTag { // cannot move
  float Timer = 0;
  float DestroyDelay = 0;
  bool DisableAutoTarget = false; // resets CreatureProperties::DisableAutoTarget2 at the end
  bool BanTurn = false;           // resets CreatureProperties::BanTurn at the end
};

struct RepelTag { // being knocked back
  vec3 HitForce{0};
};

struct RepelCdTag { // cool-down between knockbacks, always enabled
  bool CanRepel = false;
  float Timer = 0;
  float Max = 0;
};

// ---- dashes and pulls

struct SkillDashAction { // a requested dash
  vec3 Pos{0};
  float Speed = 0;
  int ShadowResourceId = 0;
  int ShadowCount = 0;
  int AfterSkillId = 0;
  AtkValue SkillAtkValue;
  int SkillRecursionCount = 0;
  int RootSkillId = 0;
  Entity PrevTarget;
  vec3 PrevTargetPos{0};
};

struct CreatureDashTag { // a running dash
  SkillDashAction Action;
  float TotalTime = 0;
  float CurTime = 0;
  vec3 Forward{0};
  vec3 StartPos{0};
  int CurShadowCount = 0;
  float CreateShadowInterval = 0;
  float CreateShadowTimer = 0;
};

struct AttackerAbsorbTag { // pulls enemies to CenterPos
  vec3 CenterPos{0};
  float Speed = 0;
  float Interval = 0; // seconds between two pulls
  float ContTime = 0;
  float Radius = 0;
  float Timer = 0;     // seconds until the next pull
  float TimerCont = 0; // seconds since the start
};

struct AbsorbTag { // is being pulled to Target
  vec3 Target{0};
  float Speed = 0;
  float Timer = 0;
  float DestroyDelay = 0;
};

// ---- shots fired by skills

// An entry in the creature's list of delayed shots. The list is enabled while it has entries.
struct CreatureShootBullet {
  int BulletId = 0;
  Entity FromGun;
  vec3 Direction{0};
  Entity SkillEntity;
  bool IsSkillBullet = false;
  int FromSkillId = 0;
  float ShootTimer = 0; // seconds until the shot
  // The shot starts at this entity's position when ShootTimer runs out, or at ShootPos if the entity no longer exists.
  Entity ShootEntity;
  vec3 ShootPos{0};
  bool DisableSplit = false;
  bool DisableSplitBuff = false;
  bool DisableHitForce = false;
  bool DisableBounce = false;
  bool DisablePene = false;
  float RangeFactor = 0;
  float SpeedFactor = 0;
  float ScaleFactor = 0;
  float DamageFactor = 0;
  vec3 LocalMuzzlePos{0};
  int MuzzleId = 0; // effect at the muzzle, 0: none
  int SoundId = 0;
};

struct SkillAutoShootAllBullet { // the gun empties its clip in all directions
  float FireRate = 0;
  bool RandomForward = false;
  float Timer = 0;
  int EffectId = 0;
  int AddClip = 0;
  uint32_t BodyEffectUid = 0;
  bool bInit = false; // the shooting has started
};

struct CreatureShootLaser {
  bool bInit = false; // the laser has started
  int EffectId = 0;   // picture of the beams
  int MuzzleId = 0;   // effect at the muzzle, 0: none
  int BulletId = 0;
  float Length = 0;
  float ContTime = 0;
  vec3 Forward{0};
  int SplitCount = 0;
  float RotateSpeed = 0;
  float CenterDist = 0;
  float BulletTimer = 0; // seconds since the last damage
  float Timer = 0;
};

} // namespace Combat
