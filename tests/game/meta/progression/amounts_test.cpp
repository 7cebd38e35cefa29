// Tests that the game's real tables never round a price or a reward down to 0, whatever level the player has.
#include "game/meta/data/activity_tables.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/level_system.h"
#include "game/meta/progression/patrol_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/sweep_system.h"
#include "game/meta/progression/talent_system.h"
#include "tests/game/meta/lobby.h"

namespace {

struct AmountsTest : LobbyTest {
  // A logged-in player is needed because many rewards are asked for through systems that read the
  // player's level and stage. No table is replaced here, so the game's own data is what gets
  // checked.
  AmountsTest() { loginNewPlayer(); }

  // EXPECT_GT lets the loops go on after a failure, so one run can report several zeros. The
  // message names the source, the row and the player's level; row stays 0 for an amount that
  // belongs to no row.
  static void expectPositive(int count, std::string_view source, int row = 0) {
    EXPECT_GT(count, 0) << source << " " << row << " at level " << LevelSystem::currLevel();
  }
  // Checks the list's size as well as its counts: the loop over an empty list would check nothing,
  // so a missing reward would go unnoticed.
  static void expectPositive(const std::vector<ItemStruct>& items, std::string_view source, int row = 0) {
    expectPositive(static_cast<int>(items.size()), source, row);
    for (const ItemStruct& item : items) expectPositive(item.ct, source, row);
  }
};

TEST_F(AmountsTest, LevelRewardsAreNeverZero) {
  for (int level = 1; level <= RoleLevelDeploy::getMaxLevel(); ++level) {
    // Adds just the experience that is missing up to this level's amount, so the player climbs
    // with the loop: with 100 owned and 250 needed, 150 is added. The checks below then see the
    // amounts of the new level.
    ItemsSystem::AddItem(EReason::GM, EValueType::Exp,
                         LevelSystem::GetLevelExp(level) - ItemsSystem::GetItemCount(EValueType::Exp));
    // The smallest factor is the likeliest to round a small amount of gold down to 0.
    for (const float factor : {0.5f, 1.0f, 1.5f})
      expectPositive(FightSystem::GetCommonDropGold(factor), "gold of a challenge");
    for (const auto& row : ShopGoldDeploy::GetTable()) expectPositive(row.GetGoldCount(), "gold of the shop", row.id);
    for (const auto& row : ShopGoldFreeDeploy::GetTable()) expectPositive(row.GetGoldCount(), "free gold", row.id);
    for (const auto& row : HuntingSlimeShopDeploy::GetTable())
      expectPositive(row.GetCount(), "the slime king's ware", row.id);
    for (const auto& row : DailyChallengeBoxDeploy::GetTable())
      expectPositive(row.GetRewards(true), "a daily box", row.id);
    for (const auto& row : SignDeploy::GetTable()) expectPositive(row.GetDrops(), "a day of the calendar", row.id);
    for (const auto& row : RouletteRewardsDeploy::GetTable())
      expectPositive(row.GetDrop().ct, "a segment of the wheel", row.id);
    for (const auto& box : RouletteBoxDeploy::GetTable())
      for (const auto* row : box.GetRewardList()) expectPositive(row->GetDrop().ct, "the wheel's box", row->id);
  }
}

TEST_F(AmountsTest, MissionRewardsAreNeverZero) {
  for (const ItemsDeploy* mission : ItemsDeploy::GetListByCategory(EItemCategory::Mission)) {
    const MissionRewardDeploy& row = *MissionRewardDeploy::GetDeploy(mission->id);
    for (const EDifficult difficult : {EDifficult::Normal, EDifficult::Hard, EDifficult::Evil}) {
      expectPositive(row.GetRewards(difficult), "a win", row.id);
      expectPositive(SweepSystem::GetSweepReward(row.id, difficult), "a sweep", row.id);
    }
    // The patrol calls below take no mission, so they depend on the player's recorded progress.
    // The victory must be recorded first for the drops to follow this mission.
    StageSystem::RecordStageInfo(row.id, true, 300, EDifficult::Normal);
    const std::vector<ItemStruct> drops = PatrolSystem::GetCurrStageDrops();
    expectPositive(drops, "a patrol", row.id);
    // Half a period could round a small drop down to 0 and lose it from the list. Comparing the
    // number of entries with that of the drops catches this.
    for (const float periods : {0.5f, 1.0f})
      EXPECT_EQ(PatrolSystem::GetPatrolRewards(periods).size(), drops.size()) << "a patrol after " << row.id;
  }
  // These counts are read straight from the rows, so they need no loop over player levels.
  for (const EChallengeType type : {EChallengeType::Gold, EChallengeType::Book, EChallengeType::Expedition})
    for (const ChallengeListDeploy& row : ChallengeDeploy::GetDeploy(type)->GetMissionList())
      expectPositive(row.count1, "a challenge", row.id);
}

TEST_F(AmountsTest, PricesAreNeverZero) {
  const auto expectAllPositive = [](const std::vector<int>& prices, std::string_view source) {
    for (const int price : prices) expectPositive(price, source);
  };
  // Compares the id with the number of rows, which finds the last row as long as the ids run from
  // 1 without gaps. There is no further step to buy from that row, so its price is left out.
  const auto isLast = [](const auto& row) { return row.id == row.GetTable().Count(); };
  for (const auto& row : HeroLevelUpDeploy::GetTable()) expectPositive(row.GetCostItems(), "a hero's level", row.id);
  for (const auto& row : HeroStarUpDeploy::GetTable())
    if (!isLast(row)) expectPositive(row.costDebrisCount, "a hero's star", row.id);
  for (const auto& row : GunLevelUpDeploy::GetTable())
    for (const int price : {row.debrisCount, row.costCount1}) expectPositive(price, "a gun's level", row.id);

  // A talent's price depends on how many levels were learned before. The sum of the maximum levels
  // is the number of possible purchases: maximums of 3, 3 and 1 give 7, so prices are asked for 0
  // to 6 learned levels.
  int talents = 0;
  for (const TalentDeploy& row : TalentDeploy::GetTable()) talents += row.maxLevel;
  for (int level = 0; level < talents; ++level)
    expectPositive(TalentSystem::GetLevelCostGold(level), "a talent", level);
  expectPositive(TalentCostDeploy::GetDeploy().diamond, "talents for diamonds");

  expectAllPositive(PowerDeploy::GetDeploy().buyCost, "stamina");
  expectAllPositive(PatrolDeploy::GetDeploy().diamondQuick, "a quick patrol");
  for (const ChallengeDeploy& row : ChallengeDeploy::GetTable()) expectAllPositive(row.buyCost, "an attempt");
  const SweepDeploy& sweep = SweepDeploy::GetDeploy();
  expectAllPositive({sweep.powerNormal, sweep.powerHard, sweep.powerEvil}, "a sweep");
  expectPositive(DailyChallengeDeploy::GetDeploy().refreshCost, "other words");
  for (const auto& row : HuntingSlimeShopDeploy::GetTable())
    expectPositive(row.needSlime, "the slime king's ware", row.id);

  expectPositive(DailyShopDeploy::GetDeploy().refreshDiamond, "other deals");
  for (const auto& row : DailyShopRewardDeploy::GetTable()) expectPositive(row.costCount, "a deal", row.id);
  for (const auto& row : ShopGoldDeploy::GetTable()) expectPositive(row.costCount, "gold of the shop", row.id);
  for (const auto& row : FestivalRewardDeploy::GetTable())
    if (!isLast(row)) expectPositive(row.costDiamondPerExp, "a level of the festival", row.id);
}

} // namespace
