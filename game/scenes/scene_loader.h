// Switches between the scenes: login, main city, battle.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/fight.h"
#include "game/shell/scene_base.h"

#include <memory>

struct SceneFight;

struct SceneLoader : engine::SharedTaskOwner {
  static inline std::shared_ptr<SceneBase>& CurrentScene = SceneBase::Current;

  ~SceneLoader() override { CurrentScene = nullptr; }

  void EnterLogin();
  void EnterMaincity(EChallengeType from = EChallengeType::None); // `from`: the challenge that has just ended
  // Starts a battle from a new or a saved record. Returns false and does nothing if the record is invalid or scenes are
  // changing: check CanEnterFight before charging the player.
  bool EnterFight(std::shared_ptr<FightStruct> fight, std::shared_ptr<FightTempData> statistics = nullptr);
  bool CanEnterFight() const { return change_.expired(); }
  void UnloadCurrentScene();

  std::shared_ptr<SceneFight> GetFightScene() const; // null outside a battle

  void OnUpdate(float dt);
  void onEvent(const EventData& event);

private:
  // Identifies a running change of scene, whose coroutine holds it. A later change replaces it, and the earlier one
  // stops.
  using SceneChange = std::shared_ptr<char>;
  SceneChange BeginChange();
  bool IsCurrent(const SceneChange& change) const;
  engine::Task<> OpenScene(SceneChange change, std::shared_ptr<SceneBase> next, const char* path);
  engine::Task<> PrepareFight(SceneChange change, std::shared_ptr<FightStruct> fight,
                              std::shared_ptr<FightTempData> statistics);

  std::weak_ptr<char> change_;
  engine::Scope lobbyScope_ = engine::Scope::current();
  engine::Scope sceneScope_; // contains everything that the current scene has started
};
