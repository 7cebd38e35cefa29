// Fixture for tests of the lobby's rules without a UI. It has the game's real tables, a temporary folder for the
// player's files, and a clock that the test sets.
#pragma once

#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/scene/loop.h"
#include "game/meta/data/player.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/data/setting.h"
#include "game/meta/progression/login_system.h"
#include "game/meta/progression/player_system.h"
#include "game/shell/local_storage.h"
#include "game/shell/table.h"
#include "game/shell/time_utils.h"
#include "game/shell/x_resource.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <thread>
#include <vector>

struct LobbyTest : testing::Test {
  // The time of the device's clock, in seconds since 1970.
  static inline int64_t now = 1760000000;
  std::filesystem::path folder = std::filesystem::temp_directory_path() / ("vantor-lobby-" + std::to_string(getpid()));
  std::vector<std::string> logLines; // everything logged during the test

  LobbyTest() {
    engine::logToConsole(getenv("LOUD"));
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    engine::device().open({.backEnd = engine::BackEnd::Null,
                           .contentFolder = std::filesystem::absolute("build/content"),
                           .playerFolder = folder});
    LocalStorage::SetFolder((folder / "localstorage").string());
    EXPECT_TRUE(XResource::CacheTableFolder("content/tables"));
    TableDatabase::ClearCache();
    TimeUtils::DeviceClock = [] { return now; };
    TimeUtils::HAS_SERVER_SYNC = true;
    restart();
  }
  ~LobbyTest() override {
    restart();
    engine::removeLogSink(sink_);
    LocalStorage::Clear(); // drops pending writes
    std::filesystem::remove_all(folder);
    engine::logToConsole(true);
  }

  // Unloads all records, as when the lobby restarts.
  void restart() {
    LoginSystem::Dispose();
    Player::Clear();
    Lobby::Fight::Clear();
    Setting::Clear();
  }
  // Creates a new player and prepares the record as at a login.
  PlayerData& loginNewPlayer() {
    Player::m_data = PlayerSystem::Create();
    PlayerSystem::LoginFixData();
    return *Player::data();
  }

  static void runFrames(int count, float seconds = 0.1f) {
    for (int i = 0; i < count; ++i) {
      engine::Loop::step(seconds);
      Player::Update(seconds);
      LoginSystem::Update(seconds);
    }
  }

  // Runs frames until the condition is true. Sleeps in between, so that the disk and the web service get real time.
  template<class Condition> static bool runUntil(Condition&& condition, float seconds = 60) {
    for (int i = 0; i < seconds * 10 && !condition(); ++i) {
      runFrames(1);
      std::this_thread::sleep_for(std::chrono::milliseconds(3));
    }
    return condition();
  }

  // Replaces a table of the game. In `text`, spaces separate the columns, and "_" is an empty cell.
  static void setTable(const std::string& name, std::string_view text) {
    std::string tableText = "\xEF\xBB\xBF";
    std::istringstream lines{std::string(text)};
    for (std::string row; std::getline(lines, row); tableText += '\n') {
      std::istringstream lineStream(row);
      char separator = 0;
      for (std::string cell; lineStream >> cell; separator = '\t') {
        if (separator) tableText += separator;
        if (cell != "_") tableText += cell;
      }
    }
    std::string entry = "Tables_" + name + ".tab";
    std::ranges::replace(entry, '/', '_');
    XResource::ZipTextCache[entry] = tableText;
    TableDatabase::ClearCache();
  }

  bool hasLogged(std::string_view text) const {
    return std::ranges::any_of(logLines, [&](const std::string& line) { return line.find(text) != line.npos; });
  }
  std::filesystem::path storageFile(const char* key) const { return folder / "localstorage" / key; }

private:
  int sink_ = engine::addLogSink([this](engine::Log, std::string_view line) { logLines.emplace_back(line); });
};
