/*
 * Shows the fund as a reward track with a row for each level and three columns. UIFund supplies
 * the totals, the offers and the purchase, while each UIFundItem answers for its own level: what a
 * cell gives, whether it can be claimed, and how far the player is towards the next row. Column
 * indexes start at 0 here and are turned into EFundColumn by columnOf at each call to the fund's
 * tables and system.
 */
#include "game/screens/shop/ui_fund.h"

#include "engine/base/text.h"
#include "game/meta/data/module.h"
#include "game/meta/data/pass_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/level_system.h"
#include "game/meta/shop/fund_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/screens/city/city_modules.h"
#include "game/ui/model/ui_text.h"

#include <algorithm>

using namespace engine;

WINDOW(UIFund, "UI/Lobby/UIFund")
WINDOW(UIFundItem, "UI/Comps/UIFundItem")
CITY_WINDOW(Fund, UIFund::Show)

namespace {

constexpr int PAGE = FundSystem::PAGE;

// Index 0 becomes column value 1, index 2 becomes 3.
EFundColumn columnOf(int index) { return static_cast<EFundColumn>(index + 1); }

} // namespace

void UIFund::Show() { G::UIManager->ShowWindow<UIFund>(UILayer::view); }

void UIFund::OnAwake() {
  Init(EModule::Fund, G::R("达到对应等级领取钻石奖励"));
  ShowTotals();
  std::vector<int> levels;
  // The level serves as the item's Id, by which UIFundItem finds its row again.
  for (const FundRewardDeploy* row : FundRewardDeploy::GetDeployList(PAGE)) levels.push_back(row->level);
  Fill(std::move(levels), [](Node grid, int level) { return G::UIManager->ShowWidget<UIFundItem>(grid, level); });
}

// Shows, above each column, how many diamonds all its levels give in total.
void UIFund::ShowTotals() {
  constexpr std::array kTotalPaths{"Mid/Bg/B/Total/Text", "Mid/Bg/C/Total/Text", "Mid/Bg/D/Total/Text"};
  for (int i = 0; i < 3; ++i) {
    int total = 0;
    // Claimed rewards count too: rows of 10, 20 and 30 give 60 whatever the player has taken.
    for (const FundRewardDeploy* row : FundRewardDeploy::GetDeployList(PAGE)) total += row->GetRewardCount(columnOf(i));
    findText(kTotalPaths[i])->setText(toText(total));
  }
}

UIRewardTrack::Offer UIFund::GetOffer(int column) const {
  const FundDeploy* row = FundDeploy::GetDeploy(PAGE, columnOf(column));
  // A column without a row has nothing to buy, so it counts as unlocked just like a purchased one.
  if (!row || FundSystem::CheckPurchased(PAGE, columnOf(column))) return {.isUnlocked = true};
  return {.price = PurchaseSystem::GetPrice(row->productId)};
}

Task<> UIFund::Buy(int column) {
  // The track is redrawn only after a successful purchase and if the window still exists.
  if (co_await FundSystem::RpcPurchaseColumn(PAGE, columnOf(column)) == 1 && !disposed) RefreshAll();
}

RpcResult UIFund::ClaimAll() { return FundSystem::RpcFundGetAllReward(PAGE); }
bool UIFund::NeedRedTips() const { return FundSystem::NeedRedTips(); }

// ---- one level

UIRewardTrackItem::Cell UIFundItem::GetCell(int column) const {
  constexpr std::array kRarities{3, 5, 7};
  const EFundColumn col = columnOf(column);
  const FundRewardDeploy* row = FundRewardDeploy::GetDeployByLevel(PAGE, Id);
  // A level without a row yields a reward of 0 diamonds.
  return {.reward = ItemsSystem::newStruct(EValueType::Diamond, row ? row->GetRewardCount(col) : 0),
          .rarity = kRarities[column],
          .isUnlocked = FundSystem::CheckPurchased(PAGE, col),
          .canGet = FundSystem::CheckCanGet(PAGE, Id, col),
          .hasGet = FundSystem::CheckHasGet(PAGE, Id, col)};
}

float UIFundItem::GetProgress() const {
  const FundRewardDeploy* row = FundRewardDeploy::GetDeployByLevel(PAGE, Id);
  // The next row is found by id, so the ids must follow the order of the levels.
  const FundRewardDeploy* next = row ? FundRewardDeploy::GetDeploy(row->id + 1) : nullptr;
  if (!next) return kNoNextItem;
  // The minimum of 1 rules out a division by zero when the next row has no higher level.
  const float levelSpan = static_cast<float>(std::max(next->level - Id, 1));
  // From level 10 to 15, a player at level 12 gets (12 - 10) / 5 = 0.4. Below 10 the result is
  // clamped to 0, above 15 to 1.
  return std::clamp(static_cast<float>(LevelSystem::currLevel() - Id) / levelSpan, 0.0f, 1.0f);
}

RpcResult UIFundItem::Claim(int column) { return FundSystem::RpcGetFundReward(PAGE, columnOf(column), Id); }
