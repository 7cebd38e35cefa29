/*
 * Pays out diamonds for player levels, arranged by page and column. Claims and bought columns are
 * kept as lists of records in the saved data, and whether a reward is available is worked out from
 * them and the current level on each call. Buying takes two steps: RpcPurchaseColumn starts the
 * payment, and the column opens when DoPurchaseResult records it.
 */
#include "game/meta/shop/fund_system.h"

#include "game/meta/data/module.h"
#include "game/meta/data/pass_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/level_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/shell/game_event.h"

#include <algorithm>
#include <array>

using namespace engine;

namespace {

constexpr std::array kColumns{EFundColumn::Free, EFundColumn::Mid, EFundColumn::High};

RpcResult grantDiamonds(int diamonds) {
  RpcResult result{1, ItemsSystem::AddItem(EReason::Fund, EValueType::Diamond, diamonds)};
  Player::Save(false);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Fund);
  return result;
}

} // namespace

FundStruct& FundSystem::GetData() { return Player::Get(&PlayerData::fund); }

bool FundSystem::CheckPurchased(int page, EFundColumn column) {
  // A column without a row has nothing to sell and counts as owned, which is how the free column
  // passes. RpcPurchaseColumn relies on this too: once it gets past this check, the row exists and
  // can be dereferenced.
  if (!FundDeploy::GetDeploy(page, column)) return true;
  return std::ranges::any_of(GetData().purchased, [=](const FundPurchaseData& bought) {
    return bought.page == page && bought.col == static_cast<int>(column);
  });
}

// Returns whether the reward was claimed.
bool FundSystem::CheckHasGet(int page, int level, EFundColumn column) {
  return std::ranges::any_of(GetData().gets, [=](const FundGetData& claimed) {
    return claimed.level == level && claimed.page == page && claimed.col == static_cast<int>(column);
  });
}

// Returns whether the reward can be claimed.
bool FundSystem::CheckCanGet(int page, int level, EFundColumn column) {
  return LevelSystem::currLevel() >= level && CheckPurchased(page, column) && !CheckHasGet(page, level, column);
}

int FundSystem::GetNextCanRewardLevel(int page) {
  const FundRewardDeploy* next = FundRewardDeploy::First([=](const FundRewardDeploy& row) {
    return row.page == page &&
           std::ranges::any_of(kColumns, [&](EFundColumn column) { return CheckCanGet(page, row.level, column); });
  });
  return next ? next->level : 0;
}

bool FundSystem::NeedRedTips() { return GetNextCanRewardLevel(PAGE) > 0; }

RpcResult FundSystem::RpcGetFundReward(int page, EFundColumn column, int level) {
  if (!CheckCanGet(page, level, column)) return {-1, {}};
  const FundRewardDeploy* row = FundRewardDeploy::GetDeployByLevel(page, level);
  if (!row) return {-3, {}};
  const int diamonds = row->GetRewardCount(column);
  if (diamonds <= 0) return {-4, {}};
  // Recorded before grantDiamonds, whose save then includes the claim.
  GetData().gets.push_back({level, page, static_cast<int>(column)});
  return grantDiamonds(diamonds);
}

RpcResult FundSystem::RpcFundGetAllReward(int page) {
  int diamonds = 0;
  for (const FundRewardDeploy* row : FundRewardDeploy::GetDeployList(page))
    for (const EFundColumn column : kColumns) {
      if (!CheckCanGet(page, row->level, column)) continue;
      // Recording the claim makes CheckCanGet refuse this reward from now on, while the diamonds
      // are only summed. Rewards of 100 and 200 become a single grant of 300, with one save and
      // one red dot event.
      GetData().gets.push_back({row->level, page, static_cast<int>(column)});
      diamonds += row->GetRewardCount(column);
    }
  return diamonds > 0 ? grantDiamonds(diamonds) : RpcResult{-1, {}};
}

Task<int> FundSystem::RpcPurchaseColumn(int page, EFundColumn column) {
  if (CheckPurchased(page, column)) co_return -1;
  const RpcResult result = co_await PurchaseSystem::Buy(FundDeploy::GetDeploy(page, column)->productId);
  co_return result.Ret;
}

int FundSystem::DoPurchaseResult(int page, EFundColumn column) {
  // A repeated call for the same column stops here, so `purchased` holds no duplicates from this
  // method.
  if (CheckPurchased(page, column)) return -1;
  GetData().purchased.push_back({page, static_cast<int>(column)});
  Player::Save(false);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Fund);
  return 1;
}
