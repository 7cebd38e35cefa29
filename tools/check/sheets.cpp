/*
 * Turns the game's typed tables into sheets of named cells, so that other checks can handle every
 * row type alike. readSheets loads the tables by a list of row types, then those that cells of
 * other tables name, and each goes through addTable, which visits the fields of each row and
 * stores their values with readValue. Faults found on the way go to the shared list `problems`,
 * also those that the game's loader logs, because a log sink is active meanwhile. The search for
 * unread files needs the finished sheets and so runs after all tables are added.
 */
#include "tools/check/sheets.h"

#include "engine/base/log.h"
#include "game/combat/world/cache_initial_system.h"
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
#include "game/shell/battle_tables.h"
#include "game/shell/x_resource.h"
#include "tools/check/problems.h"

#include <algorithm>
#include <set>
#include <stdexcept>

using namespace engine;

namespace check {

// Throws for an unknown column, so a misspelt name in a check stops it instead of passing
// unnoticed.
const Cell& Line::operator[](std::string_view column) const {
  for (const Cell& cell : cells)
    if (cell.column == column) return cell;
  throw std::out_of_range("no column " + std::string(column));
}
// Gives the first number of the cell. Throws if the cell has none, as with a text or an empty
// list.
double Line::number(std::string_view column) const { return (*this)[column].numbers.at(0); }

namespace {

// Stores a field's value in the cell. Returns false if the value is an unknown enumerator.
template<class T> bool readValue(Cell& cell, const T& value) {
  bool isKnown = true;
  // The cell keeps a view of the row's string, not a copy, so the loaded table has to outlive the
  // sheets.
  if constexpr (std::is_same_v<T, std::string>) cell.text = value;
  else if constexpr (isList<T>) {
    // `&=` doesn't stop at the first unknown enumerator, so all elements are stored.
    for (const auto& item : value) isKnown &= readValue(cell, item);
    // Set from the element type after the loop, so that an empty list of numbers is an amount too.
    cell.isAmount = std::is_arithmetic_v<typename T::value_type>;
  } else {
    cell.numbers.push_back(static_cast<double>(value));
    // A bool is an arithmetic type in C++ and has to be excluded by name. Enumerators are not
    // arithmetic, although their integers are stored as well.
    cell.isAmount = std::is_arithmetic_v<T> && !std::is_same_v<T, bool>;
    if constexpr (NamedEnum<T>) isKnown = !enumName(value).empty();
  }
  return isKnown;
}

// The first line that doesn't start with # holds the column names. They are copied into strings,
// because the loaded text is gone when the function returns.
std::set<std::string, std::less<>> columnsInFile(std::string_view table) {
  const std::string text = XResource::LoadTableText(table);
  for (const std::string_view line : split(text, '\n'))
    if (!line.starts_with('#')) {
      const auto names = split(trimmed(line), '\t');
      return {names.begin(), names.end()};
    }
  return {};
}

template<class Row> void addTable(Sheets& sheets, std::string_view name, const TableT<Row>& table) {
  Sheet& sheet = sheets[std::string(name)];
  const auto inFile = columnsInFile(name);
  for (const Row& row : table) {
    Line& line = sheet.lines.emplace_back();
    line.key = keyOf(row);
    forEachField(row, [&](std::string_view column, const auto& value) {
      Cell& cell = line.cells.emplace_back(column);
      // A field without a column in the file still gets a cell, and this flag tells the two cases
      // apart.
      cell.isInFile = inFile.contains(column);
      if (!readValue(cell, value)) addProblem(name, line.key, column, "the enumeration has no such value");
    });
    // Rows whose id can't be converted to an integer, or that have none, leave `ids` unchanged.
    if constexpr (requires { sheet.ids.insert(static_cast<int>(row.id)); }) sheet.ids.insert(static_cast<int>(row.id));
    // Rows with both a level and a costId1 can be found by their level, which is therefore added
    // to the ids.
    if constexpr (requires {
                    row.level;
                    row.costId1;
                  })
      sheet.ids.insert(row.level);
  }
  for (const std::string& column : table.unknownColumns) require(false, name, "unknown column " + column);
  require(table.Count() > 0, name, "it is missing or empty");
}

// Expands to one addTable call for each row type, in the order of the list.
template<class... Rows> void addAll(Sheets& sheets) { (addTable(sheets, Rows::TableName, Rows::GetTable()), ...); }

// Adds the tables whose names are in a column of another table.
template<class Row, class Owner>
void addReferencedTables(Sheets& sheets, const std::string& folder, std::string Owner::*column,
                         std::string_view columnName) {
  for (const Owner& owner : Owner::GetTable()) {
    const std::string name = folder + owner.*column;
    // Several rows can name the same table. Adding it again would append its rows to the same
    // sheet a second time.
    if ((owner.*column).empty() || sheets.contains(name)) continue;
    const TableT<Row>& table = TableDatabase::Load<Row>(name);
    if (table.Loaded()) addTable(sheets, name, table);
    else addProblem(owner, columnName, "there is no table " + name);
  }
}

// Reports table files that are mentioned neither in the code nor in another table.
void reportUnreadTables(const Sheets& sheets) {
  std::set<std::string> read;
  // Builds the file name from the sheet's name: MonsterSpawn/A becomes Tables_MonsterSpawn_A.tab.
  for (const auto& [name, sheet] : sheets) read.insert(formatText("Tables_{0}.tab", replaced(name, "/", "_")));
  for (const auto& [file, bytes] : XResource::ZipTextCache)
    if (!read.contains(file)) problems.push_back(file + ": no row class in tools/check/sheets.cpp reads it");
}

} // namespace

Sheets readSheets() {
  // Has to be in place before the first table is loaded, or the loader's messages would be missed.
  // Info lines are no faults and are dropped.
  const int sink = addLogSink([](Log level, std::string_view line) {
    if (level != Log::Info) problems.emplace_back(line);
  });
  // Makes the loader read the tables anew, so that its messages reach the sink even if tables were
  // loaded before.
  TableDatabase::ClearCache();
  Sheets sheets;
  addAll<MissionDeploy, MapDeploy, SceneDeploy, MissionWordDeploy, MonsterWordDeploy, MonsterTypeDeploy, MonsterDeploy,
         GunDeploy, BulletBehaviourDeploy, BulletDeploy, CharacterCommonDeploy, CharacterDeploy, MissionTemplateDeploy,
         SpawnTimelineParam, SpawnMonsterPoolDeploy, SpawnTemplateDeploy, ResourceDeploy, BuffDeploy, DropItemDeploy,
         SkillDeploy, SkillClassDeploy, SkillSelectDeploy, SoundDeploy, LanguageDeploy, LanguageTypeDeploy>(sheets);
  addAll<ItemsDeploy, ItemsInitDeploy, RoleLevelDeploy, ItemsFactorDeploy, HeroStarUpDeploy, HeroLevelUpDeploy,
         HeroSkillDeploy, GunListDeploy, GunLevelUpDeploy, TalentDeploy, TalentProbDeploy, TalentCostDeploy,
         ChipListDeploy, ChipMergeDeploy, ChipSlotDeploy, MissionRewardDeploy, MissionDifficultDeploy,
         MissionDifficultWordDeploy, SweepDeploy, PowerDeploy, PatrolDeploy, MonsterCardRewardDeploy>(sheets);
  addAll<ChallengeDeploy, HuntingSlimeDeploy, HuntingSlimeExpDeploy, HuntingSlimeShopDeploy, DailyChallengeDeploy,
         DailyChallengeMonsterDeploy, DailyChallengeBoxDeploy, EndlessDeploy, EndlessListDeploy, BuyDiamondDeploy,
         ShopGoldDeploy, ShopGoldFreeDeploy, DailyShopDeploy, DailyShopRewardDeploy, DailyShopDiamondDeploy,
         ShopBoxDeploy, NoAdsDeploy>(sheets);
  addAll<PackageListDeploy, FirstRechargeDeploy, ThreeDayPackageDeploy, ThreeDayPackagePurchaseDeploy,
         ThreeDayPackageRewardDeploy, FestivalDeploy, FestivalFinBoxDeploy, FestivalRewardDeploy, FestivalTaskDeploy,
         PassportDeploy, PassportRewardDeploy, PassportPermissionDeploy, FundDeploy, FundRewardDeploy, VipDeploy,
         VipPermissionDeploy>(sheets);
  addAll<NewbeeTaskDeploy, NewbeeTaskListDeploy, DailyTaskGroupDeploy, DailyTaskDeploy, WeeklyRewardDeploy,
         AchievementDeploy, SignDeploy, CommentDeploy, RouletteDeploy, RouletteBoxDeploy, RouletteRewardsDeploy>(
      sheets);
  addReferencedTables<SpawnTimelineDeploy>(sheets, "MonsterSpawn/", &MissionDeploy::SpawnTimeline, "SpawnTimeline");
  addReferencedTables<ChallengeListDeploy>(sheets, "Challenge/", &ChallengeDeploy::listTab, "listTab");
  addReferencedTables<ShopBoxRewardDeploy>(sheets, "", &ShopBoxDeploy::rewardTab, "rewardTab");
  addReferencedTables<RouletteBoxRewardDeploy>(sheets, "Other/", &RouletteBoxDeploy::rewardTab, "rewardTab");

  reportUnreadTables(sheets);
  // The world itself is thrown away. Building it shows whether the tables can be turned into a
  // configuration, and the sink is still active to collect what is logged.
  World world; // receives the battle's configuration, which is built from the tables
  if (!Combat::CacheInitialSystem::Build(world)) problems.emplace_back("The battle can't be configured");
  removeLogSink(sink);
  return sheets;
}

} // namespace check
