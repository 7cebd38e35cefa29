// Fixture for tests of the main city, with a new player.
#pragma once

#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/player_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/screens/city/ui_main_city.h"
#include "game/services/desktop_ports.h"
#include "game/shell/local_storage.h"
#include "game/shell/time_utils.h"
#include "game/ui/model/ui_text.h"
#include "testkit/temp_folder.h"
#include "tests/game/ui/ui_fixture.h"

// Points local storage at a temporary folder, creates a new player and installs a free store
// before each test. The destructor undoes this, because these settings are static and would
// otherwise reach the next test. A test typically prepares the player with give() and
// winMission(), opens the city with openCity(), and then finds nodes by path to read or tap them.
struct CityFixture : UiFixture {
  const TempFolder folder{"vantor-city"};

  CityFixture() {
    LocalStorage::SetFolder(folder.path.string());
    TimeUtils::HAS_SERVER_SYNC = true;
    Player::m_data = PlayerSystem::Create();
    PlayerSystem::LoginFixData();
    Ports::Store = std::make_shared<FreeStore>();
  }
  ~CityFixture() override {
    G::SceneManager->CurrentScene = nullptr; // stops the popup queue
    G::UIManager->Clear();
    // These frames run before the player data is cleared, so UI work that is still due finds the
    // data in place.
    runFrames(2);
    Player::Clear();
    Ports::Store = nullptr;
    LocalStorage::Clear(); // drops pending writes
    TimeUtils::HAS_SERVER_SYNC = false;
  }

  std::shared_ptr<UIMainCity> openCity() {
    const auto city = UIMainCity::Show();
    pass(0.5f);
    return city;
  }
  static void give(ItemId item, int count = 1) { ItemsSystem::AddItem(EReason::GM, item, count); }
  // Wins a mission and unlocks the next one. `rewardClaimed` tells whether the reward for the first victory is already
  // claimed.
  static void winMission(int missionItemId, EDifficult difficult = EDifficult::Normal, bool rewardClaimed = true) {
    StageSystem::RecordStageInfo(missionItemId, true, 300, difficult);
    StageSystem::GetStageInfo(missionItemId, difficult)->bFirst = rewardClaimed;
    // The next mission is given only if it is missing, so a repeated win adds no second item:
    // winning 201 gives 202 once.
    if (!ItemsSystem::GetItem(missionItemId + 1)) give(missionItemId + 1);
  }

  static engine::Node cityNode(std::string_view path) { return engine::ui.findDeep("UIMainCity").find(path); }
  static engine::Node fightPageNode(std::string_view path) { return engine::ui.findDeep("UIFight").find(path); }
  static std::string textOf(engine::Node node, std::string_view path = "") {
    return node.find(path).findBelow<engine::Label>(true)->text();
  }
  void tap(engine::Node node) {
    // A failed tap is reported with its node path, but the test goes on. The two frames let the UI
    // react before the caller checks it.
    EXPECT_TRUE(engine::player::tap(node)) << node.path();
    runFrames(2);
  }
};
