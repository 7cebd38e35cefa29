/*
 * Runs a festival of limited duration in which daily tasks give experience, experience unlocks
 * levels, and each level has rewards in a free and two paid columns. TryRefresh opens the festival
 * and deals the tasks, so it has to run before the other methods find anything to work with.
 * Levels are not stored but computed from the experience, while claimed rewards and bought columns
 * are kept as lists in the player's data. After the last level, task experience goes to a separate
 * counter that pays for random boxes. Changes are saved and announced to the UI by events.
 */
#include "game/meta/shop/festival_system.h"

#include "engine/base/text.h"
#include "game/meta/data/module.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/task_system.h"
#include "game/meta/shop/purchase_system.h"
#include "game/shell/dbg.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

#include <algorithm>
#include <array>

using namespace engine;

namespace {

// RpcGetAllReward walks the columns in this order, so it also sets the order of the rewards within
// a level.
constexpr std::array kColumns{EFestivalType::Free, EFestivalType::Mid, EFestivalType::Plus};

// Call this after the data has changed, because it saves the current state and tells listeners to
// read it again.
void notifyChange() {
  Player::Save(false);
  GameEventCenter::Send(GameEvent::FestivalRefrshed);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Festival);
}

// An id of 0 or less means that the task has no requirement.
bool isUnlocked(const FestivalTaskDeploy* row) {
  return row->needItemId <= 0 || ItemsSystem::hasEnoughItem(row->needItemId, 1);
}

} // namespace

FestivalStruct& FestivalSystem::GetData() { return Player::Get(&PlayerData::festival); }
// The end time itself no longer belongs to the festival. bOpen stays true afterwards, which keeps
// TryRefresh from starting it again.
bool FestivalSystem::IsFestivalActive() { return GetData().bOpen && TimeUtils::GetTimeStampSec() < GetData().endTime; }

bool FestivalSystem::CheckShow() {
  TryRefresh();
  return IsFestivalActive();
}

void FestivalSystem::TryRefresh() {
  const int64_t duration = FestivalDeploy::GetDeploy().contDay * TimeUtils::DAY;
  if (GetData().bOpen) {
    TimeUtils::ClampToNow(GetData().endTime, duration);
    return TryRefreshTask();
  }
  // The end time is fixed at the opening, so the festival waits for a synchronized clock, a
  // positive duration and the unlocked module.
  if (!TimeUtils::HAS_SERVER_SYNC || duration <= 0 || !ItemsSystem::hasEnoughItem(EModule::Festival, 1)) return;
  // Replaces the whole record, so experience, purchases and claims start empty. The time counts
  // from the start of the day: opening 18 hours into it with contDay 7 leaves 6 days and 6 hours.
  GetData() = {.endTime = TimeUtils::GetDayStart() + duration, .bOpen = true};
  if (const int leftover = ItemsSystem::GetItemCount(EValueType::FestivalExp); leftover > 0)
    ItemsSystem::costItem(EReason::Festival, EValueType::FestivalExp, leftover);
  TryRefreshTask();
  // TryRefreshTask saves only when it deals new tasks, so the opening is saved here in any case.
  Player::Save(false);
}

bool FestivalSystem::NeedRedTips() { return CheckTaskRedTips() || CheckRewardRedTips(); }

// ---- tasks

void FestivalSystem::TryRefreshTask() {
  FestivalStruct& festival = GetData();
  // Lets the code below run once per day. Yesterday's tasks are then dropped, including finished
  // ones whose reward was not claimed.
  if (!TimeUtils::ResetIfElapsed(festival.lastTaskTm, EPeriod::Day)) return;
  festival.taskList.clear();
  for (auto& [group, rows] : FestivalTaskDeploy::GetListGroup()) {
    std::erase_if(rows, [](const FestivalTaskDeploy* row) { return !isUnlocked(row); });
    // A group whose tasks are all locked gives no task today, and the draw below needs at least
    // one row.
    if (rows.empty()) continue;
    // Relies on RandomInt excluding its upper bound: with 3 rows the valid indexes are 0 to 2.
    const FestivalTaskDeploy& row = *rows[RandomHelper::RandomInt(0, static_cast<int>(rows.size()))];
    // AutoFin tasks start with progress 1 and can be claimed at once. In the last field 0 means
    // open, 1 claimable and 2 claimed.
    const int done = row.condition == ETaskCondition::AutoFin ? 1 : 0;
    festival.taskList.push_back(
        std::make_shared<TaskItemStruct>(TaskItemStruct{row.id, static_cast<float>(done), done}));
  }
  Player::Save(false);
  GameEventCenter::Send(GameEvent::FestivalTaskRefrshed);
}

