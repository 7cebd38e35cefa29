// The player's record, stored as JSON. The text has the fields in the order of FIELDS. Never rename a field or change
// its type, because old records must stay readable.
//
// Times are Unix seconds.
#pragma once

#include "game/meta/data/enums.h"
#include "game/meta/data/fight.h"
#include "game/meta/data/inventory.h"
#include "game/meta/data/item_struct.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// A list whose elements stay valid while it grows and shrinks. Copies of the list share the elements.
template<class T> using Records = std::vector<std::shared_ptr<T>>;

// The player's progress in a task.
struct TaskItemStruct {
  int id = 0; // id of the task's table row
  // Progress. The task is done when it reaches BaseTaskDeploy::sum.
  float p = 0;
  int fin = 0; // 0: not done; 1: done; 2: reward claimed
  FIELDS(TaskItemStruct, id, p, fin)
};

// General data of the player.
struct PlayerStruct {
  std::string deviceId;                        // device on which the record was created
  std::optional<std::string> deviceModel = ""; // null in old records
  int64_t lastLoginTm = 0;
  int64_t createTime = 0;
  int fights = 0; // finished fights whose rewards were paid
  std::string id; // random; distinguishes players of the same createTime; empty in old records
  FIELDS(PlayerStruct, deviceId, deviceModel, lastLoginTm, createTime, fights, id)
};

// A purchase in the store.
struct OrderInfo {
  std::optional<std::string> pId; // product id
  int pType = 0;                  // EOfferKind
  std::optional<std::string> oId; // order id
  FIELDS(OrderInfo, pId, pType, oId)
};

// ---- missions and challenges

// The player's results in one mission.
struct StageInfo {
  int itemId = 0;      // item id of the mission
  float bestTm = 0;    // seconds survived
  bool pass = false;   // won at least once
  bool bFirst = false; // reward of the first victory claimed
  FIELDS(StageInfo, itemId, bestTm, pass, bFirst)
};

struct StageStruct { // progress in the missions of one difficulty
  // The difficulty (EDifficult).
  int diff = 0;
  int hero = 0, gun = 0, sel = 0; // item ids of the selected hero, gun and mission (sel)
  Records<StageInfo> list;        // results in each mission
  FIELDS(StageStruct, diff, hero, gun, sel, list)
};

// The player's progress in one challenge.
struct ChallengeStruct {
  EChallengeType Type{};
  int diff = 0; // level of the challenge
  // Best result: slimes killed in a hunt, or level reached in the expedition.
  int best = 0;
  int64_t lastTm = 0; // time of the last daily reset
  // Today's attempts: used, bought with diamonds, and added by ads. Each extra attempt lowers todayCt, so it may be
  // negative.
  int todayCt = 0, todayBuy = 0, todayAd = 0;
  int heroId = 0, gunId = 0;  // item ids; 0: as selected for missions
  std::vector<ValueKV> boxes; // boxes of the daily challenge; v is 1: won, 2: opened
  std::vector<ValueKV> weak;  // fatigue from expeditions: item id of the hero, percent
  std::vector<int> words;     // modifiers of today's daily challenge
  // Reward for the next victory, picked at random in advance.
  std::vector<ItemStruct> cacheRwd;
  FIELDS(ChallengeStruct, Type, diff, best, lastTm, todayCt, todayBuy, todayAd, heroId, gunId, boxes, weak, words,
         cacheRwd)
};

// The player's progress in the endless mode.
struct EndlessStruct {
  int bestSec = 0; // seconds survived in the best run
  int curr = 0;    // current stage, from 1
  // Item ids of the selected hero and gun; 0: as selected for missions.
  int hero = 0, gun = 0;
  std::vector<ItemStruct> caches;   // reward for the current stage, picked at random in advance
  std::unique_ptr<FightStruct> mid; // the run between two stages; null if no run waits for its next stage
  FIELDS(EndlessStruct, bestSec, curr, hero, gun, caches, mid)
};

// Sweeps collect the rewards of a passed mission without a fight.
struct SweepStruct {
  int todayCt = 0; // sweeps today
  // Time of the last daily reset.
  int64_t lastTm = 0;
  FIELDS(SweepStruct, todayCt, lastTm)
};

