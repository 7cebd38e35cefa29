// Tests that after random actions in the shop, the inventory equals all gains minus all costs, and that a rejected
// action changes nothing.
#include "engine/base/random.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/progression/achievement_system.h"
#include "game/meta/progression/daily_task_system.h"
#include "game/meta/progression/newbee_task_system.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/shop/festival_system.h"
#include "game/meta/shop/first_recharge_pkg_system.h"
#include "game/meta/shop/fund_system.h"
#include "game/meta/shop/no_ads_system.h"
#include "game/meta/shop/package_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/meta/shop/shop_system.h"
#include "game/meta/shop/vip_system.h"
#include "game/services/desktop_ports.h"
#include "game/shell/game_event.h"
#include "tests/game/meta/shop/shop.h"

#include <map>

using namespace engine;

namespace {

// Keeps its own books beside the inventory. Every item change event is added to one of two maps by
// item id, and the test compares these with what the actions report and with the final item
// counts. Both random generators are seeded, so a failure can be repeated.
struct ShopAccountingTest : ShopTest, EventReceiver {
  std::map<int, int64_t> gained, paid;
  Random random = Random::seeded(3);

  // The sign selects the map. Costs are stored as positive amounts, so the final sum has to
  // subtract them.
  void OnItemChange(const ItemChangeData& change) {
    (change.change > 0 ? gained : paid)[change.item->itemId] += std::abs(change.change);
  }
  // The upper bound of range is exclusive, so this returns 1 to max, both included. Callers that
  // need an index or a value from zero subtract one.
  int randomUpTo(int max) { return random.range(1, max + 1); }
  EFestivalType randomColumn() { return static_cast<EFestivalType>(randomUpTo(3) - 1); }

  // Returns the result of a purchase. Needs FreeStore, which finishes each purchase immediately.
  static RpcResult resultOf(const Task<RpcResult>& task) { return *task.value(); }
  // These purchases return only a code, so their reward list is empty. If one of them granted an
  // item, the comparison of reported and gained items would fail.
  static RpcResult resultOf(const Task<int>& task) { return {*task.value(), {}}; }

