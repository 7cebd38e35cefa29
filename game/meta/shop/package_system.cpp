/*
 * Offers limited-time packages and grants their contents. A newly gained hero or gun joins a
 * waiting list from which TryNextPackage draws, while a lost mission tries four other types in
 * random order. Both paths ask CheckCanGenePackage before GenerateNewPackage fixes the contents
 * and times and stores the package. RpcPurchase starts the payment; DoPurchaseRewards marks the
 * package as bought and hands out the contents. A package stays stored after its sale ends,
 * because until nextTm it holds back new offers of its type and group.
 */
#include "game/meta/shop/package_system.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/unlocks.h"
#include "game/meta/shop/purchase_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

#include <algorithm>

using namespace engine;

namespace {

using enum EPackageType;

constexpr int kMinMission = 4; // losing an earlier mission offers no package
constexpr int kMaxDiamondsForOffer = 2000;

const PackageListDeploy* rowOf(const PackageInfo& info) {
  return PackageListDeploy::GetDeploy(static_cast<EPackageType>(info.type));
}

// Finds the item id of the pieces that belong to a hero or gun. The result is 0 if the item or its
// hero or gun row is not found, and GetPackageDrops then adds no pieces.
int pieceItemOf(int itemId) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(itemId);
  if (item && item->category == EItemCategory::Hero) {
    const CharacterDeploy* hero = item->GetHeroDeploy();
    return hero ? hero->debrisItemId : 0;
  }
  const GunListDeploy* gun = item ? item->GetGunListDeploy() : nullptr;
  return gun ? gun->debrisId : 0;
}

// Returns a random item that the player lacks and that only the shop's boxes contain, except the final reward of the
// new-player tasks.
int randomNewItem(EItemCategory category) {
  std::vector<int> candidates;
  for (const ItemsDeploy* item : ItemsDeploy::GetListByCategory(category))
    if (!ItemsSystem::hasEnoughItem(item->id, 1) && NewbeeTaskDeploy::GetDeploy().rewardId != item->id &&
        Unlocks::GetGunHeroUnlockDesc(item->id, category == EItemCategory::Hero).isShop)
      candidates.push_back(item->id);
  // The size is passed as the upper bound, so this relies on RandomInt excluding it: three
  // candidates give index 0, 1 or 2.
  return candidates.empty() ? 0 : candidates[RandomHelper::RandomInt(0, static_cast<int>(candidates.size()))];
}

// Returns the selected hero or gun, or another one if the selected one needs no more pieces.
int itemNeedingPieces(int selected, const Records<ItemStruct>& owned) {
  const auto needsPieces = [](const auto& item) { return !PackageSystem::IsMaxed(item->itemId); };
  // The first owned hero or gun that can still use pieces. If all are at their maximum, the
  // selected one is kept.
  const auto other = std::ranges::find_if(owned, needsPieces);
  return PackageSystem::IsMaxed(selected) && other != owned.end() ? (*other)->itemId : selected;
}

// Takes the list by value, because maxed entries are erased from it and the saved waiting list
// must stay as it is.
void tryOfferPackage(EPackageType type, std::vector<int> candidates) {
  std::erase_if(candidates, PackageSystem::IsMaxed);
  if (candidates.empty()) return;
  const int heroOrGunId = candidates[RandomHelper::RandomInt(0, static_cast<int>(candidates.size()))];
  // Only tests whether there is a result. For hero and gun packages the value inside is 0, which
  // still means yes; the id comes from the candidates.
  if (PackageSystem::CheckCanGenePackage(type)) PackageSystem::GenerateNewPackage(type, heroOrGunId);
}

} // namespace

PackageStruct& PackageSystem::GetData() {
  PackageStruct& data = Player::Get(&PlayerData::pkgs);
  for (const auto& info : data.pkgs)
    if (const PackageListDeploy* row = rowOf(*info)) {
      // The limits are the longest distances from now that GenerateNewPackage can set. With a Time
      // of 3600 and a CdDay of 2, the sale ends at most 3600 seconds ahead and the next offer
      // comes at most 176400 seconds ahead.
      TimeUtils::ClampToNow(info->endTm, row->Time);
      TimeUtils::ClampToNow(info->nextTm, row->Time + row->CdDay * TimeUtils::DAY);
    }
  return data;
}

// ---- events that trigger new packages

