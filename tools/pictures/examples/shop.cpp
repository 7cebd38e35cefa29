// The shop and its offers.
#include "tools/pictures/examples/examples.h"

#include "game/meta/data/enums.h"
#include "game/meta/shop/package_system.h"
#include "game/screens/shop/ui_fund.h"
#include "game/screens/shop/ui_no_ads.h"
#include "game/screens/shop/ui_open_box.h"
#include "game/screens/shop/ui_package.h"
#include "game/screens/shop/ui_passport.h"
#include "game/screens/shop/ui_passport_buy.h"
#include "game/screens/shop/ui_purchase_package.h"
#include "game/screens/shop/ui_vip.h"

EXAMPLE("UIFund", UIFund::Show)
EXAMPLE("UIPassport", UIPassport::Show)
EXAMPLE("UIPassportBuy", [] { UIPassportBuy::Show(EPassportType::High); })
EXAMPLE("UIPassportNormal", [] { UIPassportBuy::Show(EPassportType::Low); })
EXAMPLE("UIVip", UIVip::Show)
EXAMPLE("UIVipReward", UIVipReward::Show)
EXAMPLE("UIVipPreview", UIVipPreview::Show)
EXAMPLE("UINoAds", UINoAds::Show)
EXAMPLE("UIPackage", [] {
  PackageSystem::GenerateNewPackage(EPackageType::HeroPackage, 601);
  PackageSystem::GenerateNewPackage(EPackageType::NewGun, 507);
  PackageSystem::GenerateNewPackage(EPackageType::Book, 0);
  UIPackage::Show();
})
EXAMPLE("UIPurchasePackage", UIPurchasePackage::Show)
EXAMPLE("UIOpenBox", [] { UIOpenBox::Show({{1, 2, 1200}, {2, 4, 30}}, "UI/Effect/OpenCopper"); })
