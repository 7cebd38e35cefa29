// How far the player has come in the missions, on each difficulty. Missions are named by their items: whoever owns one
// may play it, and on the harder difficulties the one after the last that he has passed there.
#pragma once

#include "game/meta/data/player_data.h"
#include "game/meta/progression/player_system.h"

#include <optional>
#include <string>
#include <vector>

struct ItemsDeploy;

struct StageSystem {
  static constexpr int FIRST_MISSION_ID = PlayerSystem::FIRST_MISSION_ITEM_ID;

  static StageStruct* GetData(EDifficult difficult); // null, after a log line, for none of the three
  static EDifficult GetCurDifficult();
  static int RpcChangeDifficult(EDifficult difficult); // 1; -1: none of the three
  static std::string GetDiffName(EDifficult difficult);

  // ---- the chosen hero and gun, by their items; 0 without a record
  static int GetCurrHero(EDifficult difficult);
  static int GetCurrGun(EDifficult difficult);
  static int RpcChangeCurrHero(int heroItemId, EDifficult difficult); // 1; -1: not owned
  static int RpcChangeCurrGun(int gunItemId, EDifficult difficult);

  // ---- one mission
  static std::shared_ptr<StageInfo> GetStageInfo(int missionItemId,
                                                 EDifficult difficult); // null before the first fight
  static int RecordStageInfo(int missionItemId, bool won, float seconds, EDifficult difficult);
  static bool CheckPassed(int missionItemId, EDifficult difficult);
  static float GetBestPassSec(int missionItemId, EDifficult difficult);
  static float GetMissionTotalTime(int missionItemId);                       // seconds
  static float GetWavePassProgress(int missionItemId, EDifficult difficult); // 0 to 1, of the longest fight

  // ---- all missions of a difficulty
  static std::vector<const ItemsDeploy*> GetStageList(EDifficult difficult); // that he may play, in their order
  static std::vector<int> GetAllPassedList(EDifficult difficult);            // in the order of their items
  static int GetMaxPassMissionItemId(EDifficult difficult);                  // 0: none
  static bool CheckPassAny(EDifficult difficult);
  static bool PassFirst(); // the very first mission, the easy way

  // ---- the reward of the first victory
  // Also where there never was a reward.
  static bool CheckFirstRewardHasGet(int missionItemId, EDifficult difficult);
  static bool CheckCanGetFirstReward(int missionItemId, EDifficult difficult);
  static bool CheckDifficultHasReward(EDifficult difficult);
  static bool HasGetRewardRed(); // on another difficulty than the current one
  // -1: not passed, -2: it is taken, -3: no row for the mission, -4: there is none
  static RpcResult RpcGetFirstReward(int missionItemId, EDifficult difficult);

  // What a harder difficulty changes.
  struct WordInfo {
    bool isGood = false;
    std::string str;
  };
  static std::vector<WordInfo> GetWords(int missionItemId, EDifficult difficult); // none on Normal
};