// The player's stamina, which the code calls power. The amount itself is an item in the inventory.
struct PowerStruct {
  int64_t lastTm = 0; // start of the interval after which the next point regenerates
  // Purchases today, with diamonds and for ads.
  int todayCt = 0, todayAd = 0;
  int64_t lastBuyTm = 0; // time of the last daily reset
  FIELDS(PowerStruct, lastTm, todayCt, todayAd, lastBuyTm)
};

// Patrols, which earn rewards while the player is away.
struct PatrolStruct {
  int64_t lastTm = 0; // time since which rewards accumulate
  // Quick patrols today for ads, and the time of the last daily reset of this number.
  int curAd = 0;
  int64_t lastAdTm = 0;
  // Quick patrols today for diamonds, and the time of the last daily reset of this number.
  int todayBuy = 0;
  int64_t lastBuyTm = 0;
  FIELDS(PatrolStruct, lastTm, curAd, lastAdTm, todayBuy, lastBuyTm)
};

// The monster library: a card for each monster that was killed often enough.
struct MonsterLibStruct {
  std::vector<int> rewards;    // monsters whose reward is claimed
  std::vector<ValueKV> killed; // kills of each monster id
  FIELDS(MonsterLibStruct, rewards, killed)
};

// ---- upgrades

struct TalentStruct {
  std::vector<ValueKV> list; // id and level of each learned talent
  std::vector<int> last;     // talents on offer, of which one can be learned
  FIELDS(TalentStruct, list, last)
};

// A slot of a chip set.
struct ChipSlotStruct {
  int slotId = 0;
  int eid = 0; // inventory entry of the chip; 0: the slot is empty
  FIELDS(ChipSlotStruct, slotId, eid)
};

// A set of chips that heroes use together.
struct ChipSuitStruct {
  int suitId = 0;
  Records<ChipSlotStruct> chips;
  FIELDS(ChipSuitStruct, suitId, chips)
};

// The player's chip sets and chip library.
struct ChipStruct {
  int suit = 0;                  // id of the selected chip set (ChipSuitStruct::suitId)
  std::vector<int> libs;         // library: ids of all chip effects that the player ever owned
  Records<ChipSuitStruct> suits; // all chip sets
  FIELDS(ChipStruct, suit, libs, suits)
};

// ---- tasks and events

// The tasks for a new player's first days.
struct NewbeeTaskStruct {
  bool active = true;     // false once the event is over
  int64_t activeTime = 0; // start of the event
  bool get = false;       // final reward claimed
  // Points collected for the final reward.
  int p = 0;
  Records<TaskItemStruct> list; // progress in each task
  FIELDS(NewbeeTaskStruct, active, activeTime, get, p, list)
};

struct DailyTaskStruct {
  int64_t lastTm = 0;           // time of the last daily reset
  Records<TaskItemStruct> list; // today's tasks
  int64_t weekTm = 0;           // time of the last weekly reset
  // Points collected this week, and the ids of the weekly rewards that were claimed.
  int weekPt = 0;
  std::vector<int> weekGet;
  FIELDS(DailyTaskStruct, lastTm, list, weekTm, weekPt, weekGet)
};

struct AchievementStruct {
  Records<TaskItemStruct> list; // progress in each achievement
  FIELDS(AchievementStruct, list)
};

// The request to rate the game in the store.
struct CommentStruct {
  // Time of the last request.
  int64_t lastTm = 0;
  int get = 0; // 1: reward claimed
  // Whether the reward for a rating is on offer.
  bool active = false;
  FIELDS(CommentStruct, lastTm, get, active)
};

// The sign-in calendar.
struct SignStruct {
  int day = 0;        // day of the calendar, from 0
  int64_t lastTm = 0; // time of the last daily reset
  bool get = false;   // today's reward claimed
  FIELDS(SignStruct, day, lastTm, get)
};

struct FestivalStruct {
  int64_t endTime = 0; // end of the festival
  // Whether the festival has started. Stays true when it is over.
  bool bOpen = false;
  // Experience for the levels, and for the box after the last level.
  int exp = 0, boxExp = 0;
  std::vector<int> purchased;       // bought columns (EFestivalType)
  std::vector<ValueKV> gets;        // claimed rewards: level and column
  int64_t lastTaskTm = 0;           // time of the last daily reset of the tasks
  Records<TaskItemStruct> taskList; // today's tasks
  FIELDS(FestivalStruct, endTime, bOpen, exp, boxExp, purchased, gets, lastTaskTm, taskList)
};

