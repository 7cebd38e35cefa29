/*
 * Checks the typed rows over the game's text tables: how cells become rewards, sorted lists,
 * groups, defaults and finished descriptions. A test writes small tables with setTable, which also
 * empties the table cache, and fetches its rows after that. Some results depend on more than the
 * table: rewards on the logged-in player, skill texts on the attributes in DataTransfer.
 */
#include "engine/base/text.h"
#include "game/meta/data/activity_tables.h"
#include "game/meta/data/challenge_tables.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/pass_tables.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/data/shop_tables.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/data/task_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/shell/data_transfer.h"
#include "tests/game/meta/lobby.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

using TablesTest = LobbyTest;

// Puts a list into one string, so that a comparison covers ids, counts and order at once.
std::string toString(const std::vector<ItemStruct>& items) {
  std::string text;
  for (const ItemStruct& item : items) text += formatText("{0}x{1} ", item.itemId, item.ct);
  return text;
}
template<class Row> std::vector<int> idsOf(const std::vector<const Row*>& rows) {
  std::vector<int> ids;
  for (const Row* row : rows) ids.push_back(static_cast<int>(row->id));
  return ids;
}

TEST_F(TablesTest, ConvertsRewardColumnsToItems) {
  setTable("Stages/MissionReward",
           "id reward1 count1 reward2 count2 reward5 count5 firstReward_1 firstCount_1 firstHard_1 "
           "firstHardCount_1\n201 1 3 2 0 4 1 102 1 4 30\n202\n");
  setTable("Stages/MissionDifficult", "id rewardFac\nNormal 1\nHard 1.5\n3 0.5\n");
  const MissionRewardDeploy& row = *MissionRewardDeploy::GetDeploy(201);
  // The pair with count 0 is left out, and the columns 3 and 4, which this table lacks, add
  // nothing.
  EXPECT_EQ(toString(row.GetNormalRewards()), "1x3 4x1 ");
  // The factor 1.5 makes 4.5 of 3 and 1.5 of 1, and both are cut down, to 4 and 1.
  EXPECT_EQ(toString(row.GetHardRewards()), "1x4 4x1 ");
  // With 0.5 the counts 1.5 and 0.5 become 1 and 0. An entry scaled to 0 stays in the list, unlike
  // one that is 0 in the table.
  EXPECT_EQ(toString(row.GetEvilRewards()), "1x1 4x0 ");
  EXPECT_EQ(toString(row.GetFirstRewards(EDifficult::Normal)), "102x1 ");
  EXPECT_EQ(toString(row.GetFirstRewards(EDifficult::Hard)), "4x30 ");
  EXPECT_EQ(toString(row.GetFirstRewards(EDifficult::None)), "");
  EXPECT_EQ(toString(MissionRewardDeploy::GetDeploy(202)->GetNormalRewards()), "");
}

TEST_F(TablesTest, ScalesRewardsWithPlayerLevel) {
  loginNewPlayer();
  setTable("Items/ItemsLevelFactor", "id goldFactor bookFactor\n1 1.25 1.5\n");
  // Gold gives 1001 x 1.25 = 1251.25, cut to 1251; item 4 keeps its 10; the books give 3 x 1.5 =
  // 4.5, cut to 4.
  setTable("Other/Sign", "id reward1 count1 reward2 count2 reward3 count3\n1 2 1001 4 10 10 3\n");
  setTable("Shop/ShopGold", "id levelGold\n1 1000\n");
  setTable("Other/Box", "id prob rewardId rewardCount\n1 1 10 5\n2 1 2 1000\n3 1 9999 1\n");
  // Item 10, the adapter book, is replaced by the books that the player's heroes need: item 11 for a new player.
  EXPECT_EQ(toString(SignDeploy::GetDeploy(1)->GetDrops()), "2x1251 4x10 11x4 ");
  // The shop cuts further than the drops do: 1250 becomes 1200.
  EXPECT_EQ(ShopGoldDeploy::GetDeploy(1)->GetGoldCount(), 1200);
  const auto box = RouletteBoxRewardDeploy::GetDeployList("Other/Box");
  EXPECT_THAT(idsOf(box), ElementsAre(1, 2)); // row 3 has an unknown item
  EXPECT_EQ(toString({box[0]->GetDrop(), box[1]->GetDrop()}), "11x7 2x1250 ");
  // Without a row for the factor the count stays as it is in the table.
  setTable("Items/ItemsLevelFactor", "id goldFactor bookFactor\n");
  EXPECT_EQ(ShopGoldDeploy::GetDeploy(1)->GetGoldCount(), 1000);
}

