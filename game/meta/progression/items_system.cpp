/*
 * Grants, spends, counts and converts the items in the player's inventory, which is part of the
 * Player record. Grants go through AddItem: placeholders and duplicates take a detour through
 * helpers that call it again with the real items, and the rest ends up in an existing entry or a
 * new one. Granting and spending report to SendItemChangeEvent, whose listeners may grant more. Of
 * these functions only addItems saves the record itself, so after the others the caller has to see
 * to it. The scaling and book functions work on lists and numbers outside the inventory.
 */
#include "game/meta/progression/items_system.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/chip_system.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/level_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/newbee_task_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/shop/package_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/game_event.h"

#include <algorithm>
#include <limits>

using namespace engine;

namespace {

constexpr int kGunPieces = 100; // pieces that replace a duplicate gun

// Converts to int, clamped to INT_MAX.
int clampToInt(float amount) {
  // As a float, INT_MAX becomes 2147483648, and the next smaller float is 2147483520, so a
  // positive amount that passes the test fits into an int. NaN fails the test and gives INT_MAX.
  return amount < static_cast<float>(std::numeric_limits<int>::max()) ? toInt(amount) : std::numeric_limits<int>::max();
}

void append(std::vector<ItemStruct>& list, const std::vector<ItemStruct>& more) {
  list.insert(list.end(), more.begin(), more.end());
}

// Also returns an entry with a count of 0, unlike GetItem. AddItem needs this to refill a used-up
// entry instead of creating a second one.
std::shared_ptr<ItemStruct> entryOf(int itemId) {
  const Records<ItemStruct>& entries = ItemsSystem::playerItems().byItemId(itemId);
  return entries.empty() ? nullptr : entries.front();
}

// Returns the player's items of a category. With minCount 0, the result includes entries with a count of 0.
Records<ItemStruct> entriesOf(EItemCategory category, int minCount) {
  Records<ItemStruct> found;
  const auto& rows = ItemsDeploy::GetTable();
  // Entries without a table row are left out, so callers can look up the row of each result
  // without a null check.
  for (const auto& item : ItemsSystem::playerItems())
    if (const ItemsDeploy* row = item->ct >= minCount ? rows.GetSection(item->itemId) : nullptr;
        row && row->category == category)
      found.push_back(item);
  return found;
}

// Returns the item id of the pieces of a hero or gun; 0 for other items.
int pieceItemOf(const ItemsDeploy& row) {
  if (row.category == EItemCategory::Hero) {
    const CharacterDeploy* hero = row.GetHeroDeploy();
    return hero ? hero->debrisItemId : 0;
  }
  const GunListDeploy* gun = row.category == EItemCategory::Gun ? row.GetGunListDeploy() : nullptr;
  return gun ? gun->debrisId : 0;
}

// ---- items that are replaced with other items when they are granted

// Grants pieces of a random hero or gun that the player owns. The id of `row` determines whether it is a hero or a gun.
std::vector<ItemStruct> addRandomPieces(EReason reason, const ItemsDeploy& row, int count) {
  const bool ofHeroes = row.id == ItemId(EValueType::RandomHeroDebris);
  std::vector<int> pieces;
  // With a minimum of 1, heroes and guns with a count of 0 don't take part in the draw.
  for (const auto& item : entriesOf(ofHeroes ? EItemCategory::Hero : EItemCategory::Gun, 1))
    if (const int piece = pieceItemOf(*ItemsDeploy::GetDeploy(item->itemId)); piece > 0) pieces.push_back(piece);
  // Draws once, so the whole count goes to one hero or gun. The upper bound of RandomInt has to be
  // exclusive, or the index could run past the end.
  if (!pieces.empty())
    return ItemsSystem::AddItem(reason, pieces[RandomHelper::RandomInt(0, static_cast<int>(pieces.size()))], count);
  Dbg::LogError(
      formatText("添加WeaponDebrisRandom error, randomList is null:{0}, {1}, 将会忽略", row.id, row.GetName()));
  return {};
}

std::vector<ItemStruct> addRandomChips(EReason reason, int rarity, int count) {
  std::vector<ItemStruct> granted;
  const auto effects = ChipListDeploy::GetDeployList(rarity);
  if (effects.empty()) {
    Dbg::LogError(formatText("addGem error, -2, no words rarity:{0}", rarity));
    return granted;
  }
  // Draws anew for each chip, so one grant can mix effects.
  for (int i = 0; i < count; ++i) {
    const ChipListDeploy* effect = effects[RandomHelper::RandomInt(0, static_cast<int>(effects.size()))];
    // For chips, the level argument carries the id of the effect.
    append(granted, ItemsSystem::AddItem(reason, EValueType::Chip, 1, effect->id, effect->Rarity));
  }
  return granted;
}

// Replaces adapter books with hero books that the player's heroes need, and grants the hero books.
std::vector<ItemStruct> addAdapterBooks(EReason reason, int count) {
  std::vector<ItemStruct> books{ItemsSystem::newStruct(EValueType::AdapterBook, count)}, granted;
  ItemsSystem::transBook(books);
  // This can't loop: after transBook the list holds hero books instead of adapter books, and
  // AddItem doesn't send those back here.
  for (const ItemStruct& book : books) append(granted, ItemsSystem::AddItem(reason, book.itemId, book.ct));
  return granted;
}

// Grants pieces instead of a hero or gun that the player already owns. The result also contains this hero or gun, so
// that the UI can show it.
std::vector<ItemStruct> addDuplicate(EReason reason, const ItemsDeploy& row) {
  const int piece = pieceItemOf(row);
  if (piece <= 0) {
    Dbg::LogWarning(formatText("重复添加唯一类道具:{0}, {1}, 将会忽略", row.id, row.GetName()));
    return {};
  }
  // A duplicate hero is worth the pieces that row 1 of the star table costs, whatever his current
  // star. If that row says 20, he gives 20 pieces, while a gun gives kGunPieces.
  const HeroStarUpDeploy* star = HeroStarUpDeploy::GetDeploy(1);
  const int heroPieces = star ? star->costDebrisCount : 0;
  // This entry is for display and is not added to the inventory. Don't pass the returned list to
  // addItems, which would grant everything again.
  std::vector<ItemStruct> granted{ItemsSystem::newStruct(row.id, 1)};
  append(granted, ItemsSystem::AddItem(reason, piece, row.category == EItemCategory::Hero ? heroPieces : kGunPieces));
  return granted;
}

// Null if the table has no row for the player's level. The callers then leave amounts unscaled.
const ItemsFactorDeploy* levelFactors() { return ItemsFactorDeploy::GetDeploy(LevelSystem::currLevel()); }

} // namespace

