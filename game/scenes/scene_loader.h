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
  // Starts a battle from a new or a saved record. Returns false and does nothing if the record is invalid or a change
  // of scene is running. Callers count or charge the attempt only after it has returned true.
  bool EnterFight(std::shared_ptr<FightStruct> fight, std::shared_ptr<FightTempData> statistics = nullptr);
  bool CanEnterFight() const { return change_.expired(); } // false during a change of scene
  void UnloadCurrentScene(); // also resets what a scene may have changed: pause, sounds, time scale

  std::shared_ptr<SceneFight> GetFightScene() const; // null outside a battle

  void OnUpdate(float dt);
  void onEvent(const EventData& event);

private:
  // Identifies one change of scene. The coroutine that runs the change owns the pointer. It stops when `change_` refers
  // to a newer change.
  using SceneChange = std::shared_ptr<char>;
  SceneChange BeginChange();
  bool IsCurrent(const SceneChange& change) const;
  engine::Task<> OpenScene(SceneChange change, std::shared_ptr<SceneBase> next, const char* path);
  engine::Task<> PrepareFight(SceneChange change, std::shared_ptr<FightStruct> fight,
                              std::shared_ptr<FightTempData> statistics);

  std::weak_ptr<char> change_;                          // the latest change; expired when it has ended
  engine::Scope lobbyScope_ = engine::Scope::current(); // parent of sceneScope_
  engine::Scope sceneScope_; // the coroutines that the current scene has started; they end with it
};
