// Checks the ids of rows: those that must exist, those that must be consecutive, and those that must match between
// tables. Also checks weights and the size of numbers.
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/shell/battle_tables.h"
#include "tools/check/problems.h"
#include "tools/check/rules.h"

#include <algorithm>
#include <fstream>
#include <utility>

using namespace engine;

namespace check {

namespace {

// Rows that code or texts refer to by id, and one row for each member of some enumerations.
constexpr std::string_view kRequiredIds = R"(
Items/Items              1-15,21,22,23,25,101,201,801,803
Monster                  404,501,502
MonsterType              0-6
MonsterSpawn/TimelineParams  0-14
CharacterCommon          1
Bullet                   1,20,25,206,222,224
Buff                     1001-1004,1009,1010
DropItem                 21,22,23,1001-1003,1006-1010
Resource                 33,35,36,156-159,1101-1103,2101,10001-10004
Sound                    1,31-59,611-614
Skill                    4
Shop/ShopBox             3
Package/PackageList      1-6
Challenge/Challenge      1-6
Challenge/DailyChallengeBox  1-3
Shop/VipPermissions      1-6
Shop/Passport            0-2
Shop/PassportPermissions 1,2,5-10
Stages/MissionDifficult  1-3
Other/MonsterCardReward  1,2
Powerup/Talent           1-8
Powerup/TalentCost       1
Stages/Sweep             1
Stages/Power             1
Other/Patrol             1
Challenge/HuntingSlime   1
Challenge/DailyChallenge 1
Challenge/Endless        1
Shop/DailyShop           1
Shop/NoAds               1
Shop/Vip                 1
Package/FirstRecharge    1
Package/ThreeDayPackagePurchase  1
Package/Festival         1
Task/NewbeeTask          1
Other/Comment            1
Other/Roulette           1
)";

// Tables of levels or other steps, whose ids must be 1, 2, 3, ...
constexpr std::string_view kConsecutiveTables =
    "Items/RoleLevel Items/ItemsLevelFactor Hero/HeroStarUp Hero/HeroLevelUp "
    "Gun/GunLevelUp Challenge/HuntingSlimeExp Challenge/DailyChallengeBox "
    "Challenge/EndlessList Shop/ShopGoldFree Shop/DailyShopDiamond "
    "Package/FestivalReward Shop/PassportReward Shop/FundReward Other/Sign";

// Tables whose ids are stored in players' saved games.
constexpr std::string_view kSavedTables = "Items/Items Monster Powerup/ChipList Task/NewbeeTaskList Task/DailyTask "
                                          "Task/Achievement Package/FestivalTask Other/Sign";

// Each line has the name of a table, a space and its ids separated by commas, the same form as
// kRequiredIds. writeReleasedIds writes it and checkReleasedIds reads it.
constexpr const char* kReleasedFile = "released.txt";

// For example, 16777217 would become 16777216 as a float. The check rejects the limit itself too,
// because a number that was rounded to it looks the same.
constexpr double kMaxExactFloat = 16777216; // 2^24; a float can't represent all integers above it

// Turns "1-3,7" into 1, 2, 3, 7. The list has to be well-formed, because the parsed numbers are
// used without a check, and ids can't be negative, because a dash marks a range.
std::vector<int> parseIdRanges(std::string_view list) {
  std::vector<int> numbers;
  for (const std::string_view part : split(list, ',')) {
    const std::size_t dash = part.find('-');
    // Without a dash, `dash` is npos and substr returns the whole part, so a single number is its
    // own first and last.
    const int first = *parseInt(part.substr(0, dash));
    const int last = dash == std::string_view::npos ? first : *parseInt(part.substr(dash + 1));
    for (int i = first; i <= last; ++i) numbers.push_back(i);
  }
  return numbers;
}

// Returns whether the sheet lists the levels of a challenge. These tables are recognised by their columns, because
// their names are in the Challenge table.
bool hasLevels(const Sheet& sheet) {
  // The first row stands for the whole sheet, so a sheet without rows is never recognised as a
  // list of levels.
  return !sheet.lines.empty() && sheet.lines[0].cells.size() > 5 &&
         std::ranges::count(sheet.lines[0].cells, "monsterHp", &Cell::column) > 0;
}

// The ids are distinct and sorted, so comparing both ends with the count is enough. The ids 1, 2,
// 4 have the count 3 but end at 4, so the gap is found. An empty sheet passes.
void checkConsecutiveIds(std::string_view name, const Sheet& sheet) {
  const int count = static_cast<int>(sheet.ids.size());
  require(sheet.ids.empty() || (*sheet.ids.begin() == 1 && *sheet.ids.rbegin() == count), name,
          "its rows need the ids 1, 2, 3, ... without a gap");
}

// Checks that guns, heroes, missions and skill classes have matching ids in all tables.
void checkMatchingIds() {
  for (const ItemsDeploy& item : ItemsDeploy::GetTable()) {
    const auto is = [&](EItemCategory category) { return item.category == category; };
    if (is(EItemCategory::Gun)) {
      const GunListDeploy* gun = GunListDeploy::GetDeploy(item.id);
      // Gun 12 needs the tableId 12, a row 12 in GunList with the gunId 12, a row 12 in Gun and
      // the debrisId 1012.
      require(item.tableId == item.id && gun && gun->gunId == item.id && GunDeploy::GetDeploy(item.id), item, "tableId",
              "a gun needs the same id in Items, GunList and Gun");
      // A missing GunList row passes here, since the check above has already reported it.
      require(!gun || gun->debrisId == item.id + 1000, item, "tableId",
              "debrisId in GunList has to be the gun's id + 1000");
    }
    if (is(EItemCategory::Hero)) {
      const CharacterDeploy* hero = CharacterDeploy::GetDeploy(item.id);
      require(item.tableId == item.id && hero, item, "tableId", "a hero needs the same id in Items and Character");
      require(!hero || hero->debrisItemId == item.id + 1000, item, "tableId",
              "debrisItemId in Character has to be the hero's id + 1000");
    }
    // Mission 3 needs the item 203 with 3 as both tableId and sort.
    if (is(EItemCategory::Mission))
      require(item.id == 200 + item.tableId && item.sort == item.tableId && MissionDeploy::GetDeploy(item.tableId),
              item, "tableId", "the item of mission n needs the id 200 + n, and a row n in Mission");
    if (is(EItemCategory::SkillClass))
      require(item.id == 700 + item.tableId && SkillClassDeploy::GetDeploy(item.tableId), item, "tableId",
              "the item of class n needs the id 700 + n, and a row n in SkillClass");
  }
  const auto hasItem = [](int id, EItemCategory category) {
    const ItemsDeploy* item = ItemsDeploy::BaseDeploy::GetDeploy(id);
    return item && item->category == category;
  };
  // The loop above starts from the items, so it can't notice a hero, gun or class that has no
  // item. These loops go the other way.
  for (const CharacterDeploy& row : CharacterDeploy::GetTable())
    require(hasItem(row.id, EItemCategory::Hero), row, "id", "there is no item for this hero");
  for (const GunListDeploy& row : GunListDeploy::GetTable())
    require(hasItem(row.id, EItemCategory::Gun), row, "id", "there is no item for this gun");
  for (const SkillClassDeploy& row : SkillClassDeploy::GetTable())
    require(hasItem(700 + row.id, EItemCategory::SkillClass), row, "id", "there is no item for this class");
  // AttackParam1 is a gun id only for Shoot. For other modes the number may happen to equal the id
  // of a gun, which is no problem.
  for (const MonsterDeploy& row : MonsterDeploy::GetTable())
    require(row.AttackMode != EMonsterAttackMode::Shoot || !hasItem(toInt(row.AttackParam1), EItemCategory::Gun), row,
            "AttackParam1", "a monster can't use a gun that players own");
}

} // namespace