Inventory& ItemsSystem::playerItems() { return Player::Record().items; }

// ---- granting

std::vector<ItemStruct> ItemsSystem::AddItem(EReason reason, ItemId itemId, int count, int level, int rarity) {
  const ItemsDeploy* row = ItemsDeploy::GetDeploy(itemId);
  // A count of 0 is valid: for an item that is neither replaced nor unique, it creates an entry
  // with a count of 0 if there is none yet.
  if (!row || count < 0) {
    Dbg::LogError(formatText(row ? "DataPlayer.AddItem, {0} count {1} invalid!" : "DataPlayer.AddItem,  {0} not exist!",
                             itemId.id, count));
    return {};
  }
  // The replacements have to come before the code that stores items, or the placeholders
  // themselves would end up in the inventory.
  if (itemId == ItemId(EValueType::RandomHeroDebris) || itemId == ItemId(EValueType::RandomGunDebris))
    return addRandomPieces(reason, *row, count);
  if (itemId == ItemId(EValueType::AdapterBook)) return addAdapterBooks(reason, count);
  if (row->category == EItemCategory::RandomChip) return addRandomChips(reason, row->grade, count);
  if (UniqueCategory::IsUniqueCategory(row->category)) return AddUnique(reason, *row, count, level, rarity);

  // Items of a single-stack category get a new entry with each grant, which keeps its level and
  // rarity. Other items share one entry per id, stored with level and rarity 0.
  const bool isSingleStack = UniqueCategory::IsSingleStack(row->category);
  std::shared_ptr<ItemStruct> item = isSingleStack ? nullptr : entryOf(itemId);
  if (item) {
    // Listeners and the result get the real change: if only 5 more fit, a grant of 20 is reported
    // as 5.
    const int before = item->ct;
    item->ct = saturatedSum(before, count);
    count = item->ct - before; // less if the amount has reached INT_MAX
  } else {
    playerItems().push_back(item = createItem(itemId, count, isSingleStack ? level : 0, isSingleStack ? rarity : 0));
  }
  // Filled before the event, because listeners may change the entry. It holds the amount granted,
  // not the new total.
  const ItemStruct granted{item->eid, itemId, count, level, rarity};
  SendItemChangeEvent(item, count, reason);
  return {granted};
}

