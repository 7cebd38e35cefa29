// Sweeps: collect the rewards of a passed mission without a fight, for stamina and a few times per day.
#pragma once

#include "game/meta/data/player_data.h"

struct SweepSystem {
  static SweepStruct& GetData();
  static int GetSweepLeftCount(); // sweeps left today; 0 while the time is unknown
  // Returns whether the battle pass removes the daily limit.
  static bool CheckInfinity();
  // Returns how much stamina a sweep costs.
  static int GetCostPower(EDifficult difficult);
  static bool CheckCanSweep(int costPower);
  static float GetGoldFactor(); // bonus: 0.2 means 20 % more gold
  static std::vector<ItemStruct> GetSweepReward(int missionItemId, EDifficult difficult);
  // Errors: -1: CheckCanSweep fails, -2: the mission has no reward, -3: too little stamina
  static RpcResult RpcSweep(int missionItemId, EDifficult difficult);
};
