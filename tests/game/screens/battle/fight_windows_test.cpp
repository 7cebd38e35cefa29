// Tests of the pause window, the revive window and the result of a battle.
#include "engine/base/random.h"
#include "game/meta/progression/fight_system.h"
#include "game/screens/battle/ui_dead.h"
#include "game/screens/battle/ui_mission.h"
#include "game/screens/battle/ui_mission_end.h"
#include "game/screens/battle/ui_mission_word_panel.h"
#include "game/screens/battle/ui_pause.h"
#include "game/shell/pause_helper.h"
#include "tests/game/screens/battle/battle_screen_fixture.h"

#include <set>

using namespace engine;

namespace {

struct FightWindows : BattleScreenFixture {
  // Collects the text at `path` in each row, from first to last. All rows need a text there.
  static std::vector<std::string> texts(Node list, const char* path) {
    std::vector<std::string> texts;
    for (Node row = list.firstChild(); row; row = row.next()) texts.push_back(textAt(row, path));
    return texts;
  }
  // Taps random buttons with up to three fingers, except those that leave the battle or open the settings.
  static void tapRandomButtons(engine::Random& random) {
    std::vector<vec2> positions;
    for (const Ref<Button>& button : ui.findAll<Button>(false)) {
      const vec2 at = localToScreen(button->node, button->node.rect().centre());
      // A button counts only if a touch at its centre reaches it or something inside it, such as
      // its label. Buttons covered by another window are left out, as a player couldn't tap them.
      const Node hit = nodeAt(at);
      const std::string& name = button->node.name();
      const bool leaves = name == "BtnBack" || name == "BtnExit" || name == "BtnSetting";
      if (!leaves && (hit == button->node || hit.isBelow(button->node))) positions.push_back(at);
    }
    // With no button on the screen, nothing is touched, and no random index is drawn from an empty
    // list.
    for (int finger = 1; finger <= 3 && !positions.empty(); ++finger) {
      const vec2 at = positions[random.index(static_cast<uint32_t>(positions.size()))];
      // Began and Ended are drawn independently, so a finger may lift on another button than the
      // one it pressed, or lift without having pressed.
      input().touch(finger, random.unit() < 0.5f ? TouchPhase::Began : TouchPhase::Ended, at);
    }
  }
};

TEST_F(FightWindows, PauseWindowOpensOnceAndPausesBattle) {
  const Node display = UIMission::Show(scene)->root->node;
  runDisplayFrames(2);
  // Two fingers press the same button in the same frames, and `Show` is then called once more. All
  // of this must give one window.
  tapBoth(display.find("BtnPause"), display.find("BtnPause"));
  UIPause::Show(scene, false);
  ASSERT_EQ(windowCount(UILayer::viewTop), 1);
  EXPECT_TRUE(PauseHelper::isPausing());
  pass(0.5f);
  EXPECT_TRUE(tap(top(UILayer::viewTop), "BtnOk"));
  EXPECT_FALSE(PauseHelper::isPausing());

  UIMissionWordPanel::Show({1});
  // The second call must not add a second pause: closing the panel once has to let the battle
  // continue.
  UIMissionWordPanel::Show({1});
  EXPECT_TRUE(PauseHelper::isPausing());
  pass(0.5f);
  EXPECT_TRUE(tap(top(UILayer::view), "Bg/BtnClose"));
  EXPECT_FALSE(PauseHelper::isPausing());
}

TEST_F(FightWindows, PauseWindowListsSkillsAndStats) {
  setTable("SkillClass", "id class_name\n7 火\n8 冰\n");
  // Skills 2 and 3 share class 8 and make one row, which comes before the row of skill 1. Skill 5
  // has class 0 and gets no row.
  setTable("SkillSelect", "id Rarity Class Index\n1 1 7 0\n2 1 8 0\n3 1 8 1\n5 1 0 0\n");
  fight->Runtime.RuntimeChr = {{.ChrId = kHero, .List = {1, 5, 2, 3}}};
  // The cache is static, so values from other tests have to be cleared before some are set.
  DataTransfer::AttrCache = {};
  DataTransfer::AttrCache.Gun = 12500;
  DataTransfer::AttrCache.GunCrit = 0.18f;
  DataTransfer::AttrCache.GunCritDmg = 1.5f;
  DataTransfer::AttrCache.PeneCount = 2;
  // With `true`, the window has no buttons for leaving and for the settings. The tests that leave
  // the battle pass `false`.
  UIPause::Show(scene, true);
  pass(1);
  const Node window = top(UILayer::viewTop), list = window.find("Scroll View/Viewport/Content");
  EXPECT_FALSE(window.find("BtnBack").active() || window.find("BtnSetting").active());
  EXPECT_FALSE(list.find("TopChip").active());
  EXPECT_EQ(texts(list.find("GridSkill"), "name"), (std::vector<std::string>{"冰", "火"}));
  // 12500 is shown in units of 万 (10000), so 1.25万. Shares become percentages: 0.18 is 18% and 1.5
  // is 150%.
  EXPECT_EQ(texts(list.find("AttrGrid"), "Desc"), (std::vector<std::string>{"1.25万", "0", "0", "18%", "150%"}));
  EXPECT_EQ(texts(list.find("AttrGrid2"), "Desc").back(), "+2");
  EXPECT_EQ(list.find("AttrGrid2").childCount(), 6);
}

TEST_F(FightWindows, LeavingTheBattleNeedsConfirmation) {
  UIPause::Show(scene, false);
  pass(0.3f);
  const Node window = top(UILayer::viewTop);
  EXPECT_TRUE(tap(window, "BtnBack"));
  pass(0.4f);
  // Cancelling closes the dialog and keeps both the battle and the same pause window, so `window`
  // can be used again.
  EXPECT_TRUE(tap(top(UILayer::tips), "Bg/Grid/BtnCancel"));
  EXPECT_FALSE(scene->ended());
  EXPECT_TRUE(tap(window, "BtnBack"));
  pass(0.4f);
  EXPECT_TRUE(tap(top(UILayer::tips), "Bg/Grid/BtnOk"));
  EXPECT_TRUE(scene->ended());
  UIPause::Show(scene, false);
  runDisplayFrames(2);
  EXPECT_FALSE(top(UILayer::viewTop)) << "no pause window after the battle has ended";
}

TEST_F(FightWindows, LeavingAfterVictoryNeedsNoConfirmation) {
  // Set before the window opens. A single tap then ends the battle without a dialog.
  fight->Runtime.Won = true;
  UIPause::Show(scene, false);
  pass(0.3f);
  EXPECT_TRUE(tap(top(UILayer::viewTop), "BtnBack"));
  EXPECT_TRUE(scene->ended());
  runDisplayFrames(2);
}

TEST_F(FightWindows, ReviveIsFreeInEarlyMissions) {
  G::Cfg.revive = 2;
  Task<bool> revived = UIDead::Show(scene, 1);
  pass(0.3f);
  EXPECT_EQ(textAt(top(UILayer::view), "LeftCount"), "这一场还能复活1次");
  EXPECT_TRUE(tap(top(UILayer::view), "UIBtnFree"));
  EXPECT_TRUE(*revived.value());

  // From here on the free button is hidden and reviving takes an ad.
  fight->MissionId = 3;
  revived = UIDead::Show(scene, 1);
  pass(0.3f);
  const Node window = top(UILayer::view);
  EXPECT_FALSE(window.find("UIBtnFree").active());
  EXPECT_TRUE(tap(window, "UIBtnAd"));
  // The result of the tap doesn't matter, since the next line checks that the choice is still
  // open.
  tap(window, "BtnExit");
  EXPECT_FALSE(revived.done()) << "the exit button ignores taps during an ad";
  // A cancelled ad neither revives the hero nor closes the window. The exit button works again and
  // gives `false`.
  watchAd(false);
  EXPECT_FALSE(revived.done());
  EXPECT_TRUE(tap(window, "BtnExit"));
  EXPECT_FALSE(*revived.value());
}

TEST_F(FightWindows, ResultShowsRewardsThenButtons) {
  const std::vector<ItemStruct> rewards{{1, 2, 100}, {2, 4, 5}};
  const struct {
    bool won;
    EChallengeType type;
    std::vector<const char*> buttons;
  } cases[] = {{true, EChallengeType::None, {"UIBtnAd", "BtnAttr", "BtnBack"}},
               {false, EChallengeType::None, {"BtnAttr", "BtnBack"}},
               {true, EChallengeType::Gold, {"BtnAttr", "BtnBack"}},
               {true, EChallengeType::Endless, {"BtnSave", "BtnContinue"}},
               {false, EChallengeType::Endless, {"BtnAttr", "BtnBack"}}};
  for (const auto& c : cases) {
    const Task<UIMissionEndRet> result = UIMissionEnd::Show(c.won, c.type, scene, rewards);
    const Node window = top(UILayer::view);
    // The rewards are listed after 0.7 seconds, while the buttons are still hidden. They appear
    // within the next 1.6.
    pass(0.7f);
    EXPECT_EQ(window.find("List/Viewport/Content").childCount(), 2);
    EXPECT_FALSE(window.find("BtnBack").active() || window.find("BtnSave").active());
    pass(1.6f);
    // All five buttons are checked in each case, so one that should be hidden is noticed too.
    for (const char* button : {"UIBtnAd", "BtnAttr", "BtnBack", "BtnSave", "BtnContinue"})
      EXPECT_EQ(window.find(button).active(), std::ranges::count(c.buttons, std::string_view(button)) == 1) << button;
    // After a victory in endless mode there is no `BtnBack`, so `BtnSave` closes the window. It
    // has to close, or the next case would start on top of it.
    EXPECT_TRUE(tap(window, window.find("BtnBack").active() ? "BtnBack" : "BtnSave"));
    EXPECT_EQ(*result.value(), UIMissionEndRet::None);
  }
}

TEST_F(FightWindows, AdDoublesRewardsOnce) {
  // The cache is static, so it is filled here to show below that the ad uses it up.
  FightSystem::CacheMissionReward = {{0, 2, 100}};
  const Task<UIMissionEndRet> result = UIMissionEnd::Show(true, EChallengeType::None, scene, {{1, 2, 100}});
  pass(2);
  const Node window = top(UILayer::view);
  EXPECT_TRUE(tap(window, "UIBtnAd"));
  watchAd(true);
  EXPECT_FALSE(window.find("UIBtnAd").active());
  // With the cache empty and the button hidden, the rewards can't be doubled a second time.
  EXPECT_TRUE(FightSystem::CacheMissionReward.empty());
  pass(0.5f);
  EXPECT_TRUE(tap(window, "BtnBack"));
  // The window was closed with `BtnBack`, but the result still tells that the ad was watched.
  EXPECT_EQ(*result.value(), UIMissionEndRet::ClickAd);
}

// Taps random buttons while the hero levels up and dies again and again.
TEST_F(FightWindows, RandomTapsNeverLeaveTheBattleStuck) {
  constexpr int kMaxFrames = 60; // number of frames that may pass between a pause and the opening of its window
  // The hero dies 13 times in this test, so the revivals must not run out.
  G::Cfg.revive = 99;
  fight->SceneId = 1;
  fight->ReviveTotal = fight->FreeReroll = 99;
  fight->MissionWords = {1};
  scene->sceneName = ScenePath::FightScene;
  // The scene is made the current one before it starts, and is unloaded at the end of the test.
  G::SceneManager->CurrentScene = scene;
  scene->OnInit();
  engine::Random random;
  std::set<std::string> openedWindows;
  int framesWithoutWindow = 0;
  // 9000 frames are 150 seconds of battle.
  for (int frame = 0; frame < 9000; ++frame) {
    if (frame % 200 == 0) scene->OnEvent({EEventCommand::AddExp, 300});
    // First in frame 350, then every 700 frames. These frames are never multiples of 200, so a
    // death and a gain of experience don't fall into the same frame.
    if (frame % 700 == 350) scene->OnEvent({EEventCommand::Dead});
    tapRandomButtons(random);
    runDisplayFrames(1);
    const int windows = windowCount(UILayer::view) + windowCount(UILayer::viewTop);
    for (const UILayer layer : {UILayer::view, UILayer::viewTop})
      if (windowCount(layer)) openedWindows.insert(top(layer).name());
    ASSERT_TRUE(windows == 0 || PauseHelper::isPausing()) << "a window is open, but the battle is not paused";
    // Counts consecutive paused frames without a window. An open window or a running battle sets
    // it back to 0, so short gaps between windows are allowed.
    framesWithoutWindow = PauseHelper::isPausing() && windows == 0 ? framesWithoutWindow + 1 : 0;
    ASSERT_LT(framesWithoutWindow, kMaxFrames) << "the battle stays paused without an open window";
  }
  // Proves that the random taps reached all four windows. Without this check, the test could pass
  // with nothing ever opening.
  EXPECT_EQ(openedWindows, (std::set<std::string>{"UIDead", "UIMissionWordPanel", "UIPause", "UISkillSelect"}));
  // Fingers may still be pressed after the last frame, and the input is shared with later tests.
  for (const int finger : {1, 2, 3}) input().touch(finger, TouchPhase::Cancelled, {0, 0});
  G::SceneManager->UnloadCurrentScene();
}

} // namespace
