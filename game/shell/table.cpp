/*
 * Owns the loaded tables, stored by name. TableDatabase::Load asks find first, then lets read fill
 * a new table and hands it to store. Problems found on the way are logged and collected.
 */
#include "game/shell/table.h"

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "game/shell/x_resource.h"

#include <map>

using namespace engine;

namespace {

std::map<std::string, std::unique_ptr<TableRows>, std::less<>>& tables() {
  static auto& all = *new std::map<std::string, std::unique_ptr<TableRows>, std::less<>>;
  return all;
}

std::vector<void (*)()>& registeredTables() {
  // Created on first use, because List runs while static variables of other source files are
  // initialized, possibly before those of this one.
  static auto& all = *new std::vector<void (*)()>;
  return all;
}

} // namespace

void TableDatabase::ClearCache() {
  // Destroys the rows, so pointers from GetDeploy or Where must not be used afterwards.
  tables().clear();
  Problems.clear();
}

bool TableDatabase::List(void (*load)()) {
  registeredTables().push_back(load);
  // The result initializes BaseDeploy::registered, which is what makes the call happen at startup.
  return true;
}
void TableDatabase::ReadAll() {
  for (const auto load : registeredTables()) load();
}

void TableDatabase::Report(std::string problem) {
  constexpr std::size_t kMaxProblems = 20; // as many as fit on the screen
  log(Log::Error, problem);
  if (Problems.size() < kMaxProblems) Problems.push_back(std::move(problem));
}

const TableRows* TableDatabase::find(std::string_view name, const std::type_info& row) {
  const auto table = tables().find(name);
  if (table == tables().end()) return nullptr;
  // Load casts the result to TableT<Row> without a check of its own, so a different row class must
  // not get through.
  if (*table->second->rowClass == row) return table->second.get();
  throw std::logic_error(formatText("Table {0} is already loaded with a different row class", name));
}

bool TableDatabase::read(std::string_view name, TableRows& rows, const RowColumns& columns) {
  rows.rowClass = columns.rowClass;
  const std::string text = XResource::LoadTableText(name);
  std::vector<std::string> problems;
  const bool found = !text.empty() && readTable(text, name, rows, columns, problems);
  if (!found) problems.push_back(formatText("配置表不存在:{0}", name));
  // A table can be found and still have problems; it's kept, and they are reported.
  for (std::string& problem : problems) Report(std::move(problem));
  return found;
}

const TableRows& TableDatabase::store(std::string_view name, std::unique_ptr<TableRows> table) {
  return *tables().emplace(name, std::move(table)).first->second;
}
