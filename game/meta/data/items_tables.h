// Tables of items and of player levels.
#pragma once

#include "game/meta/data/meta_table.h"

struct CharacterDeploy; // a hero
struct GunDeploy;       // a gun in battle
struct GunListDeploy;   // a gun in the lobby: its pieces and bonuses

// Anything that the inventory can contain: a currency, hero, gun, mission, unlocked feature and so on.
struct ItemsDeploy : BaseDeploy<ItemsDeploy> {
  static constexpr std::string_view TableName = "Items/Items";
  int id = 0;
  std::string name, icon;
  EItemCategory category{};
  std::string desc;
  int sort = 0;    // number of a mission, or position in the skill library
  int tableId = 0; // row in the table of its category, for example in GunListDeploy
  // Rarity, from 1.
  int grade = 0;
  // Whether the icon is in the atlas for pixel art.
  bool pixelAtlas = false;
  FIELDS(ItemsDeploy, id, name, icon, category, desc, sort, tableId, grade, pixelAtlas)

  static const ItemsDeploy* GetDeploy(int id); // logs an error and returns null for an unknown id
  static std::vector<const ItemsDeploy*> GetListByCategory(EItemCategory category);
  static const ItemsDeploy* GetDeployByTableId(EItemCategory category, int tableId); // null if there is none

  std::string GetName() const;
  static std::string NameOf(int itemId); // empty for an unknown item
  std::string GetDesc() const;
  // Return the row of a gun or hero item. For other items they log an error and return null.
  const GunListDeploy* GetGunListDeploy() const;
  const GunDeploy* GetGunDeploy() const;
  const CharacterDeploy* GetHeroDeploy() const;
};

struct ItemsInitDeploy : BaseDeploy<ItemsInitDeploy> { // items that every player owns from the start
  static constexpr std::string_view TableName = "Items/ItemsInit";
  int id = 0, count = 0; // item id and amount
  FIELDS(ItemsInitDeploy, id, count)
};

// One row for each level of the player.
struct RoleLevelDeploy : BaseDeploy<RoleLevelDeploy> {
  static constexpr std::string_view TableName = "Items/RoleLevel";
  int level = 0;
  int costId1 = 0, costCount1 = 0; // cost of the step from the previous level to this one
  // Rewards for reaching the level: item ids and amounts.
  int rewardId1 = 0, rewardCount1 = 0, rewardId2 = 0, rewardCount2 = 0, rewardId3 = 0, rewardCount3 = 0;
  FIELDS(RoleLevelDeploy, level, costId1, costCount1, rewardId1, rewardCount1, rewardId2, rewardCount2, rewardId3,
         rewardCount3)

  static int getMaxLevel();
  std::vector<ItemStruct> GetRewards() const;
};

struct ItemsFactorDeploy : BaseDeploy<ItemsFactorDeploy> { // one row for each level of the player
  static constexpr std::string_view TableName = "Items/ItemsLevelFactor";
  int id = 0; // the player's level
  // Factors for the gold and the books in rewards.
  float goldFactor = 0, bookFactor = 0;
  FIELDS(ItemsFactorDeploy, id, goldFactor, bookFactor)
};
