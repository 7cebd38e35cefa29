// What the monster factory puts on a monster beyond the parts of every creature, and what a monster's death reports.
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
  float WaveHp = 0; // 0 or less: from no wave
  vec3 BornPos{0};
  float DynamicExpDropProb = 0, DynamicExpFactor = 0, DynamicGoldDropProb = 0, DynamicGoldFactor = 0;
  int DestroyResId = 0;
  EMonsterCollisionType CollisionType = EMonsterCollisionType::Default;
  bool BanDrop = false;
  float HpFac = 0;
  int DailyBossId = 0; // 1 to 3: boss of the daily challenge
};

struct MonsterInitTag {}; // still to be set up

struct SummonParent {
  int SelfSummonId = 0; // monster id of the summon
  Entity Value;         // its master
};

// ---- Lists

struct MonsterDropInfo {
  bool IsExp = false, IsGold = false;
  int ItemId = 0, ItemCount = 0;
};

// Affix word, row of "MonsterWord".
struct MonsterWordBuffer {
  int Value = 0;
};

// ---- Target and attack

struct MonsterTarget {
  bool HasTarget = false;
  vec3 Pos{0};
};

// A monster that falls behind by more than the area's OverDist is put back into it.
struct MonsterTeleportData {
  SpawnArea Area;
};

// Switched on for monsters that attack at all.
struct MonsterAttackTag {
  EMonsterAttackMode Mode = EMonsterAttackMode::None;
  float Range = 0;
  int BulletId = 0;        // of a blow
  float Delay = 0, Cd = 0; // seconds to the blow, length of a cycle
  bool InAttacking = false;
  float CdTimer = 0;
  bool AtkFlag = false; // this cycle's blow has fallen
};

struct MonsterAttacking {}; // on while it attacks

// ---- Movement: one of these, by EMonsterMoveMode. Angles in degrees from +y toward +x.

struct MonsterDirectMove {
  bool CanTurn = false;
  float Speed = 0, StopDist = 0;
  float KeepPercent = 0; // backs away when closer than this share of StopDist
};

struct MonsterKeepDistMove {
  bool CanTurn = false;
  float Speed = 0;
  float StopDist = 0; // radius of the ring it keeps to
  float AroundAngle = 0;
  vec3 CenterPos{0};
  bool ToCenter = false; // on its way to its place on the ring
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
  float MinDist = 0, MaxDist = 0;             // of the next enemy from itself
  float ParentMinDist = 0, ParentMaxDist = 0; // and from its master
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
  vec3 LocalCenterPos{0}; // lines are aimed from here, so that a group keeps its shape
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

// The view stands at the monster's place plus ResultLocalPos, its size times ResultLocalScale.
struct MonsterHitData {
  float HitTime = 0;
  float HitScaleX = 0, HitScaleY = 0;
  float HitOffset = 0, HitOffsetDelta = 0, HitOffsetTimer = 0;
  vec3 ResultLocalPos{0}, ResultLocalScale{1};
};

struct ProgressBarComponent { // hit points, on while there is a bar
  Entity Value;
};

struct ProgressDotsComponent { // spores
  Entity Value;
};

// ---- Death; all switched off until their time has come

struct MonsterDelayDestroy { // a limited life
  float DelayTime = 0, Timer = 0;
};

struct MonsterBeforeDestroy {}; // the view has finished the death sequence

struct MonsterDestroyTag {
  float DestroyDelay = 0, Timer = 0;
};

struct MonsterDestroyBySpawnPointId { // dies with that spawn point
  int Value = 0;
};

// List on the global entity, one for each dead monster.
struct MonsterDieEvent {
  int SpawnPointId = 0;
};

} // namespace Combat
