#include "game/meta/progression/stage_system.h"

#include "engine/base/text.h"
#include "game/meta/data/player.h"
#include "game/meta/data/stage_tables.h"
#include "game/shell/dbg.h"

using namespace engine;

StageStruct* StageSystem::GetData(EDifficult difficult) {
  if (const PlayerData* data = Player::data())
    for (const auto& stage : data->stages)
      if (stage->diff == static_cast<int>(difficult)) return stage.get();
  Dbg::LogError(compose("stage system get data error, mode:{0}", enumName(difficult)));
  return nullptr;
}

EDifficult StageSystem::GetCurDifficult() {
  const PlayerData* data = Player::data();
  return data ? data->diff : EDifficult::Normal;
}

std::shared_ptr<StageInfo> StageSystem::GetStageInfo(int missionItemId, EDifficult difficult) {
  if (const StageStruct* data = GetData(difficult))
    for (const auto& stage : data->list)
      if (stage->itemId == missionItemId) return stage;
  return nullptr;
}

bool StageSystem::CheckPassed(int missionItemId, EDifficult difficult) {
  const std::shared_ptr<StageInfo> stage = GetStageInfo(missionItemId, difficult);
  return stage && stage->pass;
}

bool StageSystem::CheckFirstRewardHasGet(int missionItemId, EDifficult difficult) {
  const MissionRewardDeploy* row = MissionRewardDeploy::GetDeploy(missionItemId);
  if (!row || row->GetFirstRewards(difficult).empty()) return true;
  const std::shared_ptr<StageInfo> stage = GetStageInfo(missionItemId, difficult);
  return stage && stage->bFirst;
}

int StageSystem::GetCurrHero(EDifficult difficult) {
  const StageStruct* data = GetData(difficult);
  return data ? data->hero : 0;
}

int StageSystem::GetCurrGun(EDifficult difficult) {
  const StageStruct* data = GetData(difficult);
  return data ? data->gun : 0;
}
