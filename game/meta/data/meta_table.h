// Helpers for the lobby's tables: numbered columns of rewards and prices, and the columns that all task tables share.
// Each class named ...Deploy is a row of a table.
#pragma once

#include "engine/base/text.h"
#include "game/meta/data/enums.h"
#include "game/meta/data/item_struct.h"
#include "game/shell/dbg.h"
#include "game/shell/table.h"

#include <initializer_list>
#include <string>

// One pair of numbered columns, such as reward1 and count1.
struct ItemColumns {
  int itemId = 0, count = 0;
};
// Converts the columns to items and skips empty ones.
std::vector<ItemStruct> makeItems(std::initializer_list<ItemColumns> columns);
// Like makeItems, but scales gold and books with the player's level.
std::vector<ItemStruct> makeScaledItems(std::initializer_list<ItemColumns> columns);

// Returns a row that the player's record or another table refers to. If the row no longer exists, logs an error once
// and returns null.
template<class Row> const Row* findRowOrLog(int id) {
  const Row* row = Row::GetDeploy(id);
  if (!row) Dbg::LogErrorOnce(engine::formatText("{0} has no row {1}", Row::TableName, id));
  return row;
}

// Columns that all tables of tasks share.
struct BaseTaskDeploy {
  ETaskCondition condition{};
  // Parameters of the condition, for example the level that a hero must reach.
  float param1 = 0, param2 = 0, param3 = 0;
  int sum = 0; // count at which the task is done
  std::string desc;
  FIELDS(BaseTaskDeploy, condition, param1, param2, param3, sum, desc)
};
