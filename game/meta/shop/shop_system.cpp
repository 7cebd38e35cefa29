/*
 * Offers daily deals and gold, and passes diamond purchases on to the store. Deals are drawn at
 * random from table rows into the player's shopDaily record; checking and buying then work on the
 * entries of that record, while free gold is counted in shopGold. RpcGetDailyShopItems and
 * GetShopFreeGoldData are more than reads, since they first renew a record whose period is over.
 * Methods that sell something check, take the price, and only then change counters and grant, so a
 * refusal grants nothing.
 */
#include "game/meta/shop/shop_system.h"

#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/shop/package_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

#include <algorithm>

using namespace engine;
using Lobby::Logger;

namespace {

constexpr int kDiamond = static_cast<int>(EValueType::Diamond), kGold = static_cast<int>(EValueType::Gold);

ShopDailyStruct& dailyData() { return Player::Get(&PlayerData::shopDaily); }

void refreshRedTip() { GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Shop); }

// Saves after adding the items, so callers raise their counters first to get them into the same
// save.
RpcResult grant(EReason reason, int itemId, int count) {
  RpcResult result{1, ItemsSystem::AddItem(reason, itemId, count)};
  Player::Save(false);
  return result;
}

// ---- drawing daily deals

using DealRows = std::vector<const DailyShopRewardDeploy*>;

const DailyShopRewardDeploy* takeRandomRow(DealRows& rows) {
  const DailyShopRewardDeploy* row = rows.empty() ? nullptr : RandomHelper::randProb(rows);
  // Removes the row from the caller's list, so one refresh can't draw it twice.
  std::erase(rows, row);
  return row;
}

void addDeal(int itemId, int count, int rowId) {
  dailyData().list.push_back(std::make_shared<ShopDailyItemData>(ShopDailyItemData{itemId, count, rowId, 0, 0}));
}

void addBookDeals(int count) {
  DealRows rows = DailyShopRewardDeploy::GetDeployList(1);
  for (; count > 0; --count) {
    const DailyShopRewardDeploy* row = takeRandomRow(rows);
    // The rows have run out: a table with 3 rows gives at most 3 deals, whatever the count.
    if (!row) return;
    // The same index goes into both conversions below, so that the item and its count belong to
    // the same type of book.
    const int tier = ItemsSystem::RandomBookType() - 1;
    addDeal(ItemsSystem::ConvertBookIdxToItemId(tier),
            ItemsSystem::ConvertBooksHighest(tier, ItemsSystem::transToLevelBook(row->rewardCount)), row->id);
  }
}

// Adds deals for pieces, each of a different hero or gun.
void addPieceDeals(int type, int count, std::vector<int> pieceIds) {
  DealRows rows = DailyShopRewardDeploy::GetDeployList(type);
  // Ends when the count, the rows or the pieces run out, whichever comes first.
  for (; count > 0 && !pieceIds.empty(); --count) {
    const DailyShopRewardDeploy* row = takeRandomRow(rows);
    if (!row) return;
    // This relies on RandomInt excluding its upper bound, because the size as an index would point
    // past the last piece.
    const auto piece = pieceIds.begin() + RandomHelper::RandomInt(0, static_cast<int>(pieceIds.size()));
    addDeal(*piece, row->rewardCount, row->id);
    pieceIds.erase(piece);
  }
}

// Returns the heroes or guns that still need pieces, or all if none does.
std::vector<int> withoutMaxed(const Records<ItemStruct>& owned) {
  std::vector<int> all, needingPieces;
  for (const auto& item : owned) {
    all.push_back(item->itemId);
    if (!PackageSystem::IsMaxed(item->itemId)) needingPieces.push_back(item->itemId);
  }
  // An empty list would leave the shop without piece deals, as addPieceDeals adds nothing for it.
  return needingPieces.empty() ? all : needingPieces;
}

// Follows each hero from its item row to its hero row, which names the piece. A hero that lacks
// either row is left out.
std::vector<int> heroPieceIds() {
  std::vector<int> pieces;
  for (const int hero : withoutMaxed(HeroSystem::GetAllActiveHeroes()))
    if (const ItemsDeploy* item = ItemsDeploy::GetDeploy(hero))
      if (const CharacterDeploy* row = item->GetHeroDeploy()) pieces.push_back(row->debrisItemId);
  return pieces;
}