// Task/WeeklyReward counts as a table of steps here but is not in kConsecutiveTables, so checkIds
// does not demand consecutive ids because of its name.
bool hasSteps(std::string_view table, const Sheet& sheet) {
  return table == "Task/WeeklyReward" || hasLevels(sheet) || std::ranges::count(words(kConsecutiveTables), table) > 0;
}

bool hasWaves(const Sheet& sheet) {
  return !sheet.lines.empty() && std::ranges::count(sheet.lines[0].cells, "DefaultTemplate", &Cell::column) > 0;
}

void checkIds(const Sheets& sheets) {
  // The list begins with a line break, and such empty lines are skipped because they don't have
  // two parts. Each table named here must be in `sheets`, because the result of find is used
  // without a check; the same holds for kConsecutiveTables.
  for (const std::string_view line : split(kRequiredIds, '\n'))
    if (const auto parts = words(line); parts.size() == 2)
      for (const int id : parseIdRanges(parts[1]))
        require(sheets.find(parts[0])->second.ids.contains(id), parts[0], formatText("row {0} is missing", id));
  for (const std::string_view name : words(kConsecutiveTables)) checkConsecutiveIds(name, sheets.find(name)->second);

  for (const auto& [name, sheet] : sheets) {
    double weights = 0;
    // Only a sheet with "prob" as its first column has to have a weight. A "prob" further right is
    // added up but not required to be above 0.
    const bool isWeighted = !sheet.lines.empty() && sheet.lines[0].cells[0].column == "prob";
    for (const Line& line : sheet.lines)
      for (const Cell& cell : line.cells) {
        // Hit points are exempt from the limit for exact floats.
        const bool isHitPoints = cell.column.starts_with("Hp") || cell.column == "monsterHp";
        for (const double number : cell.numbers)
          if (number >= kMaxExactFloat && !isHitPoints)
            addProblem(name, line.key, cell.column, "it has to be below 16777216");
        if (cell.column == "prob") weights += cell.numbers[0];
      }
    if (isWeighted && name != "Package/FestivalReward") require(weights > 0, name, "no row has a weight");
    if (sheet.lines.empty()) continue;
    // Lists of levels and waves are found by their columns, so a new one is checked without adding
    // its name to kConsecutiveTables.
    if (hasLevels(sheet) || hasWaves(sheet)) checkConsecutiveIds(name, sheet);
  }
  checkMatchingIds();
}

// ---- ids of released rows

void checkReleasedIds(const Sheets& sheets, const std::filesystem::path& content) {
  // If the file can't be opened, the loop reads nothing and no id is required.
  std::ifstream released(content / kReleasedFile);
  for (std::string line; std::getline(released, line);)
    if (const auto parts = words(line); parts.size() == 2)
      for (const int id : parseIdRanges(parts[1]))
        require(sheets.find(parts[0])->second.ids.contains(id), parts[0],
                formatText("row {0} is missing, but players may own it", id));
}

// Replaces the whole record with the ids of the current tables. An id that is gone from them by
// then is dropped from the record, and checkReleasedIds no longer reports it. So run that check
// before this.
void writeReleasedIds(const std::filesystem::path& content) {
  const Sheets sheets = readSheets();
  std::ofstream released(content / kReleasedFile);
  for (const std::string_view name : words(kSavedTables)) {
    released << name;
    // The first id follows a space and the others a comma, as in "Monster 1,2,5". A table without
    // ids gives a line with just its name, which checkReleasedIds skips.
    char separator = ' ';
    for (const int id : sheets.find(name)->second.ids) released << std::exchange(separator, ',') << id;
    released << '\n';
  }
}

} // namespace check
