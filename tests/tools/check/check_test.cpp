// Breaks cells and rows of the game's own tables. The checks must report each fault with its position.
#include "tools/check/problems.h"
#include "tools/check/rules.h"

#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "engine/scene/template.h"
#include "game/shell/x_resource.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

using namespace engine;

namespace {

// It's compared by its text, so no edit can write the word "gone" into a cell.
constexpr const char* kDeleteRow = "gone"; // as Edit::value: deletes the row

// One change to a table. The table is named by its path without ".tab", and the row by the text in
// its first cell, which for most tables is the id.
struct Edit {
  const char *table, *row, *column, *value; // the row "*" stands for all rows
};

// Changes tables only in the text cache, which the checks read, so the files on disk stay as they
// are. The cache is static and outlives each test; the constructor therefore reloads it before the
// test begins. The relative paths need the project's root as the current folder.
class ContentCheck : public testing::Test {
protected:
  // A folder for what a test writes itself, such as a source file or the list of released ids. The
  // process id keeps simultaneous runs apart.
  std::filesystem::path content = std::filesystem::temp_directory_path() / ("vantor-check-" + std::to_string(getpid()));

  ContentCheck() {
    logToConsole(false);
    // The null back end lets the checks use the built content without a window or a graphics card.
    device().open({.backEnd = BackEnd::Null, .contentFolder = std::filesystem::absolute("build/content")});
    std::filesystem::create_directories(content);
    restore();
  }
  ~ContentCheck() override {
    std::filesystem::remove_all(content);
    logToConsole(true);
  }

  // Undoes edits by loading the tables from disk again. It doesn't cover templates, so tests that
  // change those put them back themselves.
  static void restore() { XResource::CacheTableFolder("content/tables"); }

  static void edit(const Edit& edit) {
    // The cache uses flat names: "Shop/Box2" becomes "Tables_Shop_Box2.tab". The reference makes
    // the edit reach the text that the checks read.
    std::string& bytes = XResource::ZipTextCache[formatText("Tables_{0}.tab", replaced(edit.table, "/", "_"))];
    std::string changed;
    std::size_t column = 0;
    bool hasHeader = false, found = false;
    for (const std::string_view line : split(bytes, '\n')) {
      std::vector<std::string> cells;
      for (const std::string_view cell : split(line, '\t')) cells.emplace_back(cell);
      // The header is the first line that is neither empty nor a # comment. Lines before it are
      // copied unchanged.
      if (!hasHeader && !line.empty() && line[0] != '#') {
        hasHeader = true;
        column = static_cast<std::size_t>(std::ranges::find(cells, edit.column) - cells.begin());
        // An unknown column is added at the end of the header. In a table with 5 columns, the
        // index 5 from the failed search is then right for the new cell. This is how the "colour"
        // column gets into Sound.tab.
        if (column == cells.size() && !std::string_view(cells[0]).ends_with(edit.column))
          cells.emplace_back(edit.column);
        else if (column == cells.size()) column = 0; // the first column's name follows a byte-order mark
      } else if (hasHeader && !cells[0].empty() && (edit.row == std::string_view("*") || cells[0] == edit.row)) {
        // Set before the row is dropped, so that a deletion counts as found too.
        found = true;
        // Skips the copying below, so the line is missing from the new text, without an empty line
        // in its place.
        if (edit.value == std::string_view(kDeleteRow)) continue;
        // A line may have fewer cells than the header, for example after a column was added.
        // Missing cells become empty ones, and longer lines keep their length.
        cells.resize(std::max(cells.size(), column + 1));
        cells[column] = edit.value;
      }
      // Rebuilds the line with a tab before every cell but the first, so empty cells keep their
      // place.
      for (std::size_t i = 0; i < cells.size(); ++i) changed += (i ? "\t" : "") + cells[i];
      changed += '\n';
    }
    // An edit that hits no row would leave the table valid. This names the cause when the game's
    // tables change and a row used here disappears.
    EXPECT_TRUE(found) << edit.table << " has no row " << edit.row;
    // Assigned after the loop, because its lines and cells are views into the old text.
    bytes = changed;
  }

