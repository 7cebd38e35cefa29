/*
 * Finds items and leads from an item to the row of its hero or gun. The category decides which
 * table tableId refers to, so it is checked before tableId is used. Names and descriptions are
 * linked: pieces take their name from GetDesc, which can insert an item's name in turn.
 */
#include "game/meta/data/items_tables.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"

#include <algorithm>

using namespace engine;

// ---- items

const ItemsDeploy* ItemsDeploy::GetDeploy(int id) {
  // The qualifier is needed, because a plain GetDeploy would call this function again.
  const ItemsDeploy* row = BaseDeploy::GetDeploy(id);
  if (!row) Dbg::LogError(formatText("get item deploy error， id：{0}", id));
  return row;
}

std::vector<const ItemsDeploy*> ItemsDeploy::GetListByCategory(EItemCategory category) {
  return Where([&](const ItemsDeploy& row) { return row.category == category; });
}

const ItemsDeploy* ItemsDeploy::GetDeployByTableId(EItemCategory category, int tableId) {
  return First([&](const ItemsDeploy& row) { return row.category == category && row.tableId == tableId; });
}

std::string ItemsDeploy::NameOf(int itemId) {
  const ItemsDeploy* item = GetDeploy(itemId);
  return item ? item->GetName() : "";
}

// Pieces have the same name as their hero or gun, so their description is shown: "Alarm Pistol blueprints".
std::string ItemsDeploy::GetName() const {
  if (category == EItemCategory::HeroDebris || category == EItemCategory::GunDebris) return GetDesc();
  const std::string text = G::R(name);
  // A mission's number comes from sort: with sort 3, {0} becomes 3.
  return category == EItemCategory::Mission ? replaced(text, "{0}", toText(sort)) : text;
}

std::string ItemsDeploy::GetDesc() const {
  if (desc.find("{0}") == std::string::npos) return G::R(desc);
  // Stays this item if no gun is found. For gun pieces with id 40, the gun row with debrisId 40 is
  // taken; if its id is 3, the Gun item with tableId 3 supplies the name.
  const ItemsDeploy* namedItem = this;
  if (category == EItemCategory::GunDebris) // the description contains the gun's name
    if (const GunListDeploy* gun = GunListDeploy::GetDeployByDebrisId(id))
      if (const ItemsDeploy* item = GetDeployByTableId(EItemCategory::Gun, gun->id)) namedItem = item;
  // Uses the name field directly, because for pieces GetName would call GetDesc again without end.
  return replaced(G::R(desc), "{0}", G::R(namedItem->name));
}

const GunListDeploy* ItemsDeploy::GetGunListDeploy() const {
  if (category == EItemCategory::Gun) return GunListDeploy::GetDeploy(tableId);
  log(Log::Error, formatText("GetGunListDeploy error, error category:{0}", enumName(category)));
  return nullptr;
}

const GunDeploy* ItemsDeploy::GetGunDeploy() const {
  // Goes through two tables: tableId selects the lobby's row, whose gunId selects the battle's
  // row.
  const GunListDeploy* gun = GetGunListDeploy();
  return gun ? GunDeploy::GetDeploy(gun->gunId) : nullptr;
}

const CharacterDeploy* ItemsDeploy::GetHeroDeploy() const {
  if (category == EItemCategory::Hero) return CharacterDeploy::GetDeploy(tableId);
  log(Log::Error, formatText("GetCharacterDeploy error, error category:{0}", enumName(category)));
  return nullptr;
}

// ---- the player's level

int RoleLevelDeploy::getMaxLevel() { return Highest(&RoleLevelDeploy::level, 0); }

std::vector<ItemStruct> RoleLevelDeploy::GetRewards() const {
  return makeItems({{rewardId1, rewardCount1}, {rewardId2, rewardCount2}, {rewardId3, rewardCount3}});
}
