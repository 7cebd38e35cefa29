// Starts battles from the lobby and settles them: sets up heroes and monsters from the player's record, and grants the
// rewards afterwards. Challenges use the same functions.
#pragma once

#include "game/meta/data/fight.h"
#include "game/meta/data/player_data.h"

#include <functional>
#include <memory>
#include <vector>

struct FightSystem {
  // ---- setup of a fight. The functions take the item ids of heroes and guns.
  static std::shared_ptr<FightStruct> InitFightData(int difficult, int missionId, EChallengeType type, int heroItemId,
                                                    int gunItemId);
  static void InitStage(FightStruct& fight); // sets the values that differ between stages of the endless mode
  static FightChrData ReadCharacters(int heroItemId, int gunItemId); // attributes of a hero with his gun
  static PlayerProps ReadProps(int heroItemId);                      // attributes of the player
  static MonsterProps ReadMonsters(float hp);                        // attributes of monsters with these hit points
  static int GetSceneId(int missionId);
  static int GetCommonDropGold(float factor); // gold that drops in a challenge, scaled with the player's level

  // Hook that starts the battle. Returns false and does nothing while a scene change is running. Set by the scenes;
  // programs without scenes set their own.
  static inline std::function<bool(std::shared_ptr<FightStruct>)> Begin;

  // ---- missions
  static int EnterMission(int missionItemId); // 1: done, 0: a scene change is running, -1: not owned
  // Ends a mission and grants its rewards. Errors: -1: no such mission, -2: not owned
  static RpcResult RpcMissionEnd(const FightStruct& fight, const FightTempData& statistics, bool won);

  // Rewards of the last mission, kept until an ad has doubled them.
  static inline std::vector<ItemStruct> CacheMissionReward;
  static std::vector<ItemStruct> RpcDoubleMissionReward();

  // ---- the end of any fight
  // Ends a fight: calls the function for its mode, such as RpcMissionEnd.
  static RpcResult Settle(FightStruct& fight, const FightTempData& statistics, bool won);
  static int ValidPickGold(float totalGold, int picked);               // returns `picked`, limited to twice `totalGold`
  static std::vector<ItemStruct> PickedGold(const FightStruct& fight); // the gold that was picked up; empty if none
  // Last step after any fight: counts the fight for tasks and statistics, saves the player's record, and then deletes
  // the saved fight. If the game exits before the saved fight is deleted, PlayerStruct::fights shows that its rewards
  // are already paid, so the fight is not resumed.
  static void Close(const FightStruct& fight, const FightTempData& statistics, bool won);
  // Returns whether an ad is shown after the fight.
  static bool CheckHasForceAd(const FightStruct& fight);
};
