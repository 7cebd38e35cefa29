/*
 * Passes achievements, scores and ranking lists to the games service port, checking first that it
 * exists. Achievements and scores are started in the process scope without waiting for the result,
 * while callers can await the other functions.
 */
#include "game/services/sdk.h"

#include "engine/base/text.h"
#include "game/meta/data/task_tables.h"
#include "game/services/ports.h"
#include "game/shell/g.h"
#include "game/ui/widgets/ui_dialog.h"

void Lobby::Sdk::SetAchievement(int achievementId) {
  const AchievementDeploy* row = AchievementDeploy::GetDeploy(achievementId);
  // The id stays empty for an unknown achievement, and an empty id is never sent.
  const std::string id = !row ? "" : G::ios ? row->ios_steam : row->google;
  if (id.empty() || !Ports::GameCentre || !Ports::GameCentre->signedIn()) return;
  engine::Scope::process().start([&] { return Ports::GameCentre->unlock(id); });
}

engine::Task<bool> Lobby::Sdk::TryLogin() {
  // The copy keeps the service alive while the sign-in is pending.
  const std::shared_ptr<GameCentre> centre = Ports::GameCentre;
  if (!centre) co_return false;
  co_return bool(co_await centre->signIn());
}

void Lobby::Sdk::ReportScore(const std::string& rankName, int64_t score) {
  if (!Ports::GameCentre || !Ports::GameCentre->signedIn()) return;
  engine::Scope::process().start([&] { return Ports::GameCentre->submit(rankName, score); });
}

engine::Task<> Lobby::Sdk::OpenRank(std::string rankName) {
  if (!Ports::GameCentre) co_return;
  if (Ports::GameCentre->signedIn()) {
    Ports::GameCentre->showBoard(rankName);
    co_return;
  }
  // Reached only with a service but no sign-in; without a service nothing is shown.
  co_await UIDialog::Show(
      G::R(G::ios ? "打开排行榜失败, 请登录Google Center后再试." : "打开排行榜失败, 请登录Google Play Game后再试."));
}

engine::Task<std::optional<Lobby::Sdk::RankInfoData>> Lobby::Sdk::GetMyRankInfo(std::string rankName) {
  if (!Ports::GameCentre || !Ports::GameCentre->signedIn()) co_return std::nullopt;
  const auto mine = co_await Ports::GameCentre->myScore(rankName);
  if (!mine) co_return std::nullopt;
  // A rank of 0 with a score of 150 becomes "/" and "150".
  co_return RankInfoData{mine->rank > 0 ? engine::toText(mine->rank) : "/", engine::toText(mine->value)};
}
