#include "game/meta/shop/festival_system.h"

#include "engine/base/text.h"
#include "game/meta/data/package_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/shell/dbg.h"
#include "game/shell/game_event.h"
#include "game/shell/time_utils.h"

#include <algorithm>

namespace {

int boxNeed() {
  const FestivalDeploy* row = FestivalDeploy::GetDeploy(1);
  return row ? row->boxNeed : 0;
}

void tellChange() {
  Player::Save(false);
  GameEventCenter::Send(GameEvent::FestivalRefrshed);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Festival);
}

} // namespace

FestivalStruct& FestivalSystem::GetData() {
  PlayerData& player = *Player::data();
  if (!player.festival) player.festival = std::make_unique<FestivalStruct>();
  return *player.festival;
}

bool FestivalSystem::IsFestivalActive() { return GetData().bOpen && TimeUtils::GetTimeStampSec() < GetData().endTime; }

// ---- the ladder

int FestivalSystem::GetCurrLevel() {
  int level = 1;
  for (const FestivalRewardDeploy* row : FestivalRewardDeploy::GetDeployList())
    if (row->needExp <= GetData().exp) level = row->id;
  return level;
}

bool FestivalSystem::IsMaxLevel() { return GetCurrLevel() >= FestivalRewardDeploy::GetTable().Count(); }

FestivalSystem::Progress FestivalSystem::GetCurrExpProgress() {
  for (const FestivalRewardDeploy* row : FestivalRewardDeploy::GetDeployList()) {
    if (row->needExp <= GetData().exp) continue;
    const FestivalRewardDeploy* before = FestivalRewardDeploy::GetDeploy(row->id - 1);
    const int from = before ? before->needExp : 0;
    return {row->needExp - from, GetData().exp - from};
  }
  return {};
}

bool FestivalSystem::CheckPurchased(EFestivalType column) {
  return column == EFestivalType::Free || std::ranges::count(GetData().purchased, static_cast<int>(column)) > 0;
}
bool FestivalSystem::CheckHasGet(int level, EFestivalType column) {
  return std::ranges::any_of(
      GetData().gets, [=](const ValueKV& taken) { return taken.id == level && taken.v == static_cast<int>(column); });
}
bool FestivalSystem::CheckCanGet(int level, EFestivalType column) {
  const FestivalRewardDeploy* row = FestivalRewardDeploy::GetDeploy(level);
  if (!row) Dbg::LogError(engine::compose("FestivalRewardDeploy get error:{0}", level));
  return row && CheckPurchased(column) && row->needExp <= GetData().exp && !CheckHasGet(level, column);
}

RpcResult FestivalSystem::RpcGetReward(EFestivalType column, int level) {
  if (!CheckCanGet(level, column)) return {-1, {}};
  GetData().gets.push_back({level, static_cast<int>(column)});
  const ItemStruct reward = FestivalRewardDeploy::GetDeploy(level)->GetReward(column);
  RpcResult result{1, ItemsSystem::addItems(EReason::Festival, {reward})};
  Player::Save(false);
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Festival);
  return result;
}

int FestivalSystem::RpcDiamondBuyLevel() {
  const FestivalRewardDeploy* row = FestivalRewardDeploy::GetDeploy(GetCurrLevel());
  if (!row || row->costDiamondPerExp <= 0) return -1;
  if (IsMaxLevel()) return -2;
  const Progress progress = GetCurrExpProgress();
  const int missing = progress.toNextNeed - progress.curr;
  if (missing <= 0) return -3;
  if (!ItemsSystem::costItem(EReason::Festival, EValueType::Diamond, row->costDiamondPerExp * missing)) return -4;
  GetData().exp += missing;
  tellChange();
  return 1;
}

// ---- the box at its top

bool FestivalSystem::CheckCanOpenFinalBox() {
  return boxNeed() > 0 && IsFestivalActive() && GetData().boxExp >= boxNeed();
}

RpcResult FestivalSystem::RpcOpenFinalBox() {
  if (boxNeed() <= 0) return {-1, {}};
  if (!IsFestivalActive()) return {-2, {}};
  if (GetData().boxExp < boxNeed()) return {-3, {}};
  const FestivalFinBoxDeploy* drawn = RandomHelper::randProb(FestivalFinBoxDeploy::GetDeployList());
  if (!drawn) return {-1, {}};
  RpcResult result{1, ItemsSystem::AddItem(EReason::Festival, drawn->rewardId, drawn->rewardCount)};
  GetData().boxExp -= boxNeed();
  tellChange();
  return result;
}
