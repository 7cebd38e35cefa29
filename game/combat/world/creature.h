// Components that every creature has, and those that take part in damage.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"
#include "game/combat/world/enums.h"
#include "game/shell/table_enums.h"

namespace Combat {
using namespace engine;

// Kind of an entity. All entities made by the factories have one, except skills and buffs.
struct EntityType {
  EEntityType Value{};
};

// Attack values of a creature. Its gun, bullets and skills carry a copy.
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
  bool BulletDontCheckMaster = false; // its bullets are not removed with it
  bool InMove = false;
  bool InShoot = false;
  bool InDash = false;
  bool InLaser = false;
  bool InDead = false;
  bool InFreeze = false;
  bool BanTurn = false;
  bool BanSummonTarget = false;    // summons never target it
  bool DisableAutoTarget = false;  // excluded from automatic aiming
  bool DisableAutoTarget2 = false; // temporarily excluded from automatic aiming, set by events
  bool DisableBuff = false;
  bool DisableShoot = false;
  float MoveDistTemp = 0; // distance walked since the last OnMove1M trigger
  float MoveSpeed = 0;    // units a second; radians a second on an orbit
  float MoveSpeedResult = 0;
  vec3 FaceForward{1, 0, 0};
  vec3 MoveForward{1, 0, 0};
  bool LookingLeft = false;
  float ForwardTurnTimer = 0; // seconds until the view may flip again
  Combat::Shield Shield;
  bool IsSummon = false;
  int MonsterId = 0;
  float ScaleWithSkill = 1;
  bool InMove_Prev = false; // _Prev: the values last sent to the view
  float MoveSpeed_Prev = 0;
  vec3 FaceForward_Prev{0};
  bool bRoundMove = false;
  int Sacrifice = 0; // how many more times a summon dies instead of this creature
};

// List item: a living summon of the creature.
struct SummonEntities {
  Entity Value;
};

// Position of the muzzle relative to the creature's centre. Written by the creature's view.
struct CreatureMuzzleLocal {
  vec3 Value{0};
};

// ---- damage

struct DamageDisplay {
  vec3 HitForward{0};
  vec3 HitForce{0}; // zero: no knockback
  int HitEffectId = 0;
  int HitSoundId = 0;
  bool HitForcePlayer = false; // also knocks heroes back
  ENumberType NumberType{};    // None: chosen by the source of the hit
};

// List item: a hit that is applied in the next frame. The list is enabled while it has items.
struct DamageBuffer {
  EDamageFrom DamageFrom{};
  int FromParam = 0; // bullet id; the BuffType if DamageFrom is Buff
  float Damage = 0;
  Entity Attacker;
  DamageDisplay Display;
  bool IsCrit = false;
  bool IsSuperCrit = false;
  float Percent = 0; // above 0: share of the victim's hit points, shown instead of the amount
  int FromSkillId = 0;
};

// List item: a number to show above the creature.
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

// Limits the number of hit effects on one creature. Enabled while Count is above 0.
struct CreatureHitEffect {
  float Timer = 0;
  int Count = 0;
  int Max = 3;
};

// Enabled when the creature was hit, until its hit reaction starts.
struct EnterHitTag {
  Entity Attacker;
};

// Enable this to make the creature die.
struct EnterDieTag {
  bool BanDrop = false;
  vec3 HitForward{0};
};

// Up to ten ids, one of which is chosen at random. 0 marks an unused element.
struct IntRandomArr {
  int Ids[10]{};
};

// List item: damages enemies that touch the creature or are in its aura. The list is enabled while it has items.
struct BuffCollisionDamage {
  int BuffId = 0; // -1: contact with the creature itself
  EDamageCalc DamageCalc{};
  float Factor = 0;
  float Interval = 0; // seconds until a victim can be hurt by contact again
  float Range = 0;    // multiplied by the creature's scale
  IntRandomArr SoundId;
  int EffectId = 0;
};

// Enabled while the creature is immune to contact damage.
struct CollisionDamageCdTag {
  float Value = 0;
};

// List item: the damage over time of one buff. The list is enabled while it has items.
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

// List item: changes the BuffDotDamage items of one buff, requested by a skill. The list is enabled while it has items.
struct CreatureDotAction {
  EDotAction Type{};
  int BuffId = 0;
  float AddFac = 0;
  bool IsMelt = false;
  bool IsCurse = false;
};

} // namespace Combat
