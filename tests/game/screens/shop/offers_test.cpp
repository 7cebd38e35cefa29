// Tests of the shop's windows: repeated taps, and offers that expire while a window is open.
#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/player_system.h"
#include "game/meta/shop/package_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/meta/shop/shop_system.h"
#include "game/screens/shop/ui_fund.h"
#include "game/screens/shop/ui_open_box.h"
#include "game/screens/shop/ui_package.h"
#include "game/screens/shop/ui_passport.h"
#include "game/screens/shop/ui_passport_buy.h"
#include "game/screens/shop/ui_shop.h"
#include "game/screens/shop/ui_vip.h"
#include "game/services/ports.h"
#include "game/shell/local_storage.h"
#include "game/shell/time_utils.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_text.h"
#include "testkit/within_time.h"
#include "tests/game/ui/ui_fixture.h"

using namespace engine;

namespace {

struct ShopWindows : UiFixture {
  // The clock is static, so the captureless lambda in the constructor can read it. A test that
  // moves it leaves it moved for later tests in the same process, so tests set it relative to its
  // current value or to a value they look up.
  static inline int64_t now = 1760000000;

  // The process id keeps test processes that run at the same time out of each other's folder.
  std::filesystem::path folder = std::filesystem::temp_directory_path() / ("vantor-offers-" + std::to_string(getpid()));

  ShopWindows() {
    LocalStorage::SetFolder(folder.string());
    Ports::OpenDesktop();
    TimeUtils::DeviceClock = [] { return now; };
    // Set again for each test, because one of the tests switches it off.
    TimeUtils::HAS_SERVER_SYNC = true;
    Player::m_data = PlayerSystem::Create();
    PlayerSystem::LoginFixData();
    // Grants the two modules as items, so that packages and the pass are available to the new
    // player.
    for (const EModule module : {EModule::LimitPackage, EModule::Passport})
      ItemsSystem::AddItem(EReason::GM, module, 1);
    // Gives popups that the login or the new modules may cause time to appear, then drops them.
    // Each test thus starts without windows.
    runFrames(60);
    G::UIManager->Clear();
  }
  ~ShopWindows() override {
    Player::m_data = nullptr;
    LocalStorage::Clear(); // drops pending writes
    std::filesystem::remove_all(folder);
  }

