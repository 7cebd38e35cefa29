// The endless mode: stage after stage with the same hero, who keeps what he has learned. The first defeat ends it.
#pragma once

#include "game/meta/data/fight.h"
#include "game/meta/data/player_data.h"

#include <string>
#include <vector>

struct EndlessSystem {
  static constexpr int PerMissionSec = 300;

  static EndlessStruct& GetData();
  static int GetCurHero(); // items; those of the missions until others are chosen
  static int GetCurGun();
  static int GetGunOwner(int gunItemId); // the hero of the run who carries it; 0: nobody does
  static std::string GetRankName();
  static void ReportBest();           // to the ranking list
  static void SetCurrDiff(int stage); // and draws what its victory will bring

  // 1; 0: scenes are changing already, -1: no such stage, -2: no hero or gun, -3: no such mission
  static int EnterEndless(int heroItemId, int gunItemId);
  // The next stage. Gun 0 keeps the one that the hero has.
  // 1; 0: scenes are changing already, -1: there is none, -2: no hero, -3: another hero of the run has this gun,
  // -4: no such stage, -5: no such mission
  static int ContinueEndless(int heroItemId, int gunItemId);

  static bool IsAdDue(int nextStage); // whether a video comes before it, or before the city

  struct EndlessEndResult {
    int Ret = 0;
    std::vector<ItemStruct> Rewards;
    bool PassAll = false;    // this was the last stage
    bool BestRecord = false; // he has never held out so long
    int PassTime = 0;        // seconds of all stages
  };
  static EndlessEndResult RpcEndlessEnd(const FightStruct& fight, const FightTempData& statistics, bool won);
  static int GetEndlessSpendTime(int seconds, bool won); // with the stages before this one
  static void SetPassTime(int seconds, EndlessStruct& data, EndlessEndResult& result);
};
