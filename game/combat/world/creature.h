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

// Absorbs damage before the creature loses hit points.
struct Shield {
  float Value = 0;
  float MaxValue = 0;
  float RecoveryNeedTime = 60;  // seconds that a broken shield needs to recover
  float RecoveryTimer = 0;      // seconds since the shield broke
  int EffectId = 0;             // effect that shows the shield
  uint32_t ShieldEffectUid = 0; // id of the running effect that shows the shield; 0: none
  int BreakSound = 0;           // sound that plays when the shield breaks
  bool InBreak = false;         // true while the broken shield recovers
};

struct CreatureProperties {
  ECreatureType Type{};
  Combat::AtkValue AtkValue;
  float OriginMaxHp = 0; // maximum when the creature was created
  float CurHp = 0;
  float MaxHp = 0;
  float ExtraHp = 0;     // extra hit points, used up after the shield and before CurHp
  Entity EquipGun;       // the creature's gun
  float OriginScale = 1; // scale with which the creature was created
  int DefaultGunId = 0;
  float RepelDistFactor = 0;          // multiplies the distance of a knockback
  bool BulletDontCheckMaster = false; // the creature's bullets keep flying after its death
  bool InMove = false;
  bool InShoot = false;
  bool InDash = false;
  bool InLaser = false;
  bool InDead = false;
  bool InFreeze = false;
  bool BanTurn = false;            // the creature keeps its direction
  bool BanSummonTarget = false;    // summons never target this creature
  bool DisableAutoTarget = false;  // automatic aiming ignores this creature
  bool DisableAutoTarget2 = false; // like DisableAutoTarget, but temporary: set and reset by events
  bool DisableBuff = false;        // buffs can't be added to the creature
  bool DisableShoot = false;
  float MoveDistTemp = 0;    // distance walked since the last OnMove1M trigger
  float MoveSpeed = 0;       // units a second; full turns a second for summons that circle their master
  float MoveSpeedResult = 0; // MoveSpeed after all modifiers
  vec3 FaceForward{1, 0, 0};
  vec3 MoveForward{1, 0, 0};
  bool LookingLeft = false;
  float ForwardTurnTimer = 0; // seconds until the view may flip again
  Combat::Shield Shield;
  bool IsSummon = false;
  int MonsterId = 0;
  float ScaleWithSkill = 1; // enlarges the creature's bullets and skill effects
  bool InMove_Prev = false; // members with _Prev are the values last sent to the creature's view
  float MoveSpeed_Prev = 0;
  vec3 FaceForward_Prev{0};
  bool bRoundMove = false; // the creature circles its master, so its speed is in turns a second
  int Sacrifice = 0;       // how many more times a summon dies instead of this creature
};

// A living summon of a creature. The master has a list of them.
struct SummonEntities {
  Entity Value;
};

// Position of the muzzle relative to the creature's centre. Set by the script that displays the creature.
struct CreatureMuzzleLocal {
  vec3 Value{0};
};

// ---- damage

// Effects of a hit besides its damage: visual effect, sound, knockback and style of the damage number.
struct DamageDisplay {
  vec3 HitForward{0};
  vec3 HitForce{0}; // zero: no knockback
  int HitEffectId = 0;
  int HitSoundId = 0;
  bool HitForcePlayer = false; // true: the hit also knocks heroes back
  ENumberType NumberType{};    // None: the style follows from the source of the hit
};

// One pending hit, which is applied in the next frame. Each creature has a list of hits, which is disabled while it is
// empty.
struct DamageBuffer {
  EDamageFrom DamageFrom{};
  int FromParam = 0; // bullet id; the BuffType if DamageFrom is Buff
  float Damage = 0;
  Entity Attacker;
  DamageDisplay Display;
  bool IsCrit = false;
  bool IsSuperCrit = false;
  float Percent = 0; // above 0: the damage as a share of the victim's hit points, shown instead of the amount
  int FromSkillId = 0;
};

// A number to show above a creature. Each creature has a list of them.
struct CreateDamageNumberBuffer {
  int Value = 0;
  bool IsDodge = false; // shows that the creature has dodged
  bool IsCrit = false;
  bool IsPercent = false;
  bool IsSuperCrit = false;
  bool IsCure = false; // the number shows healing
  vec3 Dir{0};
  ENumberType Type{};
};

// Limits the number of hit effects on one creature. Count is the number of recent effects; the component is enabled
// while it is above 0.
struct CreatureHitEffect {
  float Timer = 0;
  int Count = 0;
  int Max = 3;
};

// Enabled when the creature was hit, until its hit reaction starts.
struct EnterHitTag {
  Entity Attacker;
};

// Enabling this component makes the creature die.
struct EnterDieTag {
  bool BanDrop = false; // the creature drops nothing
  vec3 HitForward{0};
};

// Up to ten ids, one of which is chosen at random. 0 marks an unused element.
struct IntRandomArr {
  int Ids[10]{};
};

// Damage to enemies that touch the creature or are in its aura. Each creature has a list of these, which is disabled
// while it is empty.
struct BuffCollisionDamage {
  int BuffId = 0; // buff that causes the damage; -1: contact with the creature itself
  EDamageCalc DamageCalc{};
  float Factor = 0;
  float Interval = 0; // seconds until a victim can be hurt by contact again
  float Range = 0;    // radius around the creature, multiplied by its scale
  IntRandomArr SoundId;
  int EffectId = 0;
};

// Enabled while the creature is immune to contact damage. Value is the remaining time in seconds.
struct CollisionDamageCdTag {
  float Value = 0;
};

// The damage over time of one buff. Each creature has a list of these, which is disabled while it is empty.
struct BuffDotDamage {
  int BuffId = 0;
  float Interval = 0;     // seconds between two hits
  float Damage = 0;       // of one hit
  float DamageFactor = 0; // 0 or less counts as 1
  float Timer = 0;        // seconds since the last damage
  Entity Attacker;
  ::BuffType BuffType{};
  float Percent = 0; // above 0: the damage as a share of the victim's hit points, shown instead of the amount
};

// A skill's request to change the damage over time that one buff deals to a creature. Each creature has a list of them.
struct CreatureDotAction {
  EDotAction Type{};
  int BuffId = 0;
  float AddFac = 0;     // factor whose meaning depends on Type, see EDotAction
  bool IsMelt = false;  // the damage number gets the style Melt
  bool IsCurse = false; // if true, CalcDot deals the damage of one tick, else that of all remaining ticks
};

} // namespace Combat
