/*
 * Exercises how limited-time packages are created, offered, bought and granted. Each test starts
 * from the fixture's player with an empty package record, then triggers packages by receiving an
 * item, by failing a mission or by generating one directly. Time moves only when a test changes
 * the shared clock `now`, so expiry and cooldown are exact. Payments go to the scripted store,
 * which can leave a purchase unfinished for a later grant.
 */
#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/progression/unlocks.h"
#include "game/meta/shop/festival_system.h"
#include "game/meta/shop/package_system.h"
#include "game/meta/shop/three_day_pkg_system.h"
#include "tests/game/meta/shop/shop.h"

using namespace engine;

namespace {

struct PackageTest : ShopTest {
  // Renders the offers in list order as "type(param) ", so one string comparison checks both their
  // number and their content. An empty string means that nothing is offered, and the trailing
  // space belongs to the expected text.
  static std::string offeredTypes() {
    std::string text;
    for (const auto& info : PackageSystem::GetPackageList()) text += formatText("{0}({1}) ", info->type, info->param);
    return text;
  }
};

TEST_F(PackageTest, OffersNewHeroPackageThenCoolsDown) {
  const PackageListDeploy& row = *PackageListDeploy::GetDeploy(EPackageType::HeroPackage);
  give(EValueType::Gold, 100);
  EXPECT_EQ(offeredTypes(), "");
  // Receiving the hero is enough to create the offer, with no call of TryNextPackage, whereas the
  // gold above creates none.
  give(602, 1);
  EXPECT_EQ(offeredTypes(), "1(602) ");
  EXPECT_EQ(PackageSystem::GetPackageList()[0]->cacheRewards.back().itemId, 1602);
  give(502, 1); // the gun's package is in the same group, and only one package of a group is offered
  EXPECT_EQ(offeredTypes(), "1(602) ");
  // One second past row.Time ends the offer. The cooldown still runs, so TryNextPackage must not
  // replace it yet.
  now += row.Time + 1;
  EXPECT_EQ(offeredTypes(), "");
  PackageSystem::TryNextPackage();
  EXPECT_EQ(offeredTypes(), "");
  // After the cooldown the same hero comes back, which shows that 602 is still remembered as a
  // candidate.
  now += row.CdDay * 86400;
  PackageSystem::TryNextPackage();
  EXPECT_EQ(offeredTypes(), "1(602) ");
}

TEST_F(PackageTest, SkipsPiecesForMaxedHeroes) {
  give(602, 1);
  clearPackages();
  // clearPackages wiped the whole record, including the candidate 602, so 601 is now the only one.
  // The next line dereferences its item, so the test relies on a new player already owning 601.
  data->pkgs->hero = {601};
  ItemsSystem::GetItem(601)->ra = HeroStarUpDeploy::GetMaxStar();
  PackageSystem::TryNextPackage();
  EXPECT_EQ(offeredTypes(), "");
  // The rewards of an expired package end with 1602, the item that belongs to hero 602, and not
  // with one for the maxed 601.
  EXPECT_EQ(PackageSystem::GrantExpiredPackage(EPackageType::HeroPackage).back().itemId, 1602);
}

TEST_F(PackageTest, OffersPackageAfterDefeat) {
  PackageSystem::OnMissionFail(3);
  EXPECT_EQ(offeredTypes(), "");
  // One call may not be enough to fill both groups, so the failure is repeated. The list must stop
  // at two, however many failures follow.
  for (int i = 0; i < 40; ++i) PackageSystem::OnMissionFail(4);
  EXPECT_EQ(PackageSystem::GetPackageList().size(), 2u); // one package of each group
  clearPackages();
  // The limit is inclusive: 2001 diamonds block the package, and spending one to reach 2000 allows
  // it.
  give(EValueType::Diamond, 2001);
  EXPECT_FALSE(PackageSystem::CheckCanGenePackage(EPackageType::Diamond));
  ItemsSystem::costItem(EReason::GM, EValueType::Diamond, 1);
  EXPECT_TRUE(PackageSystem::CheckCanGenePackage(EPackageType::Diamond));
}

TEST_F(PackageTest, OffersFestivalHeroesAfterTheFestival) {
  constexpr int kLuna = 612;
  const auto unlockText = [] { return Unlocks::GetGunHeroUnlockDesc(kLuna, true).text; };
  const auto nameOf = [](EModule module) { return ItemsDeploy::GetDeploy(static_cast<int>(module))->GetName(); };
  // With every other hero owned, kLuna is the only hero left to offer, so the result below doesn't
  // depend on a random choice.
  for (const ItemsDeploy* hero : ItemsDeploy::GetListByCategory(EItemCategory::Hero))
    if (hero->id != kLuna) give(hero->id, 1);
  clearPackages();
  EXPECT_TRUE(FestivalSystem::CheckShow());
  EXPECT_TRUE(unlockText().starts_with(nameOf(EModule::Festival))) << unlockText();
  EXPECT_FALSE(PackageSystem::CheckCanGenePackage(EPackageType::NewHero));
  // The end time itself no longer belongs to the festival, so the hero moves to the packages at
  // exactly this second.
  now = FestivalSystem::GetEndTime();
  EXPECT_EQ(unlockText(), nameOf(EModule::LimitPackage));
  // The result is the id of the hero to offer, not just a flag. Zero means that no package can be
  // created.
  EXPECT_EQ(PackageSystem::CheckCanGenePackage(EPackageType::NewHero), kLuna);
}

// A package can contain a hero. Receiving the hero triggers another package while the first one is still being granted.
TEST_F(PackageTest, GrantsPackageThatTriggersAnother) {
  for (int i = 0; i < 30; ++i) {
    // The list is emptied on each pass, so heroes queued by earlier grants don't pile up. The ids
    // cycle through 602 to 606, six times each.
    Player::data()->pkgs->hero.clear();
    PackageSystem::GenerateNewPackage(EPackageType::NewHero, 602 + i % 5);
    // This copy of the shared pointer keeps the package alive while the purchase changes the list.
    const auto info = PackageSystem::GetData().pkgs.back();
    const std::size_t rewardCount = info->cacheRewards.size();
    const RpcResult result = waitFor(PackageSystem::RpcPurchase(info));
    EXPECT_EQ(result.Ret, 1);
    EXPECT_GE(result.Rewards.size(), rewardCount);
    EXPECT_EQ(waitFor(PackageSystem::RpcPurchase(info)).Ret, -2);
    clearPackages();
  }
}

TEST_F(PackageTest, IgnoresRowsMissingFromTables) {
  data->pkgs->hero = {98765};
  data->pkgs->pkgs = {
      std::make_shared<PackageInfo>(PackageInfo{.param = 98765, .type = 77, .endTm = now + 10, .nextTm = now + 20})};
  // Without cached rewards the purchase stops at -2. Once a reward is set, it gets as far as the
  // missing table row and returns -3.
  EXPECT_EQ(waitFor(PackageSystem::RpcPurchase(data->pkgs->pkgs[0])).Ret, -2);
  data->pkgs->pkgs[0]->cacheRewards = {{0, 4, 1}};
  EXPECT_EQ(waitFor(PackageSystem::RpcPurchase(data->pkgs->pkgs[0])).Ret, -3);
  EXPECT_EQ(PackageSystem::GetPackageName(*data->pkgs->pkgs[0]), "");
  PackageSystem::TryNextPackage();
  EXPECT_FALSE(PackageSystem::GetPackageDrops(EPackageType::HeroPackage, 98765).empty());

  // This package was created while the clock was ahead.
  data->pkgs->pkgs = {
      std::make_shared<PackageInfo>(PackageInfo{.type = 5, .endTm = now + 900 * 86400, .nextTm = now + 999 * 86400})};
  PackageSystem::GetPackageList();
  // 30 days are far less than the stored 900 and 999, so the check passes only if those times
  // aren't taken at face value.
  now += 30 * 86400;
  EXPECT_TRUE(PackageSystem::CheckCanGenePackage(EPackageType::Book));
}

// The game ends during the payment, and the player returns after the package has expired.
TEST_F(PackageTest, GrantsPaidPackageAfterExpiry) {
  for (const PackageListDeploy& row : PackageListDeploy::GetTable()) {
    PackageSystem::GenerateNewPackage(row.id, 0);
    store->nextOutcomes.push_back({.neverCompletes = true});
    // The task is dropped because it never finishes. The next line waits for the store to list the
    // payment instead.
    PackageSystem::RpcPurchase(data->pkgs->pkgs.back());
    runUntil([&] { return !store->unfinishedPurchases.empty(); }, 1);
    now += 100 * 86400;
    // Called for its side effect: it removes the expired package, so the grant below can't find
    // the offer that was paid for.
    PackageSystem::CheckCanGenePackage(row.id);
    ASSERT_TRUE(data->pkgs->pkgs.empty());
    const bool hasHeroOrGun = row.id < EPackageType::Book;
    EXPECT_EQ(waitFor(PurchaseSystem::GrantUnfinished()).size(), hasHeroOrGun ? 3u : 2u) << row.ProductId;
    EXPECT_TRUE(store->unfinishedPurchases.empty());
  }
}

TEST_F(PackageTest, ThreeDayPackagePaysOncePerDay) {
  // Row 1 has dates that can't be parsed and must not disturb row 2. Both use reward index 7, so
  // the 1000 diamonds of index 6 must never be paid.
  setTable("Package/ThreeDayPackage", "id start end RewardIdx\n1 soon never 7\n2 2025/10/1 2025/10/20 7\n");
  setTable("Package/ThreeDayPackageReward", "id idx reward1 count1\n1 7 4 1\n2 7 4 10\n3 6 4 1000\n");
  setTable("Package/ThreeDayPackagePurchase", "id ProductId\n1 three_days\n");
  now = TimeUtils::GetTimeStampFromStringSec("2025/10/19") + 3600;
  EXPECT_TRUE(ThreeDayPkgSystem::CheckOpen());
  EXPECT_EQ(ThreeDayPkgSystem::RpcGetReward().Ret, -1);
  EXPECT_EQ(waitFor(ThreeDayPkgSystem::RpcPurchase()), 1);
  EXPECT_EQ(waitFor(ThreeDayPkgSystem::RpcPurchase()), -1);
  EXPECT_EQ(ThreeDayPkgSystem::RpcGetReward().Ret, 1);
  EXPECT_EQ(ThreeDayPkgSystem::RpcGetReward().Ret, -2);
  now += 2 * 86400; // the package is no longer on sale, but its buyer still gets the rewards
  EXPECT_TRUE(ThreeDayPkgSystem::CheckOpen());
  EXPECT_EQ(ThreeDayPkgSystem::RpcGetReward().Ret, 1);
  // Day one pays 1 and day two pays 10. With both rewards collected, the package closes for its
  // buyer too.
  EXPECT_EQ(diamonds(), 11);
  EXPECT_FALSE(ThreeDayPkgSystem::CheckOpen());
}

} // namespace