// A segment of the prize wheel.
struct RouletteCache {
  float P = 0;                    // probability weight
  std::optional<ItemStruct> Drop; // reward
  FIELDS(RouletteCache, P, Drop)
};

// The daily prize wheel.
struct RouletteStruct {
  int64_t lastTm = 0; // time of the last daily reset
  // Time of the last spin.
  int64_t lastAd = 0;
  int boxId = 0, bOpen = 0; // id of today's box; bOpen is 1 once it is opened
  // Spins today.
  int todayCt = 0;
  // Segments of the wheel.
  Records<RouletteCache> caches;
  FIELDS(RouletteStruct, lastTm, lastAd, boxId, bOpen, todayCt, caches)
};

struct ActivityStruct {
  // Whether the gift of IosRewardSystem was claimed.
  bool bGetIos = false;
  FIELDS(ActivityStruct, bGetIos)
};

// ---- shop and offers

// A claimed reward of the growth fund.
struct FundGetData {
  int level = 0, page = 0, col = 0; // col: EFundColumn
  FIELDS(FundGetData, level, page, col)
};

// A bought column of the growth fund.
struct FundPurchaseData {
  int page = 0, col = 0;
  FIELDS(FundPurchaseData, page, col)
};

struct FundStruct {
  std::vector<FundGetData> gets;           // claimed rewards
  std::vector<FundPurchaseData> purchased; // bought columns
  FIELDS(FundStruct, gets, purchased)
};

// The player's battle pass.
struct PassportStruct {
  std::vector<int> purchased; // bought columns (EPassportType)
  int exp = 0;                // experience, which unlocks levels
  int64_t lastTm = 0;         // start of the season
  // How often the player has restarted the rewards.
  int restCt = 0;
  std::vector<ValueKV> gets; // claimed rewards: level and column
  FIELDS(PassportStruct, purchased, exp, lastTm, restCt, gets)
};

// The VIP membership.
struct VipStruct {
  bool inVip = false;                      // whether a membership was ever bought; it may have ended since
  int64_t endTime = 0, lastRewardTime = 0; // lastRewardTime: last claim of the daily diamonds
  FIELDS(VipStruct, inVip, endTime, lastRewardTime)
};

// Ad removal.
struct NoAdsStruct {
  bool isLite = false, isEndless = false; // which versions of ad removal were bought
  int64_t lastTm = 0;                     // time of the last daily reset
  // Rewarded ads that were skipped today.
  int todayCt = 0;
  FIELDS(NoAdsStruct, isLite, isEndless, lastTm, todayCt)
};

// A daily deal in the shop.
struct ShopDailyItemData {
  int itemId = 0, itemCt = 0; // the item on sale, and its amount
  int tabId = 0;              // id of the deal's row
  int buyCt = 0;              // how often the player has bought the deal
  // Time of the last purchase.
  int64_t lastTm = 0;
  FIELDS(ShopDailyItemData, itemId, itemCt, tabId, buyCt, lastTm)
};

// The daily deals in the shop.
struct ShopDailyStruct {
  // Time at which the deals were picked.
  int64_t lastTm = 0;
  Records<ShopDailyItemData> list; // the deals on sale
  FIELDS(ShopDailyStruct, lastTm, list)
};

// Free gold in the shop, which can be claimed a few times per day.
struct ShopGoldStruct {
  int64_t lastTm = 0;    // time of the last daily reset
  int64_t lastBuyTm = 0; // time of the last claim
  int buyCt = 0;         // claims today
  FIELDS(ShopGoldStruct, lastTm, lastBuyTm, buyCt)
};

// The gift for the first purchase in the store.
struct FirstRechargeStruct {
  bool get = false;   // gift claimed
  int64_t lastTm = 0; // unused
  FIELDS(FirstRechargeStruct, get, lastTm)
};

// One of the shop's boxes, which contain random rewards.
struct ShopBoxStruct {
  int boxId = 0;
  int64_t lastAdTm = 0; // when the box was last opened for an ad
  // random rewards since the last special one; after some number of them, a special one is guaranteed
  int baodi = 0;
  FIELDS(ShopBoxStruct, boxId, lastAdTm, baodi)
};

