/*
 * Checks the way from a payment to its reward across the shop: every product can be bought, a
 * payment survives a killed game, and a pointless purchase is refused. The tests queue outcomes in
 * the scripted store before they buy, then compare the player's record with the store's list of
 * unfinished purchases. An order is saved with its reward before the store gets the
 * acknowledgement, and this order of steps is what makes a repeated grant harmless.
 */
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/shop/first_recharge_pkg_system.h"
#include "game/meta/shop/no_ads_system.h"
#include "game/meta/shop/package_system.h"
#include "game/meta/shop/shop_system.h"
#include "game/meta/shop/vip_system.h"
#include "game/shell/g.h"
#include "tests/game/meta/shop/shop.h"

#include <set>

using namespace engine;

namespace {

using PurchaseTest = ShopTest;

TEST_F(PurchaseTest, PricesAndGrantsEveryOffer) {
  std::set<std::string> boughtProducts;
  // Every offer in the loop must succeed, the package products included, so a package of each of
  // these six types is opened first.
  PackageSystem::GenerateNewPackage(EPackageType::HeroPackage, 601);
  PackageSystem::GenerateNewPackage(EPackageType::GunPackage, 501);
  PackageSystem::GenerateNewPackage(EPackageType::NewHero, 602);
  PackageSystem::GenerateNewPackage(EPackageType::NewGun, 502);
  PackageSystem::GenerateNewPackage(EPackageType::Book, 0);
  PackageSystem::GenerateNewPackage(EPackageType::Diamond, 0);
  for (const Offer& offer : PurchaseSystem::GetOffers()) {
    // The insertion fails for a product that is already in the set. The size of the set later
    // gives the expected number of orders, one for each purchase.
    EXPECT_TRUE(boughtProducts.insert(offer.productId).second) << offer.productId << " is in the catalogue twice";
    EXPECT_EQ(PurchaseSystem::GetPrice(offer.productId), "1.00");
    EXPECT_EQ(waitFor(PurchaseSystem::Buy(offer.productId)).Ret, 1) << offer.productId;
  }
  EXPECT_EQ(data->orders.size(), boughtProducts.size());
  EXPECT_TRUE(store->unfinishedPurchases.empty());
  EXPECT_EQ(PurchaseSystem::GetPrice("nothing"), "???");
  EXPECT_TRUE(hasLogged("purchase get price error, productId:nothing"));
}

// No matter when the game is killed, each payment is granted exactly once.
TEST_F(PurchaseTest, GrantsEachPaymentOnce) {
  const int diamondsPerPurchase = BuyDiamondDeploy::GetDeploy(2)->rewardCount;
  // Drops the player in memory and loads the saved one, as a new start of the game would. `data`
  // must be assigned again, because the old pointer belongs to the discarded player.
  const auto diamondsAfterKill = [&] {
    restart(); // the game is killed
    Player::m_data = nullptr;
    data = Player::data();
    return diamonds();
  };
  // Writes a save without diamonds, so the first simulated kill has a known state to return to.
  Player::SaveImm();

  store->nextOutcomes.push_back(
      {.neverCompletes = true}); // the player pays, but the game ends before the store confirms it
  ShopSystem::RpcRechargeDiamond(2);
  // waitFor is no use here because the task never finishes, so a fixed number of frames lets the
  // payment reach the store.
  runFrames(20);
  ASSERT_EQ(store->unfinishedPurchases.size(), 1u);
  // The save knows nothing of the payment. Only the store's unfinished purchase can bring the
  // diamonds back.
  EXPECT_EQ(diamondsAfterKill(), 0);
  EXPECT_EQ(waitFor(PurchaseSystem::GrantUnfinished()).size(), 1u);
  EXPECT_EQ(diamonds(), diamondsPerPurchase);
  EXPECT_TRUE(store->unfinishedPurchases.empty());

  // The game saves the record before it acknowledges the purchase. Simulates a crash after the acknowledgement was
  // sent, but before the store has processed it.
  std::string acknowledgedRecord;
  // Reads the save at the moment of the acknowledgement, which shows what a crash right then would
  // leave on disk.
  store->onAcknowledge = [&] { acknowledgedRecord = LocalStorage::Read(G::SAVE_PLAYER).text; };
  EXPECT_EQ(waitFor(ShopSystem::RpcRechargeDiamond(2)).Ret, 1);
  const auto record = fromJson<PlayerData>(acknowledgedRecord);
  // The first order comes from the recovered payment and the second from this purchase, so the
  // save must already hold both rewards.
  EXPECT_EQ(record.orders.size(), 2u);
  EXPECT_TRUE(std::ranges::any_of(
      record.items, [&](const auto& item) { return item->itemId == 4 && item->ct == 2 * diamondsPerPurchase; }));
  // Puts the granted purchase back into the store's list. Its order id is already in the record,
  // so it is removed from the list without a second reward.
  store->unfinishedPurchases.push_back({*record.orders[1].pId, *record.orders[1].oId});
  EXPECT_EQ(waitFor(PurchaseSystem::GrantUnfinished()).size(), 0u);
  EXPECT_EQ(diamonds(), 2 * diamondsPerPurchase);
  EXPECT_TRUE(store->unfinishedPurchases.empty());
}

TEST_F(PurchaseTest, RejectsUselessPurchases) {
  store->nextOutcomes.push_back({.error = "the player went away"});
  EXPECT_EQ(waitFor(VipSystem::RpcPurchaseVip()), PurchaseSystem::kRefused);
  EXPECT_FALSE(VipSystem::InVip());
  EXPECT_EQ(FirstRechargePkgSystem::RpcGetFirstRecharge().Ret, -1);
  // From here on, the recorded calls show which purchases got as far as the store.
  store->calls.clear();

  data->noAds->isEndless = true;
  EXPECT_EQ(waitFor(NoAdsSystem::RpcPurchaseLiteNoAds()), -1);
  EXPECT_EQ(waitFor(NoAdsSystem::RpcPurchaseEndlessNoAds()).Ret, -1);
  // The upgrade is refused even with the lite version, because the endless one is already owned.
  data->noAds->isLite = true;
  EXPECT_EQ(waitFor(NoAdsSystem::RpcPurchaseNoAdsUpgrade()).Ret, -1);
  EXPECT_EQ(waitFor(ShopSystem::RpcRechargeDiamond(99)).Ret, -1);

  PackageSystem::GenerateNewPackage(EPackageType::Book, 0);
  const auto package = PackageSystem::GetPackageList().at(0);
  EXPECT_EQ(waitFor(PackageSystem::RpcPurchase(package)).Ret, 1);
  EXPECT_EQ(waitFor(PackageSystem::RpcPurchase(package)).Ret, -2);
  // Only the first purchase of the book package reached the store. All the refused ones were
  // answered before any payment was opened.
  EXPECT_EQ(store->calls.size(), 1u);

  // The second tap comes before the store's dialog is open.
  const auto buy = [] { return ShopSystem::RpcRechargeDiamond(1); };
  // The delay keeps the first payment open while the second is started. Both calls are made before
  // another frame runs.
  store->nextOutcomes = {{.delay = 1}};
  const Task<RpcResult> first = buy(), second = buy();
  EXPECT_EQ(waitFor(first).Ret, 1);
  EXPECT_EQ(waitFor(second).Ret, PurchaseSystem::kRefused);
  // One call comes from the package and one from the first tap, so the second tap never reached
  // the store.
  EXPECT_EQ(store->calls.size(), 2u);
}

TEST_F(PurchaseTest, UpgradesLiteNoAdsToEndless) {
  const NoAdsDeploy& row = NoAdsDeploy::GetDeploy();
  EXPECT_EQ(NoAdsSystem::RpcAddLiteAdCount(), -1);
  EXPECT_EQ(waitFor(NoAdsSystem::RpcPurchaseLiteNoAds()), 1);
  EXPECT_EQ(NoAdsSystem::GetLiteNoAdsLeft(), row.liteDayFreeCount);
  NoAdsSystem::RpcAddLiteAdCount();
  EXPECT_EQ(NoAdsSystem::GetLiteNoAdsLeft(), row.liteDayFreeCount - 1);
  // The daily allowance is full again on the next day.
  now += 86400;
  EXPECT_EQ(NoAdsSystem::GetLiteNoAdsLeft(), row.liteDayFreeCount);
  // An owner of the lite version can't buy the endless one directly and has to take the upgrade,
  // which then replaces the lite version.
  EXPECT_EQ(waitFor(NoAdsSystem::RpcPurchaseEndlessNoAds()).Ret, -1);
  EXPECT_EQ(waitFor(NoAdsSystem::RpcPurchaseNoAdsUpgrade()).Ret, 1);
  EXPECT_FALSE(NoAdsSystem::IsNoAdsLite());
  EXPECT_EQ(diamonds(), row.diamond);

  // The purchases above unlock this reward, and it can be collected once.
  EXPECT_EQ(FirstRechargePkgSystem::RpcGetFirstRecharge().Ret, 1);
  EXPECT_EQ(FirstRechargePkgSystem::RpcGetFirstRecharge().Ret, -2);
}

} // namespace
