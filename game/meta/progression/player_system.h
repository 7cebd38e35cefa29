// Creates the record of a new player, and repairs every record at the login: adds parts that older versions lacked, and
// grants items that the player should own by now.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

#include <memory>

struct PlayerSystem {
  static constexpr int FIRST_MISSION_ITEM_ID = 201;

  static std::unique_ptr<PlayerData> Create();
  static void LoginFixData(); // throws, without a change, if there is no table of items
  // Counts one login per day for the tasks, also when the game keeps running past midnight.
  static void CountLoginDay();
  static engine::Task<> TryFixAchievement(); // reports achievements that the games service has missed
};
