// A screen with its layers and the game's texts, pictures and tables, but without a player: windows can be opened on it
// and touched.
#pragma once

#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/scene/loop.h"
#include "engine/scene/template.h"
#include "engine/ui/player.h"
#include "game/scenes/scene_loader.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/screen_scale_helper.h"
#include "game/shell/x_game_setting.h"
#include "game/shell/x_resource.h"
#include "game/ui/model/ui_manager.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <ctime>
#include <string>
#include <vector>

struct AnyScene : SceneBase {
  void OnInit() override {}
  void OnUpdate(float) override {}
  void OnLeave() override {}
  void OnEvent(const EventData&) override {}
};

struct Stage : testing::Test {
  std::vector<std::string> errors; // lines since the test began

  Stage() {
    using namespace engine;
    static const bool opened = [] {
      device().open({.backEnd = BackEnd::Null, .content = std::filesystem::absolute("build/content")});
      return XResource::CacheTableFolder("content/tables");
    }();
    EXPECT_TRUE(opened);
    Templates::define("Test/Canvas", R"(
      <box at="fill" script="ScreenScaleHelper" splash="splash" main="main" view="view" viewTop="viewTop" tips="tips"
           guide="guide" loading="loading">
        <box name="splash" at="fill"/><box name="main" at="fill"/><box name="view" at="fill"/>
        <box name="viewTop" at="fill"/><box name="tips" at="fill"/><box name="guide" at="fill"/>
        <box name="loading" at="fill"/>
      </box>)");
    canvas_ = clone("Test/Canvas", ui);
    ScreenScaleHelper::Inst->Init();
    speak("zh_CN");
    GameInit::Inited = true;
    G::SceneManager = std::make_shared<SceneLoader>();
    enter(ScenePath::MainCity);
    G::UIManager = std::make_shared<UIManager>();
    G::UIManager->Init();
    frames(1);
  }
  ~Stage() override {
    G::UIManager = nullptr;
    G::SceneManager = nullptr;
    canvas_.destroy();
    frames(2);
    engine::Loop::setTimeScale(1);
    engine::Loop::remove(frame_);
    engine::removeLogSink(sink_);
  }

  void enter(const char* scene) {
    G::SceneManager->CurrentScene = std::make_shared<AnyScene>();
    G::SceneManager->CurrentScene->sceneName = scene;
  }
  void speak(const char* branch) { XGameSetting::LanguageBranch = branch; }

  void frames(int count, float seconds = 1 / 60.0f) {
    for (int i = 0; i < count; ++i) engine::Loop::step(seconds);
  }
  void pass(float seconds) { frames(static_cast<int>(seconds * 60 + 0.5f)); }

  // The longest of the frames that follow a deed, the first one with the deed itself: in milliseconds of the processor
  // for this thread, since the machine may be busy.
  template<class Deed> float longest(int count, Deed&& deed) {
    const auto now = [] {
      timespec time{};
      clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
      return static_cast<float>(time.tv_sec % 10000) * 1e3f + static_cast<float>(time.tv_nsec) / 1e6f;
    };
    float longest = 0;
    for (int i = 0; i < count; ++i) {
      const float start = now();
      if (i == 0) deed();
      frames(1);
      longest = std::max(longest, now() - start);
    }
    return longest;
  }

  // What stands on a layer at that place, counted from the one on top.
  static engine::Node top(UILayer layer, int below = 0) {
    const engine::Node root = G::UIManager->GetLayerRect(layer);
    return root.child(root.count() - 1 - below);
  }

private:
  engine::Node canvas_;
  int frame_ = engine::Loop::on(engine::Step::Update, [](float dt) {
    if (G::UIManager) G::UIManager->Update(dt);
  });
  int sink_ = engine::addLogSink([this](engine::Log level, std::string_view line) {
    if (level >= engine::Log::Error) errors.emplace_back(line);
  });
};
