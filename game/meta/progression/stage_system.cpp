/*
 * Reads and updates the player's mission records, which are kept separately for each difficulty.
 * GetData finds the record of a difficulty, and GetStageInfo or GetAllPassedList look up missions
 * in it; a mission without an entry counts as not passed. After a fight, RecordStageInfo stores
 * the result, and its `pass` flag opens the reward of the first victory. RpcGetFirstReward then
 * pays that reward and sets `bFirst`, which blocks a second claim.
 */
#include "game/meta/progression/stage_system.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/game_event.h"
#include "game/shell/numbers.h"

#include <algorithm>

using namespace engine;

namespace {

// Also keeps the total time above 0 for a mission without waves, so that GetWavePassProgress can
// divide by it.
constexpr int kSecondsAfterLastWave = 30;
// The difficulties that can be selected and that HasGetRewardRed searches. A new one must be added
// here, or RpcChangeDifficult refuses it.
constexpr EDifficult kDifficulties[] = {EDifficult::Normal, EDifficult::Hard, EDifficult::Evil};

// Returns the mission's record, and creates it for the first fight.
StageInfo& findOrAddInfo(StageStruct& stages, int missionItemId) {
  for (const auto& stage : stages.list)
    if (stage->itemId == missionItemId) return *stage;
  // The list holds shared pointers, so the returned reference stays valid when the list grows.
  return *stages.list.emplace_back(std::make_shared<StageInfo>(StageInfo{.itemId = missionItemId}));
}

// Shared by hero and gun: `selection` names the field to set. Returns -1 if the item is not owned
// or the difficulty has no record. The field is set before the event goes out, so listeners read
// the new choice.
int saveSelection(int itemId, EDifficult difficult, int StageStruct::*selection, Event<> event) {
  StageStruct* stages = ItemsSystem::hasEnoughItem(itemId, 1) ? StageSystem::GetData(difficult) : nullptr;
  if (!stages) return -1;
  stages->*selection = itemId;
  Player::Save(false);
  GameEventCenter::Send(event);
  return 1;
}

} // namespace

// The record still belongs to the player data, so callers must not delete it. They have to handle
// null, which is returned for any difficulty without a record.
StageStruct* StageSystem::GetData(EDifficult difficult) {
  for (const auto& stage : Player::Record().stages)
    if (stage->diff == static_cast<int>(difficult)) return stage.get();
  Dbg::LogError(formatText("stage system get data error, mode:{0}", enumName(difficult)));
  return nullptr;
}

EDifficult StageSystem::GetCurDifficult() { return Player::Record().diff; }

int StageSystem::RpcChangeDifficult(EDifficult difficult) {
  if (!std::ranges::count(kDifficulties, difficult)) return -1;
  Player::Record().diff = difficult;
  Player::Save(false);
  // HasGetRewardRed leaves out the selected difficulty, so its answer can change with the
  // selection.
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::HardMode);
  GameEventCenter::Send(GameEvent::OnDifficultChange);
  return 1;
}

std::string StageSystem::GetDiffName(EDifficult difficult) {
  switch (difficult) {
  case EDifficult::Normal: return G::R("普通");
  case EDifficult::Hard: return G::R("困难");
  case EDifficult::Evil: return G::R("噩梦");
  case EDifficult::None: break;
  }
  return "";
}

// ---- selected hero and gun

int StageSystem::GetCurrHero(EDifficult difficult) {
  const StageStruct* data = GetData(difficult);
  return data ? data->hero : 0;
}
int StageSystem::GetCurrGun(EDifficult difficult) {
  const StageStruct* data = GetData(difficult);
  return data ? data->gun : 0;
}
int StageSystem::RpcChangeCurrHero(int heroItemId, EDifficult difficult) {
  return saveSelection(heroItemId, difficult, &StageStruct::hero, GameEvent::SelectHeroChanged);
}
int StageSystem::RpcChangeCurrGun(int gunItemId, EDifficult difficult) {
  return saveSelection(gunItemId, difficult, &StageStruct::gun, GameEvent::SelectGunChanged);
}

