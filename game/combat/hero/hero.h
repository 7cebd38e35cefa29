// What a hero carries: his attributes, his aim, his figures for the screens, and the player's controls.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"
#include "game/shell/move_stick.h"

enum class EEventCommand : int; // shell/data_transfer.h

namespace Combat {
using namespace engine;

struct PlayerProperties {
  int Id = 0;
  bool IsLocalPlayer = false;
  float ViewRange = 0; // how far he aims, and the size of his light
  float MoveSpeed = 0;
  float MaxHp = 0;
  float PickRange = 0;
  float BulletAtk = 0, BulletFactor = 0;
  float ElementAtk = 0, ElementFactor = 0;
  float RangeAtk = 0, RangeFactor = 0;
  float SummonAtk = 0, SummonFactor = 0;
  float DamageFactor = 0;
  float Weak = 0; // above 0: slower and weaker by 1 + Weak
  int Clip_Prev = 0, MaxClip_Prev = 0;
  int SlotId = 0; // a side hero's place on the ring round the local hero
};

// Marks the one hero that the player steers.
struct LocalPlayerTag {
  float DpsTotalDamage = 0; // dealt since DpsStartTime
  float DpsStartTime = 0;
};

// There until the hero's lobby skills and view have been asked for.
struct PlayerInitTag {};

struct PlayerAutoShoot {
  bool Value = false; // automatic aiming is wanted
  Entity Target;
  Entity AimEffect;
  float Timer = 0; // seconds since the target was chosen
  float AimEffectOriginScale = 0;
};

struct EnterReviveTag {
  int AddMaxHp = 0;
};

// Damage of the player's side that is not yet in LocalPlayerTag::DpsTotalDamage.
struct DpsCalcBuffer {
  float Damage = 0;
};

// A notice to the battle screens.
struct UIUpdateBuffer {
  EEventCommand Type{};
  double Param1 = 0, Param2 = 0, Param3 = 0, Param4 = 0;
};

enum class EAttackJoyMode : int { None, Semi, Auto }; // Semi: toward AttackDirection; Auto: at the automatic target

struct InputProperties {
  EMoveJoyMode MoveMode = EMoveJoyMode::None;
  vec2 MoveDirection{0};
  float MovePercent = 0;
  EAttackJoyMode AttackMode = EAttackJoyMode::None;
  vec2 AttackDirection{0};
};

// The hero's figures as the screens show them.
struct PlayerAttrCache {
  float GunDamage = 0, ElementDamage = 0, RangeDamage = 0;
  float ReloadTime = 0, ShootRate = 0;
  float MoveSpeed = 0, ViewRange = 0, PickRange = 0;
  int SplitCount = 0, PeneCount = 0, BounceCount = 0;
  float GoldFactor = 0;
  float FireDamage = 0, FireInterval = 0;
  float IceTime = 0;
  float SummonAtkSpeed = 0;
  float CurseDamage = 0;
  float GunCrit = 0, GunCritDmg = 0;
  float SummonCrit = 0, SummonCritDmg = 0;
};

// One entry for each kind of summon.
struct PlayerSummonAttrCache {
  int MonsterId = 0;
  int Damage = 0;
};

} // namespace Combat
