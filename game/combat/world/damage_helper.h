// From an attack to an amount of damage: attack values, the hero's attributes, the buffs of both sides, critical hits.
#pragma once

#include "game/combat/world/creature.h"

namespace Combat {

struct Attack {
  EDamageType DamageType{};
  EDamageFrom From{};
  int FromParam = 0; // bullet id, or the BuffType for Buff
  Entity Attacker;
  EDamageCalc Calc{};
  float Factor = 1;
  Combat::AtkValue AtkValue;
  EDamageWith ForceDamageWith{}; // None: the bullet row's
  bool IgnoreCrit = false;
};

struct DamageResult {
  float Damage = 0;
  bool IsCrit = false;
  bool IsSuperCrit = false;
  float Percent = 0; // the share of the victim's hit points, when it is one
};

struct DamageBonus {
  float AddValue = 0;
  float AddFactor = 0;
};

namespace DamageHelper {

DamageResult CalcDamage(World& world, Entity victim, const Attack& attack);
// One bullet of the gun that the attacker holds.
float GetGunDamage(World& world, Entity attacker, Entity victim);
DamageBonus CalcDamageBuff(World& world, EDamageType type, EDamageFrom from, int fromParam, Entity attacker,
                           Entity victim, EDamageWith forceDamageWith = EDamageWith::None);
// What the attacker gains from summons that are alive.
float GetDamageBySummonEntity(World& world, Entity attacker, Entity victim);
// Rolls for a critical hit; critChance comes on top of the buffs'.
DamageResult CalcCrit(World& world, Entity attacker, float critChance, EDamageType type, float damage);

} // namespace DamageHelper
} // namespace Combat