// ---- one mission

std::shared_ptr<StageInfo> StageSystem::GetStageInfo(int missionItemId, EDifficult difficult) {
  // The result shares the entry with the player data: a change made through it, as in
  // RpcGetFirstReward, changes the record itself.
  if (const StageStruct* data = GetData(difficult))
    for (const auto& stage : data->list)
      if (stage->itemId == missionItemId) return stage;
  return nullptr;
}

int StageSystem::RecordStageInfo(int missionItemId, bool won, float seconds, EDifficult difficult) {
  StageStruct* data = GetData(difficult);
  if (!data) return -1;
  StageInfo& stage = findOrAddInfo(*data, missionItemId);
  // A later defeat does not take back a victory, and the time only grows. After a victory at 300
  // seconds, a defeat at 120 changes neither value.
  stage.pass |= won;
  stage.bestTm = std::max(stage.bestTm, seconds);
  Player::Save(false);
  return 1;
}

bool StageSystem::CheckPassed(int missionItemId, EDifficult difficult) {
  const auto stage = GetStageInfo(missionItemId, difficult);
  return stage && stage->pass;
}

float StageSystem::GetBestPassSec(int missionItemId, EDifficult difficult) {
  const auto stage = GetStageInfo(missionItemId, difficult);
  return stage ? stage->bestTm : 0;
}

float StageSystem::GetMissionTotalTime(int missionItemId) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(missionItemId);
  const MissionDeploy* mission = item ? MissionDeploy::GetDeploy(item->tableId) : nullptr;
  const auto waves = mission ? mission->GetSpawnTimeLine() : std::vector<const SpawnTimelineDeploy*>();
  // Relies on the last row of the time line being the latest wave. If that wave comes at 270
  // seconds, the total is 300; an unknown mission gives 30.
  return (waves.empty() ? 0 : waves.back()->Sec) + kSecondsAfterLastWave;
}

float StageSystem::GetWavePassProgress(int missionItemId, EDifficult difficult) {
  const auto stage = GetStageInfo(missionItemId, difficult);
  if (!stage) return 0;
  // A victory counts as 1 whatever the time was. Otherwise 150 of 300 seconds give 0.5, and the
  // limit of 1 covers a lost fight that lasted longer than the total.
  return stage->pass ? 1 : std::min(stage->bestTm / GetMissionTotalTime(missionItemId), 1.0f);
}

// ---- all missions

std::vector<const ItemsDeploy*> StageSystem::GetStageList(EDifficult difficult) {
  std::vector<const ItemsDeploy*> stages;
  // Each owned mission needs a row in the item table, because the sort below reads the `sort`
  // column through the pointer.
  for (const auto& mission : ItemsSystem::GetItemsByCategory(EItemCategory::Mission))
    stages.push_back(ItemsDeploy::GetDeploy(mission->itemId));
  std::ranges::stable_sort(stages, {}, &ItemsDeploy::sort);
  if (difficult == EDifficult::Normal) return stages;
  const auto firstNotPassed =
      std::ranges::find_if(stages, [=](const ItemsDeploy* stage) { return !CheckPassed(stage->id, difficult); });
  // Keeps the first mission that is not passed, as it is the next one to play. With five missions
  // and the first two passed, three remain. If all are passed there is nothing to cut, and the end
  // of the list must not be advanced.
  if (firstNotPassed != stages.end()) stages.erase(firstNotPassed + 1, stages.end());
  return stages;
}

std::vector<int> StageSystem::GetAllPassedList(EDifficult difficult) {
  std::vector<int> passed;
  if (const StageStruct* data = GetData(difficult))
    for (const auto& stage : data->list)
      if (stage->pass) passed.push_back(stage->itemId);
  std::ranges::sort(passed);
  return passed;
}

