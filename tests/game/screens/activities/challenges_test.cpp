// Tests of the challenge window, the slime shop and the sweep window.
#include "engine/base/text.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/challenge_system.h"
#include "game/screens/activities/ui_buy_count.h"
#include "game/screens/activities/ui_challenge.h"
#include "game/screens/activities/ui_slime_shop.h"
#include "game/screens/activities/ui_sweep.h"
#include "tests/game/screens/city/city_fixture.h"

using namespace engine;

namespace {

// Unlocks three of the challenges. Expedition is left out and therefore stays locked for the test
// of locked panels.
struct ChallengeWindows : CityFixture {
  ChallengeWindows() {
    for (const EModule module : {EModule::DailyChallenge, EModule::GoldChallenge, EModule::SlimeChallenge})
      give(module);
  }
  static Node challengeWindow(std::string_view path) { return ui.findDeep("UIChallenge").find(path); }
};

TEST_F(ChallengeWindows, PanelsKeepTheirPositionWhenSwitchingTabs) {
  UIChallenge::Show(UIChallenge::ETabType::Survivor);
  pass(0.5f);
  // Read after the window has settled, as the position to which the panel must return.
  const float x = challengeWindow("PanelSurvivor/Slime").anchoredPosition().x;
  // Only 3 frames pass between the switches, so a new one can begin before the last movement has
  // ended. An offset taken halfway would add up. Tab1 comes last because it shows the Survivor
  // panel again.
  for (const char* tab : {"Tab2", "Tab1", "Tab3", "Tab1"}) {
    challengeWindow("Bottom/Tabs").find<UIButton>(tab)->clicks.run({});
    runFrames(3);
  }
  pass(0.5f);
  EXPECT_FLOAT_EQ(challengeWindow("PanelSurvivor/Slime").anchoredPosition().x, x);
  EXPECT_TRUE(challengeWindow("PanelSurvivor").active());
  EXPECT_FALSE(challengeWindow("PanelFarm").active());
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(ChallengeWindows, LockedChallengeIgnoresTaps) {
  UIChallenge::Show(UIChallenge::ETabType::Daily);
  pass(0.5f);
  EXPECT_TRUE(challengeWindow("PanelDaily/Expedition/Lock").active());
  // Runs the click handlers directly, so the handlers themselves must refuse, even if the lock
  // already covers the buttons.
  challengeWindow("PanelDaily/Expedition").find<UIButton>("Count/BtnBuy")->clicks.run({});
  challengeWindow("PanelDaily/Expedition").find<UIButton>("Btns/BtnGoOn")->clicks.run({});
  pass(0.3f);
  EXPECT_EQ(G::UIManager->GetLayerRect(UILayer::viewTop).childCount(), 0);
  // The counterpart: this mode was unlocked by the fixture.
  EXPECT_FALSE(challengeWindow("PanelDaily/Daily/Lock").active());
}

TEST_F(ChallengeWindows, AdAttemptCountsAfterTheWindowCloses) {
  UIChallenge::Show(UIChallenge::ETabType::Farm);
  pass(0.5f);
  const int before = ChallengeSystem::GetTodayLeftCount(EChallengeType::Gold);
  tap(challengeWindow("PanelFarm/Gold/Count/BtnBuy"));
  pass(0.3f);
  // The ad button is pressed twice, yet only one attempt may be granted.
  top(UILayer::viewTop).find<UIButton>("Bg/Btns/UIBtnAd")->clicks.run({});
  top(UILayer::viewTop).find<UIButton>("Bg/Btns/UIBtnAd")->clicks.run({});
  pass(0.3f);
  // Both windows are closed before the ad is confirmed, so the reward must not depend on them or
  // touch their removed nodes.
  top(UILayer::viewTop).find<UIButton>("Bg/BtnClose")->clicks.run({});
  challengeWindow("Bottom").find<UIButton>("BtnBack")->clicks.run({});
  runFrames(3);
  tap(top(UILayer::tips).find("Bg/Grid/BtnOk"));
  pass(0.3f);
  EXPECT_EQ(ChallengeSystem::GetTodayLeftCount(EChallengeType::Gold), before + 1);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(ChallengeWindows, BoughtAttemptShowsImmediately) {
  give(EValueType::Diamond, 1000);
  // Uses up today's attempts, so the red point is off until one is bought.
  ChallengeSystem::GetData(EChallengeType::Gold).todayCt = ChallengeSystem::GetDailyCount(EChallengeType::Gold);
  UIChallenge::Show(UIChallenge::ETabType::Farm);
  pass(0.5f);
  EXPECT_FALSE(challengeWindow("PanelFarm/Gold/Btns/BtnGoOn/RedPoint").active());
  tap(challengeWindow("PanelFarm/Gold/Count/BtnBuy"));
  pass(0.3f);
  tap(top(UILayer::viewTop).find("Bg/Btns/BtnOk"));
  pass(0.3f);
  // The purchase closes its window, and the panel below must be up to date without being opened
  // again.
  EXPECT_EQ(G::UIManager->GetLayerRect(UILayer::viewTop).childCount(), 0);
  EXPECT_TRUE(challengeWindow("PanelFarm/Gold/Btns/BtnGoOn/RedPoint").active());
}

TEST_F(ChallengeWindows, SlimeShopSellsForSlimeTokens) {
  give(EValueType::Slime, 1000);
  UISlimeShop::Show();
  pass(1);
  const Node ware = top(UILayer::view).find("Bg/ScrollView/Viewport/Content").child(0);
  // The ware gets a button if it has none yet, so its click can be run directly.
  ware.getOrAdd<UIButton>()->clicks.run({});
  pass(0.3f);
  EXPECT_LT(ItemsSystem::GetItemCount(EValueType::Slime), 1000);
  // The shown balance must follow the purchase and not keep the amount from the opening.
  EXPECT_EQ(textOf(top(UILayer::view), "Bg/Currency/Name"), toText(ItemsSystem::GetItemCount(EValueType::Slime)));
}

TEST_F(ChallengeWindows, SweepOffersEachPassedMission) {
  give(EModule::Sweep);
  give(EValueType::Power, 100);
  // Two passed missions are the whole range of the sweep: 201 is the first, so there is no way
  // left, and 202 is the last, so the right arrow disappears after one step.
  winMission(201);
  winMission(202);
  UISweep::Show(201, EDifficult::Normal);
  pass(0.5f);
  const Node window = top(UILayer::view);
  EXPECT_FALSE(window.find("Bg/BtnLeft").active());
  tap(window.find("Bg/BtnRight"));
  EXPECT_FALSE(window.find("Bg/BtnRight").active());
  // Taken just before the sweep, so the increase below can come only from its reward.
  const int gold = ItemsSystem::GetItemCount(EValueType::Gold);
  tap(window.find("Bg/BtnOk"));
  EXPECT_GT(ItemsSystem::GetItemCount(EValueType::Gold), gold);
}

} // namespace
