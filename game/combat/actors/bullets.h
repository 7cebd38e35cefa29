// What flies and what lies on the ground: bullets, and the areas and traps called doodads.
#pragma once

#include "engine/ecs/world.h"
#include "game/combat/world/creature.h"
#include "game/shell/table_enums.h"

namespace Combat {
using namespace engine;

// ---- bullets

struct BulletProperties {
  int BulletId = 0;
  float Width = 0;      // radius in which it touches
  float BombRadius = 0; // 0: the explosion hurts nobody
  Combat::AtkValue AtkValue;
  Entity MasterCreature;
  float HitForce = 0;
  Entity ForceHitCreature; // hit at once, wherever it is
  Entity SkillEntity;
  bool IsSkillBullet = false;
  int FromSkillId = 0;
  bool AllowSkillEndAction = false;
  int RootSkillId = 0;
  EDamageWith DamageWith{};
  bool BanBuff = false; // the shooter's buffs leave it alone
  float ScaleFactor = 0;
  Entity Gun; // only what comes from a gun bounces off the screen's edge
  bool BanHit = false;
  bool BombFlag = false; // explodes in this frame; every other step passes it over
  EDamageType DamageType{};
  bool InBounce = false; // has bounced: its hits push nobody any more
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

// On while the bullet flies.
struct BulletDirectMove {
  float Velocity = 0; // negative: flies backwards
  float Acceleration = 0;
  float CurrDist = 0;
  float MaxDist = 0;
  float TurnSpeed = 0; // toward a target: share per second; without one: radians per second
  int Clockwise = 0;
  bool BanTurn = false;
  bool LRTurn = false;
  Entity HeadingToTarget;
  bool HeadingOverBomb = false;
};

// On until the bullet has split.
struct BulletSplit {
  int SplitCount = 0;
  float SplitAngle = 0;
  int SplitBulletId = 0;
  bool NextCanSplit = false;
  int HorizCount = 0;
  float HorizDist = 0;
};

// List: who was hit in the present segment.
struct BulletHitCreature {
  Entity Value;
};

// List, on while it holds something: behaviours waiting for their moment.
struct BulletBehavioursTrigger {
  int Id = 0;
};

// List, on while it holds something: behaviours to carry out in the next frame.
struct BulletBehaviourAction {
  int Id = 0;
  vec3 Forward{0};
};

struct BulletReloadTag {};  // its gun has just been reloaded
struct MonsterBulletTag {}; // can be slowed down and destroyed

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

// List: who was hit and for how long the area leaves them alone.
struct DoodadHitCreatures {
  Entity Value;
  float Timer = 0;
};

// List: buffs for everybody of the owner's side who stands in the area.
struct DoodadTeamBuffs {
  int Value = 0;
};

} // namespace Combat
