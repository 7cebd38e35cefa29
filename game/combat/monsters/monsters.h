// Components that only monsters have, and the event of a monster's death.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"
#include "game/combat/monsters/spawn.h"
#include "game/shell/table_enums.h"

namespace Combat {
using namespace engine;

struct MonsterProperties {
  int Id = 0; // row of "Monster"
  int SpawnPointId = 0;
  float SpawnHp = 0;
  float WaveHp = 0; // hit point factor of its wave; 0 or less: not from a wave
  vec3 BornPos{0};
  float DynamicExpDropProb = 0, DynamicExpFactor = 0, DynamicGoldDropProb = 0, DynamicGoldFactor = 0;
  int DestroyResId = 0;
  EMonsterCollisionType CollisionType = EMonsterCollisionType::Default;
  bool BanDrop = false;
  float HpFac = 0;
  int DailyBossId = 0; // 1 to 3: boss of the daily challenge
};

struct MonsterInitTag {}; // not initialised yet

struct SummonParent {
  int SelfSummonId = 0; // monster id of the summon
  Entity Value;         // its master
};

// ---- Lists

struct MonsterDropInfo {
  bool IsExp = false, IsGold = false;
  int ItemId = 0, ItemCount = 0;
};

// An affix of an elite or a boss: a row of the MonsterWord table.
struct MonsterWordBuffer {
  int Value = 0;
};

// ---- Target and attack

struct MonsterTarget {
  bool HasTarget = false;
  vec3 Pos{0};
};

// Moves the monster back into this area around its target when it is farther away than OverDist.
struct MonsterTeleportData {
  SpawnArea Area;
};

// Switched on for monsters that can attack.
struct MonsterAttackTag {
  EMonsterAttackMode Mode = EMonsterAttackMode::None;
  float Range = 0;
  int BulletId = 0;        // used by melee attacks
  float Delay = 0, Cd = 0; // seconds until the hit, and length of a cycle
  bool InAttacking = false;
  float CdTimer = 0;
  bool AtkFlag = false; // has hit in this cycle
};

struct MonsterAttacking {}; // on while it attacks

// ---- Movement: one component for each EMonsterMoveMode. Angles in degrees from +y toward +x.

struct MonsterDirectMove {
  bool CanTurn = false;
  float Speed = 0, StopDist = 0;
  float KeepPercent = 0; // backs away when closer than this share of StopDist
};

struct MonsterKeepDistMove {
  bool CanTurn = false;
  float Speed = 0;
  float StopDist = 0; // radius of its circle around the target
  float AroundAngle = 0;
  vec3 CenterPos{0};
  bool ToCenter = false; // still on its way to the circle
};

struct MonsterAroundMove {
  bool CanTurn = false;
  float AroundAngle = 0;
  float Speed = 0; // full turns a second
  float Dist = 0;
  int CircleId = 0; // summons of one circle are spread evenly
};

struct MonsterMoveRandomEnemy {
  bool CanTurn = false;
  float MinDist = 0, MaxDist = 0;             // allowed distance of the next enemy from itself
  float ParentMinDist = 0, ParentMaxDist = 0; // allowed distance of the next enemy from its master
  vec3 Dir{0};
  float Speed = 0, TurnSpeed = 0;
  Entity CurrentTarget, PrevTarget;
};

struct MonsterMoveToCenter {
  bool CanTurn = false;
  float Speed = 0;
  bool Loop = false;
  vec3 BornPos{0}, CenterPos{0};
  bool ToCenter = false;
  float MaxMoveTime = 0, Timer = 0;
};

struct MonsterMovePatrolEnemyDirection {
  bool CanTurn = false;
  float Speed = 0, MaxDist = 0;
  bool Loop = false, EndDestroy = false;
  vec3 LocalCenterPos{0}; // from itself to the centre of its group, whose members all move in parallel
  bool HasTarget = false;
  vec3 TargetPos{0};
};

struct MonsterMovePatrolLR {
  bool CanTurn = false;
  vec3 LocalCenterPos{0};
  float Speed = 0, MaxDist = 0, Amplitude = 0, Frequency = 0;
  bool Init = false, MoveLeft = false;
  float TotalMoveDist = 0, TotalTime = 0;
};

struct MonsterMoveFollowMaster {
  float KeepDist = 0, Angle = 0;
  int CircleId = 0;
};

// ---- Hits and bars

// Shake and squash after a hit. The view is moved by ResultLocalPos and scaled by ResultLocalScale.
struct MonsterHitData {
  float HitTime = 0;
  float HitScaleX = 0, HitScaleY = 0;
  float HitOffset = 0, HitOffsetDelta = 0, HitOffsetTimer = 0;
  vec3 ResultLocalPos{0}, ResultLocalScale{1};
};

struct ProgressBarComponent { // hit point bar, on while it exists
  Entity Value;
};

struct ProgressDotsComponent { // dots that show spores, on while they exist
  Entity Value;
};

// ---- Death; switched off until needed

struct MonsterDelayDestroy { // a limited lifetime in seconds
  float DelayTime = 0, Timer = 0;
};

struct MonsterBeforeDestroy {}; // the view has finished the death sequence

struct MonsterDestroyTag {
  float DestroyDelay = 0, Timer = 0;
};

struct MonsterDestroyBySpawnPointId { // dies when this spawn point ends
  int Value = 0;
};

// List on the global entity, one for each dead monster.
struct MonsterDieEvent {
  int SpawnPointId = 0;
};

} // namespace Combat
