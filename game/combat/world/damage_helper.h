// Computes the damage of an attack from attack values, hero attributes, the buffs of both sides and critical hits.
#pragma once

#include "game/combat/world/creature.h"

namespace Combat {

struct Attack {
  EDamageType DamageType{};
  EDamageFrom From{};
  int FromParam = 0; // bullet id; the BuffType if From is Buff
  Entity Attacker;
  EDamageCalc Calc{};
  float Factor = 1;
  Combat::AtkValue AtkValue;
  EDamageWith ForceDamageWith{}; // None: use DamageWith of the bullet's row
  bool IgnoreCrit = false;
};

struct DamageResult {
  float Damage = 0;
  bool IsCrit = false;
  bool IsSuperCrit = false;
  float Percent = 0; // above 0: the damage is this share of the victim's hit points
};

struct DamageBonus {
  float AddValue = 0;  // added to the damage
  float AddFactor = 0; // share by which the damage is raised
};

namespace DamageHelper {

DamageResult CalcDamage(World& world, Entity victim, const Attack& attack);
// Returns the damage of one bullet of the attacker's gun.
float GetGunDamage(World& world, Entity attacker, Entity victim);
// Returns what the buffs of the attacker add to the damage.
DamageBonus CalcDamageBuff(World& world, EDamageType type, EDamageFrom from, int fromParam, Entity attacker,
                           Entity victim, EDamageWith forceDamageWith = EDamageWith::None);
// Returns the damage that the attacker gains from its living summons.
float GetDamageBySummonEntity(World& world, Entity attacker, Entity victim);
// Rolls for a critical hit. `critChance` is added to the chance from buffs.
DamageResult CalcCrit(World& world, Entity attacker, float critChance, EDamageType type, float damage);

} // namespace DamageHelper
} // namespace Combat
