// Tests of the windows that open over the main city.
#include "engine/draw/atlas.h"
#include "engine/draw/sprite.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/chip_system.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/level_system.h"
#include "game/meta/progression/power_system.h"
#include "game/screens/city/ui_buy_power.h"
#include "game/screens/city/ui_change_gun.h"
#include "game/screens/city/ui_chip_equip.h"
#include "game/screens/city/ui_difficult_select.h"
#include "game/screens/city/ui_floating_tips_power.h"
#include "game/screens/city/ui_hero_level_up.h"
#include "game/screens/city/ui_hero_star_up.h"
#include "game/screens/city/ui_level_up.h"
#include "game/screens/city/ui_reward_hero_gun.h"
#include "tests/game/screens/city/city_fixture.h"

using namespace engine;

namespace {

using CityWindows = CityFixture;

// Counts the direct children of a layer, which are its open windows.
int windowCount(UILayer layer) { return G::UIManager->GetLayerRect(layer).childCount(); }

TEST_F(CityWindows, LevelUpWindowCanAlwaysBeClosed) {
  UILevelUp::ShowInQueue(7, {{0, 2, 600}, {0, 987654, 1}});
  // Both level-ups are queued at once, but only the first may show: one window with the mark 7.
  // The second has no rewards and must still appear later.
  UILevelUp::ShowInQueue(8, {});
  pass(0.3f);
  ASSERT_EQ(windowCount(UILayer::viewTop), 1);
  EXPECT_EQ(textOf(top(UILayer::viewTop), "LevelMark/Lv"), "7");
  // The buttons are still hidden 0.3 s after the start. The test waits 1.6 s more before it taps
  // OK, because tap() fails on a button that can't be tapped.
  EXPECT_FALSE(top(UILayer::viewTop).find("BtnGrid").active());
  pass(1.6f);
  tap(top(UILayer::viewTop).find("BtnGrid/UIBtnOk"));
  pass(2);
  // Another window can lie on top before the next level-up window does. Its OK button is tapped
  // until a window with a LevelMark is on top, at most three times, so that a window that stays
  // open can't cause an endless loop.
  for (int i = 0; i < 3 && !top(UILayer::viewTop).find("LevelMark"); ++i) tap(top(UILayer::viewTop).find("Bg/BtnOk"));
  pass(1.5f);
  EXPECT_EQ(textOf(top(UILayer::viewTop), "LevelMark/Lv"), "8");
}

TEST_F(CityWindows, AdDoublesLevelRewardsOnce) {
  UILevelUp::ShowInQueue(2, {{0, 2, 600}});
  pass(2);
  const Node popup = top(UILayer::viewTop);
  const int before = ItemsSystem::GetItemCount(EValueType::Diamond);
  // The handlers are run directly, with no frame in between, so the ad button is clicked twice and
  // OK once before the UI can react. Only one dialog may result.
  popup.find<UIButton>("BtnGrid/UIBtnAd")->clicks.run({});
  popup.find<UIButton>("BtnGrid/UIBtnAd")->clicks.run({});
  popup.find<UIButton>("BtnGrid/UIBtnOk")->clicks.run({});
  pass(0.5f);
  ASSERT_EQ(windowCount(UILayer::tips), 1) << "expected one ad dialog";
  tap(top(UILayer::tips).find("Bg/Grid/BtnOk"));
  // Measures the gain right after the dialog is confirmed. The same difference is taken again one
  // second later, so a second reward that arrives late would make the two values differ.
  const int singleReward = ItemsSystem::GetItemCount(EValueType::Diamond) - before;
  EXPECT_GT(singleReward, 0);
  pass(1);
  EXPECT_EQ(ItemsSystem::GetItemCount(EValueType::Diamond) - before, singleReward);
}

TEST_F(CityWindows, StaminaPurchasesHaveADailyLimit) {
  give(EValueType::Diamond, 1000);
  UIBuyPower::Show();
  pass(0.3f);
  const Node window = top(UILayer::view);
  EXPECT_EQ(textOf(window, "Bg/Btns/BtnOk/Text"), "20");
  const int before = PowerSystem::GetCurrPower();
  // Five clicks may count as only three purchases of 30, so the gain is 90 and not 150. Afterwards
  // the button for diamonds is hidden, while the ad button is still offered and the Over node
  // stays hidden.
  for (int i = 0; i < 5; ++i) window.find<UIButton>("Bg/Btns/BtnOk")->clicks.run({});
  EXPECT_EQ(PowerSystem::GetCurrPower() - before, 3 * 30);
  EXPECT_FALSE(window.find("Bg/Btns/BtnOk").active());
  EXPECT_TRUE(window.find("Bg/Btns/UIBtnAd").active());
  EXPECT_FALSE(window.find("Bg/Over").active());
}

TEST_F(CityWindows, DoubleTapBuysOnce) {
  give(EValueType::Diamond, 1000);
  UIBuyPower::Show();
  pass(0.3f);
  const int before = PowerSystem::GetCurrPower();
  const Node buy = top(UILayer::view).find("Bg/Btns/BtnOk");
  // The gain is always measured from the start: 30 after the first round and 60 after the second.
  // The second round proves that the button works again once the window on top has been closed.
  for (const int purchase : {1, 2}) {
    for (int i = 0; i < 4; ++i) player::tap(buy); // four taps within 0.12 s must buy only once
    EXPECT_EQ(PowerSystem::GetCurrPower() - before, purchase * 30);
    pass(0.5f);
    tap(top(UILayer::viewTop).find("Bg/BtnOk"));
    pass(0.3f);
  }
}

// If the player confirms before the list of guns is filled, the window chooses a gun that no other hero uses. A gun in
// use can't be confirmed.
TEST_F(CityWindows, GunsOfEndlessHeroesCannotBeChosen) {
  // Picks items by their position in the category's list, so the test needs no fixed ids but
  // relies on the order of the list.
  const auto item = [](EItemCategory category, std::size_t index) {
    return ItemsDeploy::GetListByCategory(category)[index];
  };
  for (const std::size_t index : {0, 1, 2}) give(item(EItemCategory::Gun, index)->id);
  EndlessStruct& endless = EndlessSystem::GetData();
  endless.mid = std::make_unique<FightStruct>();
  // The two heroes hold the guns at index 0 and 1. Of the three guns given above, only the one at
  // index 2 is left. Heroes refer to their gun by table id, whereas `endless.gun` below takes an
  // item id.
  for (const std::size_t index : {0, 1}) {
    FightChrData& hero = endless.mid->ChrList.emplace_back();
    hero.ChrId = item(EItemCategory::Hero, index)->tableId;
    hero.GunId = item(EItemCategory::Gun, index)->tableId;
  }
  endless.gun = item(EItemCategory::Gun, 0)->id;
  const Task<int> chosen = UIChangeGun::Show(EndlessSystem::GetCurGun(), true, true);
  const Node window = top(UILayer::viewTop);
  // No frame has run since Show(), so this is the case in which the player confirms before the
  // list is filled.
  window.find<UIButton>("Bg/BtnOk")->clicks.run({});
  // The test must stop here if the task isn't done, because the next line reads its value.
  ASSERT_TRUE(chosen.done());
  EXPECT_EQ(*chosen.value(), item(EItemCategory::Gun, 2)->id) << "the first gun that no hero of the run uses";
  const Task<int> usedGunChoice = UIChangeGun::Show(EndlessSystem::GetCurGun(), true, true);
  pass(0.5f);
  // By now the list is filled. Its first entry is expected to be a gun in use, so tapping OK must
  // leave the task unfinished.
  tap(top(UILayer::viewTop).find("Bg/ScrollView/Viewport/Content").child(0));
  tap(top(UILayer::viewTop).find("Bg/BtnOk"));
  EXPECT_FALSE(usedGunChoice.done());
}

TEST_F(CityWindows, ChipWindowClosesWhenItsChipDisappears) {
  const std::vector<ItemStruct> chip = ItemsSystem::AddItem(EReason::GM, EValueType::Chip, 1, 12, 2);
  // Stops the test before `chip[0]` is read from an empty list.
  ASSERT_EQ(chip.size(), 1u);
  UIChipEquip::Show(chip[0].eid);
  pass(0.3f);
  ASSERT_EQ(windowCount(UILayer::view), 1);
  // The window was opened with the eid of a chip that the new data doesn't contain. The click on
  // the lock button below must make the window close instead of working on the missing chip.
  Player::m_data = PlayerSystem::Create(); // other player data is loaded, without the chip
  PlayerSystem::LoginFixData();
  top(UILayer::view).find<UIButton>("Bg/BtnLock")->clicks.run({});
  runFrames(2);
  EXPECT_EQ(windowCount(UILayer::view), 0);
}

TEST_F(CityWindows, NewChipEffectUnlocksASlotImmediately) {
  give(EValueType::ChipRefiningItem);
  const int chip = ItemsSystem::AddItem(EReason::GM, EValueType::Chip, 1, 14, 4).at(0).eid;
  // These are the known chip effects, one less than the third slot requires.
  ChipSystem::GetData().libs = {14, 11, 12, 13, 21, 22, 23, 31, 32};
  UIChipEquip::Show(chip);
  pass(0.3f);
  // Index 2 is the third slot. Its lock node is looked up once and checked before and after, so
  // the open window itself has to change.
  const Node lock = top(UILayer::view).find("Bg/Top/Grid").child(2).find("Lock");
  EXPECT_TRUE(lock.active());
  // Nine effects are known so far. The new one has to be the tenth for the slot to unlock, and the
  // window gets only two frames to show it.
  EXPECT_EQ(ChipSystem::RpcRandomChipWord(chip), 1);
  runFrames(2);
  EXPECT_FALSE(lock.active());
}

TEST_F(CityWindows, StaminaBubbleShowsTheRecoveryTime) {
  give(EValueType::Power, PowerSystem::GetMaxPower());
  UIFloatingTipsPower::Show();
  // The second call must not add another bubble: one window is expected in the layer.
  UIFloatingTipsPower::Show();
  runFrames(2);
  ASSERT_EQ(windowCount(UILayer::tips), 1);
  EXPECT_EQ(textOf(top(UILayer::tips), "Text"), "咖啡满了");
  // Show() isn't called again, so the open bubble has to switch to the text with the recovery time
  // by itself within 0.6 s.
  PowerSystem::CostPower(10);
  pass(0.6f);
  EXPECT_TRUE(textOf(top(UILayer::tips), "Text").starts_with("下一杯咖啡："));
}

TEST_F(CityWindows, OnlyUnlockedDifficultiesCanBeSelected) {
  give(EModule::HardMode);
  UIDifficultSelect::Show();
  pass(0.3f);
  const Node window = top(UILayer::view);
  EXPECT_FALSE(window.find("Bg/Grid/Normal/BtnOk").active()) << "the current difficulty has no button";
  // Passes if the tap fails or if the difficulty stays the same. The locked button may therefore
  // react to a tap, as long as it doesn't select Evil.
  EXPECT_FALSE(player::tap(window.find("Bg/Grid/Evil/BtnOk")) && StageSystem::GetCurDifficult() == EDifficult::Evil);
  // One tap both selects the difficulty and closes the window, as the next two checks expect.
  tap(window.find("Bg/Grid/Hard/BtnOk"));
  EXPECT_EQ(StageSystem::GetCurDifficult(), EDifficult::Hard);
  EXPECT_EQ(windowCount(UILayer::view), 0);
}

TEST_F(CityWindows, StarUpShowsOnlyIncreasedLevelLimits) {
  // The level limit grows from 4 to 5 stars but not from 5 to 6. All three windows must agree on
  // this.
  for (const auto& [star, limitGrows] : {std::pair{4, true}, {5, false}}) {
    ItemsSystem::GetItem(601)->ra = star;
    // The star is set first, because the limit is looked up for the hero as it is now. At that
    // limit, the level-up window has to say whether another star helps.
    ItemsSystem::GetItem(601)->lv = HeroSystem::GetMaxLevelLimit(601);
    UIHeroStarUp::Show(601);
    UIHeroLevelUp::Show(601);
    UIRewardHeroGun::Show(601, true, star + 1);
    pass(2);
    EXPECT_EQ(ui.findDeep("UIHeroStarUp").find("Bg/MaxLabel/Right").shown(), limitGrows) << star;
    EXPECT_EQ(ui.findDeep("UIRewardHeroGun").find("HeroStar/MaxLabel/Right").shown(), limitGrows) << star;
    // The level-up window may mention a star-up ("升星") only if the next star raises the limit.
    EXPECT_EQ(textOf(ui.findDeep("UIHeroLevelUp"), "Bg/Bottom/Text").find("升星") != std::string::npos, limitGrows)
        << star;
    // The windows are removed before the next round, so that findDeep() can't return those of the
    // previous star.
    G::UIManager->Clear();
    runFrames(2);
  }
}

TEST_F(CityWindows, NewGunIsLoadedBeforeItAppears) {
  UIRewardHeroGun::Show(509, true, 0);
  // Advances one frame at a time and stops at the first frame with the window, for at most 30
  // frames. A longer step could miss the moment when the gun is still invisible.
  for (int i = 0; i < 30 && windowCount(UILayer::viewTop) == 0; ++i) runFrames(1);
  const Node gun = top(UILayer::viewTop).find("modelIcon");
  EXPECT_EQ(gun.opacity(), 0);
  const Picture* const picture = gun.get<Image>()->picture;
  ASSERT_TRUE(picture);
  // The atlas page must already be loaded while the opacity is 0, so the gun never fades in
  // without its picture.
  EXPECT_EQ(picture->atlas->pages[picture->page].state, AtlasPage::Resident) << picture->atlas->name;
}

} // namespace
