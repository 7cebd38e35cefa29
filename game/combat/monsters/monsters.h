// Components that only monsters have, and the event of a monster's death.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"
#include "game/combat/monsters/spawn.h"
#include "game/shell/table_enums.h"

namespace Combat {
using namespace engine;

struct MonsterProperties {
  int Id = 0; // row id in the table "Monster"
  int SpawnPointId = 0;
  float SpawnHp = 0; // hit point factor of the monster's spawn point
  float WaveHp = 0;  // hit point factor of the monster's wave; 0 or less: it isn't part of a wave
  vec3 BornPos{0};   // position where the monster appeared
  // Chances that the dying monster drops experience and gold, and factors for the amounts. How much the battle has
  // dropped so far also changes the amounts, see FactoryDropItemSystem.
  float DynamicExpDropProb = 0, DynamicExpFactor = 0, DynamicGoldDropProb = 0, DynamicGoldFactor = 0;
  int DestroyResId = 0; // effect that is shown when the corpse disappears; 0: none
  EMonsterCollisionType CollisionType = EMonsterCollisionType::Default;
  bool BanDrop = false; // the monster drops nothing
  float HpFac = 0;      // multiplies the hit points of the monster's row
  int DailyBossId = 0;  // 1 to 3: boss of the daily challenge
};

struct MonsterInitTag {}; // present until MonsterInitialSystem has set up the monster

// Links a summon to its master.
struct SummonParent {
  int SelfSummonId = 0; // row id of the summon in the table "Monster"
  Entity Value;         // the master
};

// ---- Lists

// An item that the monster drops when it dies.
struct MonsterDropInfo {
  bool IsExp = false, IsGold = false;
  int ItemId = 0, ItemCount = 0;
};

// An affix (special ability) of an elite or a boss. Value is a row id in the table "MonsterWord".
struct MonsterWordBuffer {
  int Value = 0;
};

// ---- Target and attack

struct MonsterTarget {
  bool HasTarget = false;
  vec3 Pos{0}; // position of the target
};

// Moves the monster back into this area around its target when it is farther away than Area.OverDist.
struct MonsterTeleportData {
  SpawnArea Area;
};

// Enabled for monsters that can attack. Holds their attack mode and the progress of the current attack.
struct MonsterAttackTag {
  EMonsterAttackMode Mode = EMonsterAttackMode::None;
  float Range = 0;         // distance from the target at which the monster can attack
  int BulletId = 0;        // bullet that deals the damage of a melee attack
  float Delay = 0, Cd = 0; // Delay: seconds from the start of an attack until it hits; Cd: duration of the whole attack
  bool InAttacking = false;
  float CdTimer = 0;    // seconds since the start of the attack
  bool AtkFlag = false; // the current attack has already hit
};

struct MonsterAttacking {}; // enabled while the monster attacks

// ---- Movement: one component for each EMonsterMoveMode. Angles in degrees from +y toward +x.

// Walks straight to the target.
struct MonsterDirectMove {
  bool CanTurn = false;          // the monster turns towards its target
  float Speed = 0, StopDist = 0; // StopDist: distance from the target at which the monster stops
  float KeepPercent = 0;         // share of StopDist; the monster backs away from a target that is closer
};

// Walks around the target at a fixed distance.
struct MonsterKeepDistMove {
  bool CanTurn = false; // the monster turns towards its target
  float Speed = 0;
  float StopDist = 0;    // radius of the circle on which the monster walks around its target
  float AroundAngle = 0; // the monster's position on the circle
  vec3 CenterPos{0};
  bool ToCenter = false; // true while the monster is still on its way to the circle
};

// Circles around the summon's master.
struct MonsterAroundMove {
  bool CanTurn = false;
  float AroundAngle = 0; // the summon's position on the circle
  float Speed = 0;       // full turns a second around the master
  float Dist = 0;        // radius of the circle
  int CircleId = 0;      // summons with the same CircleId are spread evenly around their master
};

// Moves a summon from one random enemy to the next.
struct MonsterMoveRandomEnemy {
  bool CanTurn = false;
  float MinDist = 0, MaxDist = 0;             // allowed distance between the summon and its next target
  float ParentMinDist = 0, ParentMaxDist = 0; // allowed distance between its master and the next target
  vec3 Dir{0};                                // current direction of movement
  float Speed = 0, TurnSpeed = 0;
  Entity CurrentTarget, PrevTarget;
};

// Moves between BornPos and CenterPos, the centre of the monster's formation.
struct MonsterMoveToCenter {
  bool CanTurn = false;
  float Speed = 0;
  bool Loop = false; // the monster moves back and forth
  vec3 BornPos{0}, CenterPos{0};
  bool ToCenter = false;            // direction: true to the centre, false back to BornPos
  float MaxMoveTime = 0, Timer = 0; // MaxMoveTime: seconds that one way takes; Timer: seconds since the monster set out
};

// Moves a fixed distance (MaxDist) towards the target.
struct MonsterMovePatrolEnemyDirection {
  bool CanTurn = false;
  float Speed = 0, MaxDist = 0;
  bool Loop = false, EndDestroy = false; // what happens after MaxDist: Loop aims again, EndDestroy kills the monster
  vec3 LocalCenterPos{0}; // vector from the monster to the centre of its group, whose members all move in parallel
  bool HasTarget = false;
  vec3 TargetPos{0};
};

// Moves left and right across the target.
struct MonsterMovePatrolLR {
  bool CanTurn = false;
  vec3 LocalCenterPos{0}; // vector from the monster to the centre of its group
  // MaxDist is the length of one pass. Amplitude and Frequency describe the vertical wobble.
  float Speed = 0, MaxDist = 0, Amplitude = 0, Frequency = 0;
  bool Init = false, MoveLeft = false;
  float TotalMoveDist = 0, TotalTime = 0; // TotalMoveDist: since the start of the pass; TotalTime: since the first pass
};

// Keeps a summon beside its master.
struct MonsterMoveFollowMaster {
  float KeepDist = 0, Angle = 0; // position relative to the master, as distance and angle
  int CircleId = 0;              // summons with the same CircleId are spread evenly around their master
};

// ---- Hits and bars

// State of the shake and squash after a hit. The monster's picture is moved by ResultLocalPos and scaled by
// ResultLocalScale.
struct MonsterHitData {
  float HitTime = 0;                  // battle time of the last hit
  float HitScaleX = 0, HitScaleY = 0; // scale of the squashed picture; 0: not hit yet
  // HitOffset is the side to which the monster is shaken (1 or -1), HitOffsetDelta the distance, HitOffsetTimer the
  // time until it changes sides, in seconds.
  float HitOffset = 0, HitOffsetDelta = 0, HitOffsetTimer = 0;
  vec3 ResultLocalPos{0}, ResultLocalScale{1};
};

struct ProgressBarComponent { // the monster's health bar; enabled while the bar exists
  Entity Value;               // the bar
};

struct ProgressDotsComponent { // dots that show how many spores the monster has; enabled while they exist
  Entity Value;                // the dots
};

// ---- Death; switched off until needed

struct MonsterDelayDestroy { // kills the monster when Timer reaches DelayTime (seconds)
  float DelayTime = 0, Timer = 0;
};

struct MonsterBeforeDestroy {}; // enabled when the death animation has ended, so that the loot drops

// Enabled for corpses. They are removed when Timer reaches DestroyDelay (seconds).
struct MonsterDestroyTag {
  float DestroyDelay = 0, Timer = 0;
};

struct MonsterDestroyBySpawnPointId { // the monster dies when the spawn point with this id ends
  int Value = 0;
};

// Reports the death of one monster to SpawnMonsterDestroySystem. The global entity has a list of these events.
struct MonsterDieEvent {
  int SpawnPointId = 0;
};

} // namespace Combat