  static bool isOpen(std::string_view window) { return static_cast<bool>(ui.findDeep(window)); }
  // The window must be open and the path must lead to a text, as neither lookup is checked. Tests
  // that can't be sure assert isOpen first.
  static std::string text(std::string_view window, std::string_view path) {
    return ui.findDeep(window).find<UIText>(path)->text();
  }
};

TEST_F(ShopWindows, EachRowOfGoodsHasAShelf) {
  G::UIManager->ShowWindow<UIShop>(UILayer::main);
  runFrames(120);
  const Node section = ui.findDeep("UIShop").find("Scroll View/Viewport/Content/Diamond"), items = section.find("Grid");
  int shelves = 0;
  for (Node part = section.firstChild(); part; part = part.next()) shelves += part.name() == "Shelf";
  // Three goods fit on a shelf and a partly filled row still needs one, so the division rounds up:
  // 3 goods give (3 + 2) / 3 = 1 shelf, 4 goods give 2.
  EXPECT_EQ(shelves, (items.childCount() + 2) / 3);
  // With a single row the test would prove little, so the tables must hold at least four goods
  // here.
  EXPECT_GE(shelves, 2);
  const Node last = items.child(items.childCount() - 1);
  // The last item and the section have different parents, so their corners are compared in world
  // space. A section that doesn't grow with its rows would end far from the last item.
  EXPECT_NEAR(last.toWorld(vec3(last.rect().min, 0)).y, section.toWorld(vec3(section.rect().min, 0)).y, 20);
}

TEST_F(ShopWindows, UnaffordableOfferNamesTheMissingItem) {
  G::UIManager->ShowWindow<UIShop>(UILayer::main);
  runFrames(120);
  const Node deal = ui.findDeep("UIShop").find("Scroll View/Viewport/Content/Daily/Grid").child(1);
  // Runs the click handlers directly, so it doesn't matter whether the offer is scrolled into
  // view.
  deal.get<UIButton>()->clicks.run({});
  runFrames(30);
  // Index 1 is the same offer as child(1) above. The expected item comes from the tables, so the
  // test survives a change of the price, as long as a new player can't pay it.
  const int cost = DailyShopRewardDeploy::GetDeploy(ShopSystem::GetDailyList()[1]->tabId)->costId;
  ASSERT_TRUE(isOpen("UITips"));
  EXPECT_EQ(text("UITips", "Red/Text"), formatText(G::R("{0}不足"), ItemsDeploy::GetDeploy(cost)->GetName()));
}

TEST_F(ShopWindows, OpeningABoxShowsItsRewardsOnce) {
  // The window must behave alike with both effect paths.
  for (const char* effect : {"UI/Effect/OpenWood", "UI/Effect/Nothing"}) {
    UIOpenBox::Show({{1, 2, 100}}, effect);
    runFrames(12);
    // A tap just after the window has opened, such as the second one of a double tap, must not close it.
    player::tap(ui.findDeep("Dimed"));
    EXPECT_TRUE(isOpen("UIOpenBox"));
    // The same tap must work once the window has been open for some 50 frames instead of 12.
    runFrames(40);
    player::tap(ui.findDeep("Dimed"));
    runFrames(30);
    EXPECT_FALSE(isOpen("UIOpenBox"));
    EXPECT_TRUE(isOpen("UIRewardPanel"));
    ui.findDeep("UIRewardPanel").destroy();
    // The long wait would reveal a second reward panel that opens late, after the first one is
    // gone.
    runFrames(200);
    EXPECT_FALSE(isOpen("UIRewardPanel"));
  }
}

TEST_F(ShopWindows, UnseenPackagePopupDoesNotBlockOthers) {
  PackageSystem::GenerateNewPackage(EPackageType::Book, 0);
  // The popup of the first package shows this one, too.
  PackageSystem::GenerateNewPackage(EPackageType::HeroPackage, 601);
  G::UIManager->Clear(); // drops that popup, as when another player logs in
  // The popup dropped above never got the chance to report that it was shown. If the system still
  // counted it as waiting, this package would get no popup.
  PackageSystem::GenerateNewPackage(EPackageType::GunPackage, 501);
  runFrames(60);
  ASSERT_TRUE(isOpen("UIPackage"));
  EXPECT_TRUE(ui.findDeep("UIPackage").find("Bottom").shown());
  ui.findDeep("UIPackage").destroy();
  // One popup covers all three packages, so none may follow when it closes.
  runFrames(60);
  EXPECT_FALSE(isOpen("UIPackage"));

  now += 30 * 86400; // all packages have expired
  // Sets the end explicitly, one second in the past, so that this package has expired however long
  // its type lasts.
  PackageSystem::GetData().pkgs.front()->endTm = now - 1;
  UIPackage::ShowInQueue(PackageSystem::GetData().pkgs.front());
  bool nextPopupOpened = false;
  // Stands for any popup queued behind the expired package. It runs only if the queue moves on
  // although UIPackage didn't open. Capturing by reference works because the frames run before
  // this function returns.
  G::UIManager->AddToQueue([&]() -> Task<> {
    nextPopupOpened = true;
    co_return;
  });
  runFrames(60);
  EXPECT_FALSE(isOpen("UIPackage"));
  EXPECT_TRUE(nextPopupOpened);
}

TEST_F(ShopWindows, ExpiredPackageCannotBeBought) {
  PackageSystem::GenerateNewPackage(EPackageType::Book, 0);
  runFrames(60);
  // A purchase shows up as an open reward panel, so the result tells whether the tap bought
  // something. The package window must still be open.
  const auto buy = [this] {
    player::tap(ui.findDeep("UIPackage").find("Bg/BtnGo"));
    runFrames(30);
    return isOpen("UIRewardPanel");
  };
  // Moves the clock to exactly the end of the package and keeps the old time. This is the boundary
  // case: with zero seconds left, the package already counts as expired.
  const int64_t beforeEnd = std::exchange(now, PackageSystem::GetData().pkgs.front()->endTm);
  runFrames(60);
  EXPECT_EQ(text("UIPackage", "Bg/LeftTime"), "00:00:00");
  EXPECT_FALSE(buy());
  // Only the clock changes between the two taps, so a purchase now proves that the time alone
  // caused the refusal.
  now = beforeEnd;
  runFrames(60);
  EXPECT_TRUE(buy());
}

TEST_F(ShopWindows, PassRefreshesWhenItsSeasonEnds) {
  // Starts a season first, because the purchase belongs to the current one.
  PassportSystem::TryRefreshPassport();
  PassportSystem::DoPurchaseHigh();
  UIPassport::Show();
  runFrames(60);
  const auto isOwned = [] { return ui.findDeep("UIPassport").find("Mid/Bg/D/Title").active(); };
  EXPECT_TRUE(isOwned());
  // One second past the end of the season, while the window stays open.
  now += PassportSystem::CONT_TIME + 1;
  // The window has to notice the new season by itself, so it gets many frames to do so.
  runFrames(6 * 60);
  EXPECT_FALSE(isOwned());
  // The timer shows the full length of the new season, not a negative or zero rest of the old one.
  EXPECT_EQ(text("UIPassport", "Top2/Timer"), "30天00时00分");
}

TEST_F(ShopWindows, PassOfferShowsItsRemainingTime) {
  PassportSystem::TryRefreshPassport();
  // Leaves exactly two days of the season. The clock stands still unless a test moves it, so the
  // texts below can be compared exactly.
  now += PassportSystem::CONT_TIME - 2 * 86400;
  const auto timeShownBy = [this](EPassportType column, const char* window) {
    UIPassportBuy::Show(column);
    runFrames(2);
    const std::string time = text(window, "Bg/Timer/Text");
    // Closes the window, so that the next call can't read the text of an earlier one.
    G::UIManager->Clear();
    runFrames(2);
    return time;
  };
  EXPECT_EQ(timeShownBy(EPassportType::Low, "UIPassportNormal"), "2天00时");
  const std::string offeredTime = timeShownBy(EPassportType::High, "UIPassportBuy");
  PassportSystem::DoPurchaseHigh();
  // Owning the high pass must not change the time in its own window, whatever that time is.
  EXPECT_EQ(timeShownBy(EPassportType::High, "UIPassportBuy"), offeredTime);
  // The same window showed two days before the high pass was bought, but now shows a whole season.
  EXPECT_EQ(timeShownBy(EPassportType::Low, "UIPassportNormal"), "30天00时");
}

TEST_F(ShopWindows, PassListsOnlyBenefitsNotYetOwned) {
  using enum EPassportType;
  PassportSystem::TryRefreshPassport();
  // Returns the benefits that the purchase window of a pass lists. A column is a type of pass.
  const auto listedBenefits = [this](EPassportType column, std::vector<EPassportType> ownedColumns) {
    // Writes the purchases directly instead of buying, so each call starts from exactly the given
    // passes and nothing carries over from the call before.
    PassportSystem::GetData().purchased.clear();
    for (const EPassportType ownedColumn : ownedColumns)
      PassportSystem::GetData().purchased.push_back(static_cast<int>(ownedColumn));
    UIPassportBuy::Show(column);
    pass(1);
    const Node window = ui.findDeep(column == High ? "UIPassportBuy" : "UIPassportNormal");
    std::vector<std::string> texts;
    // The list is built from child nodes, one for each benefit, so walking the siblings gives the
    // texts in display order.
    for (Node perk = window.find("Bg/List/Viewport/Content").firstChild(); perk; perk = perk.next())
      texts.push_back(perk.find<UIText>("Text")->text());
    G::UIManager->Clear();
    runFrames(2);
    return texts;
  };
  EXPECT_EQ(listedBenefits(Low, {}).size(), 3u);
  EXPECT_EQ(listedBenefits(High, {}).size(), 7u);
  // The counts fit two benefits shared by both passes: owning the low one cuts the high list from
  // 7 to 5, and owning the high one cuts the low list from 3 to 1.
  EXPECT_EQ(listedBenefits(High, {Low}).size(), 5u);
  EXPECT_EQ(listedBenefits(High, {Low, High}).size(), 7u) << "all that an owner has";
  EXPECT_EQ(listedBenefits(Low, {High}), std::vector{G::R("每级多领一份奖励")});
}

TEST_F(ShopWindows, GoldOffersGrowWithThePlayerLevel) {
  G::UIManager->ShowWindow<UIShop>(UILayer::main);
  runFrames(120);
  // Looks the label up on each call, so it also works if the shop rebuilds its offers. Child 1 is
  // the offer that RpcBuyShopGold(1) buys below.
  const auto goldAmount = [] { return ui.findDeep("Gold").find("Grid").child(1).find<UIText>("Text_Num")->text(); };
  const std::string before = goldAmount();
  ItemsSystem::AddItem(EReason::GM, EValueType::Exp, 5000);
  // No frame runs in between, so the label must change within the call that adds the experience.
  EXPECT_NE(goldAmount(), before);
  const int goldBefore = ItemsSystem::GetItemCount(EValueType::Gold);
  // Makes sure that the player can pay for the gold.
  ItemsSystem::AddItem(EReason::GM, EValueType::Diamond, 1000);
  ShopSystem::RpcBuyShopGold(1);
  // Compares the label with the gold really received, in the shop's short number format, so
  // display and purchase can't drift apart.
  EXPECT_EQ(goldAmount(), "X" + UIHelper::doTransNumTo_K_M(ItemsSystem::GetItemCount(EValueType::Gold) - goldBefore));
}

TEST_F(ShopWindows, FreeGoldReturnsAtMidnight) {
  // Five seconds before the day ends; the step of ten seconds below lands five seconds into the
  // next day.
  now = TimeUtils::GetDayEnd() - 5;
  // Clearing the time of the last purchase skips the wait between two free offers, so all three
  // can be taken at once.
  for (int i = 0; i < 3; ++i) ShopSystem::GetShopFreeGoldData().lastBuyTm = 0, ShopSystem::RpcAdGold();
  G::UIManager->ShowWindow<UIShop>(UILayer::main);
  runFrames(60);
  const auto isSoldOut = [] { return ui.findDeep("Gold").find("Grid/UIShopIcon/Check").active(); };
  EXPECT_TRUE(isSoldOut());
  now += 10;
  // The shop stays open over midnight and must refresh without being shown again.
  runFrames(60);
  EXPECT_FALSE(isSoldOut());
}

TEST_F(ShopWindows, HiddenBoxesShowNoRedPoint) {
  EXPECT_TRUE(UIShop::CheckBoxRed());
  // Uses up the free openings of these two boxes, which caused the red point above.
  for (const int box : {1, 2}) ShopSystem::RpcOpenBox(box, true, false);
  // The player hasn't unlocked chips, so the free chip box is hidden and doesn't count.
  EXPECT_FALSE(UIShop::CheckBoxRed());
  ItemsSystem::AddItem(EReason::GM, EModule::Chip, 1);
  EXPECT_TRUE(UIShop::CheckBoxRed());
}

TEST_F(ShopWindows, PassCannotBeBoughtWithoutServerTime) {
  TimeUtils::HAS_SERVER_SYNC = false;
  UIPassportBuy::Show(EPassportType::High);
  pass(0.5f);
  // The button must still accept the tap; the refusal comes afterwards, as a message.
  EXPECT_TRUE(player::tap(ui.findDeep("UIPassportBuy").find("Bg/BtnBuy")));
  pass(0.5f);
  EXPECT_FALSE(PassportSystem::CheckPurchased(EPassportType::High));
  ASSERT_TRUE(isOpen("UITips"));
  EXPECT_EQ(text("UITips", "Red/Text"), G::R("未连接网络"));
  // The message after << is evaluated only if the expectation fails, so front() is never called on
  // an empty list.
  EXPECT_TRUE(errors.empty()) << errors.front();
}

// Returns the CPU time of this thread. Unlike real time, it doesn't depend on how busy the machine is.
float cpuMilliseconds() {
  timespec now{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  // The remainder keeps the value below 10,000 s, or 1e7 ms. A float holds whole numbers exactly
  // up to 2^24, about 1.68e7, so precision stays at 1 ms or better, and much finer for short runs.
  return static_cast<float>(now.tv_sec % 10000) * 1e3f + static_cast<float>(now.tv_nsec) / 1e6f;
}

TEST_F(ShopWindows, EveryFrameTakesUnder8Ms) {
  const std::pair<const char*, std::function<void()>> windows[] = {
      {"UIShop", [] { G::UIManager->ShowWindow<UIShop>(UILayer::main); }},
      {"UIFund", UIFund::Show},
      {"UIPassport", UIPassport::Show},
      {"UIVip", UIVip::Show},
      {"UIPackage", UIPackage::Show},
  };
  // Gives UIPackage a package to show.
  PackageSystem::GenerateNewPackage(EPackageType::HeroPackage, 601);
  for (const auto& [name, show] : windows) {
    // Starts above the limit so that the first attempt runs. Each attempt then begins again at
    // zero, and one run below 8 ms is enough.
    float longest = 1000;
    // Measures up to three times, because other processes may slow a run down.
    for (int attempt = 0; attempt < 3 && longest >= 8; ++attempt) {
      longest = 0;
      for (int frame = 0; frame < 60; ++frame) {
        const float start = cpuMilliseconds();
        // Showing the window happens inside the measured span, so the cost of building it counts
        // towards the first frame.
        if (frame == 0) show();
        runFrames(1);
        longest = std::max(longest, cpuMilliseconds() - start);
      }
    }
    EXPECT_TRUE(withinTime(longest, 8)) << name;
  }
}

} // namespace
