// Windows that are open while midnight comes, or another record from the player's account.
#include "engine/base/json.h"
#include "game/meta/progression/challenge_system.h"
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
#include "tests/game/late_record.h"
#include "tests/game/screens/city/city.h"

#include <array>

using namespace engine;

namespace {

struct OpenWindows : CityTest {
  static inline int64_t now = 0;
  int64_t (*const clock)() = TimeUtils::DeviceClock;

  OpenWindows() {
    now = TimeUtils::GetDayStart() + 86390;
    TimeUtils::DeviceClock = [] { return now; };
    Player::m_data = LateRecord();
    PlayerSystem::LoginFixData();
  }
  ~OpenWindows() override { TimeUtils::DeviceClock = clock; }

  // Whatever the player can reach there, at once.
  static void touchAll(Node window) {
    for (const Ref<UIButton>& button : window.all<UIButton>(false))
      if (button) button->clicks.run(button->node);
  }
};

TEST_F(OpenWindows, NoneHoldsOnToARecordThatIsGone) {
  const std::string other = toJson(*Player::m_data);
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
    for (const float open : {0.05f, 0.6f}) { // while its list comes, and later
      FestivalSystem::TryRefresh();
      show();
      pass(open);
      ASSERT_TRUE(Player::FromCloud(other));
      PlayerSystem::LoginFixData();
      touchAll(ui.findDeep(name));
      pass(0.6f);
      G::UIManager->Clear();
      frames(2);
    }
  }
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(OpenWindows, MidnightBringsNewTries) {
  ChallengeStruct& gold = ChallengeSystem::GetData(EChallengeType::Gold);
  gold.todayBuy = gold.todayAd = 100;
  PatrolStruct& patrol = PatrolSystem::GetPatrolData();
  patrol.curAd = patrol.todayBuy = 100;
  Player::Record().sweep->todayCt = 100;
  Player::Record().sweep->lastTm = now;
  UIBuyCount::Show(EChallengeType::Gold, [] {});
  UIQuickPatrol::Show();
  UISweep::Show(201, EDifficult::Normal);
  pass(0.5f);
  const auto over = [](const char* window, const char* part) { return ui.findDeep(window).find(part).active(); };
  const auto all = [&] {
    return std::array{over("UIBuyCount", "Bg/Over"), over("UIQuickPatrol", "Bg/Over"),
                      over("UISweep", "Bg/BtnBuyPassport")};
  };
  EXPECT_EQ(all(), (std::array{true, true, true}));
  now += 20;
  frames(2);
  EXPECT_EQ(all(), (std::array{false, false, false}));
}

} // namespace
