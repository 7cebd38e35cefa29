// The complete game without a window, with its own folder for the player. Frames pass only when the test requests them.
//
//   FullGame game;
//   game.writeSettings(R"({"platform":4})");
//   game.open();
//   ASSERT_TRUE(game.runUntil([] { return GameInit::Inited; }));
#pragma once

#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/scene/loop.h"
#include "engine/scene/node.h"
#include "engine/scene/template.h"
#include "game/combat/presentation/fight.h"
#include "game/combat/world/config.h"
#include "game/shell/app_settings.h"
#include "game/shell/embedded_service.h"
#include "game/shell/game_init.h"
#include "game/shell/local_storage.h"
#include "game/shell/table.h"
#include "game/shell/time_utils.h"
#include "game/shell/x_resource.h"
#include "game/start/app.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

class FullGame {
public:
  std::filesystem::path playerFolder =
      std::filesystem::temp_directory_path() / ("vantor-player-" + std::to_string(getpid()));
  std::filesystem::path contentFolder = std::filesystem::absolute("build/content"); // game content of the last build

  FullGame() {
    engine::logToConsole(getenv("LOUD"));
    std::filesystem::remove_all(playerFolder);
    std::filesystem::create_directories(playerFolder);
  }
  ~FullGame() {
    close();
    engine::removeLogSink(sink_);
    LocalStorage::Clear(); // also discards pending writes
    std::filesystem::remove_all(playerFolder);
    engine::logToConsole(true);
  }

  void writeSettings(std::string_view json) { std::ofstream(playerFolder / "settings.json") << json; }

  void open() {
    LocalStorage::SetFolder((playerFolder / "localstorage").string());
    GameInit::Inited = GameInit::Failed = TimeUtils::HAS_SERVER_SYNC = false;
    problem = App::Open({.backEnd = engine::BackEnd::Null,
                         .appVersion = "1",
                         .contentFolder = contentFolder,
                         .playerFolder = playerFolder});
  }
  // Resets global state that normally ends with the process.
  void close() {
    for (const engine::Node root : {engine::ui, engine::world})
      for (engine::Node node = root.firstChild(); node; node = node.next()) node.destroy();
    engine::Loop::step(0);
    EmbeddedService::Close();
    engine::World& battle = Combat::BattleWorld();
    if (const engine::Entity tables = battle.singletonEntity<Combat::CacheProperties>()) battle.destroy(tables);
    XResource::ZipTextCache.clear();
    TableDatabase::ClearCache();
    engine::Templates::dropAll();
  }

  void runFrames(int count, float seconds = 1 / 60.0f) {
    for (int i = 0; i < count; ++i) engine::Loop::step(seconds);
  }
  // Runs frames of 0.1 s, with some real time in between for web requests. Returns whether the condition became true.
  template<class Condition> bool runUntil(Condition&& condition, float seconds = 60) {
    for (int i = 0; i < seconds * 10 && !condition(); ++i) {
      engine::Loop::step(0.1f);
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return condition();
  }

  std::string problem; // error message of the last open(), empty on success
  int countLogged(std::string_view text) const {
    const std::lock_guard lock(mutex_);
    int count = 0;
    for (const std::string& line : lines_) count += line.find(text) != std::string::npos;
    return count;
  }

private:
  mutable std::mutex mutex_;
  std::vector<std::string> lines_;
  int sink_ = engine::addLogSink([this](engine::Log, std::string_view line) {
    const std::lock_guard lock(mutex_);
    lines_.emplace_back(line);
  });
};
