#include "game/services/sdk.h"

#include "engine/async/task.h"
#include "game/meta/data/task_tables.h"
#include "game/services/ports.h"
#include "game/shell/g.h"

void Lobby::Sdk::SetAchievement(int achievementId) {
  const AchievementDeploy* row = AchievementDeploy::GetDeploy(achievementId);
  const std::string id = !row ? "" : G::ios ? row->ios_steam : row->google;
  if (id.empty() || !Ports::GameCentre || !Ports::GameCentre->signedIn()) return;
  engine::Scope::process().start([&] { return Ports::GameCentre->unlock(id); });
}

void Lobby::Sdk::ReportScore(const std::string& rankName, int64_t score) {
  if (!Ports::GameCentre || !Ports::GameCentre->signedIn()) return;
  engine::Scope::process().start([&] { return Ports::GameCentre->submit(rankName, score); });
}
