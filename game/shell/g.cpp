/*
 * Looks up texts by id in the language table. The language is a column chosen at run time, so the
 * text is read through the column's byte offset within the row.
 */
#include "game/shell/g.h"

#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/x_game_setting.h"

#include <algorithm>

namespace {

// Returns the offset of a language's text within LanguageDeploy. Cached until the language changes, because each text
// on the screen needs it.
std::size_t columnOffset(std::string_view branch) {
  static std::string cachedBranch;
  static std::size_t cachedOffset = 0;
  // Offset 0 marks a cache that isn't filled yet.
  if (cachedBranch == branch && cachedOffset > 0) return cachedOffset;
  cachedBranch = branch;
  const auto& columns = columnsOf<LanguageDeploy>().columns;
  auto column = std::ranges::find(columns, branch, &RowColumns::Column::name);
  if (column == columns.end()) {
    // The fallback's offset is cached under the requested language, so this isn't logged again for
    // each text.
    Dbg::LogError("The Language table has no column " + cachedBranch);
    column = std::ranges::find(columns, "en_US", &RowColumns::Column::name);
  }
  return cachedOffset = column->offset;
}

} // namespace

engine::Task<bool> G::InitCfg() { return loadCfg(Cfg); }

std::string G::R(std::string_view locId) {
  const LanguageDeploy* row = LanguageDeploy::GetDeploy(locId);
  const char* bytes = reinterpret_cast<const char*>(row);
  // The offset must lead to a std::string member. An id without a row is returned itself as the
  // text.
  std::string text(row ? *reinterpret_cast<const std::string*>(bytes + columnOffset(XGameSetting::LanguageBranch))
                       : locId);
  if (text.empty()) Dbg::LogError("G.R error, source:" + std::string(locId));
  return text;
}
