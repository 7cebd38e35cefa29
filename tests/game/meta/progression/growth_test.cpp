// Tests of upgrades of heroes, guns and talents: their prices and their effects.
#include "game/meta/data/hero_tables.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/talent_system.h"
#include "tests/game/meta/lobby.h"

using testing::Test;

namespace {

struct GrowthTest : LobbyTest {
  // The forced draws are static and outlive the fixture, so leftover numbers would steer the
  // random choices of the next test.
  ~GrowthTest() override { RandomHelper::ForcedDraws.clear(); }

  static void give(ItemId item, int count) { ItemsSystem::AddItem(EReason::GM, item, count); }
  static int amountOf(ItemId item) { return ItemsSystem::GetItemCount(item); }
};

TEST_F(GrowthTest, LimitsHeroByStarAndFunds) {
  // A row holds the price of leaving that level and the attack at it. Going from level 1 to 3
  // costs 100 + 200 gold and 1 + 2 books.
  setTable("Hero/HeroLevelUp", "id costItemId1 costItemCount1 costItemId2 costItemCount2 atk\n"
                               "1 2 100 11 1 0\n2 2 200 11 2 1.5\n3 0 5 2 0 2\n4 2 1 _ _ 3\n");
  setTable("Hero/HeroStarUp", "id costItemId costItemCount costDebrisCount maxLevel\n1 4 5 20 3\n2 _ _ 40 4\n");
  loginNewPlayer();
  // Asks the check before the upgrade, as the upgrade changes the state. The two must agree, or
  // the interface would offer an upgrade that fails.
  const auto expectLevelUp = [](int expected) {
    EXPECT_EQ(HeroSystem::CheckCanLevelUp(601), expected == 1);
    EXPECT_EQ(HeroSystem::RpcLevelUp(601), expected);
  };
  const auto expectStarUp = [](int expected) {
    EXPECT_EQ(HeroSystem::CheckCanStarUp(601), expected == 1);
    EXPECT_EQ(HeroSystem::RpcStarUp(601), expected);
  };
  EXPECT_EQ(HeroSystem::RpcLevelUp(602), -1);
  EXPECT_EQ(HeroSystem::RpcStarUp(602), -1);

  give(EValueType::Gold, 300);
  expectLevelUp(-5);
  EXPECT_EQ(amountOf(EValueType::Gold), 300) << "nothing is taken unless the whole price can be paid";
  give(EValueType::Book1, 3);
  expectLevelUp(1);
  expectLevelUp(1);
  // The hero is at level 3, the maximum for star 1.
  expectLevelUp(-2);
  EXPECT_EQ(HeroSystem::GetLevelUpAtk(601), 2);

  give(1601, 20);
  expectStarUp(-5);
  EXPECT_EQ(amountOf(1601), 20);
  give(EValueType::Diamond, 5);
  expectStarUp(1);
  // Star 2 is the last row. The limit is reported although the player has no pieces left either.
  expectStarUp(-2);
  EXPECT_EQ(amountOf(1601) + amountOf(EValueType::Diamond), 0);
  // Star 2 allows level 4, but row 3 has no usable price: one item has id 0 and the other a count
  // of 0.
  expectLevelUp(-4);

  const RpcResult refund = HeroSystem::RpcResetLevel(601);
  EXPECT_EQ(refund.Ret, 1);
  EXPECT_EQ(refund.Rewards.size(), 2u);
  // The reset returns the price of both level-ups and keeps the star. At level 1 there is nothing
  // to return, so a second reset fails.
  EXPECT_EQ(amountOf(EValueType::Gold), 300);
  EXPECT_EQ(amountOf(EValueType::Book1), 3);
  EXPECT_EQ(HeroSystem::GetStar(601), 2);
  EXPECT_EQ(HeroSystem::RpcResetLevel(601).Ret, -1);
}

TEST_F(GrowthTest, UnlocksHeroSkillsByStarAndLevel) {
  setTable("Character",
           "id BaseHp star1 star2 star3 lv20 lv40 lv60 unlockAttr\n601 4 1 2 3 4 4 4 5\n602 4 1 9 _ _ _ _ 5\n");
  setTable("Hero/HeroSkill", "id AddValue Type\n1 0.1 HeroAtk\n2 1.9 MaxHp\n3 9 MaxHp\n4 1 MaxHp\n5 0.5 HeroAtk\n");
  loginNewPlayer();
  const auto hero = HeroSystem::GetHeroData(601);
  // Star 2 unlocks skills 1 and 2, and level 40 unlocks skill 4 twice, through lv20 and lv40.
  // Skill 3 needs a third star, so its 9 health must not count.
  hero->ra = 2;
  hero->lv = 40;
  EXPECT_EQ(HeroSystem::GetHeroStarSkills(601), (std::vector{1, 2}));
  EXPECT_EQ(HeroSystem::GetMaxHp(601), 4 + 3) << "base 4, plus 1.9 + 1 + 1 rounded down";
  EXPECT_FLOAT_EQ(HeroSystem::GetHeroAtk(601).words, 0.1f);

  // Heroes raise each other's attack. Skill 9 is missing from the table and counts as 0.
  give(602, 1);
  HeroSystem::GetHeroData(602)->ra = 2;
  // Both heroes have skill 1, which adds 0.1 each. Their unlockAttr, skill 5, adds 0.5 each and is
  // counted apart: 2 x 0.5 = 1.
  EXPECT_FLOAT_EQ(HeroSystem::GetHeroAtk(601).words, 0.2f);
  EXPECT_FLOAT_EQ(HeroSystem::GetHeroAtk(601).unlock, 1);
  // The missing skill is met by both calls of GetHeroAtk above but is logged once.
  EXPECT_EQ(std::ranges::count_if(logLines, [](const auto& line) { return line.find("HeroSkill") != line.npos; }), 1);
}

TEST_F(GrowthTest, UpgradesGunWithPieces) {
  setTable("Gun", "id BaseAtk\n501 10\n");
  setTable("Gun/GunLevelUp", "id debrisCount costItem1 costCount1 bulletDamage otherDamage\n"
                             "1 5 _ _ 0.25 0.1\n2 10 2 50 0.35 0.2\n3 1 _ _ 1 0.4\n");
  loginNewPlayer();
  EXPECT_EQ(GunSystem::GetLevelBulletDamage(501, 1), 12) << "12.5 rounds half to even";
  // 10 x 1.35 = 13.5, whose nearest even number is 14.
  EXPECT_EQ(GunSystem::GetLevelBulletDamage(501, 2), 14);
  EXPECT_EQ(GunSystem::RpcLevelUp(502), -1);
  EXPECT_EQ(GunSystem::RpcLevelUp(501), -4);
  give(1501, 16);
  EXPECT_TRUE(GunSystem::CheckGunCanLevelUp(501));
  EXPECT_EQ(GunSystem::RpcLevelUp(501), 1);
  // The 11 remaining pieces cover the price of 10, but the 50 gold are missing, so the pieces must
  // stay untouched.
  EXPECT_EQ(GunSystem::RpcLevelUp(501), -5);
  EXPECT_EQ(amountOf(1501), 11);
  give(EValueType::Gold, 50);
  EXPECT_EQ(GunSystem::RpcLevelUp(501), 1);
  EXPECT_EQ(GunSystem::RpcLevelUp(501), -2);
  EXPECT_FLOAT_EQ(GunSystem::GetGunLevelUpAddAttr(501).value, 0.4f);
  EXPECT_EQ(GunSystem::RpcResetLevel(501).Ret, 1);
  // 16 - 5 - 10 leaves 1 piece, and the reset returns the other 15.
  EXPECT_EQ(amountOf(1501), 16);
  EXPECT_EQ(amountOf(EValueType::Gold), 50);
  // The rarity rises by one every 5 levels and stops at 6: 24 / 5 + 1 = 5, 25 / 5 + 1 = 6. The
  // levels are set directly because the table has just three.
  for (const auto& [level, rarity] : {std::pair{4, 1}, {5, 2}, {24, 5}, {25, 6}, {99, 6}}) {
    GunSystem::GetGunData(501)->lv = level;
    EXPECT_EQ(GunSystem::GetRarity(501), rarity) << level;
  }
}

// ---- talents

struct TalentTest : GrowthTest {
  TalentTest() {
    setTable("Powerup/Talent", "id maxLevel levelValue rarity unlockLevel\n"
                               "BulletDamage 3 0.02 1 0\nElementDamage 3 0.02 1 0\nMoveSpeed 1 0.1 2 2\n");
    setTable("Powerup/TalentProb", "id prob prob2\n1 80 60\n2 20 40\n");
    setTable("Powerup/TalentCost", "id init levelAdd diamond\n1 1000 500 60\n");
    loginNewPlayer();
  }
};

TEST_F(TalentTest, OffersThreeTalentsAndLearnsOne) {
  give(EValueType::Gold, 999);
  EXPECT_EQ(TalentSystem::RpcRandomTalents(false, 3), -1);
  EXPECT_EQ(TalentSystem::RpcRandomTalents(true, 3), -2);
  give(EValueType::Gold, 1);
  // The forced random numbers are the rarity and the index of two talents. There is no third talent, so the last number
  // is the index of the talent that is offered twice.
  RandomHelper::ForcedDraws = {0, 1, 0, 0, 1};
  EXPECT_EQ(TalentSystem::RpcRandomTalents(false, 3), 1);
  // Rarity draw 0 picks the common talents, where index 1 is talent 2 and then index 0 is talent
  // 1. The last draw, 1, is an index into the offered {2, 1} and repeats talent 1.
  EXPECT_EQ(TalentSystem::GetTalentLastRandom(), (std::vector{2, 1, 1}));
  EXPECT_EQ(amountOf(EValueType::Gold), 0);
  EXPECT_EQ(TalentSystem::RpcLearnTalent(6), -1);
  EXPECT_EQ(TalentSystem::RpcLearnTalent(1), 1);
  EXPECT_EQ(TalentSystem::RpcLearnTalent(1), -1) << "one talent per draw";
  EXPECT_FLOAT_EQ(TalentSystem::GetValuePercent(ETalentId::BulletDamage), 0.02f);

  // A draw of 100 asks for rarity 2, but just one level is learned, so the common talents are used
  // and index 1 gives talent 2.
  RandomHelper::ForcedDraws = {100, 1};
  EXPECT_EQ(TalentSystem::RandResult(true, {}), 2) << "the rarer ones are locked until two levels are learned";
  TalentSystem::GetData().push_back({2, 1});
  // One number is enough, as talent 6 is the single talent of its rarity and needs no index.
  RandomHelper::ForcedDraws = {100};
  EXPECT_EQ(TalentSystem::RandResult(true, {}), 6);
  RandomHelper::ForcedDraws.clear();
  for (int i = 0; i < 20; ++i) {
    TalentSystem::RpcRandomAd(3);
    std::vector<int> offered = TalentSystem::GetTalentLastRandom();
    std::ranges::sort(offered);
    EXPECT_EQ(offered, (std::vector{1, 2, 6})) << "no duplicates while others remain";
  }
}

TEST_F(TalentTest, ChargesNothingWhenNoTalentIsLeft) {
  // These are the maximum levels of the three talents. The funds below are ample, so -3 can't come
  // from a lack of money, and the earlier offer must survive the failure.
  TalentSystem::GetData() = {{1, 3}, {2, 3}, {6, 1}};
  TalentSystem::GetTalentLastRandom() = {1};
  give(EValueType::Gold, 100000);
  give(EValueType::Diamond, 100);
  for (const bool isDiamond : {false, true}) EXPECT_EQ(TalentSystem::RpcRandomTalents(isDiamond, 3), -3);
  EXPECT_EQ(TalentSystem::RpcRandomAd(3), -3);
  EXPECT_EQ(amountOf(EValueType::Gold), 100000);
  EXPECT_EQ(amountOf(EValueType::Diamond), 100);
  EXPECT_EQ(TalentSystem::GetTalentLastRandom().size(), 1u);
}

TEST_F(TalentTest, ResetRefundsGold) {
  EXPECT_EQ(TalentSystem::RpcReset().Ret, -1);
  TalentSystem::GetData() = {{1, 3}, {2, 2}};
  // Five levels are learned, so the next one costs 1000 + 5 x 500 = 3500. The refund adds up the
  // five paid prices: 1000 + 1500 + 2000 + 2500 + 3000 = 10000.
  EXPECT_EQ(TalentSystem::GetCostGold(), 3500);
  EXPECT_EQ(TalentSystem::RpcReset().Ret, 1);
  EXPECT_EQ(amountOf(EValueType::Gold), 10000);
  EXPECT_EQ(TalentSystem::GetTotalLevel(), 0);
}

} // namespace
