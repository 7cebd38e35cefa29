/*
 * Turns a running total, experience or kills, into a level and the progress towards the next one.
 */
#include "game/scenes/battle_level.h"

#include "game/shell/data_transfer.h"

#include <algorithm>

BattleLevel BattleLevelOf(int totalExp) {
  // Table values are totals since the start: with 10 and 30 for the first two levels, 15
  // experience gives level 2 and 5 / 20 = 0.25.
  int level = 1, reached = 0, need = DataTransfer::GetLevelExp(1);
  while (need > reached && need <= totalExp) { // the table ends where it no longer grows
    reached = need;
    need = DataTransfer::GetLevelExp(++level);
  }
  const float passed = static_cast<float>(totalExp - reached);
  return {level, 0, need > reached ? passed / static_cast<float>(need - reached) : 0};
}

BattleLevel SlimeLevelOf(int kills, const std::vector<SlimeLevel>& rows) {
  // Rows descend, so the first match is the highest level reached and the row before it is the
  // next level. At the top both are the same row, which gives width 0 and a full bar.
  const auto row = std::ranges::find_if(rows, [&](const SlimeLevel& entry) { return entry.needCount <= kills; });
  if (row == rows.end()) return {1, 0, 1};
  const SlimeLevel& next = row == rows.begin() ? *row : *(row - 1);
  const int width = next.needCount - row->needCount;
  return {row->id, next.needCount,
          width == 0 ? 1 : static_cast<float>(kills - row->needCount) / static_cast<float>(width)};
}
