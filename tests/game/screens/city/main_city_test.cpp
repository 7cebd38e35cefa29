// Tests of the main city: pages, tabs, and the positions to which rewards fly.
#include "engine/draw/atlas.h"
#include "game/meta/data/module.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/city/ui_fight.h"
#include "game/shell/numbers.h"
#include "game/ui/widgets/ui_tips.h"
#include "testkit/late_game_record.h"
#include "testkit/within_time.h"
#include "tests/game/screens/city/city_fixture.h"

using namespace engine;

namespace {

// A mock page that records the calls of the main city.
struct MockPage : UIMainCityTab {
  // These are static because the city creates the page through a factory, and tests need no
  // instance to read or set them. They outlive a test, so MainCity's constructor resets them.
  static inline int redTipQueries = 0;
  static inline bool needsRedPoint = false;
  static inline std::string events;
  void Bind() override {}
  void OnAwake() {}
  // Returns whether the page's tab needs a red dot.
  bool NeedRedTip() override { return ++redTipQueries, needsRedPoint; }
  void onOpen() override { events += "open "; }
  void onSwitch(bool isOn, const std::any& param) override {
    // any_cast on a pointer returns null if the parameter is empty or not an int. A switch with 4
    // is logged as "on4 ", and one without a number as "on0 ".
    const int* item = std::any_cast<int>(&param);
    events += isOn ? "on" + std::to_string(item ? *item : 0) + " " : "off ";
  }
};

// Replaces the hero page with MockPage, so tests can follow the calls that the city makes to a
// page, in their order.
struct MainCity : CityFixture {
  MainCity() {
    Templates::define("Test/Page", R"(<box at="fill"/>)");
    windowTemplate<MockPage> = "Test/Page";
    CityModules::SetPage(EModule::Hero, [](Node parent) -> std::shared_ptr<UIMainCityTab> {
      return G::UIManager->ShowWidget<MockPage>(parent);
    });
    MockPage::redTipQueries = 0;
    MockPage::needsRedPoint = false;
    MockPage::events.clear();
  }
  ~MainCity() override { CityModules::SetPage(EModule::Hero, originalHeroPage_); }
  // This initializer runs before the constructor's body, so SetPage() returns the factory that was
  // set before the mock. If it ran later, the destructor would put the mock back.
  const CityModules::PageFactory originalHeroPage_ = CityModules::SetPage(EModule::Hero, nullptr);

