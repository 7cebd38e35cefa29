// Tests that random actions add exactly the rewards that they report.
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/achievement_system.h"
#include "game/meta/progression/chip_system.h"
#include "game/meta/progression/daily_roulette_system.h"
#include "game/meta/progression/daily_task_system.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/monster_library_system.h"
#include "game/meta/progression/newbee_task_system.h"
#include "game/meta/progression/patrol_system.h"
#include "game/meta/progression/power_system.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/sign_system.h"
#include "game/meta/progression/sweep_system.h"
#include "game/meta/progression/talent_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/meta/shop/shop_system.h"
#include "game/shell/game_event.h"
#include "tests/game/meta/progression/stub_fight.h"

#include <functional>
#include <map>

namespace {

using enum EChallengeType;
using Amounts = std::map<int, int64_t>;

// The result is from 0 to limit - 1. A limit of 0 gives 0 as well, so a list that is indexed with
// it must not be empty.
int randomBelow(int limit) { return RandomHelper::RandomInt(0, limit); }

struct RewardsTest : StubFightTest, EventReceiver {
  // gained holds only increases and is cleared before each action, while owned starts as a copy of
  // the inventory and follows increases and decreases until the end.
  Amounts gained, owned;

  RewardsTest() {
    // The fixed seed makes the sequence of actions repeatable, so a failure can be reproduced.
    RandomHelper::Generator = engine::Random::seeded(7);
    // Avoids rewards for levels and new missions, because they are not part of an action's result.
    setTable("Items/RoleLevel", "level costId1 costCount1\n1 1 0\n");
    for (const ItemsDeploy& row : ItemsDeploy::GetTable())
      if (row.category == EItemCategory::Module || row.category == EItemCategory::Mission) give(row.id);
    GameEventCenter::Add(GameEvent::OnItemChange, this, &RewardsTest::OnItemChange);
  }
  void OnItemChange(const ItemChangeData& data) {
    owned[data.item->itemId] += data.change;
    // Costs are left out here, because an action reports what it grants and not what it takes.
    if (data.change > 0) gained[data.item->itemId] += data.change;
  }
  static Amounts inventory() {
    Amounts all;
    for (const auto& item : ItemsSystem::playerItems()) all[item->itemId] += item->ct;
    return all;
  }

  // Runs one of the player's actions and returns the rewards that it reports.
  std::vector<ItemStruct> runAction(int action) {
    const auto hero = HeroSystem::GetAllActiveHeroes()[randomBelow(HeroSystem::GetAllActiveHeroes().size())]->itemId;
    const auto gun = GunSystem::GetAllActiveGuns()[randomBelow(GunSystem::GetAllActiveGuns().size())]->itemId;
    const auto difficult = static_cast<EDifficult>(1 + randomBelow(3));
    const int mission = 201 + randomBelow(20);
    const bool coinFlip = randomBelow(2);
    // Cases that return report their own rewards. Those that break either start a fight, which is
    // settled below, or report nothing, so an item that they add fails the test.
    switch (action) {
    case 0: StageSystem::RpcChangeDifficult(difficult), FightSystem::EnterMission(mission); break;
    case 1: ChallengeSystem::EnterHunting(coinFlip ? Gold : Book, hero, gun); break;
    case 2: ChallengeSystem::EnterSlimeFarm(hero, gun); break;
    case 3: ChallengeSystem::EnterExpedition(gun); break;
    case 4: ChallengeSystem::EnterDailyChallenge(hero, gun); break;
    case 5: coinFlip ? EndlessSystem::EnterEndless(hero, gun) : EndlessSystem::ContinueEndless(hero, 0); break;
    case 6: return StageSystem::RpcGetFirstReward(mission, difficult).Rewards;
    case 7: return SweepSystem::RpcSweep(mission, difficult).Rewards;
    case 8: return ChallengeSystem::RpcGetDailyBox(1 + randomBelow(3)).Rewards;
    case 9: return ChallengeSystem::RpcHuntingSweep(coinFlip ? Gold : Book).Rewards;
    case 10: return ChallengeSystem::RpcSlimeSweep().Rewards;
    case 11: return ChallengeSystem::RpcBuySlimeShop(1 + randomBelow(8)).Rewards;
    case 12: ChallengeSystem::RpcBuyDayCount(static_cast<EChallengeType>(1 + randomBelow(5))); break;
    case 13: PatrolSystem::TryPatrolRefresh(); return PatrolSystem::RpcGetReward().Rewards;
    case 14: return PatrolSystem::RpcBuyQuick().Rewards;
    case 15: SignSystem::GetSignList(); return SignSystem::RpcGetSignReward().Rewards;
    case 16: return DailyRouletteSystem::RpcSpin().Rewards;
    case 17: return DailyRouletteSystem::RpcOpenBox().Rewards;
    case 18: HeroSystem::RpcLevelUp(hero); break;
    case 19: HeroSystem::RpcStarUp(hero); break;
    case 20: return HeroSystem::RpcResetLevel(hero).Rewards;
    case 21: GunSystem::RpcLevelUp(gun); break;
    case 22: return GunSystem::RpcResetLevel(gun).Rewards;
    case 23: return ChipSystem::RpcAutoMergeChips().Rewards;
    case 24: TalentSystem::RpcRandomTalents(coinFlip, 3); break;
    case 25: return TalentSystem::RpcReset().Rewards;
    case 26: return AchievementSystem::RpcGetAchievementReward().Rewards;
    case 27: return DailyTaskSystem::RpcGetWeeklyReward().Rewards;
    case 28: return MonsterLibrarySystem::RpcGetAllMonsterCardReward().Rewards;
    case 29: return PowerSystem::RpcBuyPower().Rewards;
    case 30: return PassportSystem::RpcGetAllReward().Rewards;
    case 31: return ShopSystem::RpcOpenBox(1 + randomBelow(3), coinFlip, randomBelow(2)).Rewards;
    case 32: return ShopSystem::RpcBuyShopGold(1 + randomBelow(3)).Rewards;
    case 33:
      return ShopSystem::RpcBuyDaily(ShopSystem::GetDailyList()[randomBelow(ShopSystem::GetDailyList().size())])
          .Rewards;
    // Actions 34 to 39 let up to 19999 seconds pass, so that daily limits and cooldowns end during
    // the run: about 1700 such steps cover more than half a year. What RefreshPower adds is not
    // reported as a reward, so gained is cleared, but owned still includes it.
    default:
      now += randomBelow(20000);
      PowerSystem::RefreshPower();
      gained.clear();
    }
    // fight is set only if this action has started one, because endFight empties it each time.
    return fight ? endFight(coinFlip) : std::vector<ItemStruct>();
  }

