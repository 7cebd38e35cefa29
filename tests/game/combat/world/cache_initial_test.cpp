/*
 * Checks how the text of the tables becomes the configs that a battle looks up by id. The fixture
 * places tab-separated tables directly in the text cache; a test replaces the ones it needs, calls
 * Build on an empty world and reads the result through CacheHelper or the CacheProperties
 * singleton. The texts and the parsed tables are static and outlive a test, so the fixture clears
 * both at the end. A new text also has to discard the parsed tables, or Build would still see the
 * old rows.
 */
#include "game/combat/world/cache_initial_system.h"

#include "engine/base/log.h"
#include "game/combat/world/cache_helper.h"
#include "game/shell/table.h"
#include "game/shell/x_resource.h"

#include <gtest/gtest.h>

using namespace Combat;

namespace {

// The smallest set of tables that a battle can be built from.
class BattleConfig : public testing::Test {
protected:
  World world;

  BattleConfig() {
    // Some tests cause errors on purpose, so the console stays quiet until the destructor turns it
    // on again.
    logToConsole(false);
    // Gives each table a header but no rows, so it exists and is empty.
    for (const char* table :
         {"Monster", "MonsterWord", "MonsterType", "Character", "CharacterCommon", "Gun", "Bullet", "BulletBehaviour",
          "Buff", "Skill", "DropItem", "Resource", "MonsterSpawn_TimelineParams", "MonsterSpawn_MissionTemplate"})
      setTable(table, "id\n");
    // Replaces the empty table from the loop, because a build fails without row 1. Row 2 holds
    // other values, so reading the wrong row is noticed.
    setTable("CharacterCommon", "id\tDieSound\tSkill5\n1\t31\t5\n2\t99\t9\n");
  }
  ~BattleConfig() override {
    XResource::ZipTextCache.clear();
    TableDatabase::ClearCache();
    logToConsole(true);
  }
  void setTable(const std::string& table, const std::string& text) {
    // The text starts with the three bytes of a UTF-8 byte order mark, which the parser has to
    // skip before the first column name.
    XResource::ZipTextCache["Tables_" + table + ".tab"] = "\xEF\xBB\xBF" + text;
    TableDatabase::ClearCache();
  }
};

TEST_F(BattleConfig, CopiesColumnsByName) {
  setTable("Character", "id\tBaseHp\n601\t4\n");
  // A scale of 0 must be read as 1, while 2.5 stays as it is.
  setTable("Resource", "id\tOriginScale\n33\t0\n35\t2.5\n");
  setTable("Gun", "id\tFireRate\tShootSound\tTargetCheckBuffType\n501\t2.5\t1,2,3,4,5,6,7,8,9,10,11,12\tSpore\n");
  // Several values repeat the number in their column name, such as 6 for MoveParam6, so a value in
  // the wrong field is noticed. Columns that a table lacks are no error.
  setTable("Monster", "id\tMoveMode\tMoveParam6\tAttackParam2\tDieSound\n7\tRound\t6\t2\t5,0,7\n");
  setTable("MonsterType", "id\tDrop1\taddBuffs\nBoss\t[[12,50,3,1],[0,1,1]]\t4\n");
  // The columns End_2 to End_5 are missing. The dash must still land in End6 and not move up.
  setTable("Skill", "id\tTriggerMethod\tTriggerParam8\tTargetParam4\tCastParam3\tEnd_1\tEnd_6\tEnd_6_Param8\n"
                    "2011\tInterval\t8\t4\t3\tCure\tDash\t68\n");
  setTable("DropItem", "id\tPickSound\n1001\t44\n");
  ASSERT_TRUE(CacheInitialSystem::Build(world));

  const PlayerConfig* hero = CacheHelper::GetPlayerConfig(world, 601);
  ASSERT_TRUE(hero);
  EXPECT_EQ(hero->BaseHp, 4);
  // The row in "Character" has no such column; the value comes from row 1 of "CharacterCommon".
  EXPECT_EQ(hero->DieSound, 31);
  EXPECT_EQ(hero->Skill5, 5);
  EXPECT_EQ(CacheHelper::GetResourceConfig(world, 33)->Scale, 1);
  EXPECT_EQ(CacheHelper::GetResourceConfig(world, 35)->Scale, 2.5f);
  const GunConfig* gun = CacheHelper::GetGunConfig(world, 501);
  EXPECT_EQ(gun->FireRate, 2.5f);
  EXPECT_EQ(gun->ShootSound.Ids[9], 10);
  EXPECT_EQ(gun->TargetCheckBuffType, BuffType::Spore);
  const MonsterConfig* monster = CacheHelper::GetMonsterConfig(world, 7);
  EXPECT_EQ(monster->Move.MoveMode, EMonsterMoveMode::Round);
  EXPECT_EQ(monster->Move.MoveParam6, 6);
  EXPECT_EQ(monster->Attack.AttackParam2, 2);
  EXPECT_EQ(monster->DieSound.Ids[2], 7);
  const MonsterTypeConfig* boss = world.singleton<CacheProperties>()->MonsterTypeConfig.find(int(ECreatureType::Boss));
  ASSERT_EQ(boss->Drop1.size(), 2u);
  // In the entry [12,50,3,1] the second number is the probability and the third the count.
  EXPECT_EQ(boss->Drop1[0].Prob, 50);
  EXPECT_EQ(boss->Drop1[0].Count, 3);
  EXPECT_EQ(boss->addBuffs, std::vector<int>{4});
  const SkillConfig* skill = CacheHelper::GetSkillConfig(world, 2011);
  EXPECT_EQ(skill->Trigger.Method, ESkillTrigger::Interval);
  EXPECT_EQ(skill->Trigger.Param8, 8);
  EXPECT_EQ(skill->Target.Param4, 4);
  EXPECT_EQ(skill->Cast.Param3, 3);
  EXPECT_EQ(skill->End1.Action, ESkillAction::Cure);
  EXPECT_EQ(skill->End6.Action, ESkillAction::Dash);
  EXPECT_EQ(skill->End6.Param8, 68);
  EXPECT_EQ(CacheHelper::GetDropItemConfig(world, 1001)->PickupSound, 44);
  const NumberIndexCache& numberTexts = world.singleton<CacheProperties>()->NumberIndexCache;
  // These glyphs come from no table. With A at 16, index 28 is the M of "Miss" and 35 the T of
  // "Melt".
  EXPECT_EQ(numberTexts.Miss.Ids[0], 28);
  EXPECT_EQ(numberTexts.Melt.Ids[3], 35);
}

TEST_F(BattleConfig, StopsEndlessBulletSplits) {
  // Bullet 1 splits into itself, and 2 and 3 into each other, so all three lose their split.
  // Bullet 6 only leads into that circle and keeps its split, which ends at 2.
  setTable("Bullet", "id\tSplitBulletId\n1\t1\n2\t3\n3\t2\n4\t5\n5\t0\n6\t2\n");
  ASSERT_TRUE(CacheInitialSystem::Build(world));
  const int expected[][2] = {{1, 0}, {2, 0}, {3, 0}, {4, 5}, {5, 0}, {6, 2}};
  for (const auto& [id, splitBulletId] : expected)
    EXPECT_EQ(CacheHelper::GetBulletConfig(world, id)->SplitBulletId, splitBulletId) << id;
}

TEST_F(BattleConfig, RejectsIncompleteTablesAndAllowsRetry) {
  // The first table lacks row 1, the second has a drop with too few numbers, and the third has no
  // header.
  const std::pair<const char*, const char*> broken[] = {
      {"CharacterCommon", "id\n2\n"}, {"MonsterType", "id\tDrop2\n0\t[[12,50]]\n"}, {"Skill", ""}};
  for (const auto& [table, text] : broken) {
    // Removes the byte order mark, because setTable adds it again.
    const std::string validText = XResource::ZipTextCache["Tables_" + std::string(table) + ".tab"].substr(3);
    setTable(table, text);
    EXPECT_FALSE(CacheInitialSystem::Build(world)) << table;
    // A failed build must leave no partly filled cache behind.
    EXPECT_FALSE(world.singleton<CacheProperties>());
    // Repairs the table, so each round has one broken table and the last build can succeed in the
    // same world.
    setTable(table, validText);
  }
  EXPECT_TRUE(CacheInitialSystem::Build(world));
}

} // namespace
