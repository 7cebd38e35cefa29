// Checks amounts: costs and rewards are set and not negative, and values that should grow never fall.
#include "engine/base/text.h"
#include "tools/check/meanings.h"
#include "tools/check/problems.h"
#include "tools/check/rules.h"

#include <algorithm>
#include <set>
#include <utility>

using namespace engine;

namespace check {

namespace {

// Columns in which 0 has a meaning, such as "none", "immediately" or "never". In all others, 0 is a forgotten value.
constexpr std::string_view kMayBeZero = R"(
*                    cd freeCd CdDay adMax adQuickCount isAd sort grade
Items/Items          tableId
Hero/HeroSkill       AddValue DamagePercent
Powerup/ChipList     KeyParam
Powerup/ChipSlot     param1
Powerup/Talent       unlockLevel
Powerup/TalentProb   prob prob2
Challenge/Challenge  dailyLimit buyCost weakAdd
Shop/Passport        diamond
Shop/ShopBox         baodi
Task/NewbeeTaskList  param1 param2 param3
Task/DailyTask       param1 param2 param3
Task/Achievement     param1 param2 param3
Package/FestivalTask param1 param2 param3
)";

// In the tables of the battle, 0 usually means "none". In these columns, 0 would be a fault, such as a monster without
// a size.
constexpr std::string_view kMustBePositive = R"(
Monster       Scale HpFac AtkFac
DropItem      Scale Speed
Sound         volume
Character     Scale MoveSpeed PickupRadius BaseHp
Buff          LayerLimit
MonsterWord   Group
MissionWord   Group
Mission       Hp HpHard HpEvil CameraDist CameraDistPad
MonsterSpawn/TimelineParams  dist
)";
// Columns of wave tables that must be above 0.
constexpr std::string_view kPositiveInWaves = "Level GoldFac Hp";

// Two columns that belong together, such as an attribute and its amount: either both are set or both are empty.
constexpr std::string_view kPairedColumns = R"(
Hero/HeroSkill       Type AddValue
Powerup/ChipList     Key KeyParam
Challenge/Challenge  dailyLimit buyCost
)";

using Columns = std::set<std::pair<std::string_view, std::string_view>>; // table and column

Columns columnsOf(std::string_view list) {
  Columns columns;
  for (const std::string_view line : split(list, '\n')) {
    const auto parts = words(line);
    for (std::size_t i = 1; i < parts.size(); ++i) columns.emplace(parts[0], parts[i]);
  }
  return columns;
}

bool isEmpty(const Cell& cell) { return cell.numbers.empty() || std::ranges::count(cell.numbers, 0.0) > 0; }

void checkPair(std::string_view table, const Line& line, const Cell& typeCell, const Cell& amountCell) {
  if (isEmpty(typeCell) && !isEmpty(amountCell)) addProblem(table, line.key, typeCell.column, "its type is missing");
  if (!isEmpty(typeCell) && isEmpty(amountCell))
    addProblem(table, line.key, amountCell.column, "its amount is missing");
}

bool isAmount(const Cell& cell) { return cell.isInFile && cell.isAmount; }

// A cell and its position in its sheet.
struct CellLocation {
  std::string_view table;
  const Sheet& sheet;
  std::size_t line, column;

  const Cell& at(std::size_t otherLine, std::size_t otherColumn) const {
    return sheet.lines[otherLine].cells[otherColumn];
  }
  const Cell& cell() const { return at(line, column); }
  bool isLast() const { return line + 1 == sheet.lines.size(); }
  void addProblem(std::string_view why) const { check::addProblem(table, sheet.lines[line].key, cell().column, why); }
};