std::vector<int> gunPieceIds() {
  std::vector<int> pieces;
  for (const int gun : withoutMaxed(GunSystem::GetAllActiveGuns()))
    if (const ItemsDeploy* item = ItemsDeploy::GetDeploy(gun))
      if (const GunListDeploy* row = item->GetGunListDeploy()) pieces.push_back(row->debrisId);
  return pieces;
}

const ShopGoldFreeDeploy* nextFreeGold() {
  // Rows are numbered by claim: after 2 claims today, row 3 is next. Null means that the table has
  // no further row, so the day's free gold is used up.
  return ShopGoldFreeDeploy::GetDeploy(ShopSystem::GetShopFreeGoldData().buyCt + 1);
}

} // namespace

// ---- daily deals

ShopDailyStruct& ShopSystem::RpcGetDailyShopItems() {
  TryRefreshDailyShop(false);
  return dailyData();
}

void ShopSystem::TryRefreshDailyShop(bool force) {
  ShopDailyStruct& shop = dailyData();
  const DailyShopDeploy& row = DailyShopDeploy::GetDeploy();
  // The window shows a countdown to midnight, so each day starts with new deals.
  const bool dealsValid =
      !TimeUtils::ResetIfElapsed(shop.lastTm, EPeriod::Day) && !TimeUtils::ResetIfElapsed(shop.lastTm, row.refreshSec);
  if (dealsValid && !force) return;
  // A forced refresh keeps the diamond deal with its claims and its cooldown. Otherwise each paid
  // refresh would start the diamonds over.
  if (dealsValid) {
    std::erase_if(shop.list, [](const auto& deal) { return deal->itemId != kDiamond; });
  } else {
    shop.list.clear();
    // The count is 0 because each claim looks its amount up in DailyShopDiamondDeploy. The deal is
    // added first, so it heads the list.
    addDeal(kDiamond, 0, 1);
  }
  addBookDeals(row.type1Count);
  addPieceDeals(2, row.type2Count, heroPieceIds());
  // The module is checked like an owned item. Without it the shop has no gun pieces.
  if (ItemsSystem::hasEnoughItem(EModule::GunLevelup, 1)) addPieceDeals(3, row.type3Count, gunPieceIds());
  Player::Save(false);
  refreshRedTip();
}

int64_t ShopSystem::GetDailyLeftTime() { return TimeUtils::GetDayEnd() - TimeUtils::GetTimeStampSec(); }

int ShopSystem::RpcRefreshDailyShop() {
  const DailyShopDeploy& row = DailyShopDeploy::GetDeploy();
  // If either step fails, the function returns before the deals are touched.
  if (!ItemsSystem::hasEnoughItem(EValueType::Diamond, row.refreshDiamond) ||
      !ItemsSystem::costItem(EReason::ShopDaily, EValueType::Diamond, row.refreshDiamond))
    return -1;
  TryRefreshDailyShop(true);
  return 1;
}

ShopSystem::DealCheck ShopSystem::CheckCanBuyDaily(ShopDailyItemData* data) {
  if (!data) return {-1};
  if (data->itemId == kDiamond) {
    // The row belongs to the next claim: after 2 claims, row 3 holds its amount and cooldown.
    // Without such a row the diamonds are sold out.
    const DailyShopDiamondDeploy* row = DailyShopDiamondDeploy::GetDeploy(data->buyCt + 1);
    if (!row) return {-2};
    TimeUtils::ClampToNow(data->lastTm);
    // With a cd of 300 and a claim at 1000, the next one is refused at 1299 and allowed at 1300.
    if (row->cd > 0 && TimeUtils::GetTimeStampSec() < data->lastTm + row->cd) return {-3};
    return {1, true};
  }
  const DailyShopRewardDeploy* row = DailyShopRewardDeploy::GetDeploy(data->tabId);
  // Unlike the diamonds, other deals sell only once.
  if (data->buyCt > 0) return {-2};
  if (!row) return {-4};
  if (row->costId <= 0) return {1, true}; // without a price it is paid with an ad
  return {ItemsSystem::hasEnoughItem(row->costId, row->costCount) ? 1 : -5};
}