void PackageSystem::OnItemChange(const ItemChangeData& data) {
  // Only gains count: for a loss the row stays null and the next line returns.
  const ItemsDeploy* item = data.change > 0 ? ItemsDeploy::GetDeploy(data.item->itemId) : nullptr;
  if (!item || (item->category != EItemCategory::Gun && item->category != EItemCategory::Hero)) return;
  (item->category == EItemCategory::Gun ? GetData().guns : GetData().hero).push_back(item->id);
  Player::Save(false);
  TryNextPackage();
}

void PackageSystem::TryNextPackage() {
  // Heroes go first. If both types share a group, a hero package stored here holds back the gun
  // package.
  tryOfferPackage(HeroPackage, GetData().hero);
  tryOfferPackage(GunPackage, GetData().guns);
}

void PackageSystem::OnMissionFail(int missionId) {
  if (missionId < kMinMission) return;
  // Shuffled so that no type is preferred. The loop ends at the first type that can be offered, so
  // one loss brings at most one package.
  for (const EPackageType type : RandomHelper::ShuffleList(std::vector{NewGun, NewHero, Diamond, Book}))
    if (const std::optional<int> heroOrGunId = CheckCanGenePackage(type)) return GenerateNewPackage(type, *heroOrGunId);
}

bool PackageSystem::IsMaxed(int itemId) {
  const ItemsDeploy* row = ItemsDeploy::GetDeploy(itemId);
  if (row && row->category == EItemCategory::Hero) return HeroSystem::IsMaxStar(itemId);
  // Anything that is not a hero is treated as a gun, so pass only ids of heroes and guns.
  return GunSystem::GetLevel(itemId) >= GunLevelUpDeploy::GetMaxLevel();
}

// ---- new packages

std::optional<int> PackageSystem::CheckCanGenePackage(EPackageType type) {
  if (!TimeUtils::HAS_SERVER_SYNC) return std::nullopt; // expiry can't be checked without the time
  const PackageListDeploy* row = PackageListDeploy::GetDeploy(type);
  Records<PackageInfo>& packages = GetData().pkgs;
  // Packages past their cooldown are dropped first, or they would still block their type and group
  // below. This is where the stored list shrinks.
  std::erase_if(packages, [](const auto& info) { return info->nextTm <= TimeUtils::GetTimeStampSec(); });

  if (!row || (row->NeedModule >= 1 && !ItemsSystem::hasEnoughItem(row->NeedModule, 1))) return std::nullopt;
  // Each package left in the list blocks its own type and the types with the same Group, whether
  // it is on sale, expired or bought.
  const bool onCooldown = std::ranges::any_of(packages, [&](const auto& info) {
    const PackageListDeploy* other = rowOf(*info);
    return other && (other->id == type || other->Group == row->Group);
  });
  if (onCooldown) return std::nullopt;

  int heroOrGunId = 0;
  if (type == NewHero || type == NewGun) heroOrGunId = type == NewHero ? RandomNewHero() : RandomNewGun();
  // For these two types 0 means that no hero or gun qualifies, so there is nothing to offer. For
  // the others 0 is a valid result, which is why failure is a nullopt.
  if ((type == NewHero || type == NewGun) && heroOrGunId == 0) return std::nullopt;
  if (type == Diamond && ItemsSystem::GetItemCount(EValueType::Diamond) > kMaxDiamondsForOffer) return std::nullopt;
  return heroOrGunId;
}

int PackageSystem::RandomNewHero() { return randomNewItem(EItemCategory::Hero); }
int PackageSystem::RandomNewGun() { return randomNewItem(EItemCategory::Gun); }

std::vector<ItemStruct> PackageSystem::GetPackageDrops(EPackageType type, int heroOrGunId) {
  const PackageListDeploy* row = PackageListDeploy::GetDeploy(type);
  if (!row) return {};
  std::vector<ItemStruct> drops = row->GetDrops();
  const auto addDrop = [&](int itemId) {
    if (itemId > 0 && row->dynamicCount > 0) drops.push_back(ItemsSystem::newStruct(itemId, row->dynamicCount));
  };
  // These packages hold the hero or gun itself as well as its pieces, each in the row's
  // dynamicCount. Other types with an id get only the pieces.
  if (type == NewHero || type == NewGun) addDrop(heroOrGunId);
  if (heroOrGunId > 0) addDrop(pieceItemOf(heroOrGunId));
  return drops;
}