  // The test runs random actions. Purchases are chosen less often, because each one writes to disk.
  static constexpr int kFreeActionCount = 18, kPurchaseCount = 8;
  // Actions 0 to 17 are free and 18 to 25 are purchases, with the last one handled by default. A
  // new action must go into the right range, and the matching count must grow with it. Arguments
  // are often invalid on purpose, because refusals are tested too.
  RpcResult runAction(int action) {
    switch (action) {
    case 0: {
      const Records<ShopDailyItemData> deals = ShopSystem::GetDailyList();
      return ShopSystem::RpcBuyDaily(deals[randomUpTo(static_cast<int>(deals.size())) - 1]);
    }
    case 1: return {ShopSystem::RpcRefreshDailyShop(), {}};
    case 2: return ShopSystem::RpcAdGold();
    case 3: return ShopSystem::RpcBuyShopGold(randomUpTo(4));
    case 4: return ShopSystem::RpcOpenBox(randomUpTo(4), randomUpTo(2) == 1, randomUpTo(2) == 1);
    case 5: return FirstRechargePkgSystem::RpcGetFirstRecharge();
    case 6: return VipSystem::RpcGetDailyReward();
    case 7:
      return FundSystem::RpcGetFundReward(1, static_cast<EFundColumn>(randomUpTo(3)),
                                          FundSystem::GetNextCanRewardLevel(1));
    case 8: return FundSystem::RpcFundGetAllReward(1);
    case 9:
      return PassportSystem::RpcGetReward(static_cast<EPassportType>(randomUpTo(3) - 1),
                                          PassportSystem::GetNextCanRewardLevel());
    case 10: return PassportSystem::RpcGetAllReward();
    case 11: return FestivalSystem::RpcGetReward(randomColumn(), FestivalSystem::GetNextCanRewardLevel());
    case 12: return FestivalSystem::RpcGetAllReward();
    case 13: return FestivalSystem::RpcOpenFinalBox();
    case 14: return {FestivalSystem::RpcDiamondBuyLevel(), {}};
    case 15: return DailyTaskSystem::RpcGetDailyTaskReward(randomUpTo(20));
    case 16: return DailyTaskSystem::RpcGetWeeklyReward();
    case 17: return AchievementSystem::RpcGetAchievementReward();
    case 18: return resultOf(ShopSystem::RpcRechargeDiamond(randomUpTo(7)));
    case 19: return resultOf(NoAdsSystem::RpcPurchaseLiteNoAds());
    case 20: return resultOf(NoAdsSystem::RpcPurchaseNoAdsUpgrade());
    case 21: return resultOf(VipSystem::RpcPurchaseVip());
    case 22: return resultOf(FundSystem::RpcPurchaseColumn(1, static_cast<EFundColumn>(randomUpTo(3))));
    case 23: return resultOf(PassportSystem::RpcPurchaseColumn(static_cast<EPassportType>(randomUpTo(3) - 1)));
    case 24: return resultOf(FestivalSystem::RpcPurchaseColumn(randomColumn()));
    default: {
      // A failed mission may open a package. If none is open, the action counts as refused, with
      // nothing changed.
      PackageSystem::OnMissionFail(9);
      const auto packages = PackageSystem::GetPackageList();
      return packages.empty() ? RpcResult{-1, {}} : resultOf(PackageSystem::RpcPurchase(packages[0]));
    }
    }
  }
};

TEST_F(ShopAccountingTest, InventoryEqualsGainsMinusCosts) {
  // The scripted store needs frames to finish a payment, but resultOf reads the value at once.
  Ports::Store = std::make_shared<FreeStore>();
  // The listener is added before the inventory is counted, so no change can fall between the two.
  // Items from the fixture's setup are part of `before`.
  GameEventCenter::Add(GameEvent::OnItemChange, this, &ShopAccountingTest::OnItemChange);
  std::map<int, int64_t> before;
  for (const auto& item : data->items) before[item->itemId] += item->ct;

  std::map<int, int> succeeded;
  for (int i = 0; i < 10000; ++i) {
    // A step takes about 150 seconds on average, so 10000 of them cover roughly 17 days and pass
    // many daily resets.
    now += random.range(0, 300);
    // Everything that may grant or refresh items by itself runs before the books are copied.
    // Otherwise its changes would be blamed on the action.
    FestivalSystem::CheckShow();
    for (const auto& task : FestivalSystem::GetTaskList()) FestivalSystem::RpcGetTaskReward(task->id);
    PassportSystem::AddPassportExp(1);
    give(EValueType::Exp, randomUpTo(9));
    TaskSystem::OnTaskEvent(static_cast<ETaskCondition>(randomUpTo(36)), randomUpTo(50), 601, 1);
    ShopSystem::GetDailyList();
    PackageSystem::TryNextPackage();
    const auto gainedBefore = gained, paidBefore = paid;
    // One step in twenty is a purchase: 18 + (1 to 8) - 1 gives 18 to 25. The others give 0 to 17.
    const int action =
        randomUpTo(20) == 1 ? kFreeActionCount + randomUpTo(kPurchaseCount) - 1 : randomUpTo(kFreeActionCount) - 1;
    const RpcResult result = runAction(action);
    if (result.Ret != 1) {
      // A refusal needs a negative code, so 0 fails here as well.
      EXPECT_LT(result.Ret, 0) << action;
      EXPECT_TRUE(gained == gainedBefore && paid == paidBefore) << action << " was refused and changed something";
      continue;
    }
    ++succeeded[action];
    // Starts from the gains before the action and adds the reported rewards. Entries whose eid is
    // 0 are left out of the sum.
    std::map<int, int64_t> reported = gainedBefore;
    for (const ItemStruct& reward : result.Rewards)
      if (reward.eid != 0) reported[reward.itemId] += reward.ct;
    EXPECT_EQ(reported, gained) << action;
    // The books stay wrong after a mismatch, so going on would only repeat the same failure.
    if (HasFailure()) break;
  }
  // An action that was refused every time has no entry and reads as 0. This keeps the test from
  // passing without having tried each action successfully.
  for (int action = 0; action < kFreeActionCount + kPurchaseCount; ++action) EXPECT_GT(succeeded[action], 0) << action;

  std::map<int, int64_t> after;
  for (const auto& item : data->items) after[item->itemId] += item->ct;
  // An item that the player didn't own at the start reads as 0 in `before`.
  for (const auto& [item, count] : after) EXPECT_EQ(before[item] + gained[item] - paid[item], count) << item;
}

} // namespace
