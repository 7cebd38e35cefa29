// Tests of the battle pass, the fund, the festival and the VIP membership.
#include "engine/base/text.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/pass_tables.h"
#include "game/meta/progression/level_system.h"
#include "game/meta/progression/power_system.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/shop/festival_system.h"
#include "game/meta/shop/fund_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/meta/shop/vip_system.h"
#include "tests/game/meta/shop/shop.h"

using namespace engine;

namespace {

// Replaces the reward tables with short ones whose totals can be added up by hand. Each level pays
// 1, 10 and 100 diamonds in its three columns, so the digits of a total show which columns were
// paid, and how often.
struct RewardTrackTest : ShopTest {
  RewardTrackTest() {
    setTable("Shop/PassportReward",
             "id needExp reward1 count1 reward2 count2 reward3 count3\n1 0 4 1 4 10 4 100\n2 50 4 1 4 10 4 100\n");
    setTable("Package/FestivalReward", "id needExp costDiamondPerExp reward1 count1 reward2 count2 reward3 count3\n"
                                       "1 0 2 4 1 4 10 4 100\n2 100 2 4 1 4 10 4 100\n3 250 0 4 1 4 10 4 100\n");
  }
};

TEST_F(RewardTrackTest, PassResetsEachSeason) {
  EXPECT_EQ(PassportSystem::TryRefreshPassport(), 1);
  // 60 points pass the 50 that level 2 needs, so both levels are reached.
  PassportSystem::AddPassportExp(60);
  // The Low column costs 300 diamonds, and -3 means that the player can't afford it.
  EXPECT_EQ(waitFor(PassportSystem::RpcPurchaseColumn(EPassportType::Low)), -3);
  give(EValueType::Diamond, 300);
  EXPECT_EQ(waitFor(PassportSystem::RpcPurchaseColumn(EPassportType::Low)), 1);
  EXPECT_EQ(diamonds(), 0);
  EXPECT_EQ(PassportSystem::GetPassportPermissionParam(EPassportPermission::PatrolReward), 0);
  EXPECT_EQ(PassportSystem::RpcGetReward(EPassportType::High, 1).Ret, -1);
  EXPECT_EQ(PassportSystem::RpcGetAllReward().Ret, 1);
  // Two levels pay 1 + 10 each. The High column isn't bought yet, so its 200 are missing.
  EXPECT_EQ(diamonds(), 22);
  EXPECT_EQ(PassportSystem::RpcResetAllReward(), -1);

  now += 25 * 86400;
  // The purchase restarts the 30 days of the season.
  EXPECT_EQ(waitFor(PassportSystem::RpcPurchaseColumn(EPassportType::High)), 1);
  EXPECT_GT(PassportSystem::GetPassportPermissionParam(EPassportPermission::PatrolReward), 0);
  // The season is over now, but rewards that were already reached can still be collected: 22 + 2 *
  // 100 = 222.
  now += PassportSystem::CONT_TIME;
  EXPECT_EQ(PassportSystem::RpcGetAllReward().Ret, 1);
  EXPECT_EQ(diamonds(), 222);

  // The reset works only after the season has ended. It keeps the Low column and takes away the
  // High one.
  EXPECT_EQ(PassportSystem::RpcResetAllReward(), 1);
  EXPECT_TRUE(PassportSystem::CheckPurchased(EPassportType::Low));
  EXPECT_FALSE(PassportSystem::CheckPurchased(EPassportType::High));
  PassportSystem::AddPassportExp(7);
  // Half of 7 is rounded down to 3.
  EXPECT_EQ(data->passport->exp, 3); // after one reset, experience counts half
  now += 1;
  TimeUtils::HAS_SERVER_SYNC = false;
  give(EValueType::Diamond, 300);
  // Without this, the purchase could be refused because the column is already owned, and the check
  // would prove nothing about the clock.
  data->passport->purchased.clear();
  // Without the server's time, the season might be over, so the purchase is rejected.
  EXPECT_EQ(waitFor(PassportSystem::RpcPurchaseColumn(EPassportType::Low)), -1);
  // 222 + 300: the refused purchase has cost nothing.
  EXPECT_EQ(diamonds(), 522);
  TimeUtils::HAS_SERVER_SYNC = true;
  give(EValueType::Power, 10);
  PowerSystem::CostPower(10); // spent stamina counts for the new season
  EXPECT_EQ(data->passport->exp, 5);
  EXPECT_EQ(PassportSystem::GetResetCount(), 1);
}

TEST_F(RewardTrackTest, FundPaysForReachedLevels) {
  setTable("Shop/FundReward",
           "id level page diamond1 diamond2 diamond3\n1 1 1 1 10 100\n2 2 1 1 10 100\n3 3 1 1 10 100\n");
  setTable("Items/RoleLevel", "level costId1 costCount1\n1 1 0\n2 1 10\n3 1 1000\n4 1 0\n");
  // 10 points are exactly enough for level 2, while level 3 needs far more. Its rewards therefore
  // stay locked in every column.
  give(EValueType::Exp, 10);
  ASSERT_EQ(LevelSystem::currLevel(), 2);
  EXPECT_EQ(FundSystem::RpcGetFundReward(1, EFundColumn::Mid, 1).Ret, -1);
  EXPECT_EQ(FundSystem::RpcGetFundReward(1, EFundColumn::Free, 1).Ret, 1);
  // The free column isn't for sale, and a column that is already owned can't be bought again.
  EXPECT_EQ(waitFor(FundSystem::RpcPurchaseColumn(1, EFundColumn::Free)), -1);
  EXPECT_EQ(waitFor(FundSystem::RpcPurchaseColumn(1, EFundColumn::High)), 1);
  EXPECT_EQ(waitFor(FundSystem::RpcPurchaseColumn(1, EFundColumn::High)), -1);
  EXPECT_TRUE(FundSystem::NeedRedTips());
  EXPECT_EQ(FundSystem::RpcFundGetAllReward(1).Ret, 1);
  EXPECT_EQ(FundSystem::RpcFundGetAllReward(1).Ret, -1);
  // The free column pays 1 + 1 and the High column 100 + 100. The Mid column was never bought and
  // adds nothing.
  EXPECT_EQ(diamonds(), 202);
  EXPECT_FALSE(FundSystem::NeedRedTips());
}

TEST_F(RewardTrackTest, FestivalRunsOncePerPlayer) {
  setTable("Package/FestivalTask", "id group reward1 count1 condition sum needItemId\n1 1 9 90 AutoFin 1 _\n2 2 9 90 "
                                   "Revive 1 _\n3 3 9 90 Revive 1 699\n");
  *data->festival = {};
  data->festival->lastTaskTm = 0;
  // Points from before the festival must not count: once it has started, they are gone.
  give(EValueType::FestivalExp, 50);
  now = TimeUtils::GetDayStart() + 18 * 3600;
  EXPECT_TRUE(FestivalSystem::CheckShow());
  // The days are counted from the start of the day, not from the 18:00 at which the festival
  // began.
  EXPECT_EQ(FestivalSystem::GetEndTime(), TimeUtils::GetDayStart() + FestivalDeploy::GetDeploy().contDay * 86400);
  EXPECT_EQ(count(EValueType::FestivalExp), 0);
  // The third task needs item 699, which the player doesn't have, so it isn't listed.
  EXPECT_EQ(FestivalSystem::GetTaskList().size(), 2u);
  EXPECT_EQ(FestivalSystem::RpcGetTaskReward(1).Ret, 1);
  EXPECT_EQ(FestivalSystem::RpcGetTaskReward(2).Ret, -1);
  TaskSystem::OnTaskEvent(ETaskCondition::Revive, 1);
  EXPECT_EQ(FestivalSystem::RpcGetTaskReward(2).Ret, 1);

  // Two tasks gave 90 points each. The total of 180 passes the 100 of level 2 and is 70 short of
  // the 250 of level 3.
  EXPECT_EQ(FestivalSystem::GetCurrLevel(), 2);
  give(EValueType::Diamond, 140);
  EXPECT_EQ(FestivalSystem::RpcDiamondBuyLevel(), 1); // costs 2 diamonds for each of the 70 missing points
  EXPECT_EQ(diamonds(), 0);
  EXPECT_TRUE(FestivalSystem::IsMaxLevel());
  EXPECT_EQ(waitFor(FestivalSystem::RpcPurchaseColumn(EFestivalType::Plus)), 1);
  EXPECT_EQ(FestivalSystem::RpcGetAllReward().Ret, 1);
  // Three levels pay 1 + 100 each. The Mid column isn't owned, so no tens appear.
  EXPECT_EQ(diamonds(), 303);

  data->festival->boxExp = 90;
  // A new day makes the first task available again. At the highest level its 90 points go to the
  // box, and opening it takes 100: 90 + 90 - 100 = 80.
  now += 86400;
  FestivalSystem::TryRefresh();
  FestivalSystem::RpcGetTaskReward(1);
  EXPECT_EQ(FestivalSystem::RpcOpenFinalBox().Ret, 1);
  EXPECT_EQ(data->festival->boxExp, 80);
  now = FestivalSystem::GetEndTime();
  EXPECT_FALSE(FestivalSystem::CheckShow());
  EXPECT_EQ(waitFor(FestivalSystem::RpcPurchaseColumn(EFestivalType::Mid)), -1);
}

TEST_F(RewardTrackTest, ExtendsVipMembership) {
  const int membershipDays = VipDeploy::GetDeploy().day;
  EXPECT_EQ(waitFor(VipSystem::RpcPurchaseVip()), 1);
  EXPECT_TRUE(VipSystem::CheckHasPermission(EVipPermission::ChipSlot));
  // Ten days are left at the second purchase, and they are added to the new period instead of
  // being lost.
  now += (membershipDays - 10) * 86400;
  EXPECT_EQ(waitFor(VipSystem::RpcPurchaseVip()), 1);
  EXPECT_EQ(VipSystem::GetLeftTime(), (membershipDays + 10) * 86400);
  // The daily reward follows the calendar day, not 24 hours: 60 seconds later it is past midnight,
  // and the next one is due.
  now = TimeUtils::GetDayEnd() - 30;
  EXPECT_EQ(VipSystem::RpcGetDailyReward().Ret, 1);
  EXPECT_EQ(VipSystem::RpcGetDailyReward().Ret, -1);
  now += 60;
  EXPECT_EQ(VipSystem::RpcGetDailyReward().Ret, 1);
  now += 50 * 86400;
  EXPECT_FALSE(VipSystem::CheckHasPermission(EVipPermission::ChipSlot));
  EXPECT_EQ(VipSystem::GetLeftTime(), 0);
  EXPECT_EQ(waitFor(VipSystem::RpcPurchaseVip()), 1);
  // After a lapse the period starts from now, so the time without membership isn't deducted.
  EXPECT_EQ(VipSystem::GetLeftTime(), membershipDays * 86400);
}

} // namespace
