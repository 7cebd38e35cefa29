// The challenges besides the missions: gold farm, book farm, slime hunt, expedition and daily challenge. Each has a
// level and a number of attempts per day. The functions take the item ids of heroes and guns.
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
  static ChallengeStruct& GetData(EChallengeType type); // resets the counters on a new day
  // Sets the level of the challenge, and picks the reward for winning it at random.
  static void SetDiff(int level, EChallengeType type, ChallengeStruct& data);
  static std::string GetRankName(EChallengeType type);
  static void ReportBest(EChallengeType type); // sends the best result to the ranking list

  // ---- attempts
  // Returns the attempts per day, without bought ones.
  static int GetDailyCount(EChallengeType type);
  static int GetTodayLeftCount(EChallengeType type);     // attempts left today
  static int GetDiamondBuyDayCount(EChallengeType type); // attempts that can still be bought today
  static int GetAdBuyDayCount(EChallengeType type);      // attempts that ads can still add today
  static int GetBuyCost(EChallengeType type);            // diamonds for the next attempt
  static int CheckCanBuyDayCount(EChallengeType type);   // 1: yes, -1: daily limit reached, -3: too few diamonds
  static int RpcBuyDayCount(EChallengeType type);        // buys an attempt; results as above
  static int RpcAddCountByAd(EChallengeType type);       // adds an attempt; 1: done, -2: daily limit reached
  // returns the attempt to the player if the fight could not start
  static void RefundAttempt(EChallengeType type);

  // ---- selected hero and gun; by default those selected for missions
  static int GetHeroId(EChallengeType type);
  static int GetGunId(EChallengeType type);
  static int RpcChangeHero(EChallengeType type, int heroItemId); // 1: done, -1: not owned

  // ---- red dots, which the UI shows while the player has an attempt left or can open a box
  static bool NeedRed_Gold();
  static bool NeedRed_Book();
  static bool NeedRed_Slime();
  static bool NeedRed_Expedition();
  static bool NeedRed_Daily();
  static bool NeedRedTipsAll();

  // The Enter functions start a fight. They return 1: done, 0: a scene change is running, or a negative error code. The
  // error codes are listed at each function.

  // ---- slime hunt: each hunt uses an attempt and pays one slime per kill
  // Errors of EnterSlimeFarm: -1: no attempt left, -2: no hero or gun
  static int EnterSlimeFarm(int heroItemId, int gunItemId);
  // Ends a hunt and grants its rewards.
  static RpcResult RpcSlimeEnd(const FightStruct& fight, const FightTempData& statistics, bool won);
  static RpcResult RpcSlimeSweep();            // pays like the player's best hunt, without a fight; -1: no attempt left
  static RpcResult RpcBuySlimeShop(int rowId); // -1: no such row, -2: too few slimes

  // ---- gold and book farms: each victory uses an attempt
  // Errors of EnterHunting: -1: no attempt left, -2: no hero, -3: no gun, -4: not a farm, -6: no row for the level
  static int EnterHunting(EChallengeType type, int heroItemId, int gunItemId);
  // Ends a fight and grants its rewards.
  static RpcResult RpcHuntingEnd(const FightStruct& fight, const FightTempData& statistics, bool won);
  static RpcResult RpcHuntingSweep(EChallengeType type); // -1: not a farm, -2: no level passed, -3: no attempt left

  // ---- expedition: each defeat uses an attempt; victories weaken the hero
  static float GetHeroWeakness(int heroItemId); // 0: rested; 0.2: speed and damage are divided by 1.2
  static int EnterExpedition(int gunItemId);    // -1: no attempt left, -2: no gun, -6: no row for the level
  // Ends a fight: grants its rewards, and sets the next level and the hero's weakness.
  static RpcResult RpcExpeditionEnd(const FightStruct& fight, const FightTempData& statistics, bool won);

  // ---- daily challenge: each fight uses an attempt and wins up to three boxes; its modifiers ("words") change daily
  static std::vector<int> RandomDailyWords(); // picks a day's modifiers at random; returns their ids
  // Removes all modifiers of the group from the list. Only one modifier of each group can be active.
  static void RemoveSameGroup(int group, std::vector<const MissionWordDeploy*>& modifiers);
  static int RpcManualRefreshDailyWords(); // 1: done, -1: too few diamonds
  // Errors of EnterDailyChallenge: -1: no attempt left, -2: no hero or gun, -3: a box is not opened yet
  static int EnterDailyChallenge(int heroItemId, int gunItemId);
  // A victory wins all boxes and sets fight.Runtime.DailyBox to their number.
  static RpcResult RpcDailyChallengeEnd(FightStruct& fight, const FightTempData& statistics, bool won);
  static bool CheckAnyDailyBoxNotClaim(); // whether a box is won but not opened
  // Returns whether the box is won, but not opened yet.
  static bool CheckDailyBoxCanGet(int boxId);
  // Returns whether the player has already opened the box.
  static bool CheckDailyBoxHasGet(int boxId);
  static RpcResult RpcGetDailyBox(int boxId); // -1: not won, or already opened, -2: no such box

private:
  static const ChallengeDeploy& GetRow(EChallengeType type);
  static const ChallengeListDeploy* GetLevelRow(EChallengeType type, int level); // null if there is none
  static bool NeedsRedDot(EModule module, EChallengeType type); // whether the feature is unlocked and has attempts left
  static int GetLevel(EChallengeType type);                     // level of the next fight
  static int ClampLevel(int level, EChallengeType type);        // clamped to the existing levels
  static void UseAttempt(EChallengeType type);
  static void ResetDaily(ChallengeStruct& data); // on a new day: picks new modifiers; opened boxes can be won again
  static void SaveSelection(EChallengeType type, int heroItemId, int gunItemId);
};
