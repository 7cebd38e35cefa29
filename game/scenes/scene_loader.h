// Leads from scene to scene: login, city, battle.
#pragma once

#include "engine/async/task.h"
#include "game/shell/scene_base.h"

#include <memory>

struct SceneLoader {
  std::shared_ptr<SceneBase> CurrentScene; // none while scenes change

  void EnterLogin();
  void UnloadCurrentScene();

  void OnUpdate(float dt);
  void onEvent(const EventData& event);

private:
  static engine::Task<> OpenLogin(std::weak_ptr<SceneLoader> loader);

  engine::Scope lobby_ = engine::Scope::current();
  engine::Scope scene_; // of everything that the current scene has begun
};
