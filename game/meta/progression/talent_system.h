// Talents: the player pays for an offer of three random talents, and learns one of them.
#pragma once

#include "game/meta/data/player_data.h"

struct TalentSystem {
  static std::vector<ValueKV>& GetData();         // id and level of each learned talent
  static std::vector<int>& GetTalentLastRandom(); // ids of the talents on offer
  static int GetTalentLevel(ETalentId talent);
  static int GetTalentMaxLevel(ETalentId talent);
  static bool IsAllMaxLevel(int rarity); // 0: all rarities
  static int GetTotalLevel();
  static float GetValuePercent(ETalentId talent); // bonus from the talent; 0.1 means 10 %

  // ---- prices in gold
  static int GetLevelCostGold(int level); // price of an offer when the levels of all talents add up to `level`
  static int GetCostGold();               // price of the next offer
  static int GetTotalCost();              // price of all levels so far

  static constexpr int OFFER_SIZE = 3;
  // Returns the id of a random talent that isn't in `except`, the talents that are already picked. Repeats one of them
  // if there is no other talent; returns 0 if there is none at all. With isDiamond, uses the rarity weights for offers
  // that are paid with diamonds.
  static int RandResult(bool isDiamond, const std::vector<int>& except);
  // Pays for an offer of `count` random talents. 1: done, -1: too little gold, -2: too few diamonds, -3: all talents
  // are at their maximum, so nothing was paid
  static int RpcRandomTalents(bool isDiamond, int count);
  static int RpcRandomAd(int count); // like RpcRandomTalents, but paid with an ad that was watched to its end
  static int RpcLearnTalent(int id); // 1: done, -1: not on offer
  static RpcResult RpcReset();       // refunds the gold; -1: none to refund
};
