// Base class of the scene controllers: login, city and battle.
#pragma once

#include "game/shell/data_transfer.h"

#include <memory>
#include <string>

struct ScenePath {
  static constexpr const char* Login = "Scenes/Login";
  static constexpr const char* MainCity = "Scenes/Maincity";
  static constexpr const char* FightScene = "Scenes/FightScene";
};

struct SceneBase {
  static inline std::shared_ptr<SceneBase> Current; // null while scenes change

  std::string sceneName; // one of ScenePath

  virtual ~SceneBase() = default;
  virtual void OnInit() = 0;
  virtual void OnUpdate(float deltaTime) = 0;
  virtual void OnLeave() = 0;
  virtual void OnEvent(const EventData& event) = 0; // handles an event from the battle
};
