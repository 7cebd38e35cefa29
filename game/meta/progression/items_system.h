// The inventory: every grant and every price goes through here, money included, and everybody who cares hears of it.
#pragma once

#include "game/meta/data/player_data.h"

#include <array>
#include <memory>
#include <vector>

struct ItemsDeploy;
enum class EModule : int;

// Items are named by their ids, or by what the rules call them.
struct ItemId {
  int id = 0;
  constexpr ItemId(int id) : id(id) {}
  constexpr ItemId(EValueType value) : id(static_cast<int>(value)) {}
  constexpr ItemId(EModule module) : id(static_cast<int>(module)) {}
  constexpr operator int() const { return id; }
};

// What "OnItemChange" tells.
struct ItemChangeData {
  std::shared_ptr<ItemStruct> item; // after the change
  int change = 0;
  EReason reason{};
};

struct ItemsSystem {
  static Inventory& playerItems();

  // ---- giving: what was granted, as the windows show it. A second copy of a hero or gun becomes pieces of it.
  static std::vector<ItemStruct> AddItem(EReason reason, ItemId itemId, int count, int level = 0, int rarity = 0);
  static std::vector<ItemStruct> addItems(EReason reason, const std::vector<ItemStruct>& lines); // and saves
  // ---- taking: false, and nothing is taken, when there is not enough
  static bool costItem(EReason reason, ItemId itemId, int count);
  static bool costItemById(EReason reason, int eid, int count); // as many as there are

  // ---- what the player owns
  static bool hasEnoughItem(ItemId itemId, int count);
  static int GetItemCount(ItemId itemId);
  static std::shared_ptr<ItemStruct> GetItem(ItemId itemId); // null when he has none
  static std::shared_ptr<ItemStruct> getItemByEid(int eid);
  static std::shared_ptr<ItemStruct> getExpItem() { return GetItem(EValueType::Exp); }
  static Records<ItemStruct> GetItemsByCategory(EItemCategory category);
  static Records<ItemStruct> GetMissions();
  static std::shared_ptr<ItemStruct> getMission(int missionId); // by its combat mission
  static int GetGrade(const ItemStruct& item);

  // ---- prices of several lines. Whoever pays has asked before whether there is enough
  static bool hasEnoughItems(const std::vector<ItemStruct>& price);
  static void costItems(EReason reason, const std::vector<ItemStruct>& price);

  static ItemStruct newStruct(ItemId itemId, int count, int level = 0, int rarity = 0) {
    return {0, itemId, count, level, rarity};
  }
  // Adds lines to others, so that each item has one.
  static void merge(std::vector<ItemStruct>& lines, const std::vector<ItemStruct>& more);

  // ---- gold and books grow with the player's level
  static int transToLevelGold(int amount); // in hundreds
  static int transToLevelBook(int amount);
  static void transToLevelDrops(std::vector<ItemStruct>& lines);

  // ---- hero books. Rewards count in adapter books; they become books of a tier that the player's heroes need.
  static constexpr std::array BookRate{1, 2, 3, 4, 5}; // adapter books in one book of each tier
  static void transBook(std::vector<ItemStruct>& lines);
  static int RandomBookType(); // 1 to 5
  static int RandomBook(int c1, int c2, int c3, int c4, int c5);
  static std::array<int, 5> ConvertBooks(int tier, int amount); // tiers count from 0 here
  static int ConvertBooksHighest(int tier, int amount);
  static int ConvertBookIdxToItemId(int tier);
  static bool IsNormalBook(int itemId);

private:
  static std::vector<ItemStruct> AddUnique(EReason reason, const ItemsDeploy& row, int count, int level, int rarity);
  static std::shared_ptr<ItemStruct> createItem(int itemId, int count, int level, int rarity);
  static void SendItemChangeEvent(const std::shared_ptr<ItemStruct>& item, int change, EReason reason);
};
