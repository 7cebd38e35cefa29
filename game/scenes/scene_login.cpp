#include "game/scenes/scene_login.h"

#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/time_utils.h"

using namespace engine;

namespace {

// Nobody waits longer for a service that is slow; what it says later still counts.
constexpr float kPatience = 6;

} // namespace

void SceneLogin::OnInit(const std::any&) { Login(); }

Task<> SceneLogin::Login() {
  GameInit::SetLoadingProgress(0, 0.4f);
  const Task<bool> configuration = G::InitCfg(), time = TimeUtils::SyncServerTimeStamp();
  co_await within(configuration, kPatience);
  co_await within(time, kPatience);
  GameInit::SetTips(G::R("正在进入游戏..."));
  GameInit::SetLoadingProgress(0.7f, 1);
  co_await wait(0.4f); // the bar is seen to fill
  GameInit::Fadeout();
}