  std::vector<ItemStruct> endFight(bool won) {
    // The fight is taken out of the member first, so that a later action that starts none does not
    // settle this one again.
    const std::shared_ptr<FightStruct> ended = std::move(fight);
    fight = nullptr;
    ended->Runtime.PickGold = randomBelow(2000);
    statistics = {.SpendTime = static_cast<float>(randomBelow(300)),
                  .TotalTime = 300,
                  .KillList = {{101 + randomBelow(5), randomBelow(90)}}};
    return FightSystem::Settle(*ended, statistics, won).Rewards;
  }
};

TEST_F(RewardsTest, ReportedRewardsMatchInventory) {
  owned = inventory();
  std::map<int, int> rewardedActions;
  for (int i = 0; i < 10000; ++i) {
    // Actions below 6 start a fight and are rarer, because fights wait for the disk.
    const int action = randomBelow(40) ? 6 + randomBelow(34) : randomBelow(6);
    gained.clear();
    Amounts reported;
    // One result can list an item several times, so the amounts are summed per item, as
    // OnItemChange does for gained.
    for (const ItemStruct& reward : runAction(action))
      if (reward.eid != 0 && reward.ct > 0) reported[reward.itemId] += reward.ct;
    if (!reported.empty()) ++rewardedActions[action];
    std::erase_if(gained, [](const auto& item) { return item.second == 0; });
    // The maps must agree in both directions: a reward that was reported but not added fails, and
    // so does an item that was added without being reported.
    ASSERT_EQ(reported, gained) << "action " << action;
    for (const auto& item : ItemsSystem::playerItems()) ASSERT_GE(item->ct, 0) << item->itemId;
  }
  // An item that was gained and then spent completely stays in owned with 0, so zeros are removed
  // from both maps before they are compared.
  std::erase_if(owned, [](const auto& item) { return item.second == 0; });
  Amounts finalInventory = inventory();
  std::erase_if(finalInventory, [](const auto& item) { return item.second == 0; });
  // This also covers costs: a change to the inventory without an OnItemChange event makes the two
  // maps differ.
  EXPECT_EQ(owned, finalInventory);
  // Only 29 actions can return rewards, namely 0 to 33 without 12, 18, 19, 21 and 24, and at least
  // 21 of them must have paid something. Without this check, a run in which nearly all actions are
  // refused would pass.
  EXPECT_GT(rewardedActions.size(), 20u); // most actions have granted something
}

} // namespace
