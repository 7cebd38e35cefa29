// Tests that everything with a daily limit resets once per day, even if the clock is wrong.
#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/daily_roulette_system.h"
#include "game/meta/progression/daily_task_system.h"
#include "game/meta/progression/newbee_task_system.h"
#include "game/meta/progression/patrol_system.h"
#include "game/meta/progression/power_system.h"
#include "game/meta/progression/sign_system.h"
#include "game/meta/progression/sweep_system.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/shop/festival_system.h"
#include "game/meta/shop/no_ads_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/meta/shop/shop_system.h"
#include "game/meta/shop/vip_system.h"
#include "tests/game/meta/shop/shop.h"

using namespace engine;

namespace {

constexpr int64_t kDay = 86400;
constexpr int kAboveLimit = 100; // more than any daily limit

// useUp brings a feature to its limit, either by changing its saved data or by claiming its
// reward, and hasMore asks whether something is left today. Both are plain function pointers, so
// the lambdas in the table cannot capture anything.
struct DailyFeature {
  const char* name;
  void (*useUp)();
  bool (*hasMore)();
};

// Claimed tasks have a fin of 2. An empty list has nothing unfinished, so it counts as used up.
bool hasUnfinished(const Records<TaskItemStruct>& tasks) {
  return std::ranges::any_of(tasks, [](const auto& task) { return task->fin != 2; });
}
void finishAll(const Records<TaskItemStruct>& tasks) {
  for (const auto& task : tasks) task->fin = 2;
}

const DailyFeature kDailyFeatures[] = {
    {"gold farm", [] { ChallengeSystem::GetData(EChallengeType::Gold).todayCt = kAboveLimit; },
     [] { return ChallengeSystem::GetTodayLeftCount(EChallengeType::Gold) > 0; }},
    {"daily tasks", [] { finishAll(DailyTaskSystem::GetTaskList()); },
     [] { return hasUnfinished(DailyTaskSystem::GetTaskList()); }},
    {"calendar", [] { SignSystem::RpcGetSignReward(); }, SignSystem::NeedRedTips},
    {"wheel", [] { DailyRouletteSystem::GetData().todayCt = kAboveLimit; }, DailyRouletteSystem::CheckCanAdSpin},
    {"sweeps", [] { SweepSystem::GetData().todayCt = kAboveLimit; },
     [] { return SweepSystem::GetSweepLeftCount() > 0; }},
    {"quick patrols", [] { PatrolSystem::GetPatrolData().curAd = kAboveLimit; },
     [] { return PatrolSystem::GetPatrolData().curAd == 0; }},
    {"stamina", [] { PowerSystem::GetData().todayCt = kAboveLimit; },
     [] { return PowerSystem::RefreshPower(), PowerSystem::GetBuyPowerLeftCount() > 0; }},
    {"free diamonds", [] { ShopSystem::GetDailyList().front()->buyCt = kAboveLimit; },
     [] { return ShopSystem::GetDailyList().front()->buyCt == 0; }},
    {"free gold", [] { ShopSystem::GetShopFreeGoldData().buyCt = kAboveLimit; },
     [] { return ShopSystem::GetShopFreeGoldData().buyCt == 0; }},
    {"skipped ads", [] { NoAdsSystem::GetData().todayCt = kAboveLimit; },
     [] { return NoAdsSystem::GetLiteNoAdsLeft() > 0; }},
    {"VIP diamonds", [] { VipSystem::RpcGetDailyReward(); }, VipSystem::CheckCanGetDailyReward},
    {"festival's tasks", [] { finishAll(FestivalSystem::GetTaskList()); },
     [] { return FestivalSystem::TryRefresh(), hasUnfinished(FestivalSystem::GetTaskList()); }},
};

// Unlocks each module and grants the lite ad removal and VIP, then checks that each feature has
// something left. Without this starting state, a later false could come from a locked feature
// instead of a used-up limit.
struct DailyResetTest : ShopTest {
  DailyResetTest() {
    for (const ItemsDeploy* module : ItemsDeploy::GetListByCategory(EItemCategory::Module)) give(module->id, 1);
    NoAdsSystem::DoNoAdsLiteReward();
    VipSystem::DoVipReward();
    expectAllHaveMore(true, "on the first day");
  }
  static void expectAllHaveMore(bool expected, const char* when) {
    for (const DailyFeature& feature : kDailyFeatures)
      EXPECT_EQ(feature.hasMore(), expected) << feature.name << ", " << when;
  }
  static void useUpAll() {
    for (const DailyFeature& feature : kDailyFeatures) feature.useUp();
    expectAllHaveMore(false, "when it is used up");
  }
};

TEST_F(DailyResetTest, ResetsOncePerDayDespiteClockJumps) {
  useUpAll();
  // The jumps add up to 0, so the clock is 9 days ahead, then 9 days behind, and then right again.
  // Neither direction may give a new allowance while the server has not confirmed the time.
  for (const int64_t jump : {9 * kDay, -18 * kDay, 9 * kDay}) {
    now += jump;
    TimeUtils::HAS_SERVER_SYNC = false;
    expectAllHaveMore(false, "while the time is in doubt");
  }
  TimeUtils::HAS_SERVER_SYNC = true;
  expectAllHaveMore(false, "on the same day still");
  now += kDay;
  expectAllHaveMore(true, "the next day");

  // Saved times can be in the future, for example if the clock was ahead and has been set back.
  now += 9 * kDay;
  expectAllHaveMore(true, "after the clock jumped ahead");
  useUpAll();
  // The features were used up at a time that is now 9 days ahead. One day later those stamps are
  // still 8 days ahead, but the limits must reset anyway instead of staying used up until the
  // clock catches up.
  now -= 9 * kDay;
  expectAllHaveMore(false, "with stamps from the future");
  now += kDay;
  expectAllHaveMore(true, "on the day after");
}

TEST_F(DailyResetTest, KeepsProgressWhileTimeIsUnknown) {
  DailyTaskStruct& tasks = DailyTaskSystem::GetData();
  DailyTaskSystem::GetTaskList().front()->fin = 1;
  tasks.weekPt = 7;
  PassportSystem::AddPassportExp(60);
  const auto state = [&] {
    return formatText("{0} {1} {2} {3}", DailyTaskSystem::GetTaskList().front()->fin, tasks.weekPt,
                      PassportSystem::GetData().exp, NewbeeTaskSystem::CheckValid() ? "first week" : "");
  };
  const std::string before = state();
  EXPECT_EQ(before, "1 7 60 first week");
  // Forty days are enough to begin a new day and a new week, which would clear the tasks' progress
  // and weekPt if the time were believed.
  now += 40 * kDay;
  TimeUtils::HAS_SERVER_SYNC = false;
  PassportSystem::TryRefreshPassport();
  EXPECT_EQ(state(), before);
  now -= 40 * kDay;
  TimeUtils::HAS_SERVER_SYNC = true;
  // The known time is still that of the first day, so the progress must also survive the end of
  // the doubt.
  PassportSystem::TryRefreshPassport();
  EXPECT_EQ(state(), before);
}

TEST_F(DailyResetTest, StartsFirstDayWithoutKnownTime) {
  TimeUtils::HAS_SERVER_SYNC = false;
  // The clock is set back before the login, so that the new player starts at a time 400 days too
  // early.
  now -= 400 * kDay;
  loginNewPlayer();
  // The fixture unlocked the modules for the previous player, so the new one needs these again.
  for (const EModule module : {EModule::DailyTask, EModule::NewbeeTask, EModule::Passport, EModule::Roulette})
    give(static_cast<int>(module), 1);
  // A first list must be drawn at once although the time is unknown; waiting for the server would
  // leave a new player without tasks.
  const std::size_t drawn = DailyTaskSystem::GetTaskList().size();
  EXPECT_GT(drawn, 0u);
  EXPECT_FALSE(DailyRouletteSystem::GetData().caches.empty());
  PassportSystem::AddPassportExp(60);
  DailyTaskSystem::GetTaskList().front()->fin = 1;

  now += 400 * kDay;
  TimeUtils::HAS_SERVER_SYNC = true;
  PassportSystem::TryRefreshPassport();
  // When the time becomes known, the 400 days must not count as days that have passed, so the
  // progress stays.
  EXPECT_EQ(DailyTaskSystem::GetTaskList().front()->fin, 1);
  EXPECT_EQ(PassportSystem::GetData().exp, 60);
  // The new player's tasks start from the known time: today is day 1, and the full time limit
  // still lies ahead.
  EXPECT_EQ(NewbeeTaskSystem::GetCurrDayIndex(), 1);
  EXPECT_EQ(NewbeeTaskSystem::GetEndTime(), now + NewbeeTaskDeploy::GetDeploy().timeLimit);
}

} // namespace
