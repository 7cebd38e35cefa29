// Tests of windows that are open when a day or week begins, or when other player data is loaded.
#include "engine/base/json.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/daily_task_system.h"
#include "game/meta/progression/newbee_task_system.h"
#include "game/meta/progression/patrol_system.h"
#include "game/meta/shop/festival_system.h"
#include "game/screens/activities/ui_achievement.h"
#include "game/screens/activities/ui_bag.h"
#include "game/screens/activities/ui_buy_count.h"
#include "game/screens/activities/ui_challenge.h"
#include "game/screens/activities/ui_daily_task.h"
#include "game/screens/activities/ui_festival.h"
#include "game/screens/activities/ui_monster_library.h"
#include "game/screens/activities/ui_newbee_task.h"
#include "game/screens/activities/ui_patrol.h"
#include "game/screens/activities/ui_quick_patrol.h"
#include "game/screens/activities/ui_roulette.h"
#include "game/screens/activities/ui_sign.h"
#include "game/screens/activities/ui_skill_library.h"
#include "game/screens/activities/ui_slime_shop.h"
#include "game/screens/activities/ui_sweep.h"
#include "game/screens/city/ui_buy_power.h"
#include "testkit/late_game_record.h"
#include "tests/game/screens/city/city_fixture.h"

#include <array>

using namespace engine;

namespace {

struct OpenWindows : CityFixture {
  // Static, because the clock is a plain function pointer and its lambda can't capture anything.
  // Time stands still until a test changes this value, however many frames run.
  static inline int64_t now = 0;
  // Initialized before the constructor's body runs, so it holds the clock that the body is about
  // to replace.
  int64_t (*const originalClock)() = TimeUtils::DeviceClock;

  OpenWindows() {
    // Ten seconds before midnight: a day has 86400 seconds, so adding 20 to `now` lands ten
    // seconds into the next day.
    now = TimeUtils::GetDayStart() + 86390;
    TimeUtils::DeviceClock = [] { return now; };
    Player::m_data = LateGameRecord();
    PlayerSystem::LoginFixData();
  }
  // The clock is global and would otherwise stay frozen for the tests that run afterwards.
  ~OpenWindows() override { TimeUtils::DeviceClock = originalClock; }