void FestivalSystem::OnTaskEvent(ETaskCondition condition, int count, float param1, float param2) {
  if (!IsFestivalActive()) return;
  if (!TaskSystem::DoTaskEvents<FestivalTaskDeploy>(GetTaskList(), condition, count, param1, param2).empty())
    GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Festival);
}

// Returns whether a task's reward can be claimed.
bool FestivalSystem::CheckTaskRedTips() {
  return std::ranges::any_of(GetData().taskList, [](const auto& task) { return task->fin == 1; });
}

// Marks the task as claimed and adds its count1 to the experience. IsMaxLevel is asked before the
// addition, so the claim that reaches the last level still goes to exp as a whole, and boxExp
// grows from the next claim on.
RpcResult FestivalSystem::RpcGetTaskReward(int id) {
  const Records<TaskItemStruct> tasks = GetTaskList();
  const auto task = std::ranges::find_if(tasks, [=](const auto& task) { return task->id == id && task->fin == 1; });
  const FestivalTaskDeploy* row = FestivalTaskDeploy::GetDeploy(id);
  if (task == tasks.end() || !row) return {-1, {}};
  (*task)->fin = 2;
  (IsMaxLevel() ? GetData().boxExp : GetData().exp) += row->count1;
  notifyChange();
  // The item in the result tells the caller what was gained; the experience itself was already
  // added above.
  return {1, {ItemsSystem::newStruct(row->reward1, row->count1)}};
}

// ---- rewards of the levels

int FestivalSystem::GetCurrLevel() {
  // Keeps the last row that is reached, so the rows must be sorted by rising needExp. With needs
  // of 0, 100 and 250 for levels 1 to 3, 120 experience gives level 2.
  int level = 1;
  for (const FestivalRewardDeploy* row : FestivalRewardDeploy::GetDeployList())
    if (row->needExp <= GetData().exp) level = row->id;
  return level;
}

// Compares a level id with the number of rows, which requires ids that run from 1 without gaps.
bool FestivalSystem::IsMaxLevel() { return GetCurrLevel() >= FestivalRewardDeploy::GetTable().Count(); }

FestivalSystem::Progress FestivalSystem::GetCurrExpProgress() {
  for (const FestivalRewardDeploy* row : FestivalRewardDeploy::GetDeployList()) {
    if (row->needExp <= GetData().exp) continue;
    const FestivalRewardDeploy* previousRow = FestivalRewardDeploy::GetDeploy(row->id - 1);
    // Rows hold total experience, so the previous row is subtracted. With needs of 100 and 250 and
    // 120 experience, the step is 150 long and 20 of it are done.
    const int levelStart = previousRow ? previousRow->needExp : 0;
    return {row->needExp - levelStart, GetData().exp - levelStart};
  }
  // No row is left to reach, so both numbers keep their defaults.
  return {};
}

bool FestivalSystem::CheckPurchased(EFestivalType column) {
  return column == EFestivalType::Free || std::ranges::count(GetData().purchased, static_cast<int>(column)) > 0;
}
// Returns whether the reward was claimed.
bool FestivalSystem::CheckHasGet(int level, EFestivalType column) {
  return std::ranges::any_of(GetData().gets, [=](const ValueKV& claimed) {
    return claimed.id == level && claimed.v == static_cast<int>(column);
  });
}
// Returns whether the reward can be claimed.
bool FestivalSystem::CheckCanGet(int level, EFestivalType column) {
  const FestivalRewardDeploy* row = FestivalRewardDeploy::GetDeploy(level);
  if (!row) Dbg::LogError(formatText("FestivalRewardDeploy get error:{0}", level));
  return row && CheckPurchased(column) && row->needExp <= GetData().exp && !CheckHasGet(level, column);
}

// Returns the first level in list order with something to claim in a column the player owns. 0
// means none, which CheckRewardRedTips relies on.
int FestivalSystem::GetNextCanRewardLevel() {
  for (const FestivalRewardDeploy* row : FestivalRewardDeploy::GetDeployList())
    if (std::ranges::any_of(kColumns, [&](EFestivalType column) { return CheckCanGet(row->id, column); }))
      return row->id;
  return 0;
}