  // Runs all checks and returns the problems, one per line, or an empty text if there are none.
  // The list of problems is global, so it's cleared first; otherwise the problems of an earlier
  // case would count again.
  std::string check() {
    check::problems.clear();
    check::checkAll(content, "game");
    std::string all;
    for (const std::string& problem : check::problems) all += problem + "\n";
    return all;
  }
};

// The other tests rely on this result: only if the untouched content has no problems can a report
// be put down to an edit.
TEST_F(ContentCheck, AcceptsTheGamesContent) { EXPECT_EQ(check(), ""); }

// Makes one fault at a time and looks for its report. A report may name another table than the
// edited one: when Param1 of buff 110 becomes 0.2, the fault shows at row 2112 of SkillSelect,
// whose text still promises 15%.
TEST_F(ContentCheck, ReportsRowAndColumnOfFaults) {
  const struct {
    // Usually one edit. Some faults need several, for example when a skill needs another trigger
    // and a fitting parameter before the check in question applies.
    std::vector<Edit> edits;
    // A part of the expected report. Further problems are allowed, since one wrong cell can break
    // several rules. A row whose id was edited is reported under its new id, such as 9999 instead
    // of 741.
    const char* expected;
  } cases[] = {
      // files and references
      {{{"Sound", "1", "colour", "red"}}, "Sound.tab: unknown column colour"},
      {{{"Gun", "501", "FireRate", "fast"}},
       "Gun.tab 配置错误, Value与定义的类型不匹配: fast (line 2, column FireRate)"},
      {{{"Mission", "1", "RandomSceneId", "1,x"}}, "column RandomSceneId"},
      {{{"Gun", "501", "BulletId", "9999"}}, "Gun.tab, row 501, BulletId"},
      {{{"Skill", "2224", "End_2_Param1", "9999"}}, "Skill.tab, row 2224, End_2_Param1"},
      {{{"Items/ItemsInit", "741", "id", "9999"}}, "ItemsInit.tab, row 9999, id"},
      {{{"Shop/ShopBox", "1", "rewardTab", "Shop/Box9"}}, "ShopBox.tab, row 1, rewardTab"},
      {{{"Resource", "10001", "id", kDeleteRow}}, "Resource.tab: row 10001 is missing"},
      {{{"Bullet", "25", "id", kDeleteRow}}, "Bullet.tab: row 25 is missing"},
      {{{"Items/Items", "502", "tableId", "501"}}, "Items.tab, row 502, tableId"},
      {{{"Items/Items", "203", "tableId", "4"}}, "Items.tab, row 203, tableId"},
      {{{"Monster", "104", "AttackParam1", "501"}}, "Monster.tab, row 104, AttackParam1"},
      {{{"Hero/HeroLevelUp", "50", "id", kDeleteRow}}, "HeroLevelUp.tab: its rows need the ids 1, 2, 3"},
      {{{"MonsterSpawn/m01", "5", "id", kDeleteRow}}, "m01.tab: its rows need the ids 1, 2, 3"},
      {{{"Shop/BuyDiamond", "1", "rewardCount", "16777216"}}, "BuyDiamond.tab, row 1, rewardCount"},
      {{{"Task/DailyTask", "1", "sum", "0"}}, "DailyTask.tab, row 1, sum"},
      {{{"Package/FestivalFinBox", "*", "prob", "0"}}, "FestivalFinBox.tab: no row has a weight"},

      // battle
      {{{"Scene", "1", "MapChunkSize", "0"}}, "Scene.tab, row 1, MapChunkSize"},
      {{{"Scene", "1", "WidthLimit", "3"}}, "Scene.tab, row 1, WidthLimit"},
      {{{"MapList", "1", "Prob", "0"}}, "MapList.tab, row 1, Prob"},
      {{{"Gun", "501", "ClipCount", "0"}}, "Gun.tab, row 501, ClipCount"},
      {{{"Bullet", "501", "SplitBulletId", "501"}}, "Bullet.tab, row 501, SplitBulletId"},
      {{{"Bullet", "3210", "ResourceId", "0"}}, "Bullet.tab, row 3210, ResourceId"},
      {{{"Bullet", "501", "Velocity", "0"}}, "Bullet.tab, row 501, Velocity"},
      {{{"BulletBehaviour", "3", "Action", "Bounce"}}, "BulletBehaviour.tab, row 3, TriggerAction"},
      {{{"Bullet", "2611", "DamageClass", "Bullet"}}, "Bullet.tab, row 2611, DamageClass"},
      {{{"Monster", "101", "AttackMode", "Melee"}}, "Monster.tab, row 101, AttackParam1"},
      {{{"Monster", "101", "MoveParam2", "1"}}, "Monster.tab, row 101, MoveParam2"},
      {{{"Monster", "101", "MoveMode", "ToFormationCenter"}}, "Monster.tab, row 101, MoveMode"},
      {{{"Monster", "101", "MoveMode", "Directt"}}, "column MoveMode); expected one of: None, Direct, KeepDist"},
      {{{"Monster", "101", "MoveParam4", "2"}}, "Monster.tab, row 101, MoveParam4: Direct doesn't use it"},
      {{{"Monster", "105", "MoveParam2", "0.5"}}, "Monster.tab, row 105, MoveParam2"},
      {{{"Monster", "501", "BanHurt", "false"}}, "Monster.tab, row 501, BanHurt"},
      {{{"MonsterType", "Elite", "Drop1", "[[101,1]]"}}, "MonsterType.tab, row Elite, Drop1"},
      {{{"DropItem", "1001", "Acceleration", "0"}}, "DropItem.tab, row 1001, Acceleration"},
      {{{"DropItem", "101", "InMapLevel", "1"}}, "DropItem.tab, row 101, DestroyDelay"},
      {{{"Skill", "2224", "End_2_Param1", "2224"}}, "Skill.tab, row 2224, MaxRecursion"},
      {{{"Skill", "2112", "TriggerMethod", "AddBuffToEnemy"}, {"Skill", "2112", "TriggerParam2", "110"}},
       "Skill.tab, row 2112, End_1_Param1"},
      {{{"Skill", "2112", "CastCount", "0"}}, "Skill.tab, row 2112, CastCount"},
      {{{"Skill", "2112", "End_1", "Dash"}, {"Skill", "2112", "End_1_Param1", "0"}},
       "Skill.tab, row 2112, End_1_Param1: it has to be above 0"},
      {{{"Skill", "2112", "TargetMethod", "TriggerTarget"}}, "Skill.tab, row 2112, TargetMethod"},
      {{{"Skill", "4110", "TriggerMethod", "PressKey"}}, "Skill.tab, row 4110, TriggerMethod"},
      {{{"Buff", "1", "BuffType", "None"}}, "Buff.tab, row 1, BuffType"},
      {{{"Buff", "1", "BuffType", "Freeze"}}, "Buff.tab, row 1, id"},
      {{{"MonsterWord", "11", "DisableInSummonSelf", "false"}}, "MonsterWord.tab, row 11, DisableInSummonSelf"},

      // missions
      {{{"MonsterSpawn/m01", "3", "Sec", "5"}}, "MonsterSpawn/m01.tab, row 3, Sec"},
      {{{"MonsterSpawn/m01", "3", "Count", "0"}}, "MonsterSpawn/m01.tab, row 3, Count"},
      {{{"MonsterSpawn/m01", "3", "MonsterIdIndex", "0,8"}}, "MonsterSpawn/m01.tab, row 3, MonsterIdIndex"},
      {{{"MonsterSpawn/m01", "11", "GoldFac", "0.9"}}, "MonsterSpawn/m01.tab, row 11, GoldFac"},
      {{{"Mission", "1", "TemplateId", "0"}}, "Mission.tab, row 1, TemplateId"},
      {{{"MonsterSpawn/Pool", "1", "boss1", ""}}, "Mission.tab, row 1, PoolId"},
      {{{"MonsterSpawn/Template", "41", "Wave", "2"}}, "Template.tab, row 41, Wave"},
      {{{"MonsterSpawn/Template", "41", "API", "NoticeTimeOver"}}, "Template.tab, row 41, API"},
      {{{"MonsterSpawn/TimelineParams", "*", "gold", "0"}}, "row 1, TemplateId: no monster drops gold"},
      {{{"SkillSelect", "2111", "Rarity", "5"}}, "SkillSelect.tab, row 2111, Rarity"},
      {{{"SkillSelect", "2112", "id", kDeleteRow}}, "SkillSelect.tab, row 2113, Index"},
      {{{"SkillSelect", "2116", "Index", "4"}}, "SkillSelect.tab, row 2116, Index"},
      {{{"SkillClass", "11", "id", "48"}}, "SkillClass.tab, row 48, id: SkillSelect has no skills"},
      {{{"Items/Items", "516", "id", "517"}}, "gun-517"},
      {{{"SkillSelect", "2901", "IsFull", "false"}}, "SkillSelect.tab: it needs three rows with IsFull"},
      {{{"Challenge/DailyChallenge", "1", "goodCount", "99"}}, "DailyChallenge.tab, row 1, goodCount"},
      {{{"Challenge/DailyChallengeMonster", "*", "boss", "301"}}, "DailyChallengeMonster.tab: boss"},
      {{{"MonsterSpawn/farm", "2", "MonsterIdIndex", "0,2"}}, "MonsterSpawn/farm.tab, row 2, MonsterIdIndex"},

      // progress
      {{{"Items/ItemsInit", "501", "id", kDeleteRow}}, "ItemsInit.tab: new players need a gun"},
      {{{"Items/ItemsInit", "711", "id", kDeleteRow},
        {"Items/ItemsInit", "712", "id", kDeleteRow},
        {"Items/ItemsInit", "731", "id", kDeleteRow},
        {"Items/ItemsInit", "732", "id", kDeleteRow},
        {"Stages/MissionReward", "*", "firstReward_4", "131"},
        {"Stages/MissionReward", "*", "firstReward_3", "131"}},
       "opens before a player owns six classes"},
      {{{"Items/RoleLevel", "1", "costCount1", "5"}}, "RoleLevel.tab, row 1, costCount1"},
      {{{"Items/RoleLevel", "2", "rewardId1", "1"}}, "RoleLevel.tab, row 2, rewardId1"},
      {{{"Items/RoleLevel", "2", "rewardId2", ""}}, "Items.tab, row 104, id"},
      {{{"Items/RoleLevel", "15", "rewardId2", "128"}},
       "Items.tab, row 128, id: both a level and a mission unlock this"},
      {{{"Stages/MissionReward", "203", "openItemId", "0"}}, "MissionReward.tab, row 203, openItemId"},
      {{{"Stages/MissionReward", "203", "reward1", "602"}}, "MissionReward.tab, row 203, reward1"},
      {{{"Hero/HeroStarUp", "6", "maxLevel", "90"}}, "HeroStarUp.tab, row 6, maxLevel"},
      {{{"Character", "601", "lv20", "0"}}, "Character.tab, row 601, lv20"},
      {{{"Powerup/Talent", "*", "unlockLevel", "1"}}, "TalentProb.tab, row 1, prob"},
      {{{"Powerup/ChipList", "*", "Rarity", "1"}}, "ChipMerge.tab, row 1, mergeNeed"},

      // shop and tasks
      {{{"Shop/ShopBox", "1", "baodi", "5"}}, "ShopBox.tab, row 1, baodi"},
      {{{"Shop/ShopBox", "1", "costDiamond", "0"}}, "ShopBox.tab, row 1, costDiamond"},
      {{{"Shop/DailyShop", "1", "type1Count", "99"}}, "DailyShop.tab, row 1, type1Count"},
      {{{"Shop/Box2", "*", "rewardId", "21"}}, "ShopBox.tab: no box has a hero"},
      {{{"Package/PackageList", "NewGun", "dynamicCount", "2"}}, "PackageList.tab, row NewGun, dynamicCount"},
      {{{"Package/FirstRecharge", "1", "reward2", "501"}}, "FirstRecharge.tab, row 1, reward1"},
      {{{"Shop/Passport", "Low", "diamond", "0"}}, "Passport.tab, row Low, diamond"},
      {{{"Shop/PassportReward", "3", "count2", "0"}}, "PassportReward.tab, row 3, count2"},
      {{{"Shop/Fund", "1", "column", "Free"}}, "Fund.tab, row 1, column"},
      {{{"Other/Sign", "1", "reward1", "10"}}, "Sign.tab, row 1, reward1"},
      {{{"Task/DailyTaskGroup", "1", "count", "99"}}, "DailyTaskGroup.tab, row 1, count"},
      {{{"Task/WeeklyReward", "1", "needCount", "999"}}, "WeeklyReward.tab, row 1, needCount"},
      {{{"Challenge/Challenge", "Slime", "rank_ios", ""}}, "Challenge.tab, row Slime, rank_ios"},
      {{{"Other/Patrol", "1", "maxTime", "3600"}}, "Patrol.tab, row 1, maxTime"},
      {{{"Shop/Box3", "1", "prob", "66"}}, "ShopBox.tab, row 3, rewardTab"},

      // texts, pictures, sounds
      {{{"Language", "金币", "LocID", kDeleteRow}}, "Items.tab, row 2, name"},
      {{{"Language", "正在进入游戏...", "LocID", kDeleteRow}}, "Language.tab has no row for 正在进入游戏..."},
      {{{"Language", "金币", "en_US", ""}}, "Language.tab, row 金币, en_US: the text is missing"},
      {{{"Language", "金币", "en_US", "{0} gold"}}, "Language.tab, row 金币, en_US: its placeholders"},
      {{{"Language", "金币", "en_US", "Gold \uE000"}}, "Language.tab, row 金币, en_US: no font"},
      {{{"Buff", "110", "Param1", "0.2"}}, "SkillSelect.tab, row 2112, desc: no value of skill 2112 is 15%"},
      {{{"Buff", "5345", "Param1", "-0.5"}}, "Powerup/ChipList.tab, row 245, Desc"},
      {{{"Bullet", "2611", "DamageFactor", "9"}}, "SkillSelect.tab, row 2411, DamagePercent"},
      {{{"Items/Items", "2", "icon", "nothing"}}, "Items.tab, row 2, icon"},
      {{{"Sound", "1", "url", "Sound/nothing"}}, "Sound.tab, row 1, url"},
      {{{"Resource", "5101", "ResourcePath", "Monster/nothing"}}, "Resource.tab, row 5101, ResourcePath"},
      {{{"Resource", "5101", "ResourcePath", "Monster/Endless"}},
       "Monster.tab, row 101, ResId: its death animation loops"},
      {{{"Resource", "601", "ResourcePath", "Monster/Endless"}}, "Character.tab, row 601, ResId"},
  };
  // A monster whose death animation repeats, which the game's own content doesn't offer. The last
  // two cases point a resource at it, once for a monster and once for a hero, so it has to be
  // defined before the loop.
  Templates::define("Auto/Monster/Endless", R"(
    <node extends="Auto/Monster/Base"><sheet name="Die" sheet="monsters/101_die" loop="yes"/></node>)");
  for (const auto& [edits, expected] : cases) {
    // Each case starts from the unchanged tables, so its report can't come from the case before.
    restore();
    // Edits of one case build on each other: deleting four rows of ItemsInit takes four passes
    // over the same text.
    for (const Edit& change : edits) edit(change);
    const std::string problems = check();
    // Prints the first 600 characters of the actual report, because one broken table can cause a
    // very long one.
    EXPECT_NE(problems.find(expected), std::string::npos) << expected << "\n  instead:\n" << problems.substr(0, 600);
  }
}

// Makes all these faults at once and checks a single time. So a bad cell must not keep the checks
// from reaching later rows and tables, and one report must not hide another.
TEST_F(ContentCheck, ReportsMissingAndMistypedCells) {
  const Edit edits[] = {
      {"Monster", "103", "HpFac", ""},
      {"MapList", "121", "MapName", "night"},
      {"MissionWord", "12", "SkillId", "0"},
      {"MonsterSpawn/m19", "4", "Hp", "-1.35"},
      {"Items/RoleLevel", "5", "rewardCount1", ""},
      {"Items/RoleLevel", "7", "costCount1", "15"},
      {"Items/RoleLevel", "8", "rewardId1", ""},
      {"Items/ItemsLevelFactor", "20", "goldFactor", "0"},
      {"Items/Items", "134", "category", "33"},
      {"Hero/HeroLevelUp", "20", "costItemCount1", "0"},
      {"Hero/HeroLevelUp", "30", "atk", "0.0116"},
      {"Hero/HeroStarUp", "3", "costDebrisCount", ""},
      {"Hero/HeroSkill", "60100", "AddValue", ""},
      {"Gun/GunLevelUp", "5", "costCount1", "-400"},
      {"Gun/GunList", "503", "unlockValue", ""},
      {"Powerup/Talent", "BulletDamage", "levelValue", "0"},
      {"Powerup/TalentCost", "1", "diamond", ""},
      {"Powerup/ChipMerge", "2", "mergeNeed", ""},
      {"Powerup/ChipSlot", "3", "param1", ""},
      {"Stages/MissionReward", "205", "count3", ""},
      {"Stages/MissionDifficult", "Hard", "rewardFac", "0"},
      {"Stages/Power", "1", "buyCost", ""},
      {"Stages/Sweep", "1", "powerHard", ""},
      {"Other/Patrol", "1", "diamondQuick", "30,0"},
      {"Challenge/GoldList", "5", "monsterHp", "13.8"},
      {"Challenge/BookList", "6", "monsterHp", ""},
      {"Challenge/Challenge", "Gold", "buyCost", ""},
      {"Challenge/HuntingSlimeExp", "5", "needCount", "5"},
      {"Challenge/HuntingSlimeShop", "3", "needSlime", "0"},
      {"Challenge/DailyChallenge", "1", "refreshCost", "-20"},
      {"Shop/BuyDiamond", "3", "rewardCount", ""},
      {"Shop/ShopGold", "2", "costCount", "0"},
      {"Shop/DailyShopRewards", "2", "type", "7"},
      {"Shop/ShopBox", "2", "freeCd", "-1"},
      {"Shop/FundReward", "5", "level", "8"},
      {"Shop/PassportReward", "6", "needExp", "20"},
      {"Shop/VipPermissions", "3", "param1", ""},
      {"Package/Festival", "1", "contDay", ""},
      {"Package/FestivalTask", "2", "condition", ""},
      {"Package/PackageList", "HeroPackage", "Time", ""},
      {"Package/ThreeDayPackage", "1", "end", "2025/1/12"},
      {"Task/Achievement", "4", "condition", "99"},
      {"Task/Achievement", "18", "param1", "33"},
      {"Task/DailyTask", "4", "group", "4"},
      {"Task/NewbeeTaskList", "7", "count1", ""},
      {"Task/WeeklyReward", "3", "needCount", "8"},
      {"Other/Sign", "2", "count1", ""},
  };
  // No restore between the edits: they add up. Each one therefore has a cell of its own, even
  // where two change the same table, such as Shop/ShopBox and Shop/ShopGold in their own rows.
  for (const Edit& change : edits) edit(change);
  const std::string problems = check();
  for (const Edit& change : edits) {
    // For example "Shop/ShopGold.tab, row 2, costCount: ". The colon at the end makes the column
    // match as a whole, so "param1" isn't satisfied by a report about "param10".
    const std::string prefix = formatText("{0}.tab, row {1}, {2}: ", change.table, change.row, change.column);
    EXPECT_NE(problems.find(prefix), std::string::npos) << prefix << change.value;
  }
}

// A fault in a template could be reported again for each template that extends it.
// Auto/Monster/Base is such a parent, so the first case would show this.
TEST_F(ContentCheck, ReportsTemplateErrorsOnce) {
  const struct {
    // The first text is replaced by the second in the template. Where the expected report starts
    // with ":3:", it also fixes the line of the fault.
    const char *path, *from, *to, *expected;
  } cases[] = {
      {"Auto/Monster/Base", "\"MonsterController\"", "\"MonsterControler\"", ": unknown script: MonsterControler"},
      {"Auto/Monster/113", "<sheet name=\"Run\"", "<sheeet name=\"Run\"", ": unknown tag: sheeet"},
      {"Auto/Monster/113", "sheet=\"monsters/113_run\"", "shet=\"monsters/113_run\"", ":3: unknown attribute"},
      {"Auto/Monster/113", "monsters/113_die", "monsters/113_dye", "monsters/113_dye"},
      {"Auto/Effect/1291", "max=\"24\"", "max=\"24000\"", "Auto/Effect/1291.xml: particles have a max of 24000"},
      {"UI/Lobby/UIPatrol", "best=\"24 32\"", "best=\"12 32\"", "its text can become as small as 12"},
      {"UI/Lobby/UISetting", "隐私", "Privacy", "UI/Lobby/UISetting.xml: Language.tab has no row for Privacy"},
  };
  for (const auto& [path, from, to, expected] : cases) {
    // Kept for putting the template back at the end of the round.
    const std::string original = readFile(formatText("content/templates/{0}.xml", path)).bytes;
    // Redefines the template in memory. If the file no longer contained the text to replace,
    // nothing would change and the case would fail for want of a report.
    Templates::define(path, replaced(original, from, to));
    Templates::dropAll(); // also reloads the templates that extend this one
    const std::string problems = check();
    const std::size_t at = problems.find(expected);
    // The second search starts one character after the first match, so any repetition makes the
    // case fail.
    EXPECT_TRUE(at != std::string::npos && problems.find(expected, at + 1) == std::string::npos)
        << expected << " should be reported once\n"
        << problems.substr(0, 600);
    // Without this, the fault would stay and show up in the next case and in later tests.
    Templates::define(path, original);
  }
}

TEST_F(ContentCheck, ReportsUntranslatedTexts) {
  std::ofstream(content / "ui_day.cpp") << R"(void show() {
  day->setText(formatText("Day {0}", 3));
  day->setText(formatText(G::R("第{0}天"), 3));
  count->setText(formatText("x{0}", 3) + "/4");
  find("Day")->SetSprite("icon");
  Dbg::Log("Day");
})";
  // Calls the check for texts directly, so that it reads the small file above instead of the
  // game's sources. The list has to be cleared here, because check() isn't used.
  check::problems.clear();
  check::checkTexts(check::readSheets(), content);
  // Stops the test if the number is wrong, since the next line reads the first problem.
  ASSERT_EQ(check::problems.size(), 1u);
  EXPECT_TRUE(check::problems[0].ends_with("ui_day.cpp:2: Day {0} is not translated")) << check::problems[0];
}

TEST_F(ContentCheck, ReportsTablesThatNothingReads) {
  // The new table is well formed, with a header and one row, so the only thing wrong with it is
  // that nothing reads it.
  XResource::ZipTextCache["Tables_MonsterSpawn_m99.tab"] = "id\n1\n";
  EXPECT_EQ(check(), "Tables_MonsterSpawn_m99.tab: no row class in tools/check/sheets.cpp reads it\n");
  // Taken out again, because the cache outlives this test and the extra table would be reported in
  // others.
  XResource::ZipTextCache.erase("Tables_MonsterSpawn_m99.tab");
}

TEST_F(ContentCheck, ReportsMissingReleasedRows) {
  // Has to come before the edit, so that the list contains row 5. No other test writes this list,
  // so they can delete rows without this report.
  check::writeReleasedIds(content);
  // Shows that the list alone causes no problem while all its rows exist.
  EXPECT_EQ(check(), "");
  edit({"Task/Achievement", "5", "id", kDeleteRow});
  // The comparison is exact: the table stays valid without row 5, so the list of released ids is
  // the only reason for a report.
  EXPECT_EQ(check(), "Task/Achievement.tab: row 5 is missing, but players may own it\n");
}

} // namespace
