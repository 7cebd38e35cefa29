// How far the player has come in the missions, on each difficulty. Missions are named by their items.
#pragma once

#include "game/meta/data/player_data.h"

struct StageSystem {
  static StageStruct* GetData(EDifficult difficult); // null, after a log line, for none of the three
  static EDifficult GetCurDifficult();
  static const StageInfo* GetStageInfo(int missionItemId, EDifficult difficult); // null before the first fight

  static bool CheckPassed(int missionItemId, EDifficult difficult);
  // Also where there never was a reward.
  static bool CheckFirstRewardHasGet(int missionItemId, EDifficult difficult);

  // ---- items; 0 without a record
  static int GetCurrHero(EDifficult difficult);
  static int GetCurrGun(EDifficult difficult);
};
