// Examples of the shop and of windows with its offers.
#include "game/meta/data/enums.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/shop/package_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/meta/shop/shop_system.h"
#include "game/meta/shop/vip_system.h"
#include "game/screens/city/ui_main_city.h"
#include "game/screens/shop/ui_fund.h"
#include "game/screens/shop/ui_no_ads.h"
#include "game/screens/shop/ui_open_box.h"
#include "game/screens/shop/ui_package.h"
#include "game/screens/shop/ui_passport.h"
#include "game/screens/shop/ui_passport_buy.h"
#include "game/screens/shop/ui_purchase_package.h"
#include "game/screens/shop/ui_vip.h"
#include "game/services/ports.h"
#include "game/shell/g.h"
#include "game/shell/time_utils.h"
#include "game/ui/model/ui_manager.h"
#include "tools/pictures/examples/examples.h"
#include "tools/pictures/examples/player.h"

namespace {

// Creates a player who has used some of the shop's offers.
void createShopper() {
  // Seeded before anything else happens, so that draws from this generator start from the same
  // state each time.
  RandomHelper::Generator = engine::Random::seeded(1);
  pictures::createPlayer();
  Ports::OpenDesktop();
  TimeUtils::HAS_SERVER_SYNC = true;
  // Keys and diamonds come before the box and the daily offer below. Together with the 320 from
  // createPlayer, 1320 diamonds have been handed out.
  ItemsSystem::AddItem(EReason::GM, EValueType::Key1, 3);
  ItemsSystem::AddItem(EReason::GM, EValueType::Diamond, 1000);
  ShopSystem::RpcOpenBox(2, true, false);
  // Takes the last daily offer. createRegularShopper later takes the first one, so a list of two
  // or more leads to two different purchases.
  ShopSystem::RpcBuyDaily(ShopSystem::GetDailyList().back());
  PassportSystem::TryRefreshPassport();
  // The experience must be there before the rewards of levels 1 to 3 are requested, and the
  // refresh comes before both so that it can't act on them afterwards.
  PassportSystem::AddPassportExp(200);
  for (const int level : {1, 2, 3}) PassportSystem::RpcGetReward(EPassportType::Normal, level);
  PurchaseSystem::Buy("fund_mid");
}

// Creates a player who has taken everything that is free, and the smaller offers of the store.
void createRegularShopper() {
  // Continues from the state that createShopper leaves, so callers must not run createShopper
  // themselves: it would create a new player and drop these purchases.
  createShopper();
  ShopSystem::RpcBuyDaily(ShopSystem::GetDailyList().front());
  ShopSystem::RpcAdGold();
  ShopSystem::RpcOpenBox(1, true, false);
  PurchaseSystem::Buy("no_ads_lite");
  VipSystem::DoVipReward();
  VipSystem::RpcGetDailyReward();
  PassportSystem::DoPurchaseHigh();
  // Records the Low pass directly in the list of purchases, while the High pass goes through its
  // own purchase function.
  PassportSystem::GetData().purchased.push_back(static_cast<int>(EPassportType::Low));
  // Both passes and this large amount of experience come before RpcGetAllReward, so that the
  // request covers as much as possible.
  PassportSystem::AddPassportExp(1000000);
  PassportSystem::RpcGetAllReward();
  // Removes windows that the purchases and rewards may have opened, so that they don't cover the
  // one the example shows.
  G::UIManager->Clear();
}

// The customer is created first, since that clears the UI manager. An itemId of 0 is passed on as
// an empty std::any, which means no item; 2 is passed as a std::any that holds the int 2. The tab
// must therefore read it as an int.
void openShop(int itemId, void (*createCustomer)() = createShopper) {
  createCustomer();
  UIMainCity::Show()->SwitchToTab(EModule::Shop, itemId > 0 ? std::any(itemId) : std::any());
}

// Empties the player's packages after createShopper, so that the window starts from the single
// package generated here and not from any that came up earlier. An itemId of 0 is used for the
// types that aren't about a certain hero or gun.
void openPackage(EPackageType type, int itemId) {
  createShopper();
  *Player::data()->pkgs = {};
  PackageSystem::GenerateNewPackage(type, itemId);
  UIPackage::Show();
}

} // namespace

// The examples named "used" pass createRegularShopper, the others rely on the default. Where a
// lambda joins calls with commas, they run from left to right, so the player is ready before the
// window opens.
EXAMPLE("UIShop", [] { openShop(0); })
EXAMPLE("UIShop gold", [] { openShop(2); })
EXAMPLE("UIShop diamonds", [] { openShop(4); })
EXAMPLE("UIShop, used", [] { openShop(0, createRegularShopper); })
EXAMPLE("UIShop gold, used", [] { openShop(2, createRegularShopper); })
EXAMPLE("UIShop diamonds, used", [] { openShop(4, createRegularShopper); })
EXAMPLE("UIFund", [] { createShopper(), UIFund::Show(); })
EXAMPLE("UIPassport", [] { createShopper(), UIPassport::Show(); })
EXAMPLE("UIPassportBuy", [] { createShopper(), UIPassportBuy::Show(EPassportType::High); })
EXAMPLE("UIPassportNormal", [] { createShopper(), UIPassportBuy::Show(EPassportType::Low); })
EXAMPLE("UIPassportNormal, owner of Pass Plus",
        [] { createShopper(), PassportSystem::DoPurchaseHigh(), UIPassportBuy::Show(EPassportType::Low); })
EXAMPLE("UIVip", [] { createShopper(), UIVip::Show(); })
EXAMPLE("UIVipReward", [] { createShopper(), VipSystem::DoVipReward(), UIVipReward::Show(); })
EXAMPLE("UINoAds, used", [] { createRegularShopper(), UINoAds::Show(); })
EXAMPLE("UIPassport, used", [] { createRegularShopper(), UIPassport::Show(); })
EXAMPLE("UIVipReward, used", [] { createRegularShopper(), UIVipReward::Show(); })
EXAMPLE("UIVipPreview", UIVipPreview::Show)
EXAMPLE("UINoAds", [] { createShopper(), UINoAds::Show(); })
EXAMPLE("UIPackage", [] {
  // Repeats the steps of openPackage, because that function replaces the packages on each call and
  // could not collect three of them.
  createShopper();
  *Player::data()->pkgs = {};
  PackageSystem::GenerateNewPackage(EPackageType::HeroPackage, 602);
  PackageSystem::GenerateNewPackage(EPackageType::NewGun, 507);
  PackageSystem::GenerateNewPackage(EPackageType::Book, 0);
  UIPackage::Show();
})
EXAMPLE("UIPackage, new gun", [] { openPackage(EPackageType::NewGun, 507); })
EXAMPLE("UIPackage, new hero", [] { openPackage(EPackageType::NewHero, 605); })
EXAMPLE("UIPackage, books", [] { openPackage(EPackageType::Book, 0); })
EXAMPLE("UIPackage, diamonds", [] { openPackage(EPackageType::Diamond, 0); })
EXAMPLE("UIPurchasePackage", [] { createShopper(), UIPurchasePackage::Show(); })
EXAMPLE("UIOpenBox", [] { UIOpenBox::Show({{1, 2, 1200}, {2, 4, 30}}, "UI/Effect/OpenCopper"); })
