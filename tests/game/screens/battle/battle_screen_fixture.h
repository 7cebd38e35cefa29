// Fixture for tests of a battle's windows. No battle runs: the tests fill in the saved fight that the windows show.
#pragma once

#include "engine/ui/player.h"
#include "engine/ui/pointers.h"
#include "game/scenes/scene_fight.h"
#include "game/ui/model/ui_text.h"
#include "testkit/canvas.h"
#include "tests/game/meta/lobby.h"

struct BattleScreenFixture : LobbyTest {
  using Node = engine::Node;
  static constexpr int kHero = 601;

  std::shared_ptr<FightStruct> fight = std::make_shared<FightStruct>();
  std::shared_ptr<FightTempData> statistics = std::make_shared<FightTempData>();
  // Declared after `fight` and `statistics`, because members are initialized in order and the
  // scene needs both. It shares them, so a test can change them after the scene exists.
  std::shared_ptr<SceneFight> scene = std::make_shared<SceneFight>(fight, statistics);

  BattleScreenFixture() {
    loginNewPlayer();
    fight->Difficult = 1;
    // Mission 2 still offers a free revival, which the test of the revive window relies on.
    fight->MissionId = 2;
    fight->PlayerProps.UseChrId = kHero;
    fight->ChrList = {{.ChrId = kHero}};
  }

  static void runDisplayFrames(int count) { LobbyTest::runFrames(count, 1 / 60.0f); }
  // Rounds to whole frames: 2.1 × 60 is slightly below 126 as a float and would be cut to 125
  // without the 0.5.
  static void pass(float seconds) { runDisplayFrames(static_cast<int>(seconds * 60 + 0.5f)); }
  static int windowCount(UILayer layer) { return G::UIManager->GetLayerRect(layer).childCount(); }
  // The last child is the newest window. An empty layer gives index -1 and an empty node, which
  // tests may check for.
  static Node top(UILayer layer) { return G::UIManager->GetLayerRect(layer).child(windowCount(layer) - 1); }
  static std::string textAt(Node window, std::string_view path) { return window.find<UIText>(path)->text(); }
  static bool tap(Node window, std::string_view path) { return engine::player::tap(window.find(path)); }
  // Taps two nodes in the same frames.
  static void tapBoth(Node first, Node second) {
    // Both positions are taken before the first touch, because the touches may move or close the
    // nodes.
    const engine::vec2 at[] = {engine::localToScreen(first, first.rect().centre()),
                               engine::localToScreen(second, second.rect().centre())};
    for (const engine::TouchPhase touch : {engine::TouchPhase::Began, engine::TouchPhase::Ended}) {
      for (const int finger : {1, 2}) engine::input().touch(finger, touch, at[finger - 1]);
      runDisplayFrames(1);
    }
    // One more frame, so that the effects of the taps are visible to the caller.
    runDisplayFrames(1);
  }
  // Answers the dialog that replaces an ad in tests.
  static void watchAd(bool completely) {
    // The dialog needs a moment before it accepts taps.
    pass(0.4f);
    EXPECT_TRUE(tap(top(UILayer::tips), completely ? "Bg/Grid/BtnOk" : "Bg/Grid/BtnCancel"));
    pass(0.1f);
  }

private:
  Canvas canvas_;
};