std::vector<ItemStruct> ItemsSystem::AddUnique(EReason reason, const ItemsDeploy& row, int count, int level,
                                               int rarity) {
  if (count == 0) return {};
  std::shared_ptr<ItemStruct> item = entryOf(row.id);
  if (item && item->ct > 0) return addDuplicate(reason, row);
  if (count > 1) Dbg::LogError(formatText("添加唯一道具，数量 > 1, itemId:{0}", row.id));
  // Guns and heroes start at level 1 and star 1, whatever the caller passed.
  if (row.category == EItemCategory::Gun || row.category == EItemCategory::Hero) level = rarity = 1;
  // An entry whose count had dropped to 0 is used again and keeps its old level and rarity. The
  // new values apply only to a new entry.
  if (item) item->ct = 1;
  else playerItems().push_back(item = createItem(row.id, 1, level, rarity));
  SendItemChangeEvent(item, 1, reason);
  return {*item};
}

std::vector<ItemStruct> ItemsSystem::addItems(EReason reason, const std::vector<ItemStruct>& items) {
  std::vector<ItemStruct> granted;
  // Level and rarity are passed on, so a reward list can contain items that need them. The record
  // is saved once, after the last item.
  for (const ItemStruct& item : items) append(granted, AddItem(reason, item.itemId, item.ct, item.lv, item.ra));
  Player::Save(false);
  return granted;
}

// Doesn't add the item to the inventory; the caller has to. The sequence is part of the player's
// record and is raised before use, so each entry created here gets a new eid.
std::shared_ptr<ItemStruct> ItemsSystem::createItem(int itemId, int count, int level, int rarity) {
  return std::make_shared<ItemStruct>(ItemStruct{++Player::Record().itemIdSeq, itemId, count, level, rarity});
}

// Calls all listeners before it returns. Some listeners grant more items, which calls this function again.
void ItemsSystem::SendItemChangeEvent(const std::shared_ptr<ItemStruct>& item, int change, EReason reason) {
  // Comes before the listeners, so they run after the activation.
  if (change > 0 && item->itemId == ItemId(EModule::NewbeeTask)) NewbeeTaskSystem::Active();
  const ItemChangeData data{item, change, reason};
  LevelSystem::OnItemChange(data);
  ChipSystem::OnItemChange(data);
  PackageSystem::OnItemChange(data);
  TaskSystem::OnItemChange(data);
  GameEventCenter::Send(GameEvent::OnItemChange, data);
  // The count is read after the listeners have run, so the logged balance includes what they
  // granted or spent.
  if (item->itemId == ItemId(EValueType::Diamond)) Lobby::Logger::LogDiamond(reason, change, item->ct);
}

// ---- spending

bool ItemsSystem::costItem(EReason reason, ItemId itemId, int count) {
  const ItemsDeploy* row = ItemsDeploy::GetDeploy(itemId);
  if (!row) {
    Dbg::LogError(formatText("DataPlayer.costItem, item {0} not exist!", itemId.id));
    return false;
  }
  // Logged, but treated as paid: nothing is taken and the result is true. costItemById returns
  // false in this case.
  if (count <= 0) {
    Dbg::LogError(formatText("DataPlayer.costItem item {0} count {1} invalid!", itemId.id, count));
    return true;
  }
  // Takes from a single entry: two entries of 3 can't pay for 5.
  const std::shared_ptr<ItemStruct> item = GetItem(itemId);
  if (!item || item->ct < count) {
    Dbg::LogError(formatText("DataPlayer.costItem item {0} not exist!", itemId.id));
    return false;
  }
  item->ct -= count;
  SendItemChangeEvent(item, -count, reason);
  // Removed after the event, so listeners still find the entry in the inventory. Other items keep
  // their entry at a count of 0, which AddItem refills later.
  if (item->ct == 0 && UniqueCategory::IsSingleStack(row->category)) playerItems().remove(*item);
  return true;
}

bool ItemsSystem::costItemById(EReason reason, int eid, int count) {
  const std::shared_ptr<ItemStruct> item = getItemByEid(eid);
  const ItemsDeploy* row = item ? ItemsDeploy::GetDeploy(item->itemId) : nullptr;
  if (!row) {
    Dbg::LogError(item ? formatText("DataPlayer.costItem item {0} not exist!", item->itemId)
                       : formatText("DataPlayer.costItem eid${0} not exist!", eid));
    return false;
  }
  if (count <= 0) {
    Dbg::LogError(formatText("DataPlayer.costItem eid {0} count ${1} invalid!", eid, count));
    return false;
  }
  item->ct = std::max(0, item->ct - count);
  // Removed before the event, unlike in costItem, so listeners no longer find it in the inventory.
  // The shared pointer keeps the item alive for them.
  if (item->ct == 0 && UniqueCategory::IsSingleStack(row->category)) playerItems().remove(*item);
  SendItemChangeEvent(item, -count, reason);
  return true;
}

