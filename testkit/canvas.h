// Creates the UI layers, the window manager and the scene loader for a test, and destroys them after it.
#pragma once

#include "engine/scene/loop.h"
#include "engine/scene/template.h"
#include "game/scenes/scene_loader.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/screen_scale_helper.h"
#include "game/shell/x_game_setting.h"
#include "game/ui/model/ui_manager.h"

// The member initialisers run before the constructor body, so the update handler is already
// registered while the managers are being created. It therefore checks both for null, which also
// covers the two steps in the destructor.
class Canvas {
public:
  Canvas() {
    using namespace engine;
    Templates::define("Test/Canvas", R"(
      <box at="fill" script="ScreenScaleHelper" splash="splash" main="main" view="view" viewTop="viewTop" tips="tips"
           guide="guide" loading="loading" fitScreen="fitScreen">
        <box name="splash" at="fill"/><box name="main" at="fill"/><box name="view" at="fill"/>
        <box name="viewTop" at="fill"/><box name="tips" at="fill"/><box name="guide" at="fill"/>
        <box name="loading" at="fill"/><box name="fitScreen" at="fill"/>
      </box>)");
    node_ = cloneTemplate("Test/Canvas", ui);
    node_.keepAcrossScenes();
    // The template above attaches the helper as a script, so the clone has to come first.
    ScreenScaleHelper::Inst->Init();
    XGameSetting::LanguageBranch = "zh_CN";
    GameInit::Inited = true;
    G::SceneManager = std::make_shared<SceneLoader>();
    G::UIManager = std::make_shared<UIManager>();
    G::UIManager->Init();
  }
  ~Canvas() {
    // The global managers are cleared before the layers are destroyed. The handler stays
    // registered until the end, but skips them.
    G::UIManager = nullptr;
    G::SceneManager = nullptr;
    node_.destroy();
    engine::Loop::step(1 / 60.0f);
    engine::Loop::step(1 / 60.0f);
    // The scale belongs to the loop, not to this object, so a changed value would last into the
    // next test.
    engine::Loop::setTimeScale(1);
    engine::Loop::remove(updateHandler_);
  }

private:
  engine::Node node_;
  int updateHandler_ = engine::Loop::on(engine::Step::Update, [](float dt) {
    if (G::SceneManager) G::SceneManager->OnUpdate(dt);
    if (G::UIManager) G::UIManager->Update(dt);
  });
};
