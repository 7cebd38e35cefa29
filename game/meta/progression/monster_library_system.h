// The book of monsters: how many of each the player has beaten, and the diamonds for those that he knows well.
#pragma once

#include "game/meta/data/player_data.h"

struct MonsterLibrarySystem {
  static MonsterLibStruct& GetData();
  static void OnMissionEnd(const std::vector<ValueKV>& killedMonster); // whoever settles the fight saves

  static int GetMonsterKillCount(int monsterId);
  static bool CheckMonsterCardUnlock(int monsterId);
  static bool HasGetReward(int monsterId);
  static int GetMonsterActiveCount(); // cards that are unlocked

  // A reward waits: of any monster, or of these.
  static bool NeedRedTips();
  static bool CheckMonsterCardRedDot(const std::vector<int>& monsterIds);
  static RpcResult RpcGetAllMonsterCardReward(); // -1: none waits
};
