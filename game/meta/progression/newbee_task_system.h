// The tasks of a new player's first days.
#pragma once

#include "game/meta/data/player_data.h"

struct NewbeeTaskSystem {
  static void Active(); // the first day begins
  static bool CheckValid();
  static void OnTaskEvent(ETaskCondition condition, int sum, float param1, float param2);

private:
  static NewbeeTaskStruct* GetData(); // with its end noticed
};
