// Components of bullets, and of doodads: damaging areas, auras and traps.
#pragma once

#include "engine/ecs/world.h"
#include "game/combat/world/creature.h"
#include "game/shell/table_enums.h"

namespace Combat {
using namespace engine;

// ---- bullets

struct BulletProperties {
  int BulletId = 0;           // row id in the table "Bullet"
  float Width = 0;            // collision radius
  float BombRadius = 0;       // 0: the explosion deals no damage
  Combat::AtkValue AtkValue;  // attack values of the shooter
  Entity MasterCreature;      // the shooter
  float HitForce = 0;         // strength of the knockback
  Entity ForceHitCreature;    // if set, the bullet hits only this creature, immediately and at any distance
  Entity SkillEntity;         // skill that fired the bullet, null: none
  bool IsSkillBullet = false; // fired by a skill, not with the gun
  int FromSkillId = 0;        // skill that fired the bullet with a gun, 0: none
  // If true, the explosion starts the actions of SkillEntity.
  bool AllowSkillEndAction = false;
  int RootSkillId = 0;      // first skill in the chain of skills that led to the bullet
  EDamageWith DamageWith{}; // which of the shooter's damage bonuses applies
  bool BanBuff = false;     // the shooter's buffs do not change the bullet
  float ScaleFactor = 0;    // size of the bullet, relative to its usual size
  Entity Gun;               // the gun that fired the bullet; only bullets of guns bounce off the screen edge
  bool BanHit = false;      // hits nothing while it flies
  bool BombFlag = false;    // explodes in this frame; other systems skip the bullet
  EDamageType DamageType{};
  bool InBounce = false; // has bounced; further hits do not knock back
  // Keeps flying when its shooter no longer exists.
  bool DontCheckMaster = false;
};

struct BulletRunningData {
  float RunningTime = 0;       // seconds since the start or the last bounce
  int MaxBounceCount = 0;      // number of bounces after which it explodes
  int MaxPenetratingCount = 0; // number of creatures that the bullet can pierce
  int BounceCount = 0;         // bounces so far
  int PenetratingCount = 0;    // number of creatures pierced so far
  vec3 Direction{0};
  int OutScreenBounceCount = 0; // bounces off the screen edge so far
};

// Movement of a bullet: straight, turning or homing. Disabled when the bullet explodes.
struct BulletDirectMove {
  float Velocity = 0; // negative: flies backwards
  float Acceleration = 0;
  float CurrDist = 0; // distance flown since the start or the last bounce
  float MaxDist = 0;  // distance at which the bullet bounces or explodes
  // While homing: rate per second at which the direction approaches the target. Otherwise: radians per second.
  float TurnSpeed = 0;
  int Clockwise = 0; // 1: turns clockwise, -1: counterclockwise, 0: flies straight
  // The picture is not rotated to the direction of flight.
  bool BanTurn = false;
  // Only with BanTurn: the picture is mirrored if the bullet flies to the left.
  bool LRTurn = false;
  Entity HeadingToTarget; // creature to which the bullet flies, null: none
  // Explodes when it reaches HeadingToTarget.
  bool HeadingOverBomb = false;
};

// Splits a new bullet into several ones. Disabled after the split.
struct BulletSplit {
  int SplitCount = 0;    // bullets in the fan
  float SplitAngle = 0;  // degrees between them
  int SplitBulletId = 0; // id of the new bullets
  // The new bullets can split again.
  bool NextCanSplit = false;
  int HorizCount = 0;  // bullets side by side
  float HorizDist = 0; // units between bullets that are side by side
};

// An entry in the bullet's list of creatures hit since its last bounce. The bullet does not hit them again.
struct BulletHitCreature {
  Entity Value;
};

// An entry in the bullet's list of behaviours whose trigger has not fired yet. The list is enabled while it has
// entries.
struct BulletBehavioursTrigger {
  int Id = 0; // row id of the behaviour
};

// An entry in the bullet's list of behaviours to run in the next frame. The list is enabled while it has entries.
struct BulletBehaviourAction {
  int Id = 0;      // row id of the behaviour
  vec3 Forward{0}; // after a bounce off a wall: the new direction
};

struct BulletReloadTag {};  // the bullet's gun has just been reloaded
struct MonsterBulletTag {}; // a monster's bullet that the hero can slow down and destroy

// ---- doodads

struct DoodadProperties {
  int Id = 0;                // row id in the table "Bullet"
  float ContTime = 0;        // duration in seconds, 0: no limit
  Combat::AtkValue AtkValue; // attack values of the owner
  Entity SkillEntity;        // skill that created the doodad, null: none
  Entity Attacker;           // the owner, credited with the damage
  bool IsTrap = false;       // explodes when an enemy comes near
};

struct DoodadAliveTimer {
  float Value = 0; // age in seconds
};

struct DoodadAttackTimer {
  float Value = 0; // seconds until the next search for victims
};

struct DoodadMoveInfo {
  bool Enable = false; // whether the doodad moves on its own
  float Speed = 0;
  float Acc = 0;     // acceleration
  vec3 Forward{0};   // direction of the movement
  float RunTime = 0; // seconds since the start
};

// An entry in the doodad's list of creatures hit by its area. Timer: seconds until the creature can be hit again.
struct DoodadHitCreatures {
  Entity Value;
  float Timer = 0;
};

// An entry in the doodad's list of buff ids that its area applies to the owner's team.
struct DoodadTeamBuffs {
  int Value = 0;
};

} // namespace Combat