// Checks each entry on its own, so an item may appear only once: with 5 in stock, two entries of 5
// would both pass. An empty price always passes.
bool ItemsSystem::hasEnoughItems(const std::vector<ItemStruct>& price) {
  return std::ranges::all_of(price, [](const ItemStruct& item) { return hasEnoughItem(item.itemId, item.ct); });
}

void ItemsSystem::costItems(EReason reason, const std::vector<ItemStruct>& price) {
  // Entries with a count of 0 are skipped, as costItem would log them as errors. If one item can't
  // be paid, the others are still taken.
  for (const ItemStruct& item : price)
    if (item.ct > 0) costItem(reason, item.itemId, item.ct);
}

void ItemsSystem::merge(std::vector<ItemStruct>& items, const std::vector<ItemStruct>& more) {
  for (const ItemStruct& item : more) {
    // Matches by item id alone, so an entry already in the list keeps its level and rarity, and
    // those of the added one are lost.
    const auto found = std::ranges::find(items, item.itemId, &ItemStruct::itemId);
    if (found == items.end()) items.push_back(item);
    else found->ct = saturatedSum(found->ct, item.ct);
  }
}

// ---- what the player owns

bool ItemsSystem::hasEnoughItem(ItemId itemId, int count) { return itemId != 0 && GetItemCount(itemId) >= count; }

// Counts the first entry with this id, not the sum over several.
int ItemsSystem::GetItemCount(ItemId itemId) {
  const std::shared_ptr<ItemStruct> item = entryOf(itemId);
  return item ? item->ct : 0;
}

// Skips entries with a count of 0, so an item that was used up counts as not owned.
std::shared_ptr<ItemStruct> ItemsSystem::GetItem(ItemId itemId) {
  for (const auto& item : playerItems().byItemId(itemId))
    if (item->ct > 0) return item;
  return nullptr;
}

std::shared_ptr<ItemStruct> ItemsSystem::getItemByEid(int eid) { return playerItems().byEid(eid); }

Records<ItemStruct> ItemsSystem::GetItemsByCategory(EItemCategory category) { return entriesOf(category, 1); }
// Missions are listed even at a count of 0, as having an entry is enough.
Records<ItemStruct> ItemsSystem::GetMissions() { return entriesOf(EItemCategory::Mission, 0); }

std::shared_ptr<ItemStruct> ItemsSystem::getMission(int missionId) {
  // The mission table has ids of its own, so the id is first mapped to an item id. The entry found
  // may have a count of 0.
  const ItemsDeploy* row = ItemsDeploy::GetDeployByTableId(EItemCategory::Mission, missionId);
  return row ? entryOf(row->id) : nullptr;
}

int ItemsSystem::GetGrade(const ItemStruct& item) {
  // The item's own rarity wins over the grade in the table: rarity 3 with grade 5 gives 3, while
  // rarity 0 falls back to 5.
  if (item.ra > 0) return item.ra;
  const ItemsDeploy* row = ItemsDeploy::GetDeploy(item.itemId);
  return std::max(1, row ? row->grade : 1);
}

// ---- scaling of gold and books with the player's level

int ItemsSystem::transToLevelGold(int amount) {
  const ItemsFactorDeploy* factors = levelFactors();
  if (!factors) return amount;
  // A factor of 1.5 turns 830 into 1245, which is rounded to 1200. Halves go to the even hundred,
  // so 1250 also gives 1200, and a product of 50 or less gives 0.
  return clampToInt(roundEven(factors->goldFactor * static_cast<float>(amount) / 100) * 100);
}

int ItemsSystem::transToLevelBook(int amount) {
  const ItemsFactorDeploy* factors = levelFactors();
  return factors ? clampToInt(factors->bookFactor * static_cast<float>(amount)) : amount;
}

