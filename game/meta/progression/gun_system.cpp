/*
 * Works out damage and bonuses of the player's guns, and carries out upgrades, resets and
 * purchases. The guns are records kept by ItemsSystem, and level changes are written straight into
 * them. CheckGunCanLevelUp and RpcLevelUp share checkLevelUp, so both apply the same conditions.
 * Upgrades and resets first change items and level, then call notifyChange, which saves the record
 * and informs listeners. A purchase only starts in RpcPurchaseGun; OnPurchaseSuccess adds the gun.
 */
#include "game/meta/progression/gun_system.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/shop/purchase_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/game_event.h"

#include <algorithm>

using namespace engine;

namespace {

// Returns null for an unknown item, so callers check the result before they use it.
const GunListDeploy* gunRowOf(int gunItemId) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(gunItemId);
  return item ? item->GetGunListDeploy() : nullptr;
}

// A level below 1 is read as level 1.
const GunLevelUpDeploy* levelRowOf(const ItemStruct& gun) { return GunLevelUpDeploy::GetDeploy(std::max(gun.lv, 1)); }

// Returns the price of the next level, including pieces of the gun.
std::vector<ItemStruct> priceOf(const GunLevelUpDeploy& level, const GunListDeploy& gun) {
  // The row of a level holds the price for leaving it: row 3 pays for the step from 3 to 4.
  // RpcLevelUp and RpcResetLevel both depend on this.
  return makeItems({{level.costItem1, level.costCount1}, {gun.debrisId, level.debrisCount}});
}

// Returns 1 if the player can upgrade the gun, else the error code of RpcLevelUp.
int checkLevelUp(int gunItemId) {
  const auto gun = GunSystem::GetGunData(gunItemId);
  const GunListDeploy* row = gun ? gunRowOf(gunItemId) : nullptr;
  // Covers guns that aren't owned as well as items without a gun row.
  if (!row) return -1;
  if (gun->lv >= GunLevelUpDeploy::GetMaxLevel()) return -2;
  const GunLevelUpDeploy* level = GunLevelUpDeploy::GetDeploy(gun->lv);
  if (!level) return -3;
  // Pieces are checked on their own first, so that a lack of them gets its own code. The full
  // price below includes them again.
  if (!ItemsSystem::hasEnoughItem(row->debrisId, level->debrisCount)) return -4;
  return ItemsSystem::hasEnoughItems(priceOf(*level, *row)) ? 1 : -5;
}

// Call this after the change is complete, as it saves at once. GunLevelUp is also sent after a
// reset, so listeners can't assume that the level rose.
void notifyChange(int gunItemId) {
  Player::Save(false);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Gun);
  GameEventCenter::Send(GameEvent::GunLevelUp, gunItemId);
}

// Adds up `value(gun, row)` over the owned guns. Guns without a row are skipped, and a player
// without guns gets 0.
template<class Value> float sumOverGuns(Value value) {
  float sum = 0;
  for (const auto& gun : GunSystem::GetAllActiveGuns())
    if (const GunListDeploy* row = gunRowOf(gun->itemId)) sum += value(*gun, *row);
  return sum;
}

} // namespace

std::shared_ptr<ItemStruct> GunSystem::GetGunData(int gunItemId) { return ItemsSystem::GetItem(gunItemId); }

Records<ItemStruct> GunSystem::GetAllActiveGuns() { return ItemsSystem::GetItemsByCategory(EItemCategory::Gun); }

int GunSystem::GetLevel(int gunItemId) {
  const auto gun = GetGunData(gunItemId);
  return gun ? gun->lv : 1;
}

// The integer division starts a new rarity at every fifth level: levels 1 to 4 give 1, level 5
// gives 2, and level 25 and above give 6.
int GunSystem::GetRarity(int gunItemId) { return std::clamp(GetLevel(gunItemId) / 5 + 1, 1, 6); }

// ---- damage and bonuses

int GunSystem::GetLevelBulletDamage(int gunItemId, int level) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(gunItemId);
  const GunDeploy* gun = item ? item->GetGunDeploy() : nullptr;
  const GunLevelUpDeploy* row = findRowOrLog<GunLevelUpDeploy>(level);
  // The level adds a share of the base attack: 10 with a bulletDamage of 0.5 gives 15. Without a
  // row for the level the base attack remains; without a gun row the result is 0.
  return gun ? toInt(roundEven(gun->BaseAtk * (1 + (row ? row->bulletDamage : 0)))) : 0;
}

float GunSystem::GetBulletDamage(int gunItemId) {
  return static_cast<float>(GetLevelBulletDamage(gunItemId, GetLevel(gunItemId)));
}