// The package that is sold on certain days and pays one reward per day.
struct ThreeDayPackageStruct {
  // openId: the package on sale, 0 for none; active: 1 if it was bought
  int openId = 0, active = 0;
  // Ids of the claimed rewards.
  std::vector<int> get;
  int64_t lastGetTm = 0; // when the last reward was claimed
  FIELDS(ThreeDayPackageStruct, openId, active, get, lastGetTm)
};

// A limited-time package that the player was offered.
struct PackageInfo {
  int param = 0; // item id of the package's hero or gun; 0: none
  int type = 0;  // EPackageType
  // End of the sale, and the time from which the next package may be offered.
  int64_t endTm = 0, nextTm = 0;
  bool purchase = false; // whether the player has bought it
  std::optional<std::string> productId;
  // Contents; empty once they were granted.
  std::vector<ItemStruct> cacheRewards;
  FIELDS(PackageInfo, param, type, endTm, nextTm, purchase, productId, cacheRewards)
};

struct PackageStruct {
  std::vector<int> hero, guns; // new heroes and guns whose package was not bought yet
  Records<PackageInfo> pkgs;   // packages offered so far; removed at nextTm
  FIELDS(PackageStruct, hero, guns, pkgs)
};

// ---- the whole record

// Parts that are missing in an old record are null until the login creates them.
struct PlayerData {
  std::unique_ptr<PlayerStruct> player;
  EDifficult diff = EDifficult::Normal;     // the selected difficulty of missions
  Records<StageStruct> stages;              // one entry for each difficulty
  Records<ChallengeStruct> challenge;       // one entry for each challenge
  std::unique_ptr<EndlessStruct> endless;   // progress in the endless mode
  std::unique_ptr<NewbeeTaskStruct> newbee; // tasks for a new player's first days
  std::unique_ptr<DailyTaskStruct> dailyTask;
  std::unique_ptr<AchievementStruct> achievement;
  std::unique_ptr<CommentStruct> comment;   // the request to rate the game
  std::unique_ptr<SignStruct> sign;         // sign-in calendar
  std::unique_ptr<FundStruct> fund;         // growth fund
  std::unique_ptr<PassportStruct> passport; // battle pass
  std::unique_ptr<FestivalStruct> festival;
  std::unique_ptr<VipStruct> vip;                     // VIP membership
  std::unique_ptr<NoAdsStruct> noAds;                 // ad removal
  std::unique_ptr<ShopDailyStruct> shopDaily;         // daily deals
  std::unique_ptr<ShopGoldStruct> shopGold;           // free gold
  std::unique_ptr<FirstRechargeStruct> firstRecharge; // gift for the first purchase in the store
  Records<ShopBoxStruct> shopBox;                     // boxes with random rewards
  std::unique_ptr<SweepStruct> sweep;                 // number of sweeps today
  std::unique_ptr<PowerStruct> power;                 // stamina
  std::unique_ptr<PatrolStruct> patrol;
  std::unique_ptr<ThreeDayPackageStruct> threeDayPkg; // package with one reward per day
  std::unique_ptr<RouletteStruct> roulette;           // daily prize wheel
  std::unique_ptr<MonsterLibStruct> monsterLib;       // monster library
  std::unique_ptr<PackageStruct> pkgs;                // limited-time packages
  std::unique_ptr<ChipStruct> chip;                   // chip sets and chip library
  std::unique_ptr<ActivityStruct> activity;           // gift of IosRewardSystem
  std::vector<int> chipLocks;                         // eids of locked chips
  bool bFirst = false;                                // the first mission was started
  std::unique_ptr<TalentStruct> talents;
  Inventory items;               // includes currencies
  std::vector<OrderInfo> orders; // the latest purchases in the store
  int64_t playTime = 0;          // seconds
  int itemIdSeq = 0;             // the last eid used
  FIELDS(PlayerData, player, diff, stages, challenge, endless, newbee, dailyTask, achievement, comment, sign, fund,
         passport, festival, vip, noAds, shopDaily, shopGold, firstRecharge, shopBox, sweep, power, patrol, threeDayPkg,
         roulette, monsterLib, pkgs, chip, activity, chipLocks, bFirst, talents, items, orders, playTime, itemIdSeq)
};

// Limits on how often the player can own an item, by its category.
struct UniqueCategory {
  static bool IsUniqueCategory(EItemCategory category); // whether the player can own only one
  static bool IsSingleStack(EItemCategory category);    // whether each copy has its own inventory entry
};