RpcResult ShopSystem::RpcBuyDaily(std::shared_ptr<ShopDailyItemData> data) {
  const DealCheck check = CheckCanBuyDaily(data.get());
  if (check.ret != 1) return {check.ret, {}};
  int count = data->itemCt;
  if (data->itemId == kDiamond) {
    // The check has already found this row. It must be read before buyCt is raised, or it would be
    // the row of the following claim.
    count = DailyShopDiamondDeploy::GetDeploy(data->buyCt + 1)->count;
    // Rises together with buyCt, so for diamonds tabId stays at buyCt + 1.
    ++data->tabId;
  } else if (const DailyShopRewardDeploy* row = DailyShopRewardDeploy::GetDeploy(data->tabId);
             !check.isAd && !ItemsSystem::costItem(EReason::ShopDaily, row->costId, row->costCount)) {
    return {-6, {}};
  }
  ++data->buyCt;
  data->lastTm = TimeUtils::GetTimeStampSec();
  RpcResult result = grant(EReason::ShopDaily, data->itemId, count);
  // Only deals with a price are logged. Diamonds always count as paid with an ad, so tabId is a
  // row of DailyShopRewardDeploy here.
  if (const DailyShopRewardDeploy* row = check.isAd ? nullptr : DailyShopRewardDeploy::GetDeploy(data->tabId))
    Logger::LogShop("buy_daily", data->tabId, row->costId, row->costCount, data->itemId, count);
  TaskSystem::OnTaskEvent(ETaskCondition::DailyShopBuy, 1);
  refreshRedTip();
  return result;
}

// ---- gold and diamonds

ShopGoldStruct& ShopSystem::GetShopFreeGoldData() {
  ShopGoldStruct& gold = Player::Get(&PlayerData::shopGold);
  if (TimeUtils::ResetIfElapsed(gold.lastTm, EPeriod::Day)) {
    // Claims and cooldown start over with the new day. lastTm is kept, because the check above
    // compares against it in the next call.
    gold = {.lastTm = gold.lastTm};
    Player::Save(false);
  }
  TimeUtils::ClampToNow(gold.lastBuyTm);
  return gold;
}

int64_t ShopSystem::GetFreeGoldEndTime() {
  const ShopGoldFreeDeploy* row = nextFreeGold();
  return row ? GetShopFreeGoldData().lastBuyTm + row->cd : 0;
}

int ShopSystem::CheckCanGetFreeGold() {
  // When the day's gold is used up, the end time is 0, so that case passes this line and gets -2
  // below instead of -1.
  if (TimeUtils::GetTimeStampSec() < GetFreeGoldEndTime()) return -1;
  const ShopGoldFreeDeploy* row = nextFreeGold();
  if (!row) return -2;
  return row->isAd == 1 ? 1 : 2;
}

RpcResult ShopSystem::RpcAdGold() {
  if (const int status = CheckCanGetFreeGold(); status < 0) return {status, {}};
  // Read before buyCt is raised, because nextFreeGold depends on it. After the last claim of the
  // day it would return null. The check above guarantees a row here.
  const int gold = nextFreeGold()->GetGoldCount();
  ShopGoldStruct& data = GetShopFreeGoldData();
  data.lastBuyTm = TimeUtils::GetTimeStampSec();
  ++data.buyCt;
  RpcResult result = grant(EReason::ShopGold, kGold, gold);
  Logger::LogShop("ad_gold", 0, 0, 0, kGold, gold);
  refreshRedTip();
  return result;
}

RpcResult ShopSystem::RpcBuyShopGold(int tableId) {
  const ShopGoldDeploy* row = ShopGoldDeploy::GetDeploy(tableId);
  if (!row) return {-1, {}};
  // A low balance and a failed deduction both give -2, and no gold is granted in either case.
  if (!ItemsSystem::hasEnoughItem(row->costId, row->costCount) ||
      !ItemsSystem::costItem(EReason::ShopGold, row->costId, row->costCount))
    return {-2, {}};
  const int gold = row->GetGoldCount();
  Logger::LogShop("buy_gold", tableId, row->costId, row->costCount, kGold, gold);
  return grant(EReason::ShopGold, kGold, gold);
}

Task<RpcResult> ShopSystem::RpcRechargeDiamond(int id) {
  const BuyDiamondDeploy* row = BuyDiamondDeploy::GetDeploy(id);
  if (!row) co_return RpcResult{-1, {}};
  // Grants nothing itself: Buy finds the product in its catalogue, whose grant function adds the
  // row's reward.
  co_return co_await PurchaseSystem::Buy(row->productId);
}
