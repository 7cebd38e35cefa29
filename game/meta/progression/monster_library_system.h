// The monster library has a card for each kind of monster. Enough kills unlock the card, and the player can claim
// diamonds for it.
#pragma once

#include "game/meta/data/player_data.h"

struct MonsterLibrarySystem {
  static MonsterLibStruct& GetData();
  // Adds the kills of a mission. The caller has to save the record.
  static void OnMissionEnd(const std::vector<ValueKV>& kills);

  static int GetMonsterKillCount(int monsterId);     // kills in all battles so far
  static bool CheckMonsterCardUnlock(int monsterId); // whether there are enough kills for the reward
  static bool HasGetReward(int monsterId);           // whether the reward is claimed
  static int GetMonsterActiveCount();                // number of unlocked cards

  // Return whether a reward can be claimed, which shows a red dot: for any monster, or for one of the given monsters.
  static bool NeedRedTips();
  static bool CheckMonsterCardRedDot(const std::vector<int>& monsterIds);
  static RpcResult RpcGetAllMonsterCardReward(); // -1: none to claim
};
