/*
 * Replaces the running scene with the login, the city or a battle. Each request takes a token from
 * BeginChange and ends in OpenScene, which unloads the old scene before it loads and initialises
 * the next; a battle passes through PrepareFight first. Since these coroutines wait, they compare
 * their token with the newest one after waiting and stop if another change has begun. Frame
 * updates and events reach the scene only once it has loaded.
 */
#include "game/scenes/scene_loader.h"

#include "engine/draw/atlas.h"
#include "engine/draw/renderer.h"
#include "engine/scene/loop.h"
#include "engine/scene/template.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/shop/ad_system.h"
#include "game/scenes/fight_set_up.h"
#include "game/scenes/scene_fight.h"
#include "game/scenes/scene_lobby.h"
#include "game/scenes/scene_login.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/hook.h"
#include "game/shell/pause_helper.h"
#include "game/shell/sound.h"
#include "game/shell/ui_loading_effect.h"
#include "game/ui/model/ui_manager.h"

using namespace engine;

namespace {
constexpr float kTransitionSeconds = 0.3f;
}

HOOK(FightSystem::Begin, [](std::shared_ptr<FightStruct> fight) {
  return G::SceneManager && G::SceneManager->EnterFight(std::move(fight));
})

// ---- entering scenes

void SceneLoader::EnterLogin() {
  G::UIManager->Clear();
  // Runs in the process scope, because OpenScene ends the scene's own scope midway and would
  // otherwise end itself.
  Scope::process().start([this] { return OpenScene(BeginChange(), std::make_shared<SceneLogin>(), ScenePath::Login); });
}

void SceneLoader::EnterMaincity(EChallengeType from) {
  if (GetFightScene()) keepFrameWhileLoading(); // the screen would be black until the city opens
  Scope::process().start(
      [&] { return OpenScene(BeginChange(), std::make_shared<SceneLobby>(from), ScenePath::MainCity); });
}

bool SceneLoader::EnterFight(std::shared_ptr<FightStruct> fight, std::shared_ptr<FightTempData> statistics) {
  if (!CanEnterFight()) return false;
  if (!statistics) statistics = std::make_shared<FightTempData>();
  // Checked before BeginChange, so a rejected fight doesn't cancel a change that is already under
  // way.
  if (!SanitizeFight(*fight, *statistics)) {
    Dbg::LogError("Can't start the fight: its data is invalid, mission:" + std::to_string(fight->MissionId));
    return false;
  }
  Scope::process().start([&] { return PrepareFight(BeginChange(), std::move(fight), std::move(statistics)); });
  return true;
}

Task<> SceneLoader::PrepareFight(SceneChange change, std::shared_ptr<FightStruct> fight,
                                 std::shared_ptr<FightTempData> statistics) {
  Dbg::Log("<TS> 开始进入Mission" + std::to_string(fight->MissionId));
  co_await UILoadingEffect::Play(kTransitionSeconds);
  // The old scene is still open here, so an outdated change can stop without having touched it.
  if (!IsCurrent(change)) co_return;
  SetUpFight(*fight, *statistics);
  if (FightSystem::CheckHasForceAd(*fight)) AdSystem::PreloadInter(); // the ad is shown after the battle
  OpenScene(std::move(change), std::make_shared<SceneFight>(std::move(fight), std::move(statistics)),
            ScenePath::FightScene);
}

// ---- changing scenes

SceneLoader::SceneChange SceneLoader::BeginChange() {
  // Only the address matters: the coroutine's copy keeps it unique, and overwriting `change_`
  // makes every earlier change outdated.
  const SceneChange change = std::make_shared<char>();
  change_ = change;
  return change;
}

// Returns false if a newer change of scene has begun, or if a restart of the lobby has replaced this loader.
bool SceneLoader::IsCurrent(const SceneChange& change) const {
  return change_.lock() == change && G::SceneManager.get() == this;
}

Task<> SceneLoader::OpenScene(SceneChange change, std::shared_ptr<SceneBase> next, const char* path) {
  Dbg::Log("<TS> 开始加载场景：" + std::string(path));
  UnloadCurrentScene();
  co_await closeScene();
  freeUnusedPages(); // makes space for the new scene, but keeps the pictures of remaining nodes
  if (!IsCurrent(change)) co_return;
  sceneScope_ = lobbyScope_.start([] { return Scope(); });
  co_await sceneScope_.start([&] { return openScene(path); });
  if (!IsCurrent(change)) co_return;
  // Set before OnInit, so that GetFightScene already finds a battle while it initialises.
  CurrentScene = next;
  next->sceneName = path;
  sceneScope_.start([&] { guarded(path, [&] { next->OnInit(); }); });
  UILoadingEffect::Close(kTransitionSeconds);
  Dbg::Log("<TS> loadScene over：" + std::string(path));
}

void SceneLoader::UnloadCurrentScene() {
  // Cleared before OnLeave runs, so a second change that begins during loading doesn't call
  // OnLeave again.
  if (const auto scene = std::exchange(CurrentScene, nullptr)) scene->OnLeave();
  sceneScope_.end();
  DataTransfer::Clear();
  PauseHelper::ResetPause();
  Sound::ClearAll();
  if (G::UIManager) G::UIManager->OnSceneLeave();
  Loop::setTimeScale(1);
}

// ---- current scene

std::shared_ptr<SceneFight> SceneLoader::GetFightScene() const {
  // Null while a scene is loading or if the current one isn't a battle.
  return std::dynamic_pointer_cast<SceneFight>(CurrentScene);
}

// OnUpdate and onEvent call the scene within its scope, so that coroutines started there end with the scene.
void SceneLoader::OnUpdate(float dt) {
  // The local pointer keeps the scene alive if its own update starts a change that clears
  // CurrentScene.
  if (const auto scene = CurrentScene) sceneScope_.start([&] { scene->OnUpdate(dt); });
}
void SceneLoader::onEvent(const EventData& event) {
  if (const auto scene = CurrentScene) sceneScope_.start([&] { scene->OnEvent(event); });
}
