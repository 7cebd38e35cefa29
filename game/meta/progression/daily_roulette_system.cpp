/*
 * Runs the daily prize wheel and its box on one saved record. Fetching the record through GetData
 * also starts a new day when one is due, which clears the spin count, draws the day's box and
 * refills the wheel. A spin draws a weighted segment, counts itself, starts the cooldown, grants
 * the prize and builds a new wheel. The same count decides when the box may be opened.
 */
#include "game/meta/progression/daily_roulette_system.h"

#include "game/meta/data/activity_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/task_system.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

#include <algorithm>

RouletteStruct& DailyRouletteSystem::GetData() {
  RouletteStruct& data = Player::Get(&PlayerData::roulette);
  TimeUtils::ClampToNow(data.lastAd);
  if (!TimeUtils::ResetIfElapsed(data.lastTm, EPeriod::Day)) return data;
  data.todayCt = data.bOpen = 0;
  // With a time of 0 the cooldown lies far in the past, so a spin just before the reset doesn't
  // delay the first one of the new day.
  data.lastAd = 0;
  // The box is fixed until the next reset: a module unlocked later today doesn't change it, and 0
  // makes RpcOpenBox return -1.
  data.boxId = RandomBoxId();
  GeneCacheRewards(data);
  return data;
}

int DailyRouletteSystem::RandomBoxId() {
  const auto boxes = RouletteBoxDeploy::Where([](const RouletteBoxDeploy& box) {
    return box.NeedModule <= 0 || ItemsSystem::hasEnoughItem(box.NeedModule, 1);
  });
  return boxes.empty() ? 0 : boxes[RandomHelper::RandomInt(0, static_cast<int>(boxes.size()))]->id;
}

// Fills the prize wheel with new segments.
void DailyRouletteSystem::GeneCacheRewards(RouletteStruct& data) {
  data.caches.clear();
  for (const RouletteRewardsDeploy& row : RouletteRewardsDeploy::GetTable())
    data.caches.push_back(std::make_shared<RouletteCache>(RouletteCache{row.prob, row.GetDrop()}));
}

// ---- spins

int DailyRouletteSystem::GetToadyLeftCount() { return RouletteDeploy::GetDeploy().dailyCount - GetData().todayCt; }

// Returns the seconds until the player can spin again.
int64_t DailyRouletteSystem::GetAdCdTime() {
  // With a cooldown of 60, a spin at 1000 leaves 15 seconds at 1045; at 1100 the result of -40 is
  // raised to 0.
  return std::max<int64_t>(GetData().lastAd + RouletteDeploy::GetDeploy().adCd - TimeUtils::GetTimeStampSec(), 0);
}

bool DailyRouletteSystem::CheckCanAdSpin() { return GetAdCdTime() == 0 && GetToadyLeftCount() > 0; }

DailyRouletteSystem::RpcSpinResult DailyRouletteSystem::RpcSpin() {
  RouletteStruct& data = GetData();
  // CheckCanAdSpin tests the count too, so testing it first leaves -2 to mean the cooldown alone.
  if (GetToadyLeftCount() <= 0) return {.Ret = -1};
  if (!CheckCanAdSpin()) return {.Ret = -2};
  if (data.caches.empty()) GeneCacheRewards(data);
  // Holding the shared pointer keeps the segment alive for the result after GeneCacheRewards
  // clears the list.
  const std::shared_ptr<RouletteCache> segment = RandomHelper::randProb(data.caches, &RouletteCache::P);
  if (!segment || !segment->Drop) return {.Ret = -3};

  ++data.todayCt;
  data.lastAd = TimeUtils::GetTimeStampSec();
  RpcSpinResult result{1, segment, ItemsSystem::AddItem(EReason::Roulette, segment->Drop->itemId, segment->Drop->ct)};
  TaskSystem::OnTaskEvent(ETaskCondition::Roulette, 1);
  GeneCacheRewards(data);
  Player::Save(false);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Roulette);
  return result;
}

// ---- the box

bool DailyRouletteSystem::CheckCanOpenBox() {
  const RouletteStruct& data = GetData();
  return data.bOpen != 1 && data.boxId > 0 && data.todayCt >= RouletteDeploy::GetDeploy().boxNeed;
}

bool DailyRouletteSystem::NeedRedTips() { return CheckCanAdSpin() || CheckCanOpenBox(); }

RpcResult DailyRouletteSystem::RpcOpenBox() {
  RouletteStruct& data = GetData();
  if (data.bOpen == 1) return {-5, {}};
  if (data.boxId <= 0) return {-1, {}};
  if (data.todayCt < RouletteDeploy::GetDeploy().boxNeed) return {-2, {}};
  const RouletteBoxDeploy* box = RouletteBoxDeploy::GetDeploy(data.boxId);
  const RouletteBoxRewardDeploy* reward = box ? RandomHelper::randProb(box->GetRewardList()) : nullptr;
  if (!reward) return {-3, {}};
  // Set only once a reward is found, so a failed draw leaves the box unopened.
  data.bOpen = 1;
  const ItemStruct drop = reward->GetDrop();
  RpcResult result{1, ItemsSystem::AddItem(EReason::Roulette, drop.itemId, drop.ct)};
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Roulette);
  TaskSystem::OnTaskEvent(ETaskCondition::OpenBox, 1);
  Player::Save(false);
  return result;
}
