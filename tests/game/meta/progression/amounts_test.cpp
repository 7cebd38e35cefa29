// With the game's real tables, no price and no reward is rounded down to 0 at any level of the player.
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
  AmountsTest() { loginNewPlayer(); }

  static void expect(int count, std::string_view what, int row = 0) {
    EXPECT_GT(count, 0) << what << " " << row << " at level " << LevelSystem::currLevel();
  }
  static void expect(const std::vector<ItemStruct>& items, std::string_view what, int row = 0) {
    expect(static_cast<int>(items.size()), what, row);
    for (const ItemStruct& item : items) expect(item.ct, what, row);
  }
};

TEST_F(AmountsTest, LevelRewardsAreNeverZero) {
  for (int level = 1; level <= RoleLevelDeploy::getMaxLevel(); ++level) {
    ItemsSystem::AddItem(EReason::GM, EValueType::Exp,
                         LevelSystem::GetLevelExp(level) - ItemsSystem::GetItemCount(EValueType::Exp));
    for (const float factor : {0.5f, 1.0f, 1.5f}) expect(FightSystem::GetCommonDropGold(factor), "gold of a challenge");
    for (const auto& row : ShopGoldDeploy::GetTable()) expect(row.GetGoldCount(), "gold of the shop", row.id);
    for (const auto& row : ShopGoldFreeDeploy::GetTable()) expect(row.GetGoldCount(), "free gold", row.id);
    for (const auto& row : HuntingSlimeShopDeploy::GetTable()) expect(row.GetCount(), "the slime king's ware", row.id);
    for (const auto& row : DailyChallengeBoxDeploy::GetTable()) expect(row.GetRewards(true), "a daily box", row.id);
    for (const auto& row : SignDeploy::GetTable()) expect(row.GetDrops(), "a day of the calendar", row.id);
    for (const auto& row : RouletteRewardsDeploy::GetTable())
      expect(row.GetDrop().ct, "a segment of the wheel", row.id);
    for (const auto& box : RouletteBoxDeploy::GetTable())
      for (const auto* row : box.GetRewardList()) expect(row->GetDrop().ct, "the wheel's box", row->id);
  }
}

TEST_F(AmountsTest, MissionRewardsAreNeverZero) {
  for (const ItemsDeploy* mission : ItemsDeploy::GetListByCategory(EItemCategory::Mission)) {
    const MissionRewardDeploy& row = *MissionRewardDeploy::GetDeploy(mission->id);
    for (const EDifficult difficult : {EDifficult::Normal, EDifficult::Hard, EDifficult::Evil}) {
      expect(row.GetRewards(difficult), "a win", row.id);
      expect(SweepSystem::GetSweepReward(row.id, difficult), "a sweep", row.id);
    }
    StageSystem::RecordStageInfo(row.id, true, 300, EDifficult::Normal);
    const std::vector<ItemStruct> drops = PatrolSystem::GetCurrStageDrops();
    expect(drops, "a patrol", row.id);
    for (const float periods : {0.5f, 1.0f})
      EXPECT_EQ(PatrolSystem::GetPatrolRewards(periods).size(), drops.size()) << "a patrol after " << row.id;
  }
  for (const EChallengeType type : {EChallengeType::Gold, EChallengeType::Book, EChallengeType::Expedition})
    for (const ChallengeListDeploy& row : ChallengeDeploy::GetDeploy(type)->GetMissionList())
      expect(row.count1, "a challenge", row.id);
}

TEST_F(AmountsTest, PricesAreNeverZero) {
  const auto expectAll = [](const std::vector<int>& prices, std::string_view what) {
    for (const int price : prices) expect(price, what);
  };
  const auto isLast = [](const auto& row) { return row.id == row.GetTable().Count(); };
  for (const auto& row : HeroLevelUpDeploy::GetTable()) expect(row.GetCostItems(), "a hero's level", row.id);
  for (const auto& row : HeroStarUpDeploy::GetTable())
    if (!isLast(row)) expect(row.costDebrisCount, "a hero's star", row.id);
  for (const auto& row : GunLevelUpDeploy::GetTable())
    for (const int price : {row.debrisCount, row.costCount1}) expect(price, "a gun's level", row.id);

  int talents = 0;
  for (const TalentDeploy& row : TalentDeploy::GetTable()) talents += row.maxLevel;
  for (int level = 0; level < talents; ++level) expect(TalentSystem::GetLevelCostGold(level), "a talent", level);
  expect(TalentCostDeploy::GetDeploy().diamond, "talents for diamonds");

  expectAll(PowerDeploy::GetDeploy().buyCost, "stamina");
  expectAll(PatrolDeploy::GetDeploy().diamondQuick, "a quick patrol");
  for (const ChallengeDeploy& row : ChallengeDeploy::GetTable()) expectAll(row.buyCost, "an attempt");
  const SweepDeploy& sweep = SweepDeploy::GetDeploy();
  expectAll({sweep.powerNormal, sweep.powerHard, sweep.powerEvil}, "a sweep");
  expect(DailyChallengeDeploy::GetDeploy().refreshCost, "other words");
  for (const auto& row : HuntingSlimeShopDeploy::GetTable()) expect(row.needSlime, "the slime king's ware", row.id);

  expect(DailyShopDeploy::GetDeploy().refreshDiamond, "other deals");
  for (const auto& row : DailyShopRewardDeploy::GetTable()) expect(row.costCount, "a deal", row.id);
  for (const auto& row : ShopGoldDeploy::GetTable()) expect(row.costCount, "gold of the shop", row.id);
  for (const auto& row : FestivalRewardDeploy::GetTable())
    if (!isLast(row)) expect(row.costDiamondPerExp, "a level of the festival", row.id);
}

} // namespace
