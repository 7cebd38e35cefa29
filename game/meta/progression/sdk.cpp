/*
 * Passes sign-in, achievements, scores and ranking requests on to the service in
 * Ports::GameCentre. Apart from TryLogin, the methods get it from signedInService, so they send it
 * nothing while the player is signed out. Achievements and scores are started in the process
 * scope, where warnIfRejected waits for the answer and logs a failure. TryLogin and GetMyRankInfo
 * instead let their caller wait, for at most kTimeout per request.
 */
#include "game/meta/progression/sdk.h"

#include "engine/base/text.h"
#include "game/meta/data/task_tables.h"
#include "game/services/ports.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/player_prompts.h"
#include "game/shell/x_platform.h"

using namespace engine;

namespace Lobby {

namespace {

constexpr float kTimeout = 7; // seconds

// Returns the games service, or null if the player is not signed in.
std::shared_ptr<GameCentre> signedInService() {
  const std::shared_ptr<GameCentre> centre = Ports::GameCentre;
  return centre && centre->signedIn() ? centre : nullptr;
}

// Takes the name by value, because the coroutine can still be waiting when the caller's string is
// gone. After a timeout `accepted` is empty, which counts as a rejection.
Task<> warnIfRejected(std::string request, Task<bool> answer) {
  const std::optional<bool> accepted = co_await withTimeout(std::move(answer), kTimeout);
  if (!accepted.value_or(false))
    Dbg::LogWarning(formatText("The games service rejected {0} or did not answer", request));
}

} // namespace

ESdkPlatform Sdk::Platform() {
  if (!signedInService()) return ESdkPlatform::None;
  return G::ios ? ESdkPlatform::AppleGameCenter : ESdkPlatform::GooglePlayGame;
}

Task<bool> Sdk::TryLogin() {
  if (signedInService()) co_return true;
  const std::shared_ptr<GameCentre> centre = Ports::GameCentre;
  if (!centre) co_return false;
  GameInit::SetTips(G::R(G::ios ? "正在登录Game Center..." : "正在登录Google Play Game..."));
  // The outer value is empty after a timeout. The inner one is empty if the sign-in failed, and
  // then carries the error for the log.
  const auto player = co_await withTimeout(centre->signIn(), kTimeout, Clock::Game);
  if (player && *player) co_return true;
  Dbg::LogWarning(formatText("Sign-in to the games service failed: {0}", player ? player->error : "no answer"));
  co_return false;
}

void Sdk::SetAchievement(int achievementId) {
  const std::shared_ptr<GameCentre> centre = signedInService();
  if (!centre) return;
  const AchievementDeploy* row = AchievementDeploy::GetDeploy(achievementId);
  if (!row) return Dbg::LogErrorOnce(formatText("The Achievement table has no row {0}", achievementId));
  const std::string& id = G::ios ? row->ios_steam : row->google;
  // An achievement without an id for this platform is skipped silently, while a missing row is
  // logged.
  if (!id.empty()) Scope::process().start([&] { return warnIfRejected(id, centre->unlock(id)); });
}

void Sdk::ReportScore(const std::string& rankName, int64_t score) {
  const std::shared_ptr<GameCentre> centre = signedInService();
  if (!centre) return;
  if (rankName.empty()) return Dbg::LogErrorOnce("Score not sent: the name of the ranking list is empty");
  Scope::process().start([&] { return warnIfRejected(rankName, centre->submit(rankName, score)); });
}

Task<> Sdk::OpenRank(std::string rankName) {
  if (!XPlatform::isMobile()) co_return;
  if (const std::shared_ptr<GameCentre> centre = signedInService()) co_return centre->showBoard(rankName);
  co_await PlayerPrompts::Ask(
      G::R(G::ios ? "打开排行榜失败, 请登录Google Center后再试." : "打开排行榜失败, 请登录Google Play Game后再试."),
      false, "");
}

Task<std::optional<Sdk::RankInfoData>> Sdk::GetMyRankInfo(std::string rankName) {
  const std::shared_ptr<GameCentre> centre = signedInService();
  if (!centre) co_return std::nullopt;
  const auto score = co_await withTimeout(centre->myScore(rankName), kTimeout);
  if (!score || !*score) co_return std::nullopt;
  // A rank of 0 or less means that there is none yet: rank 0 with the value 1200 gives "/" and
  // "1200".
  co_return RankInfoData{(*score)->rank > 0 ? toText((*score)->rank) : "/", toText((*score)->value)};
}

} // namespace Lobby
