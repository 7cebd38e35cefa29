// Components of bullets, and of doodads: damaging areas, auras and traps.
#pragma once

#include "engine/ecs/world.h"
#include "game/combat/world/creature.h"
#include "game/shell/table_enums.h"

namespace Combat {
using namespace engine;

// ---- bullets

struct BulletProperties {
  int BulletId = 0;
  float Width = 0;      // collision radius
  float BombRadius = 0; // 0: the explosion deals no damage
  Combat::AtkValue AtkValue;
  Entity MasterCreature;
  float HitForce = 0;
  Entity ForceHitCreature; // if set, hit immediately at any distance
  Entity SkillEntity;
  bool IsSkillBullet = false;
  int FromSkillId = 0;
  // Carries the cast of SkillEntity: the explosion starts the skill's actions.
  bool AllowSkillEndAction = false;
  int RootSkillId = 0;
  EDamageWith DamageWith{};
  bool BanBuff = false; // not changed by the shooter's buffs
  float ScaleFactor = 0;
  Entity Gun; // set if a gun fired it; only such bullets bounce off the screen edge
  bool BanHit = false;
  bool BombFlag = false; // explodes in this frame; other systems skip the bullet
  EDamageType DamageType{};
  bool InBounce = false; // has bounced; its hits no longer knock back
  // Keeps flying when its shooter no longer exists.
  bool DontCheckMaster = false;
};

struct BulletRunningData {
  float RunningTime = 0;
  int MaxBounceCount = 0;
  int MaxPenetratingCount = 0;
  int BounceCount = 0;
  int PenetratingCount = 0;
  vec3 Direction{0};
  int OutScreenBounceCount = 0;
};

// Movement of a bullet. Switched off when it explodes.
struct BulletDirectMove {
  float Velocity = 0; // negative: flies backwards
  float Acceleration = 0;
  float CurrDist = 0;
  float MaxDist = 0;
  // While homing: rate per second at which the direction approaches the target. Otherwise: radians per second.
  float TurnSpeed = 0;
  int Clockwise = 0;
  // BanTurn: the picture is not rotated along the direction. LRTurn: it is mirrored instead if the bullet flies left.
  bool BanTurn = false;
  bool LRTurn = false;
  Entity HeadingToTarget;
  // Explodes when it reaches HeadingToTarget.
  bool HeadingOverBomb = false;
};

// How a new bullet splits. Switched off afterwards.
struct BulletSplit {
  int SplitCount = 0;
  float SplitAngle = 0;
  int SplitBulletId = 0;
  // The new bullets can split again.
  bool NextCanSplit = false;
  int HorizCount = 0;
  float HorizDist = 0;
};

// List of creatures hit since the last bounce. They are not hit again.
struct BulletHitCreature {
  Entity Value;
};

// List of behaviours whose trigger has not fired yet. Switched on while not empty.
struct BulletBehavioursTrigger {
  int Id = 0;
};

// List of behaviours to run in the next frame. Switched on while not empty.
struct BulletBehaviourAction {
  int Id = 0;
  vec3 Forward{0};
};

struct BulletReloadTag {};  // its gun has just been reloaded
struct MonsterBulletTag {}; // the hero can slow it down and destroy it

// ---- doodads

struct DoodadProperties {
  int Id = 0;
  float ContTime = 0; // 0: no limit
  Combat::AtkValue AtkValue;
  Entity SkillEntity;
  Entity Attacker;
  bool IsTrap = false;
};

struct DoodadAliveTimer {
  float Value = 0;
};

struct DoodadAttackTimer {
  float Value = 0;
};

struct DoodadMoveInfo {
  bool Enable = false;
  float Speed = 0;
  float Acc = 0;
  vec3 Forward{0};
  float RunTime = 0;
};

// List of creatures hit by the area, with the seconds until each can be hit again.
struct DoodadHitCreatures {
  Entity Value;
  float Timer = 0;
};

// List of buff ids that the area applies to its owner's team.
struct DoodadTeamBuffs {
  int Value = 0;
};

} // namespace Combat
