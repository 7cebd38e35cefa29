// The challenges beside the missions: gold farm, book farm, slime hunt, expedition and daily challenge. Each has its
// level and a number of attempts a day. Heroes and guns are named by their items.
#pragma once

#include "game/meta/data/fight.h"
#include "game/meta/data/player_data.h"

#include <string>
#include <vector>

enum class EModule : int;
struct ChallengeDeploy;
struct ChallengeListDeploy;
struct MissionWordDeploy;

struct ChallengeSystem {
  static ChallengeStruct& GetData(EChallengeType type);                       // of today
  static void SetDiff(int level, EChallengeType type, ChallengeStruct& data); // and draws what its victory will bring
  static std::string GetRankName(EChallengeType type);
  static void ReportBest(EChallengeType type); // to the ranking list

  // ---- attempts
  static int GetDailyCount(EChallengeType type);
  static int GetTodayLeftCount(EChallengeType type);
  static int GetDiamondBuyDayCount(EChallengeType type); // that can still be bought today
  static int GetAdBuyDayCount(EChallengeType type);      // and had for videos
  static int GetBuyCost(EChallengeType type);            // diamonds for the next one
  static int CheckCanBuyDayCount(EChallengeType type);   // 1; -1: not again today, -3: too few diamonds
  static int RpcBuyDayCount(EChallengeType type);
  static int RpcAddCountByAd(EChallengeType type); // 1; -2: not again today
  static void RefundAttempt(EChallengeType type);  // what it has cost comes back

  // ---- the hero and the gun; those of the missions until others are chosen
  static int GetHeroId(EChallengeType type);
  static int GetGunId(EChallengeType type);
  static int RpcChangeHero(EChallengeType type, int heroItemId); // 1; -1: not owned

  // ---- red points
  static bool NeedRed_Gold();
  static bool NeedRed_Book();
  static bool NeedRed_Slime();
  static bool NeedRed_Expedition();
  static bool NeedRed_Daily();
  static bool NeedRedTipsAll();

  // All of these lead into a battle: 1; 0: scenes are changing already.

  // ---- slime hunt: an attempt for each, and slimes for every kill
  // -1: no attempt, -2: no hero or gun, -3: no row for the hunt
  static int EnterSlimeFarm(int heroItemId, int gunItemId);
  static RpcResult RpcSlimeEnd(const FightStruct& fight, const FightTempData& statistics, bool won);
  static RpcResult RpcSlimeSweep();            // as much as the best hunt. -1: no attempt
  static RpcResult RpcBuySlimeShop(int rowId); // -1: no such row, -2: too few slimes

  // ---- farms of gold and books: an attempt for each victory
  // -1: no attempt, -2: no hero, -3: no gun, -4: not a farm, -6: no row for the level
  static int EnterHunting(EChallengeType type, int heroItemId, int gunItemId);
  static RpcResult RpcHuntingEnd(const FightStruct& fight, const FightTempData& statistics, bool won);
  static RpcResult RpcHuntingSweep(EChallengeType type); // -1: not a farm, -2: nothing is passed yet, -3: no attempt

  // ---- expedition: an attempt for each defeat; victories tire the hero
  static float GetHeroWeakness(int heroItemId); // share
  static int EnterExpedition(int gunItemId);    // -1: no attempt, -2: no gun, -6: no row for the level
  static RpcResult RpcExpeditionEnd(const FightStruct& fight, const FightTempData& statistics, bool won);

  // ---- daily challenge: an attempt for each, up to three boxes, and words that change each day
  static std::vector<int> RandomDailyWords();
  static void RemoveSameGroup(int group, std::vector<const MissionWordDeploy*>& words);
  static int RpcManualRefreshDailyWords(); // 1; -1: too few diamonds
  // -1: no attempt, -2: no hero or gun, -3: a box still waits
  static int EnterDailyChallenge(int heroItemId, int gunItemId);
  // A victory wins all boxes, which the fight knows then.
  static RpcResult RpcDailyChallengeEnd(FightStruct& fight, const FightTempData& statistics, bool won);
  static bool CheckAnyDailyBoxNotClaim();
  static bool CheckDailyBoxCanGet(int boxId);
  static bool CheckDailyBoxHasGet(int boxId);
  static RpcResult RpcGetDailyBox(int boxId); // -1: not won, or opened, -2: no such box

private:
  static const ChallengeDeploy& Row(EChallengeType type);
  static const ChallengeListDeploy* LevelRow(EChallengeType type, int level); // null for none
  static bool NeedRed(EModule module, EChallengeType type);
  static int GetLevel(EChallengeType type);
  static int ClampLevel(int level, EChallengeType type); // the nearest that there is
  static void UseAttempt(EChallengeType type);
  static void ResetDaily(ChallengeStruct& data); // on a new day
  static void SaveSelection(EChallengeType type, int heroItemId, int gunItemId);
};
