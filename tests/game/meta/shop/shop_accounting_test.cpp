// Random actions in the shop at random times: the inventory equals all gains minus all costs, and a rejected action
// changes nothing.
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

struct ShopAccountingTest : ShopTest, EventReceiver {
  std::map<int, int64_t> gained, paid;
  Random dice = Random::seeded(3);

  void OnItemChange(const ItemChangeData& change) {
    (change.change > 0 ? gained : paid)[change.item->itemId] += std::abs(change.change);
  }
  int upTo(int most) { return dice.range(1, most + 1); }
  EFestivalType column() { return static_cast<EFestivalType>(upTo(3) - 1); }

  // FreeStore finishes each purchase immediately.
  static RpcResult answer(const Task<RpcResult>& task) { return *task.value(); }
  static RpcResult answer(const Task<int>& task) { return {*task.value(), {}}; }

  static constexpr int kFreeActions = 18, kPurchases = 8; // purchases are rarer, because each one writes to disk
  RpcResult act(int kind) {
    switch (kind) {
    case 0: {
      const Records<ShopDailyItemData> deals = ShopSystem::GetDailyList();
      return ShopSystem::RpcBuyDaily(deals[upTo(static_cast<int>(deals.size())) - 1]);
    }
    case 1: return {ShopSystem::RpcRefreshDailyShop(), {}};
    case 2: return ShopSystem::RpcAdGold();
    case 3: return ShopSystem::RpcBuyShopGold(upTo(4));
    case 4: return ShopSystem::RpcOpenBox(upTo(4), upTo(2) == 1, upTo(2) == 1);
    case 5: return FirstRechargePkgSystem::RpcGetFirstRecharge();
    case 6: return VipSystem::RpcGetDailyReward();
    case 7:
      return FundSystem::RpcGetFundReward(1, static_cast<EFundColumn>(upTo(3)), FundSystem::GetNextCanRewardLevel(1));
    case 8: return FundSystem::RpcFundGetAllReward(1);
    case 9:
      return PassportSystem::RpcGetReward(static_cast<EPassportType>(upTo(3) - 1),
                                          PassportSystem::GetNextCanRewardLevel());
    case 10: return PassportSystem::RpcGetAllReward();
    case 11: return FestivalSystem::RpcGetReward(column(), FestivalSystem::GetNextCanRewardLevel());
    case 12: return FestivalSystem::RpcGetAllReward();
    case 13: return FestivalSystem::RpcOpenFinalBox();
    case 14: return {FestivalSystem::RpcDiamondBuyLevel(), {}};
    case 15: return DailyTaskSystem::RpcGetDailyTaskReward(upTo(20));
    case 16: return DailyTaskSystem::RpcGetWeeklyReward();
    case 17: return AchievementSystem::RpcGetAchievementReward();
    case 18: return answer(ShopSystem::RpcRechargeDiamond(upTo(7)));
    case 19: return answer(NoAdsSystem::RpcPurchaseLiteNoAds());
    case 20: return answer(NoAdsSystem::RpcPurchaseNoAdsUpgrade());
    case 21: return answer(VipSystem::RpcPurchaseVip());
    case 22: return answer(FundSystem::RpcPurchaseColumn(1, static_cast<EFundColumn>(upTo(3))));
    case 23: return answer(PassportSystem::RpcPurchaseColumn(static_cast<EPassportType>(upTo(3) - 1)));
    case 24: return answer(FestivalSystem::RpcPurchaseColumn(column()));
    default: {
      PackageSystem::OnMissionFail(9);
      const auto packages = PackageSystem::GetPackageList();
      return packages.empty() ? RpcResult{-1, {}} : answer(PackageSystem::RpcPurchase(packages[0]));
    }
    }
  }
};

TEST_F(ShopAccountingTest, InventoryEqualsGainsMinusCosts) {
  Ports::Store = std::make_shared<FreeStore>();
  GameEventCenter::Add(GameEvent::OnItemChange, this, &ShopAccountingTest::OnItemChange);
  std::map<int, int64_t> before;
  for (const auto& item : data->items) before[item->itemId] += item->ct;

  std::map<int, int> succeeded;
  for (int i = 0; i < 10000; ++i) {
    now += dice.range(0, 300);
    FestivalSystem::CheckShow();
    for (const auto& task : FestivalSystem::GetTaskList()) FestivalSystem::RpcGetTaskReward(task->id);
    PassportSystem::AddPassportExp(1);
    give(EValueType::Exp, upTo(9));
    TaskSystem::OnTaskEvent(static_cast<ETaskCondition>(upTo(36)), upTo(50), 601, 1);
    ShopSystem::GetDailyList();
    PackageSystem::TryNextPackage();
    const auto gainedBefore = gained, paidBefore = paid;
    const int kind = upTo(20) == 1 ? kFreeActions + upTo(kPurchases) - 1 : upTo(kFreeActions) - 1;
    const RpcResult result = act(kind);
    if (result.Ret != 1) {
      EXPECT_LT(result.Ret, 0) << kind;
      EXPECT_TRUE(gained == gainedBefore && paid == paidBefore) << kind << " was refused and changed something";
      continue;
    }
    ++succeeded[kind];
    std::map<int, int64_t> reported = gainedBefore;
    for (const ItemStruct& reward : result.Rewards)
      if (reward.eid != 0) reported[reward.itemId] += reward.ct;
    EXPECT_EQ(reported, gained) << kind;
    if (HasFailure()) break;
  }
  for (int kind = 0; kind < kFreeActions + kPurchases; ++kind) EXPECT_GT(succeeded[kind], 0) << kind;

  std::map<int, int64_t> after;
  for (const auto& item : data->items) after[item->itemId] += item->ct;
  for (const auto& [item, count] : after) EXPECT_EQ(before[item] + gained[item] - paid[item], count) << item;
}

} // namespace
