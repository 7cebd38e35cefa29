// Upgrade tables of heroes and guns.
#pragma once

#include "game/meta/data/meta_table.h"

struct HeroStarUpDeploy : BaseDeploy<HeroStarUpDeploy> { // one row for each star
  static constexpr std::string_view TableName = "Hero/HeroStarUp";
  int id = 0;
  int costItemId = 0, costItemCount = 0, costDebrisCount = 0; // price of the next star
  int maxLevel = 0;                                           // highest level of a hero with this star
  FIELDS(HeroStarUpDeploy, id, costItemId, costItemCount, costDebrisCount, maxLevel)

  static int GetMaxStar(); // the highest star; -1 if the table is empty
};

struct HeroLevelUpDeploy : BaseDeploy<HeroLevelUpDeploy> { // one row for each level
  static constexpr std::string_view TableName = "Hero/HeroLevelUp";
  int id = 0;
  int costItemId1 = 0, costItemCount1 = 0, costItemId2 = 0, costItemCount2 = 0; // price of the next level
  // Bonus to the hero's attack at this level; 0.1 is 10 %.
  float atk = 0;
  FIELDS(HeroLevelUpDeploy, id, costItemId1, costItemCount1, costItemId2, costItemCount2, atk)

  static int GetMaxStar(); // returns the highest level, not a star; -1 if the table is empty
  std::vector<ItemStruct> GetCostItems() const;
};

// A hero's skill: an attribute bonus, a skill in battle, or both.
struct HeroSkillDeploy : BaseDeploy<HeroSkillDeploy> {
  static constexpr std::string_view TableName = "Hero/HeroSkill";
  int id = 0, SkillId = 0; // SkillId: the skill in battle, 0 for none
  std::string Icon, Name, Desc;
  // Bonus to the attribute `Type`; IsPercent: shown as a percentage.
  float AddValue = 0;
  bool IsPercent = false;
  EAttr Type{};
  // Factor for the damage in the description.
  float DamagePercent = 0;
  FIELDS(HeroSkillDeploy, id, SkillId, Icon, Name, Desc, AddValue, IsPercent, Type, DamagePercent)

  static const HeroSkillDeploy* GetDeployBySkillId(int skillId);
  std::string GetDesc() const; // includes the damage of the selected hero and gun
};

// A gun in the lobby. GunDeploy describes it in battle.
struct GunListDeploy : BaseDeploy<GunListDeploy> {
  static constexpr std::string_view TableName = "Gun/GunList";
  // gunId: row of GunDeploy; debrisId: item id of the gun's pieces
  int id = 0, gunId = 0, debrisId = 0;
  std::string productId;
  // Attributes that the gun raises: the first with its level, the second by unlockValue as soon as the player owns it.
  EAttr otherDamageType{}, unlockType{};
  float unlockValue = 0;
  FIELDS(GunListDeploy, id, gunId, debrisId, productId, otherDamageType, unlockType, unlockValue)

  static const GunListDeploy* GetDeployByDebrisId(int debrisId);
};

struct GunLevelUpDeploy : BaseDeploy<GunLevelUpDeploy> { // one row for each level
  static constexpr std::string_view TableName = "Gun/GunLevelUp";
  int id = 0, debrisCount = 0, costItem1 = 0, costCount1 = 0; // price of the next level
  // Bonuses at this level, to the gun's own damage and to GunListDeploy::otherDamageType; 0.1 is 10 %.
  float bulletDamage = 0, otherDamage = 0;
  FIELDS(GunLevelUpDeploy, id, debrisCount, costItem1, costCount1, bulletDamage, otherDamage)

  static int GetMaxLevel(); // 0 if the table is empty
};
