// Tests of the sign-in calendar, the request for a rating, and the daily prize wheel.
#include "game/meta/progression/comment_system.h"
#include "game/meta/progression/daily_roulette_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/sign_system.h"
#include "game/shell/app_settings.h"
#include "game/shell/g.h"
#include "tests/game/meta/progression/stub_fight.h"

namespace {

using GiftsTest = StubFightTest;

// Returns a letter for each day of the calendar: G: reward received, C: can be claimed today, L: locked.
std::string calendarStates() {
  std::string states;
  for (const UISignData& day : SignSystem::GetSignList()) states += "GCL"[static_cast<int>(day.state)];
  return states;
}

TEST_F(GiftsTest, CalendarContinuesAfterMissedDays) {
  setTable("Other/Sign", "id reward1 count1\n1 4 1\n2 4 2\n3 4 3\n");
  const struct {
    int days; // days since the last visit
    const char *before, *after, *reward;
  } visits[] = {
      {0, "CLL", "GLL", "4x1 "}, {1, "GCL", "GGL", "4x2 "}, {3, "GGC", "GGG", "4x3 "}, {1, "CLL", "GLL", "4x1 "}};
  for (const auto& visit : visits) {
    now += visit.days * 86400;
    EXPECT_EQ(calendarStates(), visit.before);
    EXPECT_EQ(itemsText(SignSystem::RpcGetSignReward().Rewards), visit.reward);
    EXPECT_EQ(SignSystem::RpcGetSignReward().Ret, -1);
    EXPECT_FALSE(SignSystem::NeedRedTips());
    EXPECT_EQ(calendarStates(), visit.after);
  }
  player.sign->day = 7; // saved by an older version, whose calendar had more days
  player.sign->get = false;
  EXPECT_TRUE(SignSystem::NeedRedTips());
  EXPECT_EQ(itemsText(SignSystem::RpcGetSignReward().Rewards), "4x1 ");
}

TEST_F(GiftsTest, AsksForRatingAtMostDaily) {
  int shownCount = 0;
  CommentSystem::ShowWindow = [&] { ++shownCount; };
  CommentSystem::OnMissionWin(3);
  EXPECT_EQ(shownCount, 0); // the settings don't name a store page yet
  G::android = true;
  std::ofstream(folder / "settings.json") << R"({"storeAndroid":"https://store.example/vantor"})";
  AppSettings::Read();
  player.playTime = 3600;
  CommentSystem::OnLogin();
  CommentSystem::OnMissionWin(2);
  EXPECT_EQ(shownCount, 0);
  player.playTime = 3601;
  CommentSystem::OnLogin();
  CommentSystem::OnMissionWin(3);
  EXPECT_EQ(shownCount, 1);
  now += 86400;
  CommentSystem::TryShow();
  EXPECT_EQ(shownCount, 1);
  now += 1;
  CommentSystem::TryShow();
  EXPECT_EQ(shownCount, 2);
  EXPECT_EQ(itemsText(CommentSystem::RpcCommentReward().Rewards), "4x50 ");
  EXPECT_EQ(CommentSystem::RpcCommentReward().Ret, -1);
  now += 100000;
  CommentSystem::TryShow();
  EXPECT_EQ(shownCount, 2);

  G::Cfg.commentImm = true; // with this setting, the store's own dialog asks for the rating
  CommentSystem::TryShow();
  EXPECT_TRUE(CommentSystem::ImmShowCommentFlag);
  CommentSystem::ImmShowCommentFlag = G::android = false;
  CommentSystem::ShowWindow = nullptr;
  G::Cfg = {};
  std::filesystem::remove(folder / "settings.json");
  AppSettings::Read();
}

TEST_F(GiftsTest, WheelEnforcesCooldownAndBoxThreshold) {
  setTable("Other/Roulette", "id adCd dailyCount boxNeed\n1 300 3 2\n");
  setTable("Other/RouletteRewards", "id reward1 count1 prob\n1 4 1 0\n2 4 5 1\n");
  setTable("Other/RouletteBox", "id rewardTab NeedModule\n1 Box 106\n2 Box 0\n");
  setTable("Other/Box", "id prob rewardId rewardCount\n1 1 4 100\n");
  const auto spin = [] { return DailyRouletteSystem::RpcSpin(); };
  const auto segment = DailyRouletteSystem::GetData().caches[1];
  EXPECT_EQ(DailyRouletteSystem::RpcOpenBox().Ret, -2);
  const auto first = spin();
  EXPECT_EQ(first.Cache, segment); // the segment that was shown before the spin
  EXPECT_EQ(itemsText(first.Rewards), "4x5 ");
  EXPECT_EQ(spin().Ret, -2);
  now += 300;
  EXPECT_EQ(spin().Ret, 1);
  EXPECT_EQ(itemsText(DailyRouletteSystem::RpcOpenBox().Rewards), "4x100 ");
  EXPECT_EQ(DailyRouletteSystem::RpcOpenBox().Ret, -5);
  now += 300;
  EXPECT_EQ(spin().Ret, 1);
  now += 300;
  EXPECT_EQ(spin().Ret, -1);
  now += 86400;
  EXPECT_TRUE(DailyRouletteSystem::CheckCanAdSpin());

  setTable("Other/RouletteRewards", "id reward1 count1 prob\n");
  DailyRouletteSystem::GetData().caches.clear();
  EXPECT_EQ(spin().Ret, -3); // a spin of an empty wheel fails and doesn't count
  EXPECT_EQ(DailyRouletteSystem::GetToadyLeftCount(), 3);
}

} // namespace
