// Reads tables without checking them, to find the pictures and characters that they use, and packs them for the game.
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
const Table* findTable(const std::vector<Table>& tables, std::string_view name);

// Packs all tables into an encrypted archive. Its password is in the settings of the same build.
void addTables(Builder& builder);

} // namespace pack
