#include "game/scenes/scene_login.h"

#include "game/meta/data/player.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/login_system.h"
#include "game/meta/progression/player_system.h"
#include "game/meta/progression/sdk.h"
#include "game/meta/progression/stage_system.h"
#include "game/scenes/scene_loader.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/time_utils.h"

using namespace engine;

namespace {

// Seconds to wait for the web service. A later response is still used.
constexpr float kServiceTimeout = 6;

// Requests the configuration and the server time in parallel.
Task<> QueryService() {
  const Task<bool> configurationQuery = G::InitCfg(), time = TimeUtils::SyncServerTimeStamp();
  co_await configurationQuery;
  co_await time;
}

// Returns false if the player's record exists but can't be read. Then the loading screen stays open and shows an error,
// so that no new record replaces the old one.
Task<bool> LoadPlayer() {
  try {
    co_await LoginSystem::DoLogin();
  } catch (...) {
    Dbg::LogException(std::current_exception());
  }
  co_return LoginSystem::m_inited && !Player::CheckEmpty();
}

// Starts the first battle of a new player directly, without opening the city. Returns whether it starts.
bool BeginFirstBattle() {
  PlayerData& player = *Player::data();
  if (std::exchange(player.bFirst, true)) return false;
  Player::Save(false);
  return FightSystem::EnterMission(StageSystem::FIRST_MISSION_ID) == 1;
}

} // namespace

void SceneLogin::OnInit() { Login(); }

Task<> SceneLogin::Login() {
  GameInit::HideBg(false);
  GameInit::SetLoadingProgress(0, 0.4f);
  const Task<> serviceQuery = QueryService();
  co_await withTimeout(serviceQuery, kServiceTimeout);
  Lobby::Logger::Init();
  GameInit::SetTips(G::R("正在进入游戏..."));
  if (!co_await LoadPlayer()) {
    Dbg::LogError("Local Player data error, data is empty!");
    co_return GameInit::SetTips(G::R("存档无法读取, 请重新启动游戏"));
  }
  GameInit::SetLoadingProgress(0.7f, 1);
  loginFlag = true;
  if (!BeginFirstBattle()) G::SceneManager->EnterMaincity();
}

Task<> SceneLogin::LoginSdk() {
  if (!co_await Lobby::Sdk::TryLogin()) co_return;
  co_await waitReal(2);
  if (Player::CheckEmpty()) co_return;
  for (const EChallengeType type : {EChallengeType::Slime, EChallengeType::Expedition})
    ChallengeSystem::ReportBest(type);
  EndlessSystem::ReportBest();
  co_await PlayerSystem::TryFixAchievement();
}