// Returns the bonus to an attribute that the player gets for owning guns.
float GunSystem::GetTotalUnlockAddAttr(EAttr attribute) {
  return sumOverGuns(
      [&](const ItemStruct&, const GunListDeploy& row) { return row.unlockType == attribute ? row.unlockValue : 0; });
}

// Returns the bonus to an attribute that the player gets for the levels of his guns.
float GunSystem::GetTotalLevelUpAddAttr(EAttr attribute) {
  return sumOverGuns([&](const ItemStruct& gun, const GunListDeploy& row) {
    const GunLevelUpDeploy* level = row.otherDamageType == attribute ? levelRowOf(gun) : nullptr;
    // The row of the current level holds the whole bonus; those of lower levels are not added.
    return level ? level->otherDamage : 0;
  });
}

float GunSystem::GetTotalAddAttr(EAttr attribute) {
  return GetTotalUnlockAddAttr(attribute) + GetTotalLevelUpAddAttr(attribute);
}

// Returns the bonus that the player gets for the level of a single gun.
GunSystem::Bonus GunSystem::GetGunLevelUpAddAttr(int gunItemId) {
  const auto gun = GetGunData(gunItemId);
  const GunListDeploy* row = gun ? gunRowOf(gunItemId) : nullptr;
  const GunLevelUpDeploy* level = row ? levelRowOf(*gun) : nullptr;
  // Without a bonus, `kind` is still a zero value of the enum, so callers should go by `value`.
  return level ? Bonus{level->otherDamage, row->otherDamageType} : Bonus{};
}

// ---- upgrades

bool GunSystem::CheckGunCanLevelUp(int gunItemId) { return checkLevelUp(gunItemId) == 1; }

int GunSystem::RpcLevelUp(int gunItemId) {
  if (const int result = checkLevelUp(gunItemId); result != 1) return result;
  const auto gun = GetGunData(gunItemId);
  // Must run before the level is raised, since the price is read from the row of the current
  // level. checkLevelUp has made sure that both rows exist.
  ItemsSystem::costItems(EReason::GunLevelUp, priceOf(*GunLevelUpDeploy::GetDeploy(gun->lv), *gunRowOf(gunItemId)));
  const int level = ++gun->lv;
  notifyChange(gunItemId);
  Lobby::Logger::LogGun("levelup", gunItemId, level - 1, level);
  return 1;
}

RpcResult GunSystem::RpcResetLevel(int gunItemId) {
  const auto gun = GetGunData(gunItemId);
  const GunListDeploy* row = gun ? gunRowOf(gunItemId) : nullptr;
  const int level = gun ? gun->lv : 1;
  // At level 1 nothing has been paid, so there is nothing to refund.
  if (!row || level <= 1) return {-1, {}};
  std::vector<ItemStruct> paid;
  // Adds up the steps below the current level: a gun at level 4 gets back the prices in rows 1, 2
  // and 3.
  for (int i = 1; i < level; ++i)
    if (const GunLevelUpDeploy* step = findRowOrLog<GunLevelUpDeploy>(i))
      ItemsSystem::merge(paid, priceOf(*step, *row));
  gun->lv = 1;
  // The refund is added before notifyChange, so that the save holds both the new level and the
  // returned items.
  RpcResult result{1, ItemsSystem::addItems(EReason::GunResetLv, paid)};
  notifyChange(gunItemId);
  Lobby::Logger::LogGun("resetlv", gunItemId, level, 1);
  return result;
}

// ---- purchase

Task<RpcResult> GunSystem::RpcPurchaseGun(int gunItemId) {
  const GunListDeploy* row = gunRowOf(gunItemId);
  if (!row) co_return RpcResult{-1, {}};
  if (row->productId.empty()) co_return RpcResult{-2, {}};
  co_return co_await PurchaseSystem::Buy(row->productId);
}

std::vector<ItemStruct> GunSystem::OnPurchaseSuccess(std::string_view productId) {
  const GunListDeploy* row =
      GunListDeploy::First([&](const auto& gun) { return !productId.empty() && gun.productId == productId; });
  const ItemsDeploy* item = row ? ItemsDeploy::GetDeployByTableId(EItemCategory::Gun, row->id) : nullptr;
  if (!item) {
    Dbg::LogError(formatText("purchase gun error, productId:{0}", productId));
    return {};
  }
  std::vector<ItemStruct> granted = ItemsSystem::AddItem(EReason::Purchase, item->id, 1);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Gun);
  // Comes after AddItem, so the uploaded record already contains the gun.
  Player::Save(true);
  return granted;
}
