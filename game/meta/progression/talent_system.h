// The player's talents: three are drawn for a price, he learns one of them.
#pragma once

#include "game/meta/data/player_data.h"

struct TalentSystem {
  static std::vector<ValueKV>& GetData();         // what he has learned: talent, level
  static std::vector<int>& GetTalentLastRandom(); // drawn and not yet taken
  static int GetTalentLevel(ETalentId talent);
  static int GetTalentMaxLevel(ETalentId talent);
  static bool IsAllMaxLevel(int rarity); // 0: of all rarities
  static int GetTotalLevel();
  static float GetValuePercent(ETalentId talent); // its bonus, as a fraction

  // ---- gold
  static int GetLevelCostGold(int level); // of the draw after so many levels
  static int GetCostGold();               // of the next one
  static int GetTotalCost();              // of all so far

  static constexpr int OFFER_SIZE = 3;
  static int RandResult(bool isDiamond, const std::vector<int>& except); // a talent, 0 for none
  // 1; -1: too little gold, -2: too few diamonds, -3: there is nothing left to learn, and nothing was paid
  static int RpcRandomTalents(bool isDiamond, int count);
  static int RpcRandomAd(int count); // for an ad that was seen to its end
  static int RpcLearnTalent(int id); // 1; -1: it was not drawn
  static RpcResult RpcReset();       // gives back the gold; -1: there is none to give
};
