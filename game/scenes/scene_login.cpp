#include "game/scenes/scene_login.h"

#include "game/meta/data/login_system.h"
#include "game/meta/data/player.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/time_utils.h"

using namespace engine;

namespace {

// Nobody waits longer for a service that is slow; what it says later still counts.
constexpr float kPatience = 6;

Task<> AskService() {
  const Task<bool> configuration = G::InitCfg(), time = TimeUtils::SyncServerTimeStamp();
  co_await configuration;
  co_await time;
}

// A record that is there and can't be read is never replaced by a new one: the loading screen stays and says so.
Task<bool> FindPlayer() {
  try {
    co_await LoginSystem::DoLogin();
  } catch (...) {
    Dbg::LogException(std::current_exception());
  }
  co_return LoginSystem::m_inited && !Player::CheckEmpty();
}

} // namespace

void SceneLogin::OnInit() { Login(); }

Task<> SceneLogin::Login() {
  GameInit::HideBg(false);
  GameInit::SetLoadingProgress(0, 0.4f);
  const Task<> asked = AskService();
  co_await within(asked, kPatience);
  GameInit::SetTips(G::R("正在进入游戏..."));
  if (!co_await FindPlayer()) co_return GameInit::SetTips("Load data error...");
  GameInit::SetLoadingProgress(0.7f, 1);
  co_await wait(0.4f); // the bar is seen to fill
  GameInit::Fadeout();
}
