// Sweeps: a mission that is passed pays at once, for stamina and a few times a day.
#pragma once

#include "game/meta/data/player_data.h"

struct SweepSystem {
  static SweepStruct& GetData();
  static int GetSweepLeftCount(); // today; 0 while nobody knows the time
  static bool CheckInfinity();
  static int GetCostPower(EDifficult difficult);
  static bool CheckCanSweep(int costPower);
  static float GetGoldFactor(); // on top of 1
  static std::vector<ItemStruct> GetSweepReward(int missionItemId, EDifficult difficult);
  // -1: not now, -2: the mission has no reward, -3: too little stamina
  static RpcResult RpcSweep(int missionItemId, EDifficult difficult);
};