// The highest mission is the one with the largest `sort` value, not the largest id. For equal
// values the lower id wins, because the list is sorted by id and only a larger value replaces the
// current row.
int StageSystem::GetMaxPassMissionItemId(EDifficult difficult) {
  const ItemsDeploy* highest = nullptr;
  // Each `stage` is the item id of a passed mission.
  for (const int stage : GetAllPassedList(difficult))
    if (const ItemsDeploy* row = ItemsDeploy::GetDeploy(stage); row && (!highest || row->sort > highest->sort))
      highest = row;
  return highest ? highest->id : 0;
}

bool StageSystem::CheckPassAny(EDifficult difficult) { return !GetAllPassedList(difficult).empty(); }
// Returns whether the first mission is passed on Normal.
bool StageSystem::PassFirst() { return CheckPassed(FIRST_MISSION_ID, EDifficult::Normal); }

// ---- the reward of the first victory

bool StageSystem::CheckFirstRewardHasGet(int missionItemId, EDifficult difficult) {
  const MissionRewardDeploy* row = MissionRewardDeploy::GetDeploy(missionItemId);
  // A mission without a reward counts as claimed, so the checks for open rewards skip it.
  if (!row || row->GetFirstRewards(difficult).empty()) return true;
  const auto stage = GetStageInfo(missionItemId, difficult);
  return stage && stage->bFirst;
}

bool StageSystem::CheckCanGetFirstReward(int missionItemId, EDifficult difficult) {
  return CheckPassed(missionItemId, difficult) && !CheckFirstRewardHasGet(missionItemId, difficult);
}

bool StageSystem::CheckDifficultHasReward(EDifficult difficult) {
  // The list contains passed missions only, so an unclaimed reward in it can be claimed at once.
  return std::ranges::any_of(GetAllPassedList(difficult),
                             [=](int stage) { return !CheckFirstRewardHasGet(stage, difficult); });
}

// Returns whether any difficulty except the selected one has a reward to claim.
bool StageSystem::HasGetRewardRed() {
  return std::ranges::any_of(kDifficulties, [](EDifficult difficult) {
    return difficult != GetCurDifficult() && CheckDifficultHasReward(difficult);
  });
}

RpcResult StageSystem::RpcGetFirstReward(int missionItemId, EDifficult difficult) {
  const auto stage = GetStageInfo(missionItemId, difficult);
  // The order of the checks decides which error is returned: a mission that is neither passed nor
  // in the reward table gives -1, not -3.
  if (!stage || !stage->pass) return {-1, {}};
  if (stage->bFirst) return {-2, {}};
  const MissionRewardDeploy* row = MissionRewardDeploy::GetDeploy(missionItemId);
  if (!row) return {-3, {}};
  const std::vector<ItemStruct> rewards = row->GetFirstRewards(difficult);
  if (rewards.empty()) return {-4, {}};
  // Set before the items are added, so that a repeated claim already ends with -2.
  stage->bFirst = true;
  return {1, ItemsSystem::addItems(EReason::MissionFirstPass, rewards)};
}

// ---- harder difficulties

std::vector<StageSystem::WordInfo> StageSystem::GetWords(int missionItemId, EDifficult difficult) {
  if (difficult == EDifficult::Normal) return {};
  const MissionDifficultDeploy* rewards = MissionDifficultDeploy::GetDeploy(difficult);
  // The reward factor comes first and is marked as good. Without a row for the difficulty it is
  // shown as 1.
  std::vector<WordInfo> words{
      {true, formatText(G::R("奖励系数 x{0}"), Numbers::formatFloat(rewards ? rewards->rewardFac : 1))}};
  if (const MissionDifficultWordDeploy* row = MissionDifficultWordDeploy::GetDeploy(missionItemId))
    for (const int id : difficult == EDifficult::Evil ? row->evil : row->hard)
      if (const MissionWordDeploy* word = MissionWordDeploy::GetDeploy(id))
        words.push_back({word->IsGood, G::R(word->Desc)});
  return words;
}
