// Tables as authored, read loosely: enough to know which pictures and characters they use.
#pragma once

#include "tools/pack/builder.h"

#include <map>

namespace pack {

struct Table {
  std::string name; // "MonsterSpawn/Pool"
  std::vector<std::string> columns;
  std::vector<std::map<std::string, std::string>> rows;
};

std::vector<Table> readTables(const fs::path& folder);
const Table* find(const std::vector<Table>& tables, std::string_view name);

// All tables in one archive that only this build's settings open.
void addTables(Builder& builder);

} // namespace pack
