/*
 * Supplies the challenge tables in the form their callers need: rewards as items, rows in display
 * order, and monster ids by column. A challenge finds its missions through a table name stored in
 * its own row. Amounts are scaled to the player's level only for shop gold and, on request, for
 * the daily boxes.
 */
#include "game/meta/data/challenge_tables.h"

#include "engine/base/text.h"
#include "game/meta/progression/items_system.h"
#include "game/shell/dbg.h"

#include <algorithm>

std::vector<ItemStruct> ChallengeListDeploy::GetDrops() const {
  return makeItems({{reward1, count1}, {reward2, count2}, {reward3, count3}});
}

const TableT<ChallengeListDeploy>& ChallengeDeploy::GetMissionList() const {
  if (!listTab.empty()) return TableDatabase::Load<ChallengeListDeploy>("Challenge/" + listTab);
  Dbg::LogError(engine::formatText("get challenge list dp error, type:{0}", engine::enumName(id)));
  // Static, because the function returns a reference that must outlive the call. Callers can loop
  // over it without a special case.
  static const TableT<ChallengeListDeploy> emptyTable;
  return emptyTable;
}

std::vector<const HuntingSlimeExpDeploy*> HuntingSlimeExpDeploy::GetDeployList() {
  // Sorted by ascending id and then reversed, so ids 1, 2, 3 are returned as 3, 2, 1.
  std::vector<const HuntingSlimeExpDeploy*> rows = SortedBy(&HuntingSlimeExpDeploy::id);
  std::ranges::reverse(rows);
  return rows;
}

std::vector<const HuntingSlimeShopDeploy*> HuntingSlimeShopDeploy::GetDeployList() {
  return SortedBy(&HuntingSlimeShopDeploy::sort);
}

int HuntingSlimeShopDeploy::GetCount() const {
  return reward == ItemId(EValueType::Gold) ? ItemsSystem::transToLevelGold(count) : count;
}

// ---- the daily challenge

namespace {

// The columns are independent lists of possibly different length, so a cell of 0 or less is
// skipped. Duplicates stay: 7, 0, 7 gives 7, 7.
std::vector<int> monstersOf(int DailyChallengeMonsterDeploy::*column) {
  std::vector<int> ids;
  for (const DailyChallengeMonsterDeploy& row : DailyChallengeMonsterDeploy::GetTable())
    if (row.*column > 0) ids.push_back(row.*column);
  return ids;
}

} // namespace

std::vector<int> DailyChallengeMonsterDeploy::GetNormal1() { return monstersOf(&DailyChallengeMonsterDeploy::normal1); }
std::vector<int> DailyChallengeMonsterDeploy::GetNormal2() { return monstersOf(&DailyChallengeMonsterDeploy::normal2); }
std::vector<int> DailyChallengeMonsterDeploy::GetBossList() { return monstersOf(&DailyChallengeMonsterDeploy::boss); }

std::vector<ItemStruct> DailyChallengeBoxDeploy::GetRewards(bool scaleWithLevel) const {
  std::vector<ItemStruct> rewards = makeItems({{reward1, count1}, {reward2, count2}, {reward3, count3}});
  if (scaleWithLevel) ItemsSystem::transToLevelDrops(rewards);
  return rewards;
}
