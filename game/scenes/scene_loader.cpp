#include "game/scenes/scene_loader.h"

#include "engine/scene/loop.h"
#include "engine/scene/template.h"
#include "game/scenes/scene_login.h"
#include "game/shell/g.h"
#include "game/shell/game_main.h"
#include "game/shell/sound.h"
#include "game/ui/model/ui_manager.h"

using namespace engine;

void SceneLoader::EnterLogin() {
  G::UIManager->Clear();
  Scope::process().start([] { return OpenLogin(G::SceneManager); });
}

// The loader goes when the lobby is built anew; then another one opens the scene.
Task<> SceneLoader::OpenLogin(std::weak_ptr<SceneLoader> loader) {
  if (const auto open = loader.lock()) open->UnloadCurrentScene();
  co_await closeScene();
  const auto open = loader.lock();
  if (!open) co_return;
  open->scene_ = open->lobby_.start([] { return Scope(); });
  open->CurrentScene = std::make_shared<SceneLogin>();
  open->CurrentScene->sceneName = ScenePath::Login;
  open->scene_.start([&] {
    openScene(ScenePath::Login);
    open->CurrentScene->OnInit({});
  });
}

void SceneLoader::UnloadCurrentScene() {
  if (CurrentScene) CurrentScene->OnLeave();
  CurrentScene = nullptr;
  scene_.end();
  DataTransfer::Clear();
  PauseHelper::ResetPause();
  Sound::ClearAll();
  if (G::UIManager) G::UIManager->OnSceneLeave();
  Loop::setTimeScale(1);
}

void SceneLoader::OnUpdate(float dt) {
  if (const auto scene = CurrentScene) scene->OnUpdate(dt);
}
void SceneLoader::onEvent(const EventData& event) {
  if (const auto scene = CurrentScene) scene->OnEvent(event);
}
