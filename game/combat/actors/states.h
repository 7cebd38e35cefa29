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

// ---- timed states; a state whose duration (DestroyDelay or ContTime) is 0 never ends

struct ForceTargetTag {   // taunted: moves to Target
  vec3 Target{0};         // position to which the creature moves
  float Timer = 0;        // seconds since the start
  float DestroyDelay = 0; // duration in seconds
};

struct DisableHitForceTag { // cannot be pushed
  float Timer = 0;          // seconds since the start
  float DestroyDelay = 0;   // duration in seconds
};

struct DisableHurtTag { // cannot be hurt
  float Timer = 0;      // seconds since the start
  float ContTime = 0;   // duration in seconds
};

struct DisableMoveTag {           // cannot move
  float Timer = 0;                // seconds since the start
  float DestroyDelay = 0;         // duration in seconds
  bool DisableAutoTarget = false; // automatic aim ignores the creature until the state ends
  bool BanTurn = false;           // the creature does not turn until the state ends
};

struct RepelTag {   // being knocked back
  vec3 HitForce{0}; // current velocity, in units per second
};

struct RepelCdTag {      // cool-down between knockbacks, always enabled
  bool CanRepel = false; // true when the cool-down is over
  float Timer = 0;       // remaining seconds
  float Max = 0;         // duration of the cool-down in seconds
};

// ---- dashes and pulls

struct SkillDashAction { // a requested dash
  vec3 Pos{0};           // destination
  float Speed = 0;
  int ShadowResourceId = 0;    // picture of the after-images
  int ShadowCount = 0;         // number of after-images
  int AfterSkillId = 0;        // skill to cast when the dash has ended, 0: none
  AtkValue SkillAtkValue;      // attack values of the skill that requested the dash
  int SkillRecursionCount = 0; // position of that skill in its chain of skills that cast each other
  int RootSkillId = 0;         // first skill of the chain
  Entity PrevTarget;           // target of the skill that requested the dash
  vec3 PrevTargetPos{0};
};

struct CreatureDashTag { // a running dash
  SkillDashAction Action;
  float TotalTime = 0; // duration in seconds
  float CurTime = 0;   // seconds since the start
  vec3 Forward{0};     // direction of the dash
  vec3 StartPos{0};
  int CurShadowCount = 0;         // after-images created so far
  float CreateShadowInterval = 0; // seconds between two after-images
  float CreateShadowTimer = 0;    // seconds since the last after-image
};

struct AttackerAbsorbTag { // has a force field that pulls enemies to CenterPos
  vec3 CenterPos{0};
  float Speed = 0;
  float Interval = 0; // seconds between two pulls
  float ContTime = 0; // duration in seconds
  float Radius = 0;
  float Timer = 0;     // seconds until the next pull
  float TimerCont = 0; // seconds since the start
};

struct AbsorbTag { // is being pulled to Target
  vec3 Target{0};  // position to which the creature moves
  float Speed = 0;
  float Timer = 0;        // seconds since the start
  float DestroyDelay = 0; // duration in seconds
};

// ---- shots fired by skills

// An entry in the creature's list of delayed shots. The list is enabled while it has entries.
struct CreatureShootBullet {
  int BulletId = 0;
  Entity FromGun; // gun whose bullet is fired, null: none
  vec3 Direction{0};
  Entity SkillEntity;         // skill that fires the shot
  bool IsSkillBullet = false; // a bullet of the skill, not of the gun
  int FromSkillId = 0;        // skill that fires the gun's bullet, 0: none
  float ShootTimer = 0;       // seconds until the shot
  // The shot starts at this entity's position when ShootTimer runs out, or at ShootPos if the entity no longer exists.
  Entity ShootEntity;
  vec3 ShootPos{0};
  bool DisableSplit = false;     // the bullet does not split
  bool DisableSplitBuff = false; // buffs do not split the bullet
  bool DisableHitForce = false;  // hits do not knock back
  bool DisableBounce = false;
  bool DisablePene = false; // the bullet does not pierce enemies
  float RangeFactor = 0;    // multiplies the range; 0 counts as 1, as in the three factors below
  float SpeedFactor = 0;
  float ScaleFactor = 0;
  float DamageFactor = 0;
  vec3 LocalMuzzlePos{0}; // relative to the start of the shot
  int MuzzleId = 0;       // effect at the muzzle, 0: none
  int SoundId = 0;
};

struct SkillAutoShootAllBullet { // the gun empties its clip in all directions
  float FireRate = 0;            // shots per second
  bool RandomForward = false;    // shoots in random directions, else where the creature faces
  float Timer = 0;               // seconds until the direction is updated
  int EffectId = 0;              // looping effect on the creature, 0: none
  int AddClip = 0;               // bullets added to the clip at the start
  uint32_t BodyEffectUid = 0;    // running effect, 0: none
  bool bInit = false;            // the shooting has started
};

struct CreatureShootLaser {
  bool bInit = false; // the laser has started
  int EffectId = 0;   // picture of the beams
  int MuzzleId = 0;   // effect at the muzzle, 0: none
  int BulletId = 0;   // bullet that deals the damage along the beams
  float Length = 0;
  float ContTime = 0;    // duration in seconds
  vec3 Forward{0};       // direction of the first beam
  int SplitCount = 0;    // number of beams
  float RotateSpeed = 0; // degrees per second
  float CenterDist = 0;  // distance from the muzzle to the start of the beams
  float BulletTimer = 0; // seconds since the last damage
  float Timer = 0;       // seconds since the start
};

} // namespace Combat
