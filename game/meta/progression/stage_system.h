// The player's progress in the missions of each difficulty. Missions are given by their item ids. On Normal, all owned
// missions can be played; on the harder difficulties only up to the first one that is not passed there.
#pragma once

#include "game/meta/data/player_data.h"
#include "game/meta/progression/player_system.h"

#include <optional>
#include <string>
#include <vector>

struct ItemsDeploy;

struct StageSystem {
  static constexpr int FIRST_MISSION_ID = PlayerSystem::FIRST_MISSION_ITEM_ID;

  static StageStruct* GetData(EDifficult difficult); // logs an error and returns null for EDifficult::None
  static EDifficult GetCurDifficult();
  static int RpcChangeDifficult(EDifficult difficult); // 1: done, -1: invalid difficulty
  static std::string GetDiffName(EDifficult difficult);

  // ---- selected hero and gun, by their item ids; 0 without a record
  static int GetCurrHero(EDifficult difficult);
  static int GetCurrGun(EDifficult difficult);
  static int RpcChangeCurrHero(int heroItemId, EDifficult difficult); // 1: done, -1: not owned
  static int RpcChangeCurrGun(int gunItemId, EDifficult difficult);

  // ---- one mission
  // Returns the player's results in the mission; null before the first fight.
  static std::shared_ptr<StageInfo> GetStageInfo(int missionItemId, EDifficult difficult);
  // Records the result of a fight. 1: done, -1: invalid difficulty.
  static int RecordStageInfo(int missionItemId, bool won, float seconds, EDifficult difficult);
  static bool CheckPassed(int missionItemId, EDifficult difficult);
  // Returns the seconds survived in the longest fight.
  static float GetBestPassSec(int missionItemId, EDifficult difficult);
  static float GetMissionTotalTime(int missionItemId); // seconds
  // Returns the part of the mission that was survived in the longest fight, 0 to 1.
  static float GetWavePassProgress(int missionItemId, EDifficult difficult);

  // ---- all missions of a difficulty
  static std::vector<const ItemsDeploy*> GetStageList(EDifficult difficult); // playable missions, in order
  static std::vector<int> GetAllPassedList(EDifficult difficult);            // sorted by item id
  static int GetMaxPassMissionItemId(EDifficult difficult);                  // 0: none
  static bool CheckPassAny(EDifficult difficult);                            // whether any mission is passed
  static bool PassFirst(); // whether the first mission is passed on Normal

  // ---- the reward of the first victory
  // Returns whether the reward is claimed; true if the mission has none.
  static bool CheckFirstRewardHasGet(int missionItemId, EDifficult difficult);
  static bool CheckCanGetFirstReward(int missionItemId, EDifficult difficult);
  static bool CheckDifficultHasReward(EDifficult difficult); // whether any mission has a reward to claim
  static bool HasGetRewardRed(); // whether any difficulty except the selected one has a reward to claim
  // Claims the reward. Errors: -1: not passed, -2: already claimed, -3: no row for the mission, -4: it has no such
  // reward
  static RpcResult RpcGetFirstReward(int missionItemId, EDifficult difficult);

  // An effect of a harder difficulty, as text: the reward factor or a modifier.
  struct WordInfo {
    bool isGood = false;
    std::string str;
  };
  static std::vector<WordInfo> GetWords(int missionItemId, EDifficult difficult); // empty on Normal
};
