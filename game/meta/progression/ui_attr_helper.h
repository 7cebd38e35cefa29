// Attributes of heroes and guns, with the bonuses from all heroes, guns, talents and chips. Used by the UI and for the
// start of a battle. Nothing is cached.
#pragma once

#include "game/meta/data/enums.h"
#include "game/shell/table_enums.h"

#include <string>

struct HeroAttr {
  int Hp = 0;
  float MoveSpeed = 0, PickRange = 0;
};
struct GunAttr {
  // ShootSpeed is the rate of fire, not the speed of the bullets.
  float Damage = 0, ReloadTime = 0, ShootSpeed = 0;
  int ClipCount = 0, Split = 0; // rounds in a magazine, bullets in a shot
  float ViewRange = 0, BombRange = 0;
  EDamageWith DamageWith{};
};

// Heroes and guns are given by their item ids. Values of items without a table row are 0.
struct UIAttrHelper {
  static float GetTotalAttr(EAttr attr); // sum of the bonuses from the player's heroes, guns and talents
  static std::string GetAttrName(EAttr attr);

  // ---- attack values, without the hero's damage factors. "Range" means area damage.
  static float GetElementAtk();
  static float GetRangeAtk();
  static float GetSummonAtk();
  static float GetBulletAtk(int gunItemId);

  // ---- damage: attack values multiplied by the hero's factors
  static float GetBulletDamage(int heroItemId, int gunItemId);
  static float GetElementDamage(int heroItemId);
  static float GetRangeDamage(int heroItemId);
  static float GetSummonDamage(int heroItemId);
  // Includes the area, element or summon damage of the gun's bullets.
  static float GetFinalGunDamage(int heroItemId, int gunItemId);

  static HeroAttr GetHeroAttr(int heroItemId);
  static GunAttr GetGunAttr(int gunItemId);
  // Returns "fast", "medium" or "slow" in the player's language.
  static std::string GetSpeedDesc(float speed);
  static int GetMissionBossId(int missionId); // monster id; 0: none

  // ---- limits of one battle
  static int GetReviveCount();
  // Returns how often a summon dies instead of the hero.
  static int GetSacrificeCount();
  // Return how often the player can replace the offered skills: for ads, and for free.
  static int GetAdReselectCount();
  static int GetFreeReselectCount();
};
