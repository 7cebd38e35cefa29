// From the lobby into a battle and back: what the player's hero, gun and mission make of a fight, and what it brings.
// The challenges build their fights with the same parts.
#pragma once

#include "game/meta/data/fight.h"
#include "game/meta/data/player_data.h"

#include <functional>
#include <memory>
#include <vector>

struct FightSystem {
  // ---- parts of a fight. Heroes and guns are named by their items.
  static std::shared_ptr<FightStruct> InitFightData(int difficult, int missionId, EChallengeType type, int heroItemId,
                                                    int gunItemId);
  static void InitStage(FightStruct& fight); // what each stage of the endless mode begins with, too
  static FightChrData ReadCharacters(int heroItemId, int gunItemId);
  static PlayerProps ReadProps(int heroItemId);
  static MonsterProps ReadMonsters(float hp);
  static int GetSceneId(int missionId);
  static int GetCommonDropGold(float factor); // by the player's level

  // Leads into the battle; false, and nothing happens, while scenes change. Whoever plays without scenes puts himself
  // here.
  static inline std::function<bool(std::shared_ptr<FightStruct>)> Begin;

  // ---- missions
  static int EnterMission(int missionItemId); // 1; -1: not owned, 0: scenes are changing already
  // -1: no such mission, -2: not owned
  static RpcResult RpcMissionEnd(const FightStruct& fight, const FightTempData& statistics, bool won);

  // What the last mission has brought, as long as a video can double it.
  static inline std::vector<ItemStruct> CacheMissionReward;
  static std::vector<ItemStruct> RpcDoubleMissionReward();

  // ---- the end of any fight
  static RpcResult Settle(FightStruct& fight, const FightTempData& statistics, bool won); // as its mode does
  static int ValidPickGold(float totalGold, int picked);               // as much as can have come by right
  static std::vector<ItemStruct> PickedGold(const FightStruct& fight); // a line, or none
  // A battle has ended and paid: every settlement ends with this, and whatever counts battles hears it here. The
  // player's record is on the disk before the saved fight is gone from there: what has paid can't be resumed.
  static void Close(const FightStruct& fight, const FightTempData& statistics, bool won);
  static bool CheckHasForceAd(const FightStruct& fight);
};
