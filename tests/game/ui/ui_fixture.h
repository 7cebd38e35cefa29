// Fixture for tests of windows: all layers, with the game's texts, pictures and tables, but without a player.
#pragma once

#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/draw/renderer.h"
#include "engine/scene/loop.h"
#include "engine/ui/player.h"
#include "game/shell/x_resource.h"
#include "testkit/canvas.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <ctime>
#include <optional>
#include <string>
#include <vector>

struct EmptyScene : SceneBase {
  void OnInit() override {}
  void OnUpdate(float) override {}
  void OnLeave() override {}
  void OnEvent(const EventData&) override {}
};

struct UiFixture : testing::Test {
  std::vector<std::string> errors; // errors logged since the test began

  UiFixture() {
    using namespace engine;
    static const bool opened = [] {
      // Tests measure how long frames take. For realistic times, nothing is drawn, because the CPU would have to do the
      // work of the GPU here. Nor do frames wait until pictures are loaded.
      const BackEnd backEnd = getenv("VANTOR_OPENGL") ? BackEnd::Offscreen : BackEnd::Null;
      device().open({.backEnd = backEnd, .contentFolder = std::filesystem::absolute("build/content")});
      setWaitsForLoading(false);
      setDrawing(true, false);
      return XResource::CacheTableFolder("content/tables");
    }();
    EXPECT_TRUE(opened);
    canvas_.emplace();
    enterScene(ScenePath::MainCity);
    G::R("确定"); // loads all texts, as the loading screen does
    runFrames(1);
  }
  ~UiFixture() override {
    canvas_.reset();
    engine::removeLogSink(sink_);
  }

  void enterScene(const char* scene) {
    G::SceneManager->CurrentScene = std::make_shared<EmptyScene>();
    G::SceneManager->CurrentScene->sceneName = scene;
  }
  void setLanguage(const char* languageId) { XGameSetting::LanguageBranch = languageId; }

  void runFrames(int count, float seconds = 1 / 60.0f) {
    for (int i = 0; i < count; ++i) engine::Loop::step(seconds);
  }
  void pass(float seconds) { runFrames(static_cast<int>(seconds * 60 + 0.5f)); }

  // Runs an action and `count` frames, and returns the time of the longest frame in milliseconds. The action counts for
  // the first frame. Measures the CPU time of this thread, because the machine may be busy.
  template<class Action> float longestFrame(int count, Action&& action) {
    const auto now = [] {
      timespec time{};
      clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
      return static_cast<float>(time.tv_sec % 10000) * 1e3f + static_cast<float>(time.tv_nsec) / 1e6f;
    };
    float longest = 0;
    for (int i = 0; i < count; ++i) {
      const float start = now();
      if (i == 0) action();
      runFrames(1);
      longest = std::max(longest, now() - start);
    }
    return longest;
  }

  // Returns the window at the top of a layer, or the one that is `below` places further down.
  static engine::Node top(UILayer layer, int below = 0) {
    const engine::Node root = G::UIManager->GetLayerRect(layer);
    return root.child(root.childCount() - 1 - below);
  }

private:
  std::optional<Canvas> canvas_;
  int sink_ = engine::addLogSink([this](engine::Log level, std::string_view line) {
    if (level >= engine::Log::Error) errors.emplace_back(line);
  });
};
