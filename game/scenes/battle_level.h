// The hero's level within a battle.
#pragma once

#include <vector>

struct BattleLevel {
  int level = 1;
  int nextLevelNeed = 0; // shown after the slash; 0: nothing
  float percent = 0;     // of the way to the next level, 0 to 1
};

// By the experience of the whole battle.
BattleLevel BattleLevelOf(int totalExp);

struct SlimeLevel {
  int id = 0;
  int needCount = 0; // slimes to hunt for it
};
// In the slime hunt kills count instead; `rows` from the highest level down.
BattleLevel SlimeLevelOf(int kills, const std::vector<SlimeLevel>& rows);