bool FestivalSystem::CheckRewardRedTips() { return GetNextCanRewardLevel() > 0 || CheckCanOpenFinalBox(); }

RpcResult FestivalSystem::RpcGetReward(EFestivalType column, int level) {
  // Also guarantees that the level has a row, which is dereferenced below without another check.
  if (!CheckCanGet(level, column)) return {-1, {}};
  GetData().gets.push_back({level, static_cast<int>(column)});
  const ItemStruct reward = FestivalRewardDeploy::GetDeploy(level)->GetReward(column);
  RpcResult result{1, ItemsSystem::addItems(EReason::Festival, {reward})};
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Festival);
  return result;
}

RpcResult FestivalSystem::RpcGetAllReward() {
  if (!IsFestivalActive()) return {-2, {}};
  std::vector<ItemStruct> rewards;
  for (const FestivalRewardDeploy* row : FestivalRewardDeploy::GetDeployList())
    for (const EFestivalType column : kColumns) {
      if (!CheckCanGet(row->id, column)) continue;
      // Recorded inside the loop, while the items are granted together in a single call
      // afterwards.
      GetData().gets.push_back({row->id, static_cast<int>(column)});
      rewards.push_back(row->GetReward(column));
    }
  if (rewards.empty()) return {-1, {}};
  RpcResult result{1, ItemsSystem::addItems(EReason::Festival, rewards)};
  notifyChange();
  return result;
}

// Buys exactly the experience missing to the next level, at the current level's price per point.
// With 120 of 250 experience and a price of 2, it costs 260 diamonds. The payment is the last
// check, so a refusal costs nothing.
int FestivalSystem::RpcDiamondBuyLevel() {
  const FestivalRewardDeploy* row = FestivalRewardDeploy::GetDeploy(GetCurrLevel());
  if (!row || row->costDiamondPerExp <= 0) return -1;
  if (IsMaxLevel()) return -2;
  const Progress progress = GetCurrExpProgress();
  const int missing = progress.toNextNeed - progress.curr;
  if (missing <= 0) return -3;
  if (!ItemsSystem::costItem(EReason::Festival, EValueType::Diamond, row->costDiamondPerExp * missing)) return -4;
  GetData().exp += missing;
  notifyChange();
  return 1;
}

Task<int> FestivalSystem::RpcPurchaseColumn(EFestivalType column) {
  const FestivalDeploy& row = FestivalDeploy::GetDeploy();
  // The free column counts as purchased, so it is refused here and the choice below is between the
  // two paid ones.
  if (!IsFestivalActive() || CheckPurchased(column)) co_return -1;
  const RpcResult result =
      co_await PurchaseSystem::Buy(column == EFestivalType::Mid ? row.mid_productId : row.high_productId);
  // Passes on just the code of the purchase. The column is unlocked by DoPurchase, not here.
  co_return result.Ret;
}

void FestivalSystem::DoPurchase(EFestivalType column) {
  // The check keeps a column from being listed twice if the purchase is delivered again.
  if (!CheckPurchased(column)) GetData().purchased.push_back(static_cast<int>(column));
  notifyChange();
}

// ---- the box after the last level

bool FestivalSystem::CheckCanOpenFinalBox() {
  // Without the first condition, a need of 0 would make the box open to everyone at no cost.
  return FestivalDeploy::GetDeploy().boxNeed > 0 && IsFestivalActive() &&
         GetData().boxExp >= FestivalDeploy::GetDeploy().boxNeed;
}

RpcResult FestivalSystem::RpcOpenFinalBox() {
  if (FestivalDeploy::GetDeploy().boxNeed <= 0) return {-1, {}};
  if (!IsFestivalActive()) return {-2, {}};
  if (GetData().boxExp < FestivalDeploy::GetDeploy().boxNeed) return {-3, {}};
  // Drawn before the experience is taken, so an empty draw costs the player nothing.
  const FestivalFinBoxDeploy* drawn = RandomHelper::randProb(FestivalFinBoxDeploy::GetDeployList());
  if (!drawn) return {-1, {}};
  // Takes the price of one box and keeps the rest: 250 with a need of 100 leaves 150, enough for
  // another box.
  GetData().boxExp -= FestivalDeploy::GetDeploy().boxNeed;
  RpcResult result{1, ItemsSystem::AddItem(EReason::Festival, drawn->rewardId, drawn->rewardCount)};
  notifyChange();
  return result;
}