  // Returns whether the page of `module` is the visible one.
  static bool showsPage(UIMainCity& city, EModule module) {
    // Visibility is judged by the page's opacity, because GetViewByModule() returns pages that
    // aren't the visible one as well.
    return city.GetViewByModule(module)->root->node.opacity() > 0;
  }
  static Node tabButton(int i) { return cityNode("Buttons/Btn" + std::to_string(i)); }
};

TEST_F(MainCity, LockedPagesOpenOnceOwned) {
  const auto city = openCity();
  EXPECT_TRUE(showsPage(*city, EModule::Battle));
  EXPECT_TRUE(tabButton(1).find("lock").active());
  tap(tabButton(1).find("btn"));
  // Both the tap and the direct call must be refused. The events show it: the page was opened and
  // switched off once with the city, and nothing was added since.
  city->SwitchToTab(EModule::Hero);
  EXPECT_TRUE(showsPage(*city, EModule::Battle));
  EXPECT_EQ(MockPage::events, "open off ");
  EXPECT_TRUE(ui.findDeep("UITips")) << "a tip says how to unlock the page";

  give(EModule::Hero);
  // No frame runs after give(), so the lock must already be gone when that call returns.
  EXPECT_FALSE(tabButton(1).find("lock").active());
  tap(tabButton(1).find("btn"));
  pass(0.3f);
  EXPECT_TRUE(showsPage(*city, EModule::Hero));
  EXPECT_FALSE(showsPage(*city, EModule::Battle));
  EXPECT_EQ(textOf(tabButton(1), "txt"), "英雄");
  // The hero page is already open, yet the parameter 4 must still reach it. This adds "on4 "
  // without another "off ".
  GameEventCenter::Send(GameEvent::SwitchToTab, UIMainCity::OnSwitchTabParams{EModule::Hero, 4});
  EXPECT_EQ(MockPage::events, "open off on0 on4 ");
  // `errors[0]` is evaluated only if the check fails, and then the list isn't empty.
  EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(MainCity, TabsFillTheScreenWidth) {
  give(EModule::Hero);
  const auto city = openCity();
  // The device info is shared with other tests, so it is saved here and restored at the end.
  const DeviceInfo before = device().info;
  for (const EModule chosen : {EModule::Battle, EModule::Hero}) {
    city->SwitchToTab(chosen);
    // The screen changes only after the hero tab is chosen, so the layout has to adapt to a new
    // width with that tab selected.
    if (chosen == EModule::Hero) device().info = {.width = 1440, .height = 1920, .safeArea = {0, 0, 1440, 1920}};
    pass(0.5f);
    // Sums up the widths from the left. Each tab must start where the previous one ends, and the
    // total must equal the width of the city.
    float left = 0;
    for (int i = 0; i < 5; ++i) {
      EXPECT_NEAR(tabButton(i).anchoredPosition().x, left, 0.01f);
      left += tabButton(i).width();
    }
    EXPECT_NEAR(left, city->root->node.width(), 0.01f);
    // The selected tab is wider than the others. Hero is tab 1 and Battle is tab 2, so tab 0 is
    // never the selected one here.
    EXPECT_GT(tabButton(chosen == EModule::Hero ? 1 : 2).width(), tabButton(0).width());
    const Node page = city->GetViewByModule(chosen)->root->node;
    EXPECT_NEAR(page.worldPosition().x, 0, 0.01f) << "the selected page is in view";
    EXPECT_NEAR(page.width(), city->root->node.width(), 0.01f);
  }
  device().info = before;
}

TEST_F(MainCity, PageStaysInViewWhileTheWindowGrows) {
  const auto city = openCity();
  const DeviceInfo before = device().info;
  const Node page = city->GetViewByModule(EModule::Battle)->root->node;
  // The window grows twice and then shrinks below its first width in this list. The position is
  // checked on every frame, because a page that jumps and returns would pass a check at the end.
  for (const int width : {1440, 2880, 1080}) {
    device().info = {.width = width, .height = 2160, .safeArea = {0, 0, width, 2160}};
    for (int frame = 0; frame < 30; ++frame) {
      runFrames(1);
      EXPECT_NEAR(page.worldPosition().x, 0, 1) << width << ", frame " << frame;
    }
  }
  device().info = before;
}

TEST_F(MainCity, ManyEventsUpdateRedPointsOnce) {
  give(EModule::Hero);
  openCity();
  // Reset after the city has opened, so that queries made while opening don't count.
  MockPage::redTipQueries = 0;
  MockPage::needsRedPoint = true;
  // These 100 changes and the two events below must lead to a single query, so the city has to
  // collect them and update later.
  for (int i = 0; i < 100; ++i) give(EValueType::Gold);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Hero);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Patrol);
  runFrames(2);
  EXPECT_EQ(MockPage::redTipQueries, 1);
  EXPECT_TRUE(tabButton(1).find("red").active());
  UIMainCity::Inst()->SwitchToTab(EModule::Hero);
  // `needsRedPoint` is still true, so the dot is hidden only because the page is open.
  EXPECT_FALSE(tabButton(1).find("red").active()) << "the open page has no red dot";
}