TEST_F(TablesTest, SortsFiltersAndGroupsRows) {
  setTable("Powerup/Talent", "id sort\nMoveSpeed 2\nBulletDamage 2\n8 1\n");
  setTable("Task/Achievement", "id sort google\n5 3 x\n6 2 x\n7 1 y\n");
  setTable("Package/FestivalTask", "id group\n1 9\n2 4\n3 9\n");
  setTable("Challenge/HuntingSlimeExp", "id needCount\n1 0\n2 13\n3 29\n");
  setTable("Challenge/DailyChallengeMonster", "id normal1 normal2 boss\n1 101 0 301\n2 101 104 0\n");
  setTable("Shop/Fund", "id page column\n1 1 Mid\n2 1 High\n");
  setTable("Task/WeeklyReward", "id needCount\n1 10\n2 30\n3 20\n");
  // Row 8 leads with sort 1. The names in the id column come out as the numbers 6 and 1, which
  // share sort 2.
  EXPECT_THAT(idsOf(TalentDeploy::GetDeployList()), ElementsAre(8, 6, 1));
  // Rows 5 and 6 both have x; the lower sort wins, not the first row.
  EXPECT_EQ(AchievementDeploy::GetDeployByGoogleId("x")->id, 6);
  EXPECT_EQ(AchievementDeploy::GetDeployByGoogleId("z"), nullptr);
  const auto groups = FestivalTaskDeploy::GetListGroup();
  ASSERT_EQ(groups.size(), 2u);
  // Groups aren't in ascending order, and rows 1 and 3 meet although row 2 stands between them.
  EXPECT_EQ(groups[0].first, 9);
  EXPECT_THAT(idsOf(groups[0].second), ElementsAre(1, 3));
  EXPECT_THAT(idsOf(HuntingSlimeExpDeploy::GetDeployList()), ElementsAre(3, 2, 1));
  EXPECT_THAT(DailyChallengeMonsterDeploy::GetNormal1(), ElementsAre(101, 101));
  EXPECT_THAT(DailyChallengeMonsterDeploy::GetBossList(), ElementsAre(301));
  EXPECT_EQ(FundDeploy::GetDeploy(1, EFundColumn::High)->id, 2);
  EXPECT_EQ(FundDeploy::GetDeploy(1, EFundColumn::Free), nullptr);
  // The maximum is in the middle row, so taking the last one would give 20.
  EXPECT_EQ(WeeklyRewardDeploy::GetMaxNeed(), 30);
}

TEST_F(TablesTest, ReturnsDefaultsForMissingRowsAndTables) {
  setTable("Hero/HeroStarUp", "id\n");
  setTable("Gun/GunLevelUp", "id\n");
  // Daily has an empty listTab, and Gold names a table that doesn't exist.
  setTable("Challenge/Challenge", "id listTab\nDaily\nGold none\n");
  EXPECT_EQ(HeroStarUpDeploy::GetMaxStar(), -1);
  EXPECT_EQ(GunLevelUpDeploy::GetMaxLevel(), 0);
  EXPECT_EQ(ChallengeDeploy::GetDeploy(EChallengeType::Daily)->GetMaxDiff(), 0);
  EXPECT_TRUE(hasLogged("get challenge list dp error, type:Daily"));
  EXPECT_EQ(ChallengeDeploy::GetDeploy(EChallengeType::Gold)->GetMissionDeploy(1), nullptr);
  EXPECT_EQ(ItemsDeploy::GetDeploy(-1), nullptr);
  EXPECT_TRUE(hasLogged("get item deploy error"));
  EXPECT_EQ(ItemsDeploy::GetDeploy(601)->GetGunDeploy(), nullptr);
}

TEST_F(TablesTest, FillsPlaceholdersInDescriptions) {
  loginNewPlayer();
  setTable("Language", "");
  setTable("Items/Items", "id name desc category sort tableId\n"
                          "203 关卡{0} _ Mission 3 3\n"
                          "501 手枪 _ Gun _ 501\n"
                          "1501 图纸 {0}的图纸 GunDebris\n"
                          "21 随机图纸 {0}! GunDebris\n");
  EXPECT_EQ(ItemsDeploy::GetDeploy(203)->GetName(), "关卡3");
  // Item 1501 takes the name of gun 501, while item 21 below puts in its own name.
  EXPECT_EQ(ItemsDeploy::GetDeploy(1501)->GetDesc(), "手枪的图纸");
  EXPECT_EQ(ItemsDeploy::GetDeploy(21)->GetDesc(), "随机图纸!");

  DataTransfer::InFight = true;
  DataTransfer::AttrCache.Gun = 20;
  DataTransfer::AttrCache.Range = 30;
  setTable("Hero/HeroSkill", "id Desc AddValue IsPercent DamagePercent\n"
                             "1 {gun_damage}/{range_damage}/{damage_percent} 0 _ 1.5\n"
                             "2 +{0} 0.125 true 0\n"
                             "3 +{0} 1.5 _ 0\n");
  // The damage is 20 x 1.5 = 30 for the gun and 30 x 1.5 = 45 for the range, both from AttrCache.
  EXPECT_EQ(HeroSkillDeploy::GetDeploy(1)->GetDesc(),
            "<color=#02FF00>30</color>/<color=#02FF00>45</color>/<color=#02FF00>150%</color>");
  // 0.125 is 12.5 percent, cut to 12; without IsPercent, 1.5 is shown as it stands.
  EXPECT_EQ(HeroSkillDeploy::GetDeploy(2)->GetDesc(), "+12%");
  EXPECT_EQ(HeroSkillDeploy::GetDeploy(3)->GetDesc(), "+1.5");
  DataTransfer::InFight = false;
}

} // namespace
