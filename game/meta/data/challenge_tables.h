// Tables of the challenges: farms, slime hunt, expedition, daily challenge and endless mode.
#pragma once

#include "game/meta/data/meta_table.h"
#include "game/shell/mission_param.h"

// A level of a challenge. ChallengeDeploy::listTab names the challenge's table of levels.
struct ChallengeListDeploy : BaseDeploy<ChallengeListDeploy> {
  int id = 0;
  float monsterHp = 0; // base health of the monsters
  int missionId = 0;
  int reward1 = 0, count1 = 0, reward2 = 0, count2 = 0, reward3 = 0, count3 = 0;
  int small = 0, small2 = 0, special = 0, elite = 0, boss = 0; // monster ids, only for the gold and book farms
  FIELDS(ChallengeListDeploy, id, monsterHp, missionId, reward1, count1, reward2, count2, reward3, count3, small,
         small2, special, elite, boss)

  std::vector<ItemStruct> GetDrops() const;
};

struct ChallengeDeploy : BaseDeploy<ChallengeDeploy, EChallengeType> {
  static constexpr std::string_view TableName = "Challenge/Challenge";
  EChallengeType id{};
  // listTab: the table with the challenge's levels (ChallengeListDeploy)
  std::string name, listTab;
  int dailyLimit = 0;       // free attempts per day
  std::vector<int> buyCost; // diamonds for the first, second ... extra attempt of a day; more can't be bought
  // Extra attempts per day that the player gets for ads.
  int adMax = 0;
  // Ids of the ranking list in the platforms' games services.
  std::string rank_ios, rank_android;
  // Fatigue in percent that each victory in the expedition adds to the hero.
  int weakAdd = 0;
  FIELDS(ChallengeDeploy, id, name, listTab, dailyLimit, buyCost, adMax, rank_ios, rank_android, weakAdd)

  const TableT<ChallengeListDeploy>& GetMissionList() const; // the challenge's levels
  const ChallengeListDeploy* GetMissionDeploy(int level) const { return GetMissionList().GetSection(level); }
  // Returns the highest level.
  int GetMaxDiff() const { return GetMissionList().Count(); }
};

struct HuntingSlimeDeploy : SingleRowDeploy<HuntingSlimeDeploy> { // settings of the slime hunt; only row 1 is used
  static constexpr std::string_view TableName = "Challenge/HuntingSlime";
  int id = 0;
  float monsterHp = 0; // base health of the monsters
  int missionId = 0, limitTime = 0;
  FIELDS(HuntingSlimeDeploy, id, monsterHp, missionId, limitTime)
};

// A level that the hero reaches during a slime hunt by killing `needCount` slimes.
struct HuntingSlimeExpDeploy : BaseDeploy<HuntingSlimeExpDeploy> {
  static constexpr std::string_view TableName = "Challenge/HuntingSlimeExp";
  int id = 0, needCount = 0;
  FIELDS(HuntingSlimeExpDeploy, id, needCount)

  static std::vector<const HuntingSlimeExpDeploy*> GetDeployList(); // highest level first
};

// A reward that the player can buy for slimes.
struct HuntingSlimeShopDeploy : BaseDeploy<HuntingSlimeShopDeploy> {
  static constexpr std::string_view TableName = "Challenge/HuntingSlimeShop";
  // needSlime: price in slimes; needModule: feature that must be unlocked
  int id = 0, reward = 0, count = 0, needSlime = 0, sort = 0, needModule = 0;
  FIELDS(HuntingSlimeShopDeploy, id, reward, count, needSlime, sort, needModule)

  static std::vector<const HuntingSlimeShopDeploy*> GetDeployList(); // in display order
  int GetCount() const;                                              // gold is scaled with the player's level
};

struct DailyChallengeDeploy : SingleRowDeploy<DailyChallengeDeploy> { // only row 1 is used
  static constexpr std::string_view TableName = "Challenge/DailyChallenge";
  // goodCount, badCount: how many good and bad modifiers are picked at random each day; refreshCost: diamonds for new
  // ones
  int id = 0, goodCount = 0, badCount = 0, refreshCost = 0, missionId = 0;
  FIELDS(DailyChallengeDeploy, id, goodCount, badCount, refreshCost, missionId)
};

// Monsters that can appear in a daily challenge, which picks some of them at random. The columns contain monster ids.
struct DailyChallengeMonsterDeploy : BaseDeploy<DailyChallengeMonsterDeploy> {
  static constexpr std::string_view TableName = "Challenge/DailyChallengeMonster";
  int id = 0, normal1 = 0, normal2 = 0, boss = 0; // monsters of the first and second group, and bosses
  FIELDS(DailyChallengeMonsterDeploy, id, normal1, normal2, boss)

  // Return the monster ids in one column, without empty cells. Each daily challenge uses monsters of all three columns.
  static std::vector<int> GetNormal1();
  static std::vector<int> GetNormal2();
  static std::vector<int> GetBossList();
};

// A box that the player wins in the daily challenge.
struct DailyChallengeBoxDeploy : BaseDeploy<DailyChallengeBoxDeploy> {
  static constexpr std::string_view TableName = "Challenge/DailyChallengeBox";
  int id = 0;
  std::string Name, Icon;
  int Rarity = 0;
  int reward1 = 0, count1 = 0, reward2 = 0, count2 = 0, reward3 = 0, count3 = 0;
  int fakeItemId = 0; // item that represents the box in the result window
  FIELDS(DailyChallengeBoxDeploy, id, Name, Icon, Rarity, reward1, count1, reward2, count2, reward3, count3, fakeItemId)

  std::vector<ItemStruct> GetRewards(bool scaleWithLevel) const;
};

struct EndlessDeploy : SingleRowDeploy<EndlessDeploy> { // only row 1 is used
  static constexpr std::string_view TableName = "Challenge/Endless";
  int id = 0;
  std::string name, rank_ios, rank_android; // rank_...: ids of the ranking list in the platforms' games services
  FIELDS(EndlessDeploy, id, name, rank_ios, rank_android)
};

// A stage of the endless mode. Winning it pays heroDebrisCount random pieces of heroes.
struct EndlessListDeploy : BaseDeploy<EndlessListDeploy> {
  static constexpr std::string_view TableName = "Challenge/EndlessList";
  int id = 0, missionId = 0, heroDebrisCount = 0, reward2 = 0, reward3 = 0, count2 = 0, count3 = 0;
  FIELDS(EndlessListDeploy, id, missionId, heroDebrisCount, reward2, reward3, count2, count3)

  static int MaxCount() { return GetTable().Count(); } // number of stages
};
