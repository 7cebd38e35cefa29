// The core record of everything that fights, and the parts of a creature that take damage.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"
#include "game/combat/world/enums.h"
#include "game/shell/table_enums.h"

namespace Combat {
using namespace engine;

// On every entity that a factory makes.
struct EntityType {
  EEntityType Value{};
};

// Carried by a creature and by everything it fires.
struct AtkValue {
  float Atk = 0;
  float Crit = 0; // chance, 0 to 1
  ETeamId Team = ETeamId::Monster;
};

struct Shield {
  float Value = 0;
  float MaxValue = 0;
  float RecoveryNeedTime = 60;
  float RecoveryTimer = 0;
  int EffectId = 0;
  uint32_t ShieldEffectUid = 0;
  int BreakSound = 0;
  bool InBreak = false;
};

struct CreatureProperties {
  ECreatureType Type{};
  Combat::AtkValue AtkValue;
  float OriginMaxHp = 0;
  float CurHp = 0;
  float MaxHp = 0;
  float ExtraHp = 0; // spent after the shield, before CurHp
  Entity EquipGun;
  float OriginScale = 1;
  int DefaultGunId = 0;
  float RepelDistFactor = 0;
  bool BulletDontCheckMaster = false; // its bullets fly on when it is gone
  bool InMove = false;
  bool InShoot = false;
  bool InDash = false;
  bool InLaser = false;
  bool InDead = false;
  bool InFreeze = false;
  bool BanTurn = false;
  bool BanSummonTarget = false;    // summons never pick it
  bool DisableAutoTarget = false;  // nobody aims at it by himself
  bool DisableAutoTarget2 = false; // the same for a while, set by events
  bool DisableBuff = false;
  bool DisableShoot = false;
  float MoveDistTemp = 0; // walked since the last step that counted
  float MoveSpeed = 0;    // units a second; radians a second on an orbit
  float MoveSpeedResult = 0;
  vec3 FaceForward{1, 0, 0};
  vec3 MoveForward{1, 0, 0};
  bool LookingLeft = false;
  float ForwardTurnTimer = 0; // until the view may flip again
  Combat::Shield Shield;
  bool IsSummon = false;
  int MonsterId = 0;
  float ScaleWithSkill = 1;
  bool InMove_Prev = false; // the three as the view last saw them
  float MoveSpeed_Prev = 0;
  vec3 FaceForward_Prev{0};
  bool bRoundMove = false;
  int Sacrifice = 0; // deaths that a summon takes over
};

// List: the creature's living summons.
struct SummonEntities {
  Entity Value;
};

// Where shots leave, from the creature's centre; written by its view.
struct CreatureMuzzleLocal {
  vec3 Value{0};
};

// ---- damage

struct DamageDisplay {
  vec3 HitForward{0};
  vec3 HitForce{0}; // zero: nobody is pushed
  int HitEffectId = 0;
  int HitSoundId = 0;
  bool HitForcePlayer = false; // pushes heroes too
  ENumberType NumberType{};    // None: by the source of the hit
};

// List, on while it holds something: hits that count in the next frame.
struct DamageBuffer {
  EDamageFrom DamageFrom{};
  int FromParam = 0; // bullet id, or the BuffType for Buff
  float Damage = 0;
  Entity Attacker;
  DamageDisplay Display;
  bool IsCrit = false;
  bool IsSuperCrit = false;
  float Percent = 0; // above 0: shown instead of the amount
  int FromSkillId = 0;
};

// List: numbers to show over the creature.
struct CreateDamageNumberBuffer {
  int Value = 0;
  bool IsDodge = false;
  bool IsCrit = false;
  bool IsPercent = false;
  bool IsSuperCrit = false;
  bool IsCure = false;
  vec3 Dir{0};
  ENumberType Type{};
};

// Keeps the number of hit effects on one creature down. On while some are counted.
struct CreatureHitEffect {
  float Timer = 0;
  int Count = 0;
  int Max = 3;
};

// On when the creature was hit, until its reaction has begun.
struct EnterHitTag {
  Entity Attacker;
};

// On when the creature is to die.
struct EnterDieTag {
  bool BanDrop = false;
  vec3 HitForward{0};
};

// Up to ten ids to pick from; 0 is an empty place.
struct IntRandomArr {
  int Ids[10]{};
};

// List, on while it holds something: hurts enemies round the creature.
struct BuffCollisionDamage {
  int BuffId = 0; // -1: the creature's own touch
  EDamageCalc DamageCalc{};
  float Factor = 0;
  float Interval = 0; // a victim is left alone for so long
  float Range = 0;    // times the creature's scale
  IntRandomArr SoundId;
  int EffectId = 0;
};

// On while the creature cannot be hurt by touch.
struct CollisionDamageCdTag {
  float Value = 0;
};

// List, on while it holds something: damage over time, one row for each buff.
struct BuffDotDamage {
  int BuffId = 0;
  float Interval = 0;
  float Damage = 0;
  float DamageFactor = 0; // 0 or less counts as 1
  float Timer = 0;
  Entity Attacker;
  ::BuffType BuffType{};
  float Percent = 0;
};

// List, on while it holds something: what skills do to the rows above.
struct CreatureDotAction {
  EDotAction Type{};
  int BuffId = 0;
  float AddFac = 0;
  bool IsMelt = false;
  bool IsCurse = false;
};

} // namespace Combat
