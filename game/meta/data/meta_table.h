// What the rows of the lobby's tables have in common: numbered columns of rewards and prices, and the task columns.
#pragma once

#include "engine/base/text.h"
#include "game/meta/data/enums.h"
#include "game/meta/data/item_struct.h"
#include "game/shell/dbg.h"
#include "game/shell/table.h"

#include <initializer_list>
#include <string>

// The lines of those columns that name an item and an amount.
struct ItemColumns {
  int itemId = 0, count = 0;
};
std::vector<ItemStruct> makeItems(std::initializer_list<ItemColumns> columns);
// The same, gold and books as the player's level has them.
std::vector<ItemStruct> makeScaledItems(std::initializer_list<ItemColumns> columns);

// A row that the player's record or another row names. A table may have lost it since he got the thing: that is said
// once, and whoever asks does without.
template<class Row> const Row* findRowOrLog(int id) {
  const Row* row = Row::GetDeploy(id);
  if (!row) Dbg::LogErrorOnce(engine::formatText("{0} has no row {1}", Row::TableName, id));
  return row;
}

struct BaseTaskDeploy {
  ETaskCondition condition{};
  float param1 = 0, param2 = 0, param3 = 0;
  int sum = 0; // done when so many are counted
  std::string desc;
  FIELDS(BaseTaskDeploy, condition, param1, param2, param3, sum, desc)
};
