// Creates the record of a new player, and repairs every record at the login: adds parts that older versions lacked, and
// grants items that the player should own by now.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

#include <memory>

struct PlayerSystem {
  static constexpr int FIRST_MISSION_ITEM_ID = 201; // item id of the first mission

  static std::unique_ptr<PlayerData> Create();
  static void LoginFixData(); // repairs the loaded record; throws, and changes nothing, if the Items table is empty
  // Counts one login per day for the tasks, also when the game keeps running past midnight.
  static void CountLoginDay();
  static engine::Task<> TryFixAchievement(); // reports achievements that the games service has missed
};
