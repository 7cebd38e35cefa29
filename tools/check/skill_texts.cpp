// Checks that percentages and damage in the descriptions of skills match the tables: the skill's row or a row that it
// refers to must contain the same value.
#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/powerup_tables.h"
#include "game/shell/battle_tables.h"
#include "tools/check/meanings.h"
#include "tools/check/problems.h"
#include "tools/check/rules.h"

#include <cctype>
#include <cmath>
#include <map>
#include <set>
#include <utility>

using namespace engine;

namespace check {

namespace {

using RowId = std::pair<std::string_view, int>; // table and id

// Rows of the five battle tables, and the references between rows. It keeps pointers to the lines,
// so the sheets must outlive it and stay unchanged. The five tables have to be in the sheets,
// since they are looked up without a test.
struct SkillGraph {
  std::map<RowId, const Line*> lines;
  std::multimap<RowId, RowId> references;

  explicit SkillGraph(const Sheets& sheets) {
    for (const std::string_view table : {"Skill", "Buff", "Bullet", "Monster", "Gun"})
      for (const Line& line : sheets.find(table)->second.lines) lines[{table, idOf(line)}] = &line;
    // References from all tables are stored, but collectReachable follows only those that start at
    // a row in `lines`.
    eachReference(
        sheets, [&](std::string_view table, const Line& line, std::string_view, double id, const CellMeaning& meaning) {
          references.emplace(RowId{table, idOf(line)}, RowId{meaning.table, id});
        });
  }
  // A key that is no integer gives 0.
  static int idOf(const Line& line) { return parseInt(line.key).value_or(0); }

  // Collects the row and all rows that it refers to, directly or indirectly.
  void collectReachable(const RowId& row, std::set<RowId>& reachable) const {
    // The insertion also ends the recursion when rows refer to each other in a circle. Rows that
    // aren't in `lines` are not collected, so a later lines.at() finds each collected row.
    if (!lines.contains(row) || !reachable.insert(row).second) return;
    for (auto [it, end] = references.equal_range(row); it != end; ++it) collectReachable(it->second, reachable);
  }
};

// Returns the percentage that players see. Negative bonuses divide: -0.25 means 1 / 1.25, which is 20 % less.
int percentOf(double value) { return static_cast<int>(std::lround(100 * (value < 0 ? 1 - 1 / (1 - value) : value))); }

// Reads the digits directly before each % sign, so "+12%, -30%" gives 12 and 30. The sign is lost,
// which fits percentOf, whose result for a negative bonus is positive. A % without digits before
// it is skipped.
std::set<int> percentagesIn(std::string_view text) {
  std::set<int> percentages;
  for (std::size_t end = text.find('%'); end != text.npos; end = text.find('%', end + 1)) {
    std::size_t begin = end;
    while (begin > 0 && std::isdigit(static_cast<unsigned char>(text[begin - 1]))) --begin;
    if (const auto number = parseInt(text.substr(begin, end - begin))) percentages.insert(*number);
  }
  return percentages;
}

// Param2 counts as damage in the table Buff alone, as other tables may use a column of that name
// differently.
bool isDamage(const RowId& row, const Cell& cell) {
  return cell.column == "DamageFactor" || cell.column == "AtkFac" || (row.first == "Buff" && cell.column == "Param2");
}

} // namespace

void checkSkillTexts(const Sheets& sheets) {
  const SkillGraph graph(sheets);
  const auto compare = [&](const auto& row, int skill, std::string_view column, std::string_view text,
                           float damage = 0) {
    std::set<RowId> rows;
    graph.collectReachable({"Skill", skill}, rows);
    // Without a row for the skill there is nothing to compare with.
    if (rows.empty()) return;
    std::set<int> percentages;
    // Contains 0 from the start, so that rows without a damage value pass.
    std::set<float> damages{0};
    for (const RowId& id : rows)
      for (const Cell& cell : graph.lines.at(id)->cells)
        for (const double number : cell.numbers) {
          percentages.insert(percentOf(number));
          // Cells hold doubles, while the expected damage is a float. Converting back to float
          // makes the exact comparison below possible.
          if (isDamage(id, cell)) damages.insert(static_cast<float>(number));
        }
    for (const int percentage : percentagesIn(text))
      require(percentages.contains(percentage), row, column,
              formatText("no value of skill {0} is {1}%", skill, percentage));
    require(damages.contains(damage), row, "DamagePercent",
            formatText("no damage factor of skill {0} has this value", skill));
  };
  for (const SkillSelectDeploy& row : SkillSelectDeploy::GetTable())
    compare(row, row.id, "desc", row.desc, row.DamagePercent);
  for (const HeroSkillDeploy& row : HeroSkillDeploy::GetTable())
    compare(row, row.SkillId, "Desc", row.Desc, row.DamagePercent);
  for (const MissionWordDeploy& row : MissionWordDeploy::GetTable()) compare(row, row.SkillId, "Desc", row.Desc);
  // The placeholder is filled in first: with Param1 15, "{0}%" becomes "15%". Otherwise there
  // would be no digits before the % and the number would go unchecked.
  for (const ChipListDeploy& row : ChipListDeploy::GetTable())
    compare(row, row.SkillId, "Desc", replaced(row.Desc, "{0}", row.Param1));
}

} // namespace check