void checkOrder(const CellLocation& location, bool hasItem) {
  const Cell &cell = location.cell(), &before = location.at(location.line - 1, location.column);
  if (cell.numbers.size() != 1 || before.numbers.size() != 1 || (location.isLast() && isEmpty(cell))) return;
  // Amounts of items are compared only for costs, and only if both rows cost the same item.
  if (hasItem && (!cell.column.starts_with("cost") || location.at(location.line, location.column - 1).numbers !=
                                                          location.at(location.line - 1, location.column - 1).numbers))
    return;
  const double growth = cell.numbers[0] - before.numbers[0];
  if (growth < 0 || (growth == 0 && cell.column.starts_with("need")))
    location.addProblem("it has to grow from row to row");
}

// Checks an amount, and the item that it counts, if there is one. With `mayBeEmpty`, both may be 0, for example in the
// first or last row of a table of levels.
void checkAmount(const CellLocation& location, const Cell* item, bool mayBeEmpty) {
  const Cell& cell = location.cell();
  if (std::ranges::any_of(cell.numbers, [](double number) { return number < 0; }))
    return location.addProblem("it must not be negative");
  if (mayBeEmpty && !(item && isEmpty(*item))) return;
  if (item) checkPair(location.table, location.sheet.lines[location.line], *item, cell);
  else if (isEmpty(cell)) location.addProblem("it has to be above 0");
}

// Columns that contain ids of rows in other tables, and those that contain ids of items.
struct ReferenceColumns {
  Columns rows, items;

  explicit ReferenceColumns(const Sheets& sheets) {
    eachMeaning(sheets, [&](std::string_view table, const Line&, const Cell& cell, const CellMeaning& meaning) {
      if (meaning.kind == MeaningKind::Row) rows.emplace(table, cell.column);
      if (meaning.table == "Items/Items") items.emplace(table, cell.column);
    });
  }
  // Returns the cell with the item that an amount counts. It is in the column before the amount; null if there is none.
  const Cell* itemOf(const CellLocation& location) const {
    if (location.column == 0 || location.cell().column.find("ount") == std::string_view::npos) return nullptr;
    const Cell& before = location.at(location.line, location.column - 1);
    return before.isInFile && items.contains({location.table, before.column}) ? &before : nullptr;
  }
};

void checkLobbyTable(std::string_view table, const Sheet& sheet, const ReferenceColumns& references) {
  static const Columns mayBeZero = columnsOf(kMayBeZero);
  const bool isStepTable = hasSteps(table, sheet);
  for (std::size_t line = 0; line < sheet.lines.size(); ++line)
    for (std::size_t column = 0; column < sheet.lines[line].cells.size(); ++column) {
      const CellLocation location{table, sheet, line, column};
      const std::string_view name = location.cell().column;
      if (!isAmount(location.cell()) || references.rows.contains({table, name})) continue;
      const Cell* item = references.itemOf(location);
      const bool isFirstOrLast = isStepTable && (line == 0 || location.isLast());
      checkAmount(location, item,
                  isFirstOrLast || mayBeZero.contains({"*", name}) || mayBeZero.contains({table, name}));
      if (isStepTable && line > 0) checkOrder(location, item != nullptr);
    }
}

// ---- battle

void checkPositive(std::string_view table, const Sheet& sheet, std::string_view column) {
  for (const Line& line : sheet.lines)
    if (line.number(column) <= 0) addProblem(table, line.key, column, "it has to be above 0");
}

} // namespace

void checkAmounts(const Sheets& sheets) {
  const ReferenceColumns references(sheets);
  for (const auto& [table, sheet] : sheets)
    if (hasWaves(sheet))
      for (const std::string_view column : words(kPositiveInWaves)) checkPositive(table, sheet, column);
    else if (table.find('/') != std::string::npos && !table.starts_with("MonsterSpawn/"))
      checkLobbyTable(table, sheet, references);
  for (const auto& [table, column] : columnsOf(kMustBePositive))
    checkPositive(table, sheets.find(table)->second, column);
  for (const std::string_view pair : split(kPairedColumns, '\n'))
    if (const auto parts = words(pair); !parts.empty())
      for (const Line& line : sheets.find(parts[0])->second.lines)
        checkPair(parts[0], line, line[parts[1]], line[parts[2]]);
}

} // namespace check
