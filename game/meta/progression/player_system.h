// A new player's record, and the repair of every record at the login: what older versions did not know is added, and
// what he must own by now is given to him.
#pragma once

#include "engine/async/task.h"
#include "game/meta/data/player_data.h"

#include <memory>

struct PlayerSystem {
  static constexpr int FIRST_MISSION_ITEM_ID = 201;

  static std::unique_ptr<PlayerData> Create();
  static void LoginFixData();  // throws, before it has changed anything, when there are no items to compare with
  static void CountLoginDay(); // one a day, also of somebody who plays past midnight
  static engine::Task<> TryFixAchievement(); // tells the games service what was achieved without it
};
