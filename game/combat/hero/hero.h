// Components of heroes: attributes, aim, player input, and stats for the UI.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"
#include "game/shell/move_stick.h"

enum class EEventCommand : int; // shell/data_transfer.h

namespace Combat {
using namespace engine;

struct PlayerProperties {
  int Id = 0; // row id in the table "Character"
  bool IsLocalPlayer = false;
  float ViewRange = 0; // range of automatic aim, and radius of the lit area
  float MoveSpeed = 0;
  float MaxHp = 0;
  float PickRange = 0;                     // distance from which items fly to the hero
  float BulletAtk = 0, BulletFactor = 0;   // bullets: factor for the attack value, and relative bonus to the damage
  float ElementAtk = 0, ElementFactor = 0; // elements: factor for the attack value, and relative bonus to the damage
  float RangeAtk = 0, RangeFactor = 0;     // areas: factor for the attack value, and relative bonus to the damage
  float SummonAtk = 0, SummonFactor = 0;   // summons: factor for the attack value, and relative bonus to the damage
  float DamageFactor = 0;                  // relative bonus to all damage
  float Weak = 0;                          // above 0: speed and damage are divided by 1 + Weak
  int Clip_Prev = 0, MaxClip_Prev = 0;     // ammunition last sent to the UI
  int SlotId = 0;                          // position of a side hero on the ring around the local hero
};

// Marks the hero that the player controls.
struct LocalPlayerTag {
  float DpsTotalDamage = 0; // damage dealt since DpsStartTime
  float DpsStartTime = 0;   // battle time
};

// Present until the hero's initial skills and view have been requested.
struct PlayerInitTag {};

struct PlayerAutoShoot {
  bool Value = false; // automatic aim is on
  Entity Target;
  Entity AimEffect;               // marker on the target
  float Timer = 0;                // seconds since the target was chosen
  float AimEffectOriginScale = 0; // usual size of the marker
};

// Requests the revival of a dead hero.
struct EnterReviveTag {
  int AddMaxHp = 0; // hit points added to the maximum
};

// Damage dealt by the player's team. The local hero keeps a list of these entries until they are added to
// DpsTotalDamage.
struct DpsCalcBuffer {
  float Damage = 0;
};

// An entry in the hero's list of events for the battle UI.
struct UIUpdateBuffer {
  EEventCommand Type{};
  double Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0; // depend on Type
};

// Semi: shoots toward AttackDirection; Auto: shoots at the automatic target
enum class EAttackJoyMode : int { None, Semi, Auto };

struct InputProperties {
  EMoveJoyMode MoveMode = EMoveJoyMode::None;
  vec2 MoveDirection{0};
  float MovePercent = 0; // share of the full speed, 0 to 1
  EAttackJoyMode AttackMode = EAttackJoyMode::None;
  vec2 AttackDirection{0};
};

// Stats of the hero for the UI.
struct PlayerAttrCache {
  float GunDamage = 0, ElementDamage = 0, RangeDamage = 0;
  float ReloadTime = 0, ShootRate = 0;
  float MoveSpeed = 0, ViewRange = 0, PickRange = 0;
  // Numbers for each shot: additional bullets, enemies that a bullet can pierce, and bounces of a bullet.
  int SplitCount = 0, PeneCount = 0, BounceCount = 0;
  float GoldFactor = 0;                    // relative bonus to collected gold
  float FireDamage = 0, FireInterval = 0;  // burning enemies: damage of one tick, and seconds between ticks
  float IceTime = 0;                       // seconds for which enemies stay frozen
  float SummonAtkSpeed = 0;                // relative bonus: 0.5 is 50 % faster
  float CurseDamage = 0;                   // damage of the status Curse
  float GunCrit = 0, GunCritDmg = 0;       // chance and damage factor of critical hits
  float SummonCrit = 0, SummonCritDmg = 0; // chance and damage factor of critical hits
};

// An entry in the hero's list of summon stats for the UI: the damage of one type of summon.
struct PlayerSummonAttrCache {
  int MonsterId = 0;
  int Damage = 0;
};

} // namespace Combat