void ItemsSystem::transToLevelDrops(std::vector<ItemStruct>& items) {
  const ItemsFactorDeploy* factors = levelFactors();
  // Adapter books then stay in the list; AddItem replaces them when they are granted.
  if (!factors) return;
  // Scaling has to come before transBook, which removes the adapter books. Gold is not rounded to
  // hundreds here, unlike in transToLevelGold.
  for (ItemStruct& item : items) {
    if (item.itemId == ItemId(EValueType::Gold))
      item.ct = clampToInt(factors->goldFactor * static_cast<float>(item.ct));
    if (item.itemId == ItemId(EValueType::AdapterBook))
      item.ct = clampToInt(factors->bookFactor * static_cast<float>(item.ct));
  }
  transBook(items);
}

// Replaces the adapter books in the list with hero books.
void ItemsSystem::transBook(std::vector<ItemStruct>& items) {
  int amount = 0;
  // Adds up all adapter books while removing them, so that they are converted together with a
  // single draw of the tier.
  std::erase_if(items, [&](const ItemStruct& item) {
    if (item.itemId != ItemId(EValueType::AdapterBook)) return false;
    amount = saturatedSum(amount, item.ct);
    return true;
  });
  if (amount <= 0) return;
  // RandomBookType counts tiers from 1, ConvertBooks from 0.
  const std::array<int, 5> books = ConvertBooks(RandomBookType() - 1, amount);
  for (int tier = 0; tier < 5; ++tier)
    if (books[tier] > 0) items.push_back(newStruct(ConvertBookIdxToItemId(tier), books[tier]));
}

// Returns a random tier of hero books, from 1 to 5. Tiers that more heroes need are more likely.
int ItemsSystem::RandomBookType() {
  std::array<int, 5> heroesInNeed{}; // how many heroes need a book of each tier for their next level
  // A book's distance from Book1 is its index, so the ids of Book1 to Book5 have to be
  // consecutive. IsNormalBook keeps the index within 0 to 4.
  for (const auto& hero : HeroSystem::GetAllActiveHeroes())
    if (const HeroLevelUpDeploy* row = HeroLevelUpDeploy::GetDeploy(hero->lv); row && IsNormalBook(row->costItemId2))
      ++heroesInNeed[row->costItemId2 - ItemId(EValueType::Book1)];
  return RandomBook(heroesInNeed[0], heroesInNeed[1], heroesInNeed[2], heroesInNeed[3], heroesInNeed[4]);
}

int ItemsSystem::RandomBook(int weight1, int weight2, int weight3, int weight4, int weight5) {
  const std::array weights{weight1, weight2, weight3, weight4, weight5};
  // Subtracts the weights in turn until the number drops below 0. With the weights 2, 0, 3, 0, 0
  // and a draw of 2, it goes 0, 0, -3, which gives tier 3. A weight of 0 is never chosen.
  int drawn = RandomHelper::RandomInt(0, weight1 + weight2 + weight3 + weight4 + weight5);
  for (int tier = 0; tier < 5; ++tier)
    if ((drawn -= weights[tier]) < 0) return tier + 1;
  // Reached with a draw of 0 if all weights are 0, as when no hero needs a book.
  return 5;
}

bool ItemsSystem::IsNormalBook(int itemId) {
  return itemId >= ItemId(EValueType::Book1) && itemId <= ItemId(EValueType::Book5);
}

// Converts adapter books to hero books of the tiers 0 to `tier`, the highest ones first. Returns the number of books of
// each tier.
std::array<int, 5> ItemsSystem::ConvertBooks(int tier, int amount) {
  std::array<int, 5> books{};
  // With tier 3 and 7 adapter books, index 3 (rate 4) gives one book and leaves 3, then index 2
  // (rate 3) gives one and leaves none. The rate of 1 at index 0 uses up any rest, so nothing is
  // lost.
  for (int i = tier; i >= 0; --i) {
    books[i] = amount / BookRate[i];
    amount %= BookRate[i];
  }
  return books;
}

// Converts adapter books to hero books of a single tier: the highest one that gives at least one book. Returns the
// number of books, rounded.
int ItemsSystem::ConvertBooksHighest(int tier, int amount) {
  // With tier 4 and 2 adapter books, 2/5 and 2/4 both round to 0, as halves go to even, and 2/3
  // rounds to 1, so the result is 1. The tier that was used is not returned.
  for (int i = tier; i >= 0; --i)
    if (const int books = toInt(roundEven(static_cast<float>(amount) / static_cast<float>(BookRate[i]))); books > 0)
      return books;
  return 0;
}

int ItemsSystem::ConvertBookIdxToItemId(int tier) {
  // Tiers outside 0 to 4 give the id of Book1.
  return ItemId(EValueType::Book1) + (tier >= 1 && tier <= 4 ? tier : 0);
}
