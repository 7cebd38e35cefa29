#include "game/start/game_main.h"

#include "engine/base/resources.h"
#include "engine/device/device.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/data/setting.h"
#include "game/meta/progression/logger.h"
#include "game/meta/progression/login_system.h"
#include "game/meta/progression/player_system.h"
#include "game/meta/progression/power_system.h"
#include "game/meta/shop/first_recharge_pkg_system.h"
#include "game/meta/shop/package_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/scenes/scene_loader.h"
#include "game/services/firebase_tools.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/game_event.h"
#include "game/shell/hook.h"
#include "game/shell/lobby_manager.h"
#include "game/shell/local_storage.h"
#include "game/shell/pause_helper.h"
#include "game/shell/time_utils.h"
#include "game/shell/x_platform.h"
#include "game/ui/model/ui_manager.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr float kRedDotInterval = 10, kConfigRetryInterval = 30; // seconds

void handleAppEvent(AppEvent event) {
  if (event == AppEvent::Background || event == AppEvent::Quitting) {
    Player::Flush();
    Setting::Flush();
    Lobby::Logger::Flush();
    [[maybe_unused]] const bool written = LocalStorage::Flush(); // on a failure, Flush has already warned the player
  }
  if (event == AppEvent::Background) Resources::unloadUnused();
}

} // namespace

HOOK(LobbyManager::Build, [](Node root) { root.add<GameMain>(); })

void GameMain::created() {
  Inst = *this;
  appEventListener_ = device().onAppEvent(handleAppEvent);
  Dbg::Log("# Start Init Game");
  G::UIManager = std::make_shared<UIManager>();
  G::SceneManager = std::make_shared<SceneLoader>();
  G::UIManager->Init();
  Setting::Init();
  G::android = XPlatform::Platform == XPlatform::EPlatform::Android;
  G::ios = XPlatform::Platform == XPlatform::EPlatform::Ios;
  G::SceneManager->EnterLogin();
}

// Each part is guarded, so that an exception in one doesn't stop the others.
void GameMain::update(float dt) {
  // Runs first, so that a jump of the clock is detected before anything else uses the time.
  guarded("the clock", [&] { TimeUtils::UpdateCheck(); });
  guarded("the player's record", [&] { Player::Update(dt); });
  guarded("the stamina", [&] { PowerSystem::OnUpdate(dt); });
  guarded("the account", [&] {
    FirebaseTools::Update();
    LoginSystem::Update(dt);
  });
  guarded("the scene", [&] { G::SceneManager->OnUpdate(dt); });
  guarded("the windows", [&] { G::UIManager->Update(dt); });
  UpdateToLobbyEvents();
  UpdateRedDot(dt);
  UpdateConfiguration(dt);
}

// Handles the events that the battle has sent to the lobby since the last frame.
void GameMain::UpdateToLobbyEvents() {
  // Swaps the list first, because an event may make the game leave the scene, which clears ToLobbyEvents.
  events_.clear();
  events_.swap(DataTransfer::ToLobbyEvents);
  for (const EventData& event : events_) guarded("an event from the battle", [&] { G::SceneManager->onEvent(event); });
}

// Every 10 s, starts a new season of the season pass if one is due, counts the login day, and updates a red dot.
void GameMain::UpdateRedDot(float dt) {
  m_redUpdateTimer += dt;
  if (m_redUpdateTimer < kRedDotInterval) return;
  m_redUpdateTimer = 0;
  PassportSystem::TryRefreshPassport(); // ends a season even if the player never opens the pass
  if (LoginSystem::m_inited) PlayerSystem::CountLoginDay();
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Roulette);
}

// Repeats the request for the configuration until the service responds, because the login doesn't wait for it.
void GameMain::UpdateConfiguration(float dt) {
  sinceConfigRequest_ += dt;
  if (G::Cfg.inited || sinceConfigRequest_ < kConfigRetryInterval) return;
  sinceConfigRequest_ = 0;
  G::InitCfg();
}

void GameMain::destroyed() {
  device().removeAppEventHandler(appEventListener_);
  PauseHelper::ResetPause();
  GameEventCenter::ClearListener();
  G::SceneManager->UnloadCurrentScene();
  G::SceneManager = nullptr;
  G::UIManager->Clear();
  G::UIManager = nullptr;
  LoginSystem::Dispose();
  Player::Clear();
  Lobby::Fight::Clear();
  Setting::Clear();
  PackageSystem::Clicked = FirstRechargePkgSystem::ClickedFirstRecharge = false;
  Inst = {};
  Scope::current().end(); // ends all coroutines that the lobby has started
}
