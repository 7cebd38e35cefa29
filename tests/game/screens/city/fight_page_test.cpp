// Tests of the fight page: the selected mission, its buttons, and the buttons to other screens.
#include "game/meta/data/module.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/power_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/city/ui_fight.h"
#include "game/screens/city/ui_main_stage_icon.h"
#include "tests/game/screens/city/city_fixture.h"

using namespace engine;

namespace {

// Counts battles instead of starting them, and keeps the city's fight page so that tests can call
// it directly.
struct FightPage : CityFixture {
  std::shared_ptr<UIFight> page;
  int startedBattles = 0;

  FightPage() {
    // The counter is at least 1 after the increment, so the replacement returns true on every
    // call.
    FightSystem::Begin = [this](const std::shared_ptr<FightStruct>&) { return ++startedBattles > 0; };
  }
  void openPage() { page = std::static_pointer_cast<UIFight>(openCity()->GetViewByModule(EModule::Battle)); }
  // The missions lie in a row that scrolls behind the view. A mission counts as in the middle if
  // its x position is less than 100 units from that of the view. The result is empty if none is
  // that close, for example halfway through a scroll.
  static std::string missionInView() { // returns the name of the mission in the middle of the page
    const Node view = fightPageNode("ScrollRect"), row = fightPageNode("ScrollRect/Viewport/Content");
    for (Node mission = row.firstChild(); mission; mission = mission.next())
      if (std::abs(mission.worldPosition().x - view.worldPosition().x) < 100) return textOf(mission, "Name");
    return "";
  }
};

TEST_F(FightPage, SelectsRewardThenLastPlayedMission) {
  winMission(201);
  winMission(202);
  winMission(203);
  // Three wins unlock 204, but 202 was played last. The page must open at 202, which shows that it
  // doesn't simply take the newest mission.
  StageSystem::GetData(EDifficult::Normal)->sel = 202;
  openPage();
  EXPECT_EQ(missionInView(), "第2夜") << "the mission played last";
  StageSystem::GetStageInfo(201, EDifficult::Normal)->bFirst = false;
  // Mission 201 has index 0. Its reward is unclaimed, which must count for more than the selected
  // mission 202.
  EXPECT_EQ(page->GetAutoSelectIndex(false), 0) << "the mission with an unclaimed reward";
  StageSystem::GetStageInfo(201, EDifficult::Normal)->bFirst = true;
  // Missions 201 to 204 are unlocked, so the newest one has index 3. The selection must move along
  // with it, from 202 to 204.
  EXPECT_EQ(page->GetAutoSelectIndex(true), 3) << "the newest mission";
  EXPECT_EQ(StageSystem::GetData(EDifficult::Normal)->sel, 204);
}

TEST_F(FightPage, EachMissionShowsOneActionButton) {
  winMission(201);
  winMission(202, EDifficult::Normal, false);
  openPage();
  // Index 0 is won and claimed, index 1 is won with its reward waiting, index 2 is unlocked but
  // not won, and index 3 is still locked, so it shows no button.
  const struct {
    int index;
    const char* button;
  } cases[] = {{0, "BtnRematch"}, {1, "BtnGetReward"}, {2, "BtnStart"}, {3, ""}};
  for (const auto& c : cases) {
    page->DelaySwitchToIdx(true, c.index);
    pass(0.6f);
    // Checks all three buttons each time, so a second visible button fails the test too. The
    // string_view makes the comparison use the text and not the pointers.
    for (const char* button : {"BtnRematch", "BtnGetReward", "BtnStart"})
      EXPECT_EQ(fightPageNode(button).active(), button == std::string_view(c.button)) << c.index << button;
    EXPECT_EQ(fightPageNode("BtnArrowLeft").active(), c.index > 0);
    // The right arrow disappears at index 2, the last unlocked mission, although a locked one
    // follows.
    EXPECT_EQ(fightPageNode("BtnArrowRight").active(), c.index < 2);
  }
}

TEST_F(FightPage, SwipeSelectsTheNextMission) {
  winMission(201);
  winMission(202);
  StageSystem::GetData(EDifficult::Normal)->sel = 202;
  openPage();
  // Drags 300 units to the left within 0.1 s, which must move the page from 202 to 203.
  player::drag({800, 1400}, {500, 1400}, 0.1f);
  // Checks shortly after the drag, when the page has had only seven frames. The old button must be
  // gone before the 0.6 s below have passed.
  runFrames(7);
  EXPECT_FALSE(fightPageNode("BtnRematch").active()) << "the previous mission's button is hidden";
  pass(0.6f);
  EXPECT_EQ(missionInView(), "第3夜");
  EXPECT_TRUE(fightPageNode("BtnStart").active());
  // The button must have reached its full size by now.
  EXPECT_EQ(fightPageNode("BtnStart").localScale().x, 1);
}

TEST_F(FightPage, DoubleTapStartsOneBattle) {
  openPage();
  tap(fightPageNode("BtnStart"));
  // tap() also expects the second tap to succeed, so the button must still accept it without
  // starting another battle.
  tap(fightPageNode("BtnStart"));
  EXPECT_EQ(startedBattles, 1);
  EXPECT_EQ(StageSystem::GetData(EDifficult::Normal)->sel, 201);
}

TEST_F(FightPage, ClaimingARewardSelectsTheNextMission) {
  winMission(201, EDifficult::Normal, false);
  openPage();
  EXPECT_EQ(missionInView(), "第1夜");
  tap(fightPageNode("BtnGetReward"));
  // The reward must be recorded right after the tap, before the windows that present it are
  // closed.
  EXPECT_TRUE(StageSystem::CheckFirstRewardHasGet(201, EDifficult::Normal));
  pass(3);
  tap(top(UILayer::viewTop).find("BtnOk")); // closes the window that presents the new gun
  pass(1);
  // The second window has its OK button at another path than the first. The page must show the
  // next mission once both are closed.
  tap(top(UILayer::viewTop).find("Bg/BtnOk"));
  pass(1);
  EXPECT_EQ(missionInView(), "第2夜");
}

TEST_F(FightPage, EachDifficultyKeepsItsOwnHero) {
  winMission(201);
  give(602);
  give(EModule::HardMode);
  openPage();
  const std::string before = textOf(fightPageNode("CurrPanel/UIHeroIcon"), "TxtName");
  // Sets the hero directly in the data, so the page can learn of it only through the change of
  // difficulty that follows.
  StageSystem::GetData(EDifficult::Hard)->hero = 602;
  StageSystem::RpcChangeDifficult(EDifficult::Hard);
  pass(0.6f);
  EXPECT_NE(textOf(fightPageNode("CurrPanel/UIHeroIcon"), "TxtName"), before);
  EXPECT_EQ(missionInView(), "第1夜（困难）");
  EXPECT_TRUE(fightPageNode("WordsRoot").active());
  // Creates the icon of mission 202, which is still locked in Hard. The text on its plate must
  // contain the name of the mission in view, which has to be won first.
  const auto next = UIMainStageIcon::Create(G::UIManager->GetLayerRect(UILayer::view), 202, EDifficult::Hard, 201);
  next->SetModelVisible(true);
  EXPECT_NE(textOf(next->root->node, "Locked/Plate/Text").find(missionInView()), std::string::npos);
}

TEST_F(FightPage, BuyingThePassUpdatesTheStaminaLimit) {
  give(EModule::Sweep);
  give(EModule::Passport);
  winMission(201);
  StageSystem::GetData(EDifficult::Normal)->sel = 201;
  openPage();
  pass(0.6f);
  // Finds the label again on each call, so the later checks read the current text.
  const auto stamina = [] { return textOf(fightPageNode("Sweep/UICurrencyItem/Text")); };
  const std::string before = stamina();
  PassportSystem::DoPurchaseHigh();
  // No frame runs after the purchase, so the label must already be updated when the call returns.
  EXPECT_NE(stamina(), before);
  EXPECT_TRUE(stamina().ends_with("/" + std::to_string(PowerSystem::GetMaxPower()))) << stamina();
}

TEST_F(FightPage, ModuleButtonsAppearOnceOwned) {
  int openCount = 0;
  // SetWindow() returns the opener that it replaces, which is kept so that it can be put back
  // below.
  const CityModules::WindowOpener previousPatrol = CityModules::SetWindow(EModule::Patrol, [&] { ++openCount; });
  openPage();
  const Node moduleButtons = fightPageNode("GridBtnLeft");
  // Finds a button by its visible text and skips inactive ones. Returns an empty node, which
  // counts as false, if there is none.
  const auto button = [&](const std::string& name) {
    for (Node child = moduleButtons.firstChild(); child; child = child.next())
      if (child.active() && textOf(child, "Text") == name) return child;
    return Node();
  };
  EXPECT_FALSE(button("夜巡"));
  // The city is already open, so the button has to appear without reopening it.
  give(EModule::Patrol);
  runFrames(3);
  TimeUtils::HAS_SERVER_SYNC = false;
  tap(button("夜巡"));
  EXPECT_EQ(openCount, 0);
  EXPECT_TRUE(top(UILayer::tips)) << "a tip says that the server time is missing";
  TimeUtils::HAS_SERVER_SYNC = true;
  tap(button("夜巡"));
  EXPECT_EQ(openCount, 1);
  // Must run before the test ends, because the replacement refers to the local `openCount`.
  CityModules::SetWindow(EModule::Patrol, previousPatrol);

  tap(fightPageNode("Top/BtnOthers"));
  EXPECT_TRUE(fightPageNode("PanelOtherRoot").shown());
  pass(0.3f);
  // A tap on BtnBlack closes the panel again.
  tap(fightPageNode("PanelOtherRoot/BtnBlack"));
  EXPECT_FALSE(fightPageNode("PanelOtherRoot").shown());
}

} // namespace
