#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/shop/shop_system.h"
#include "tests/game/meta/shop/shop.h"

#include <set>

using namespace engine;

namespace {

struct GoodsTest : ShopTest {
  // Returns the item of each daily deal, and how often it was bought.
  static std::string deals() {
    std::string text;
    for (const auto& deal : ShopSystem::GetDailyList()) text += formatText("{0}:{1} ", deal->itemId, deal->buyCt);
    return text;
  }
  static RpcResult buyDeal(std::size_t index) { return ShopSystem::RpcBuyDaily(ShopSystem::GetDailyList().at(index)); }
};

TEST_F(GoodsTest, RefreshesDailyDeals) {
  setTable("Shop/DailyShop", "id type1Count type2Count type3Count refreshDiamond refreshSec\n1 4 3 1 20 1000\n");
  give(EValueType::Gold, 100000);
  give(602, 1);
  // There are only two rows with books, and the player has only two heroes, so there are fewer deals than configured.
  setTable("Shop/DailyShopRewards", "id prob type rewardCount costId costCount\n1 1 1 10 2 800\n2 1 1 20 2 800\n"
                                    "3 1 2 3 2 800\n4 1 2 3 2 800\n5 1 2 3 2 800\n6 1 3 3 2 99999999\n");
  Records<ShopDailyItemData> list = ShopSystem::GetDailyList();
  ASSERT_EQ(list.size(), 6u);
  EXPECT_EQ(list[0]->itemId, 4);
  EXPECT_EQ((std::set{list[3]->itemId, list[4]->itemId}), (std::set{1601, 1602}));
  EXPECT_EQ(list[5]->itemId, 1501);

  EXPECT_EQ(buyDeal(1).Ret, 1);
  EXPECT_EQ(buyDeal(1).Ret, -2);
  EXPECT_EQ(buyDeal(5).Ret, -5);
  EXPECT_EQ(buyDeal(0).Ret, 1); // the first free diamonds have no cooldown
  EXPECT_EQ(buyDeal(0).Ret, -3);
  now += DailyShopDiamondDeploy::GetDeploy(2)->cd;
  setTable("Shop/DailyShop", "id type1Count type2Count type3Count refreshDiamond refreshSec\n1 4 3 1 20 10000\n");
  EXPECT_EQ(buyDeal(0).Ret, 1);

  // A paid refresh replaces all deals except the free diamonds.
  EXPECT_EQ(ShopSystem::RpcRefreshDailyShop(), 1);
  EXPECT_EQ(deals().substr(0, 8), "4:2 11:0");
  EXPECT_EQ(ShopSystem::RpcRefreshDailyShop(), -1);
  now += 10000 - DailyShopDiamondDeploy::GetDeploy(2)->cd;
  EXPECT_EQ(deals().substr(0, 4), "4:2 ");
  now += 1;
  EXPECT_EQ(deals().substr(0, 4), "4:0 ");

  // Each day has new deals, even if refreshSec is longer.
  setTable("Shop/DailyShop", "id type1Count type2Count type3Count refreshDiamond refreshSec\n1 4 3 1 20 1000000\n");
  EXPECT_EQ(buyDeal(0).Ret, 1);
  now = TimeUtils::GetDayEnd();
  EXPECT_EQ(deals().substr(0, 4), "4:1 ");
  now += 1;
  EXPECT_EQ(deals().substr(0, 4), "4:0 ");
}

TEST_F(GoodsTest, OffersNoPiecesForMaxedItems) {
  setTable("Shop/DailyShopRewards", "id prob type rewardCount costId costCount\n1 1 2 3 2 800\n2 1 3 3 2 800\n");
  give(EValueType::Diamond, 1000);
  give(602, 1);
  give(502, 1);
  const auto offeredPieces = [] {
    std::set<int> pieces;
    for (int i = 0; i < 20; ++i) {
      ShopSystem::RpcRefreshDailyShop();
      for (const auto& deal : ShopSystem::GetDailyList())
        if (deal->itemId != 4) pieces.insert(deal->itemId);
    }
    return pieces;
  };
  ItemsSystem::GetItem(601)->ra = HeroStarUpDeploy::GetMaxStar();
  ItemsSystem::GetItem(502)->lv = GunLevelUpDeploy::GetMaxLevel();
  EXPECT_EQ(offeredPieces(), (std::set{1602, 1501}));
  ItemsSystem::GetItem(602)->ra = HeroStarUpDeploy::GetMaxStar();
  EXPECT_EQ(offeredPieces(), (std::set{1601, 1602, 1501})) << "maxed heroes are offered when no others are left";
}

TEST_F(GoodsTest, ResetsFreeGoldAtMidnight) {
  EXPECT_EQ(ShopSystem::CheckCanGetFreeGold(), 2);
  for (const ShopGoldFreeDeploy& row : ShopGoldFreeDeploy::GetTable()) {
    now += row.cd;
    const int before = count(EValueType::Gold);
    EXPECT_EQ(ShopSystem::RpcAdGold().Ret, 1);
    EXPECT_EQ(count(EValueType::Gold) - before, row.GetGoldCount());
  }
  EXPECT_EQ(ShopSystem::RpcAdGold().Ret, -2);
  now = TimeUtils::GetDayEnd() + 1;
  EXPECT_EQ(ShopSystem::CheckCanGetFreeGold(), 2);
}

TEST_F(GoodsTest, RecoversFromClockSetAhead) {
  ShopSystem::GetDailyList();
  now += 400 * 86400;
  TimeUtils::HAS_SERVER_SYNC = false;
  ShopSystem::GetDailyList();
  buyDeal(0);
  ShopSystem::RpcAdGold();
  ShopSystem::RpcOpenBox(1, true, false);
  now -= 400 * 86400;
  TimeUtils::HAS_SERVER_SYNC = true;
  ShopSystem::CheckBoxCanAd(1);
  ShopSystem::CheckCanGetFreeGold();
  ShopSystem::GetDailyList();
  now += 86400;
  EXPECT_EQ(buyDeal(0).Ret, 1);
  EXPECT_EQ(ShopSystem::RpcAdGold().Ret, 1);
  EXPECT_TRUE(ShopSystem::CheckBoxCanAd(1));

  // In saves of older versions, the time of the last claim may be in the future. Then only the normal cooldown applies.
  ShopSystem::GetDailyList().front()->lastTm = now + 400 * 86400;
  EXPECT_EQ(buyDeal(0).Ret, -3);
  now += DailyShopDiamondDeploy::GetDeploy(2)->cd;
  EXPECT_EQ(buyDeal(0).Ret, 1);
}

// ---- boxes

struct BoxTest : GoodsTest {
  BoxTest() {
    setTable("Shop/ShopBox", "id freeCd rewardTab costItemId costDiamond baodi costDiamond10\n"
                             "1 100 Shop/Luck 5 40 10 360\n2 0 Shop/Nowhere 6 40 10 360\n3 0 Shop/Luck 7 40 0 0\n");
    setTable("Shop/Luck", "id prob rewardId rewardCount isBaodi\n1 1000000 2 1 _\n2 0.0001 4 7 true\n3 5 98765 1 _\n");
  }
};

TEST_F(BoxTest, GuaranteesRewardAfterEnoughDraws) {
  give(EValueType::Diamond, 3600);
  for (int i = 0; i < 7; ++i) {
    give(EValueType::Key1, 1);
    EXPECT_EQ(ShopSystem::RpcOpenBox(1, false, false).Ret, 1);
  }
  EXPECT_EQ(ShopSystem::GetBoxBaodi(1), 3);
  EXPECT_EQ(ShopSystem::RpcOpenBox(1, false, true).Rewards.size(), 10u);
  EXPECT_EQ(diamonds(), 3600 - 360 + 7);
  EXPECT_EQ(ShopSystem::GetBoxBaodi(1), 3);

  // `baodi` counts the draws since the last guaranteed reward. Saves of older versions can have more draws than the
  // table now requires.
  ShopSystem::GetShopBoxData(1)->baodi = 50;
  EXPECT_EQ(ShopSystem::GetBoxBaodi(1), 1);
  give(EValueType::Key1, 3); // the next call uses up all keys, one for each draw
  EXPECT_EQ(ShopSystem::RpcOpenBox(1, false, false).Rewards.size(), 3u);
  EXPECT_EQ(count(EValueType::Key1), 0);
  EXPECT_EQ(ShopSystem::GetBoxBaodi(1), 8);
}

TEST_F(BoxTest, ChargesNothingForEmptyBox) {
  give(EValueType::Diamond, 1000);
  EXPECT_EQ(ShopSystem::RpcOpenBox(2, false, true).Ret, -2);
  EXPECT_EQ(ShopSystem::RpcOpenBox(9, true, false).Ret, -2);
  EXPECT_EQ(ShopSystem::RpcOpenBox(3, false, true).Ret, -1); // box 3 has no price for ten draws
  EXPECT_EQ(diamonds(), 1000);
  EXPECT_FALSE(ShopSystem::CheckBoxCanAd(3));
  EXPECT_TRUE(ShopSystem::CheckBoxCanAd(1));
  EXPECT_EQ(ShopSystem::RpcOpenBox(1, true, false).Ret, 1);
  now += 100;
  EXPECT_FALSE(ShopSystem::CheckBoxCanAd(1));
  now += 1;
  EXPECT_TRUE(ShopSystem::CheckBoxCanAd(1));
}

} // namespace
