// The endless mode: a run of stages in which heroes keep their learned skills. The first defeat ends the run.
#pragma once

#include "game/meta/data/fight.h"
#include "game/meta/data/player_data.h"

#include <string>
#include <vector>

struct EndlessSystem {
  // Seconds that each stage lasts. A stage is one mission.
  static constexpr int PerMissionSec = 300;

  static EndlessStruct& GetData();
  // Return the item ids of the selected hero and gun; by default those selected for missions.
  static int GetCurHero();
  static int GetCurGun();
  static int GetGunOwner(int gunItemId); // item id of the hero who carries the gun in the current run; 0: none
  static std::string GetRankName();
  static void ReportBest();           // sends the longest run to the ranking list
  static void SetCurrDiff(int stage); // also picks the reward for winning the stage at random

  // Starts a run. 1: done, 0: a scene change is running, -1: no such stage, -2: no hero or gun, -3: no such mission
  static int EnterEndless(int heroItemId, int gunItemId);
  // Starts the next stage. With gunItemId 0 the hero keeps his gun. Returns 1: done, 0: a scene change is running, -1:
  // no run to continue, -2: no hero, -3: another hero of the run has this gun, -4: no such stage, -5: no such mission
  static int ContinueEndless(int heroItemId, int gunItemId);

  static bool IsAdDue(int nextStage); // whether an ad is shown before this stage, or before the return to the main city

  struct EndlessEndResult {
    int Ret = 0;
    std::vector<ItemStruct> Rewards;
    bool PassAll = false;    // this was the last stage
    bool BestRecord = false; // the player's longest run so far
    int PassTime = 0;        // seconds of all stages
  };
  // Ends a stage and grants its rewards.
  static EndlessEndResult RpcEndlessEnd(const FightStruct& fight, const FightTempData& statistics, bool won);
  static int GetEndlessSpendTime(int seconds, bool won); // seconds of the whole run: earlier stages and this one
  // Sets the length of the run in `result`, and updates the player's longest run.
  static void SetPassTime(int seconds, EndlessStruct& data, EndlessEndResult& result);
};
