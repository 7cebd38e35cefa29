// Pretends that the main city is the current scene, because the game asks the player questions only there.
#pragma once

#include "game/shell/scene_base.h"

struct FakeScene {
  FakeScene() { SceneBase::Current = std::make_shared<Scene>(); }
  ~FakeScene() { SceneBase::Current = nullptr; }
  static void switchTo(const char* scene) { SceneBase::Current->sceneName = scene; }

private:
  struct Scene : SceneBase {
    Scene() { sceneName = ScenePath::MainCity; }
    void OnInit() override {}
    void OnUpdate(float) override {}
    void OnLeave() override {}
    void OnEvent(const EventData&) override {}
  };
};