  // Clicks all enabled buttons of a window in one frame.
  static void clickAll(Node window) {
    // The list is made once, so buttons that a click adds aren't clicked. A click may also destroy
    // buttons further down the list, hence the check of each reference.
    for (const Ref<UIButton>& button : window.findAll<UIButton>(false))
      if (button) button->clicks.run(button->node);
  }
};

TEST_F(OpenWindows, SurviveAReplacedPlayerRecord) {
  // Taken once, before clicks can change the record, so that each round loads the same data.
  const std::string other = toJson(*Player::m_data);
  // The names are also the node names by which the loop finds the open windows. Lambdas supply
  // fixed arguments where a window needs them.
  const std::pair<const char*, Handler<>> windows[] = {
      {"UIAchievement", UIAchievement::Show},
      {"UIBag", UIBag::Show},
      {"UIBuyCount", [] { UIBuyCount::Show(EChallengeType::Gold, [] {}); }},
      {"UIChallenge", [] { UIChallenge::Show(UIChallenge::ETabType::Daily); }},
      {"UIDailyTask", [] { UIDailyTask::Show(); }},
      {"UIFestival", [] { UIFestival::Show(); }},
      {"UIMonsterLibrary", UIMonsterLibrary::Show},
      {"UINewbeeTask", UINewbeeTask::Show},
      {"UIPatrol", UIPatrol::Show},
      {"UIQuickPatrol", UIQuickPatrol::Show},
      {"UIRoulette", UIRoulette::Show},
      {"UISign", UISign::Show},
      {"UISkillLibrary", UISkillLibrary::Show},
      {"UISlimeShop", UISlimeShop::Show},
      {"UISweep", [] { UISweep::Show(201, EDifficult::Normal); }},
  };
  for (const auto& [name, show] : windows) {
    SCOPED_TRACE(name);
    // Replaces the player's data while the window still fills its lists (after 0.05 s), and afterwards (0.6 s).
    for (const float secondsOpen : {0.05f, 0.6f}) {
      // Repeated in each round, because the previous round replaced the player's data.
      FestivalSystem::TryRefresh();
      show();
      pass(secondsOpen);
      // Without the new record, the rest of the round would test nothing, so a failure ends the
      // test.
      ASSERT_TRUE(Player::FromCloud(other));
      PlayerSystem::LoginFixData();
      // The window was built from the old record. A button that kept a pointer into that record
      // would use it here, after the replacement.
      clickAll(ui.findDeep(name));
      pass(0.6f);
      // Removes this window and those that the clicks opened, so that the next round starts with
      // an empty screen.
      G::UIManager->Clear();
      runFrames(2);
    }
  }
  // The message is built only on failure, so `front()` isn't called on an empty list.
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(OpenWindows, RefreshDailyAttemptsAtMidnight) {
  ChallengeStruct& gold = ChallengeSystem::GetData(EChallengeType::Gold);
  // 100 is enough to reach the limits of the four windows, as the first check of `visibleLimits`
  // confirms.
  gold.todayBuy = gold.todayAd = 100;
  PatrolStruct& patrol = PatrolSystem::GetPatrolData();
  patrol.curAd = patrol.todayBuy = 100;
  Player::Record().sweep->todayCt = Player::Record().power->todayCt = Player::Record().power->todayAd = 100;
  // These stamps say on which day the counts were made. They lie at 23:59:50, so after the step of
  // 20 seconds below they belong to yesterday.
  Player::Record().sweep->lastTm = Player::Record().power->lastBuyTm = now;
  UIBuyCount::Show(EChallengeType::Gold, [] {});
  UIQuickPatrol::Show();
  UISweep::Show(201, EDifficult::Normal);
  UIBuyPower::Show();
  pass(0.5f);
  const auto isActive = [](const char* window, const char* part) { return ui.findDeep(window).find(part).active(); };
  // The four states are compared as one array, so a failure shows which windows differ.
  const auto visibleLimits = [&] {
    return std::array{isActive("UIBuyCount", "Bg/Over"), isActive("UIQuickPatrol", "Bg/Over"),
                      isActive("UISweep", "Bg/BtnBuyPassport"), isActive("UIBuyPower", "Bg/Over")};
  };
  EXPECT_EQ(visibleLimits(), (std::array{true, true, true, true}));

  // Without the server time, the windows can't know whether the limits still apply.
  TimeUtils::HAS_SERVER_SYNC = false;
  runFrames(2);
  for (const auto& [window, text] : {std::pair{"UIBuyCount", "Bg/Over"},
                                     {"UIQuickPatrol", "Bg/Over"},
                                     {"UISweep", "Bg/Left"},
                                     {"UIBuyPower", "Bg/Over"}})
    EXPECT_EQ(textOf(ui.findDeep(window), text), G::R("未连接网络")) << window;
  // Restored before the clock moves. The limits must come back first, so that their disappearance
  // below can be due to the new day alone.
  TimeUtils::HAS_SERVER_SYNC = true;
  runFrames(2);
  EXPECT_EQ(visibleLimits(), (std::array{true, true, true, true}));

  // From 23:59:50 to 0:00:10. The windows stay open and have to notice the new day by themselves.
  now += 20;
  runFrames(2);
  EXPECT_EQ(visibleLimits(), (std::array{false, false, false, false}));
}

TEST_F(OpenWindows, SweepDoesNotOfferALockedPass) {
  // The number of a module is also the id of the item that unlocks it, so the pass is locked by
  // removing that item.
  ItemsSystem::playerItems().removeIf(
      [](const ItemStruct& item) { return item.itemId == static_cast<int>(EModule::Passport); });
  Player::Record().sweep->todayCt = 100;
  Player::Record().sweep->lastTm = now;
  UISweep::Show(201, EDifficult::Normal);
  pass(0.5f);
  EXPECT_FALSE(ui.findDeep("UISweep").find("Bg/BtnBuyPassport").active());
  player::tap(ui.findDeep("UISweep").find("Bg/BtnOk"));
  pass(0.5f);
  // The attempts were used up before the tap, so the tap on `BtnOk` must not count another one.
  EXPECT_EQ(Player::Record().sweep->todayCt, 100);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

// Weeks begin on Monday at 0:00 UTC+8, which is Sunday at 16:00 UTC. But the first week of a new player ends seven days
// after it began.
TEST_F(OpenWindows, RefreshWhenAWeekEnds) {
  constexpr int64_t kMonday = 1672588800, kWeek = 604800;
  // Moves the clock to ten seconds before the next Monday. If 200000 seconds of the week have
  // passed, it adds 604800 - 200000 - 10 = 404790, which gives second 604790 of the week.
  now += kWeek - (now - kMonday) % kWeek - 10;
  // The result is dropped: the call matters for what it does to the stored tasks before `weekPt`
  // is set.
  DailyTaskSystem::GetTaskList();
  DailyTaskSystem::GetData().weekPt = 1000;
  UIDailyTask::Show();
  pass(1);
  const Node redPoint = ui.findDeep("UIDailyTask").find("Bg/Weekly/Button_Claim/RedPoint");
  EXPECT_TRUE(redPoint.active());
  // Ten seconds into the new week. The same window, still open, must drop the points of the old
  // one.
  now += 20;
  pass(1);
  EXPECT_FALSE(redPoint.active());

  NewbeeTaskStruct& first = *Player::Record().newbee;
  first.active = true;
  // The player's first week starts here, ten seconds after a Monday began, so its end doesn't fall
  // on the start of a calendar week.
  first.activeTime = now;
  // Days count from 1 here, but the window's children count from 0, so day 2 is `child(1)` below.
  // A `fin` of 1 means finished but not yet claimed.
  for (const auto& task : NewbeeTaskSystem::GetTaskList(2)) task->fin = 1;
  UINewbeeTask::Show();
  pass(1);
  const Node secondDayRedPoint = ui.findDeep("UINewbeeTask").find("Bg/Days").child(1).find("RedPoint");
  // The tasks of day 2 are finished, but that day hasn't begun, so there is nothing to claim yet.
  EXPECT_FALSE(secondDayRedPoint.active());
  now += 86400;
  pass(1);
  EXPECT_TRUE(secondDayRedPoint.active());
  // At the end time itself the window has to close without a tap. `findDeep` then returns an empty
  // node, which counts as false.
  now = NewbeeTaskSystem::GetEndTime();
  pass(1.5f);
  EXPECT_FALSE(ui.findDeep("UINewbeeTask"));
}

} // namespace
