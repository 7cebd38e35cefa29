// Adds items to the player's inventory and removes them, including currencies, and notifies listeners of each change.
#pragma once

#include "game/meta/data/player_data.h"

#include <array>
#include <memory>
#include <vector>

struct ItemsDeploy;
enum class EModule : int;

// An item id. Converts from the enumerations whose values are item ids.
struct ItemId {
  int id = 0;
  constexpr ItemId(int id) : id(id) {}
  constexpr ItemId(EValueType value) : id(static_cast<int>(value)) {}
  constexpr ItemId(EModule module) : id(static_cast<int>(module)) {}
  constexpr operator int() const { return id; }
};

// Argument of GameEvent::OnItemChange.
struct ItemChangeData {
  std::shared_ptr<ItemStruct> item; // after the change
  int change = 0;
  EReason reason{};
};

struct ItemsSystem {
  static Inventory& playerItems();

  // ---- adding items. The functions return the added items, so that the UI can show them. A hero or gun that the
  // player already owns is replaced with pieces.
  static std::vector<ItemStruct> AddItem(EReason reason, ItemId itemId, int count, int level = 0, int rarity = 0);
  // Grants several items and saves the record.
  static std::vector<ItemStruct> addItems(EReason reason, const std::vector<ItemStruct>& items);
  // ---- spending
  // Returns false and takes nothing if the player has too few.
  static bool costItem(EReason reason, ItemId itemId, int count);
  // Takes `count` from the inventory entry with the id `eid`, or all if it has fewer. Returns false if there is no such
  // entry.
  static bool costItemById(EReason reason, int eid, int count);

  // ---- what the player owns
  static bool hasEnoughItem(ItemId itemId, int count);
  static int GetItemCount(ItemId itemId);
  static std::shared_ptr<ItemStruct> GetItem(ItemId itemId); // null if the player has none
  static std::shared_ptr<ItemStruct> getItemByEid(int eid);  // by the id of the inventory entry; null if absent
  static std::shared_ptr<ItemStruct> getExpItem() { return GetItem(EValueType::Exp); }
  static Records<ItemStruct> GetItemsByCategory(EItemCategory category);
  static Records<ItemStruct> GetMissions();                     // missions that the player has unlocked
  static std::shared_ptr<ItemStruct> getMission(int missionId); // by the id of its MissionDeploy row
  // Returns the item's rarity, at least 1.
  static int GetGrade(const ItemStruct& item);

  // ---- prices that consist of several items. Call hasEnoughItems before costItems.
  static bool hasEnoughItems(const std::vector<ItemStruct>& price);
  static void costItems(EReason reason, const std::vector<ItemStruct>& price);

  // Creates an item outside the inventory, for a reward or a price.
  static ItemStruct newStruct(ItemId itemId, int count, int level = 0, int rarity = 0) {
    return {0, itemId, count, level, rarity};
  }
  // Adds `more` to `items`, with a single entry for each item.
  static void merge(std::vector<ItemStruct>& items, const std::vector<ItemStruct>& more);

  // ---- scaling of gold and books with the player's level
  static int transToLevelGold(int amount); // rounded to hundreds
  static int transToLevelBook(int amount);
  // Scales the gold and books in the list, then calls transBook.
  static void transToLevelDrops(std::vector<ItemStruct>& items);

  // ---- hero books, which heroes need for their next level. They have five tiers. Reward tables contain adapter books:
  // placeholders that are replaced with hero books of the tiers that the player's heroes need.
  static constexpr std::array BookRate{1, 2, 3, 4, 5}; // how many adapter books a hero book of each tier is worth
  // Replaces the adapter books in the list with hero books.
  static void transBook(std::vector<ItemStruct>& items);
  static int RandomBookType(); // returns a random tier that the player's heroes need, 1 to 5
  // Returns a random tier from 1 to 5. The arguments are the weights of the tiers.
  static int RandomBook(int weight1, int weight2, int weight3, int weight4, int weight5);
  // Converts adapter books to hero books of the tiers 0 to `tier`, the highest ones first. Returns the number of books
  // of each tier.
  static std::array<int, 5> ConvertBooks(int tier, int amount);
  // Converts adapter books to hero books of a single tier: the highest one, up to `tier`, that gives at least one book.
  // Returns the number of books.
  static int ConvertBooksHighest(int tier, int amount);
  static int ConvertBookIdxToItemId(int tier); // item id of the hero books of a tier, from 0
  static bool IsNormalBook(int itemId);        // whether the item is a hero book

private:
  // Adds an item that the player can own only once.
  static std::vector<ItemStruct> AddUnique(EReason reason, const ItemsDeploy& row, int count, int level, int rarity);
  static std::shared_ptr<ItemStruct> createItem(int itemId, int count, int level, int rarity);
  static void SendItemChangeEvent(const std::shared_ptr<ItemStruct>& item, int change, EReason reason);
};
