#include "tools/pictures/windows.h"

#include "engine/scene/loop.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/random_helper.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/screen_scale_helper.h"
#include "game/start/app.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_touch_manager.h"
#include "testkit/late_game_record.h"
#include "tools/pictures/examples/examples.h"

#include <unistd.h>

#include <chrono>
#include <thread>

namespace pictures {

using namespace engine;

namespace {

std::filesystem::path playerFolder;

} // namespace

// ---- the game

std::string openGame(BackEnd backEnd) {
  playerFolder = std::filesystem::temp_directory_path() / ("vantor-pictures-" + std::to_string(getpid()));
  std::filesystem::create_directories(playerFolder);
  if (!StoreLateGameRecord(playerFolder)) return "the example player can't be stored";
  const std::string problem = App::Open(
      {.backEnd = backEnd, .contentFolder = std::filesystem::absolute("build/content"), .playerFolder = playerFolder});
  for (int i = 0; i < 3000 && problem.empty() && (!GameInit::Inited || GameInit::Inst->LoadingRoot.active()); ++i) {
    Loop::step(1 / 60.0f);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  closeWindows(); // each picture shows only its own window
  return problem;
}

void closeGame() {
  App::Close();
  std::filesystem::remove_all(playerFolder);
}

// ---- windows

bool isWindow(const std::string& name) { return examples().contains(name); }

bool openWindow(const std::string& name) {
  Player::m_data = LateGameRecord(); // undoes all changes that the previous window made
  PlayerSystem::LoginFixData();
  ScreenScaleHelper::Inst->Init();
  RandomHelper::Generator = Random::seeded(1); // so that every run draws the same picture
  UITouchManager::StartTouchPos = {540, 1000}; // tips open above this point
  examples().at(name)();
  return true;
}

void closeWindows() {
  for (int i = 0; i < 3; ++i) { // closing a window can open others
    if (G::UIManager) G::UIManager->Clear();
    Loop::step(0);
  }
}

} // namespace pictures