void PackageSystem::GenerateNewPackage(EPackageType type, int heroOrGunId) {
  std::vector<ItemStruct> drops = GetPackageDrops(type, heroOrGunId);
  // Also covers a type without a row, for which GetPackageDrops returns nothing, so the row can be
  // dereferenced below.
  if (drops.empty()) return;
  const PackageListDeploy& row = *PackageListDeploy::GetDeploy(type);
  const int64_t endTm = TimeUtils::GetTimeStampSec() + row.Time;
  // The cooldown begins when the sale ends. Created at 1000000 with a Time of 7200 and a CdDay of
  // 1, the package sells until 1007200 and blocks until 1093600. The contents are stored with it,
  // so the player receives what was drawn now.
  const auto info = std::make_shared<PackageInfo>(PackageInfo{.param = heroOrGunId,
                                                              .type = static_cast<int>(type),
                                                              .endTm = endTm,
                                                              .nextTm = endTm + row.CdDay * TimeUtils::DAY,
                                                              .productId = row.ProductId,
                                                              .cacheRewards = std::move(drops)});
  GetData().pkgs.push_back(info);
  // The player may have looked at an earlier package; the red dot has to return for this one.
  Clicked = false;
  Player::Save(false);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::LimitPackage);
  if (ShowNewPackage) ShowNewPackage(info);
}

// ---- packages on sale

Records<PackageInfo> PackageSystem::GetPackageList() {
  // Filters a copy, because bought and expired packages must remain in the saved list for their
  // cooldown. The entries themselves are shared with it.
  Records<PackageInfo> list = GetData().pkgs;
  std::erase_if(list, [](const auto& info) { return info->purchase || info->endTm < TimeUtils::GetTimeStampSec(); });
  return list;
}

bool PackageSystem::NeedRedTips() { return !Clicked && !GetPackageList().empty(); }

std::string PackageSystem::GetPackageName(const PackageInfo& info) {
  const PackageListDeploy* row = rowOf(info);
  const ItemsDeploy* item = info.param > 0 ? ItemsDeploy::GetDeploy(info.param) : nullptr;
  return row ? formatText(G::R(row->Name), item ? item->GetName() : "") : "";
}

Task<RpcResult> PackageSystem::RpcPurchase(std::shared_ptr<PackageInfo> info) {
  if (!info || info->purchase || info->cacheRewards.empty() || TimeUtils::GetTimeStampSec() >= info->endTm)
    co_return RpcResult{-2, {}};
  const PackageListDeploy* row = rowOf(*info);
  if (!row) co_return RpcResult{-3, {}};
  co_return co_await PurchaseSystem::Buy(row->ProductId);
}

// Marks the package as bought first, because a hero in it may trigger the next package.
std::vector<ItemStruct> PackageSystem::DoPurchaseRewards(std::shared_ptr<PackageInfo> info) {
  if (!info || info->cacheRewards.empty()) return {};
  info->purchase = true;
  // Takes the contents out of the package, so a second call for it finds them empty and grants
  // nothing.
  const std::vector<ItemStruct> rewards = std::exchange(info->cacheRewards, {});
  std::vector<int>& itemsWithoutPackage = info->type == static_cast<int>(GunPackage) ? GetData().guns : GetData().hero;
  const auto found = std::ranges::find(itemsWithoutPackage, info->param);
  // The type is tested again because every type other than GunPackage was given the hero list
  // above; without the test, a NewHero package could remove a waiting hero. An item whose package
  // is not bought keeps waiting and can be offered again.
  if ((info->type == static_cast<int>(GunPackage) || info->type == static_cast<int>(HeroPackage)) &&
      found != itemsWithoutPackage.end())
    itemsWithoutPackage.erase(found);
  std::vector<ItemStruct> granted = ItemsSystem::addItems(EReason::Packages, rewards);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::LimitPackage);
  return granted;
}

std::vector<ItemStruct> PackageSystem::GrantExpiredPackage(EPackageType type) {
  int heroOrGunId = 0;
  if (type == HeroPackage)
    heroOrGunId = itemNeedingPieces(StageSystem::GetCurrHero(EDifficult::Normal), HeroSystem::GetAllActiveHeroes());
  if (type == GunPackage)
    heroOrGunId = itemNeedingPieces(StageSystem::GetCurrGun(EDifficult::Normal), GunSystem::GetAllActiveGuns());
  // If the player lacks no suitable hero this is 0, and the package holds just the fixed drops of
  // its row. The same goes for guns below.
  if (type == NewHero) heroOrGunId = RandomNewHero();
  if (type == NewGun) heroOrGunId = RandomNewGun();
  // This package is never stored, so it starts no cooldown. Its times can stay unset, since
  // DoPurchaseRewards does not read them.
  return DoPurchaseRewards(std::make_shared<PackageInfo>(PackageInfo{
      .param = heroOrGunId, .type = static_cast<int>(type), .cacheRewards = GetPackageDrops(type, heroOrGunId)}));
}