TEST_F(MainCity, EveryRewardHasAFlightTarget) {
  EXPECT_EQ(UIMainCity::GetModulePos(EModule::Chip), vec3(0)) << "no city is open";
  give(EModule::Challenge);
  openCity();
  // Compares positions. Modules that are reached through the same button must return exactly the
  // same point.
  const auto haveSameTarget = [](EModule a, EModule b) {
    return UIMainCity::GetModulePos(a) == UIMainCity::GetModulePos(b);
  };
  EXPECT_TRUE(haveSameTarget(EModule::Chip, EModule::PowerUp));
  EXPECT_TRUE(haveSameTarget(EModule::Expedition, EModule::Challenge));
  EXPECT_TRUE(haveSameTarget(EModule::Bag, EModule::Achievement)) << "both are in the menu";
  EXPECT_FALSE(haveSameTarget(EModule::Bag, EModule::Challenge));
  // Goes through the whole table, so a new module without a flight target fails here with its id.
  for (const ItemsDeploy* module : ItemsDeploy::GetListByCategory(EItemCategory::Module))
    EXPECT_NE(UIMainCity::GetModulePos(static_cast<EModule>(module->id)), vec3(0)) << module->id;
  EXPECT_NE(UIMainCity::GetCurrencyPos(2), vec3(0));
  EXPECT_NE(UIMainCity::GetCurrencyPos(1), vec3(0)) << "experience flies to the level bar";
  // The zero vector means that there is no target, as for this currency.
  EXPECT_EQ(UIMainCity::GetCurrencyPos(3), vec3(0));
  EXPECT_TRUE(errors.empty()) << errors[0];
}

// Uses CityFixture and not MainCity, so the city has its real hero page and not the mock.
TEST_F(CityFixture, PagesKeepTheirPicturesLoaded) {
  Player::m_data = LateGameRecord();
  PlayerSystem::LoginFixData();
  const auto city = openCity();
  const auto turnThroughPages = [&] {
    for (const EModule page : {EModule::Shop, EModule::Hero, EModule::Gun, EModule::PowerUp, EModule::Battle}) {
      city->SwitchToTab(page);
      pass(0.5f);
    }
  };
  turnThroughPages();
  // The first round may load pictures. The second visits the same pages, so it must leave the
  // counter unchanged.
  const uint32_t changesBefore = pageChanges;
  turnThroughPages();
  EXPECT_EQ(pageChanges, changesBefore) << "the city's pages evict each other's pictures";
}

TEST_F(CityFixture, EveryFrameTakesUnder8Ms) {
  Player::m_data = LateGameRecord();
  PlayerSystem::LoginFixData();
  UITips::Show("夜"); // loads fonts and number formats, as the loading screen does
  Numbers::CurrentSymbols();
  pass(0.5f);
  G::UIManager->Clear();
  runFrames(2);

  std::shared_ptr<UIMainCity> city;
  float slowestFrame = 0;
  std::string report;
  // Runs one step and takes the longest of its frames. Every step goes into the report, so a
  // failure shows which one was slow, while only the slowest decides the result.
  const auto measure = [&](const std::string& step, auto&& action) {
    const float milliseconds = longestFrame(40, action);
    slowestFrame = std::max(slowestFrame, milliseconds);
    report += step + " " + std::to_string(milliseconds) + "\n";
  };
  measure("opening", [&] { city = UIMainCity::Show(); });
  for (const EModule page : {EModule::Shop, EModule::Hero, EModule::Gun, EModule::PowerUp, EModule::Battle})
    measure(std::string(enumName(page)), [&] { city->SwitchToTab(page); });
  // The loop above ends with Battle, so the missions are changed while the fight page is in view.
  const auto fightPage = std::static_pointer_cast<UIFight>(city->GetViewByModule(EModule::Battle));
  for (const int mission : {17, 5})
    measure("mission " + std::to_string(mission), [&] { fightPage->DelaySwitchToIdx(true, mission); });
  measure("a reward", [] { give(EValueType::Gold); });
  measure("another difficulty", [] { StageSystem::RpcChangeDifficult(EDifficult::Hard); });
  EXPECT_TRUE(withinTime(slowestFrame, 8)) << report;
  // Stores the times in the test's result even if the check passes.
  RecordProperty("milliseconds", report);
}

} // namespace
