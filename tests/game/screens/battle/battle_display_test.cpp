// Tests of the windows above a running battle: head-up display, controls and notices.
#include "engine/device/device.h"
#include "engine/draw/atlas.h"
#include "engine/draw/camera.h"
#include "game/combat/presentation/camera.h"
#include "game/screens/battle/ui_battle.h"
#include "game/screens/battle/ui_mission.h"
#include "game/screens/battle/ui_notice.h"
#include "game/screens/battle/ui_screen_blood.h"
#include "game/shell/data_transfer.h"
#include "game/ui/model/ui_image.h"
#include "tests/game/screens/battle/battle_screen_fixture.h"

using namespace engine;

namespace {

struct BattleDisplay : BattleScreenFixture {
  // Kept so that the tests can call the update methods that a running battle would call.
  std::shared_ptr<UIMission> display;

  // Opens the display for a mode and returns its node. Type and difficulty are written to the
  // saved fight before `Show`, since the scene shares that fight. A display from an earlier call
  // is closed first, which makes its nodes unusable.
  Node open(EChallengeType type = EChallengeType::None, int difficult = 1) {
    if (display) display->close();
    fight->Type = type;
    fight->Difficult = difficult;
    display = UIMission::Show(scene);
    runDisplayFrames(1);
    return display->root->node;
  }
  ~BattleDisplay() override {
    // Both lists are static, so arrows and clicks left here would turn up in the next test.
    DataTransfer::DropItemArrows.clear();
    DataTransfer::ToBattleEvents.clear();
  }
};

TEST_F(BattleDisplay, HeartsShowFullEmptyAndExtraHealth) {
  const Node hearts = open().find("Hearts");
  // Health 2 of 3 plus 1 extra gives four hearts: children 0 and 1 are full, 2 is empty and drawn
  // black, 3 is the extra one.
  display->UpdateHp(2, 3, 1);
  runDisplayFrames(2);
  ASSERT_EQ(hearts.childCount(), 4);
  EXPECT_EQ(hearts.child(1).get<UIImage>()->color, vec4(1));
  EXPECT_EQ(hearts.child(2).get<UIImage>()->color, vec4(0, 0, 0, 1));
  EXPECT_EQ(hearts.child(3).get<UIImage>()->picture->name, "heart_extra");
  // Kept to compare node identity: a rebuilt heart would be a different node, even if it looked
  // the same.
  const Node before = hearts.child(0);
  display->UpdateHp(2, 3, 1);
  runDisplayFrames(2);
  EXPECT_EQ(hearts.child(0), before) << "unchanged hearts are not rebuilt";

  // Health above the maximum still gets its hearts: 9 of 4 shows nine.
  display->UpdateHp(9, 4, 0);
  runDisplayFrames(2);
  ASSERT_EQ(hearts.childCount(), 9);
  // The right edge of the last heart has to meet the right edge of the row, so that nine hearts
  // don't run out of it.
  const float right = hearts.child(8).worldPosition().x + hearts.child(8).rect().max.x;
  EXPECT_NEAR(right, hearts.toWorld(vec3(hearts.rect().max, 0)).x, 1);
}

TEST_F(BattleDisplay, EachModeShowsItsOwnTimer) {
  Node node = open(EChallengeType::Slime);
  const struct {
    float secondsSpent;
    const char* text;
  } timers[] = {{0.5f, "00:59"}, {30, "00:30"}, {75, "00:00"}};
  for (const auto& timer : timers) {
    display->UpdateMissionTimer(timer.secondsSpent, 60, true);
    runDisplayFrames(1);
    EXPECT_EQ(textAt(node, "Countdown/Time"), timer.text);
  }
  EXPECT_FALSE(node.find("WaveSlider").active());

  node = open(EChallengeType::Endless, 3);
  display->UpdateTimerEndless(290, 300);
  runDisplayFrames(1);
  EXPECT_EQ(textAt(node, "Time"), "00:14:30") << "the timer stops until the boss is killed";
  // Both calls pass the same times, so the boss alone makes the difference. At difficulty 3 the
  // timer then reaches 3 × 300 = 900 seconds, or 15 minutes.
  statistics->KillBoss = 1;
  display->UpdateTimerEndless(290, 300);
  runDisplayFrames(1);
  EXPECT_EQ(textAt(node, "Time"), "00:15:00");

  node = open(EChallengeType::Daily);
  display->UpdateMissionTimer(30, 60, false);
  EXPECT_TRUE(node.find("WaveSlider_Boss3").active());
  EXPECT_FALSE(node.find("WaveSlider").active() || node.find("Time").active());
  // Half of the time has passed: 30 / 60.
  EXPECT_FLOAT_EQ(node.find<UISlider>("WaveSlider_Boss3")->value, 0.5f);
}

TEST_F(BattleDisplay, TiredHeroShowsItsPenalties) {
  fight->ChrList[0].Weak = 1.2f; // speed and damage are divided by 2.2
  const Node node = open();
  EXPECT_EQ(textAt(node, "Weak/title"), "困意：120%");
  // The loss is 1 - 1 / 2.2 = 0.545, which is shown as 55%.
  EXPECT_EQ(textAt(node, "Weak/speed"), "移动速度-55%");
  EXPECT_EQ(textAt(node, "Weak/damage"), "伤害-55%");
}

TEST_F(BattleDisplay, ShieldStatusAndButtonFollowTheValues) {
  const Node node = open();
  // No shield left of 2, and 12.46 seconds to wait, which the text rounds to one decimal.
  display->UpdateShield(0, 2, 12.46f);
  runDisplayFrames(1);
  EXPECT_EQ(textAt(node, "Status/Shield/txt"), "12.5秒");
  EXPECT_TRUE(node.find("Status/Shield/ShieldBreak").active());
  // With no time left to wait, the text disappears but the status stays. A maximum of 0, as in the
  // next call, hides the whole status.
  display->UpdateShield(1, 2, 0);
  EXPECT_FALSE(node.find("Status/Shield/txt").active());
  display->UpdateShield(0, 0, 0);
  EXPECT_FALSE(node.find("Status/Shield").active());

  // The button needs a maximum above 0, no shield left and more than 1 health. The three hidden
  // cases each change one value of the first.
  const struct {
    int shield, maxShield, hp;
    bool shown;
  } cases[] = {{0, 1, 3, true}, {1, 1, 3, false}, {0, 0, 3, false}, {0, 1, 1, false}};
  for (const auto& c : cases) {
    display->UpdateManualShield(c.shield, c.maxShield, c.hp);
    EXPECT_EQ(node.find("ManualShield").active(), c.shown) << c.shield << c.maxShield << c.hp;
  }
}

TEST_F(BattleDisplay, EachSkillHasOneStatusIcon) {
  setTable("Hero/HeroSkill", "id SkillId Icon\n1 77 g-dynamite\n");
  const Node icons = open().find("SkillStatus");
  // The table has no row for skill 78, so it gets no icon. The two calls for 77 share one icon,
  // which counts them.
  for (const int skill : {77, 77, 78}) display->AddHeroSkillStatusIcon(skill);
  ASSERT_EQ(icons.childCount(), 1);
  EXPECT_EQ(textAt(icons.child(0), "txt"), "X2");
  // Progress replaces the count in the same text: 1 of 3 needed.
  display->UpdateSkillDebrisIcon(77, {.needCount = 3, .currCount = 1});
  EXPECT_EQ(textAt(icons.child(0), "txt"), "1/3");
}

TEST_F(BattleDisplay, SkillButtonIgnoresRepeatedTaps) {
  const auto controls = UIBattle::Show();
  controls->InitSkill(5, "g-dynamite");
  const Node button = controls->root->node.find("IconSkill");
  // No battle takes the events out of the list, so its size is the number of accepted taps.
  const auto clickCount = [] { return DataTransfer::ToBattleEvents.size(); };
  for (int i = 0; i < 3; ++i) player::tap(button);
  EXPECT_EQ(clickCount(), 1u);
  // Long enough for the button to accept taps again.
  pass(2.1f);
  player::tap(button);
  EXPECT_EQ(clickCount(), 2u);

  controls->SetSkillCDAuto(1, 4);
  EXPECT_TRUE(button.find("effect").active()) << "a manual skill ignores the cool-down of automatic ones";
  // The ring is filled by the share of the time that has passed, 1 / 4. At 4 / 4 the skill is
  // ready again.
  controls->SetSkillCD(1, 4);
  EXPECT_FLOAT_EQ(button.find<UIImage>("progress/pro")->amount, 0.25f);
  controls->SetSkillCD(4, 4);
  EXPECT_TRUE(button.find("effect").active());
}

TEST_F(BattleDisplay, ArrowsPointToItemsOffScreen) {
  const Node camera = makeNode("Camera", world);
  camera.setLocalPosition({0, 0, -10});
  // The items at distance 30 are far outside this view, and the one at (2, 2) at the end of the
  // test is inside.
  camera.add<Camera>()->half = 10;
  camera.add<Combat::MainCamera>();
  const auto controls = UIBattle::Show();
  const Node node = controls->root->node;
  // The arrow is added behind the existing children, so this number is also its index.
  const int childCountWithoutArrows = node.childCount();
  // Both screens have the same size in UI units, so the arrows must have the same positions on both.
  for (const int width : {720, 1440}) {
    DeviceInfo& info = device().info;
    info.width = width;
    info.height = 2 * width;
    info.safeArea = vec4(0, 0, info.width, info.height);
    // The scale depends on the screen size and has to be computed again after the change.
    ScreenScaleHelper::Inst->Init();
    // The canvas is 1080 × 2160 units, and positions count from its centre, so the edges are at
    // ±540 and ±1080. The arrows keep 250 units from the top and 150 from the other edges; the top
    // one is at 1080 - 250 = 830.
    const struct {
      // `item` is the item's position in the battle. `angle` and `position` are those of the arrow that points to it.
      vec3 item;
      float angle;
      vec2 position;
    } cases[] = {{{0, 30, 0}, 0, {0, 1080 - 250}},
                 {{0, -30, 0}, 180, {0, 150 - 1080}},
                 {{30, 0, 0}, -90, {540 - 150, 0}},
                 {{-30, 0, 0}, 90, {150 - 540, 0}}};
    for (const auto& c : cases) {
      DataTransfer::DropItemArrows = {{1, c.item}}; // replaces the previous arrow
      runDisplayFrames(2);
      ASSERT_EQ(node.childCount(), childCountWithoutArrows + 1);
      const Node arrow = node.child(childCountWithoutArrows);
      EXPECT_TRUE(arrow.active());
      // Signs are ignored because 180° and -180° are the same rotation. The position tells left
      // from right.
      EXPECT_NEAR(std::abs(arrow.find("Arrow").localAngles().z), std::abs(c.angle), 0.1f);
      EXPECT_NEAR(glm::distance(arrow.anchoredPosition(), c.position), 0, 1)
          << arrow.anchoredPosition().x << " " << arrow.anchoredPosition().y;
    }
  }
  DataTransfer::DropItemArrows = {{1, {2, 2, 0}}};
  runDisplayFrames(2);
  // The arrow's node may remain, but it must be hidden.
  EXPECT_FALSE(node.child(childCountWithoutArrows).active()) << "no arrow for an item on the screen";
  // The camera was created in the world and not below a window, so closing windows wouldn't remove
  // it.
  camera.destroy();
}

TEST_F(BattleDisplay, NewNoticeReplacesTheLast) {
  UINotice::Show("精英");
  pass(1.5f);
  UINotice::Show("首领");
  runDisplayFrames(2);
  ASSERT_EQ(windowCount(UILayer::tips), 1);
  EXPECT_EQ(textAt(top(UILayer::tips), "Root/Text"), "首领");
  // The first notice is now about 3.5 seconds old and the second about 2. If the first one's end
  // still counted, the window would be gone already.
  pass(2);
  EXPECT_EQ(windowCount(UILayer::tips), 1) << "a new notice has its own duration";
  pass(0.4f);
  EXPECT_EQ(windowCount(UILayer::tips), 0);
}

TEST_F(BattleDisplay, VictoryPreloadsTheResultWindowBackground) {
  const Picture& sky = *findPicture("UIMissionEnd/sky-dawn");
  // Looks at the atlas page that contains the picture, since pages are loaded and freed as a
  // whole.
  const auto isLoaded = [&] { return sky.atlas->pages[sky.page].state == AtlasPage::Resident; };
  const auto battleDisplay = FightScreens::Display(scene);
  runDisplayFrames(3);
  EXPECT_FALSE(isLoaded());
  // An event carries its value as a float, so the notice's enumerator has to be converted.
  battleDisplay->OnEvent({EEventCommand::BattleNotice, static_cast<float>(EBattleNotice::Sunrise)});
  runDisplayFrames(3);
  EXPECT_TRUE(isLoaded());
  freeUnusedPages(); // as when a notice closes
  runDisplayFrames(3);
  // No result window shows the picture yet, so the page survives only if the display itself keeps
  // it in use.
  EXPECT_TRUE(isLoaded());
}

TEST_F(BattleDisplay, EachHitRestartsTheFlash) {
  const auto flash = UIScreenBlood::Show();
  const auto alpha = [&] { return flash->root->node.get<UIImage>()->Alpha(); };
  EXPECT_EQ(alpha(), 0);
  flash->onHit();
  pass(0.4f);
  // The checks below come 0.4, 1.0 and 1.6 seconds after this second hit, and the expected values
  // are full, half and zero. Counted from the first hit, the flash would be further along at each
  // check.
  flash->onHit();
  pass(0.4f);
  EXPECT_EQ(alpha(), 1);
  pass(0.6f);
  EXPECT_NEAR(alpha(), 0.5f, 0.05f);
  pass(0.6f);
  EXPECT_EQ(alpha(), 0);
}

} // namespace
