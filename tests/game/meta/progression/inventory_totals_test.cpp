// Tests that after random actions the inventory matches the reported changes, and that frequent calls are fast even
// with a full inventory.
#include "game/meta/data/items_tables.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/achievement_system.h"
#include "game/meta/progression/bag_system.h"
#include "game/meta/progression/challenge_system.h"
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
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/talent_system.h"
#include "game/meta/shop/festival_system.h"
#include "game/meta/shop/first_recharge_pkg_system.h"
#include "game/meta/shop/fund_system.h"
#include "game/meta/shop/package_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/meta/shop/vip_system.h"
#include "game/shell/game_event.h"
#include "testkit/within_time.h"
#include "tests/game/meta/progression/stub_fight.h"

#include <map>

namespace {

// Plain function pointers, so a check fits in here only if it takes no argument and returns bool.
constexpr bool (*kRedDotChecks[])() = {
    // The checks for the red dots on the main city's buttons.
    ChallengeSystem::NeedRedTipsAll,  StageSystem::HasGetRewardRed,
    PatrolSystem::NeedRedTips,        DailyTaskSystem::NeedRedTips,
    NewbeeTaskSystem::NeedRedTips,    PassportSystem::NeedRedTips,
    FundSystem::NeedRedTips,          FirstRechargePkgSystem::NeedRedTips,
    PackageSystem::NeedRedTips,       FestivalSystem::NeedRedTips,
    VipSystem::NeedRedTips,           BagSystem::NeedRedTips,
    AchievementSystem::NeedRedTips,   SignSystem::NeedRedTips,
    DailyRouletteSystem::NeedRedTips, MonsterLibrarySystem::NeedRedTips,
    ChipSystem::NeedRedTips,
};

// Keeps a second set of books from the events alone, so that a change without an event, or an
// event with a wrong amount, shows up as a difference from the real inventory.
struct InventoryTotalsTest : StubFightTest, EventReceiver {
  std::map<int, int64_t> changes; // for each item id, the sum of all reported changes

  // Starts from the items that the player already owns, because no event will report them. Without
  // this, the totals would differ by the opening balance.
  InventoryTotalsTest() {
    for (const auto& item : ItemsSystem::playerItems()) changes[item->itemId] += item->ct;
    GameEventCenter::Add(GameEvent::OnItemChange, this, &InventoryTotalsTest::OnItemChange);
  }
  void OnItemChange(const ItemChangeData& data) {
    changes[data.item->itemId] += data.change;
    // Checked at each event and not just at the end, since a count that dips below zero could
    // recover unnoticed.
    EXPECT_GE(data.item->ct, 0);
  }
  // Adds every kind of item, then chips until the inventory has 2000 entries.
  static void fillInventory() {
    // Chips are left out because each takes an entry of its own: a million of them would go far
    // beyond the 2000 entries wanted here. The other kinds are added first, and chips fill up the
    // rest.
    for (const ItemsDeploy& row : ItemsDeploy::GetTable())
      if (row.category != EItemCategory::RandomChip && row.category != EItemCategory::Chip)
        ItemsSystem::AddItem(EReason::GM, row.id, 1000000);
    const std::vector<const ChipListDeploy*> affixes = ChipListDeploy::GetDeployList(0);
    // The size is tested only after a whole pass over the affixes, so the inventory may end up
    // somewhat larger than 2000. The loop relies on each chip adding an entry.
    while (ItemsSystem::playerItems().size() < 2000)
      for (const ChipListDeploy* affix : affixes)
        ItemsSystem::AddItem(EReason::GM, EValueType::Chip, 1, affix->id, affix->Rarity);
    // Locks the chips with odd ids, about half of them, so that locked and unlocked ones are both
    // present.
    for (const auto& chip : ChipSystem::GetChipList())
      if (chip->eid % 2) Player::data()->chipLocks.push_back(chip->eid);
    // Disables the merging of chips. Otherwise ChipSystem::NeedRedTips would return early, and its slowest path would
    // not be measured.
    setTable("Powerup/ChipMerge", "id mergeNeed\n1 0\n");
    // For each slot, tries free chips of rarity 5 until one is accepted, which the return value 1
    // signals. A chip's lv holds the id of its affix, as passed to AddItem above, so the rarity is
    // looked up through it.
    for (int slot = 1; slot <= 8; ++slot)
      for (const auto& chip : ChipSystem::GetFreeChips())
        if (ChipListDeploy::GetDeploy(chip->lv)->Rarity == 5 && ChipSystem::RpcEquipChip(0, chip->eid, slot) == 1)
          break;
    // Not each of these ids has to be in the monster table, because OnMissionEnd tolerates unknown
    // ones.
    for (int monster = 1; monster < 250; ++monster) MonsterLibrarySystem::OnMissionEnd({{monster, 100000}});
  }
  // Returns 0 for an empty list, as there is no index to draw. The actions then pass on an id that
  // matches no chip. The upper bound of RandomInt is exclusive, so the size can be passed as it
  // is.
  static int randomId(const Records<ItemStruct>& items) {
    return items.empty() ? 0 : items[RandomHelper::RandomInt(0, static_cast<int>(items.size()))]->eid;
  }
  // Measures the fastest of ten runs, because other programs run at the same time.
  template<class Action> static void expectWithin(float milliseconds, Action action) {
    // Also the result if all runs take longer than a second, which is still far above the limits
    // used here. The action runs ten times on the same state, so it must bear repetition.
    float bestMilliseconds = 1000;
    for (int i = 0; i < 10; ++i) {
      const auto start = std::chrono::steady_clock::now();
      action();
      bestMilliseconds = std::min(
          bestMilliseconds, std::chrono::duration<float, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    EXPECT_TRUE(withinTime(bestMilliseconds, milliseconds));
    // Stores the time in the test report, so that a slow drift is visible before the limit is
    // exceeded.
    RecordProperty("milliseconds", std::to_string(bestMilliseconds));
  }
  // The category must have at least one row, because the drawn index is used without a check.
  static int randomItem(EItemCategory category) {
    const auto rows = ItemsDeploy::GetListByCategory(category);
    return rows[RandomHelper::RandomInt(0, static_cast<int>(rows.size()))]->id;
  }
};

TEST_F(InventoryTotalsTest, RandomActionsMatchChangeEvents) {
  // A fixed seed makes the test draw the same actions again in the next run, so a failure can be
  // reproduced. Adding or reordering actions changes the sequence.
  RandomHelper::Generator = engine::Random::seeded(5);
  // The results are ignored on purpose: many calls are refused, for example for lack of items, and
  // a refused call must also leave inventory and events in agreement.
  const std::vector<std::function<void()>> actions{
      [] { ItemsSystem::AddItem(EReason::GM, randomItem(EItemCategory::Value), RandomHelper::RandomInt(0, 5000)); },
      [] { ItemsSystem::AddItem(EReason::GM, randomItem(EItemCategory::NormalItem), RandomHelper::RandomInt(0, 50)); },
      [] { ItemsSystem::AddItem(EReason::GM, randomItem(EItemCategory::HeroDebris), RandomHelper::RandomInt(0, 50)); },
      [] { ItemsSystem::AddItem(EReason::GM, randomItem(EItemCategory::RandomChip), 2); },
      [] { ItemsSystem::AddItem(EReason::GM, EValueType::RandomGunDebris, 20); },
      [] { HeroSystem::RpcLevelUp(randomItem(EItemCategory::Hero)); },
      [] { HeroSystem::RpcStarUp(randomItem(EItemCategory::Hero)); },
      [] { HeroSystem::RpcResetLevel(randomItem(EItemCategory::Hero)); },
      [] { HeroSystem::OnPurchaseSuccess("vantor.hero"); },
      [] { GunSystem::RpcLevelUp(randomItem(EItemCategory::Gun)); },
      [] { GunSystem::RpcResetLevel(randomItem(EItemCategory::Gun)); },
      [] { TalentSystem::RpcRandomTalents(RandomHelper::randomHalf(), 3); },
      [] {
        // The list can be empty, for example before the first draw of talents, and then there is
        // nothing to learn.
        if (const std::vector<int> last = TalentSystem::GetTalentLastRandom(); !last.empty())
          TalentSystem::RpcLearnTalent(last[0]);
      },
      [] { RandomHelper::RandomInt(0, 50) == 0 ? void(TalentSystem::RpcReset()) : void(); },
      [] { ChipSystem::RpcEquipChip(RandomHelper::RandomInt(0, 4), randomId(ChipSystem::GetChipList()), 1); },
      [] { ChipSystem::RpcLockChip(randomId(ChipSystem::GetChipList())); },
      [] { ChipSystem::RpcAutoMergeChips(); },
      [] { ChipSystem::RpcRandomChipWord(randomId(ChipSystem::GetChipList())); },
      [] { PowerSystem::RpcBuyPower(); },
      [] { PowerSystem::CostPower(RandomHelper::RandomInt(1, 20)); },
      [] {
        // Adds kills before it claims, so that the claim has something to pay once enough kills
        // have added up.
        MonsterLibrarySystem::OnMissionEnd({{101, 40}}), MonsterLibrarySystem::RpcGetAllMonsterCardReward();
      },
      [] { now += 3600, PowerSystem::RefreshPower(); },
  };
  // With 22 actions, each runs about 450 times. The talent reset then happens in only one of 50
  // cases, about 9 times, so that learned talents can pile up in between.
  for (int i = 0; i < 10000; ++i) actions[RandomHelper::RandomInt(0, static_cast<int>(actions.size()))]();

  // Sums by item id because several entries, such as chips, can share one.
  std::map<int, int64_t> owned;
  for (const auto& item : ItemsSystem::playerItems()) owned[item->itemId] += item->ct;
  // An item that was used up leaves a sum of 0 in changes but has no entry in the inventory. Zeros
  // are dropped on both sides, or the maps would differ without a real mismatch.
  std::erase_if(changes, [](const auto& item) { return item.second == 0; });
  std::erase_if(owned, [](const auto& item) { return item.second == 0; });
  EXPECT_EQ(owned, changes);
  // Guards against an empty success: if no chip were left, the chip actions would hardly have been
  // tested. A missing key reads as 0 and fails here.
  EXPECT_GT(owned[ItemId(EValueType::Chip)], 0);
}

TEST_F(InventoryTotalsTest, ChecksRedDotsWithinTwoMilliseconds) {
  fillInventory();
  // The answers do not matter, only the time for asking all of these questions once, as filling
  // the inventory happens outside the measurement.
  expectWithin(2, [] {
    for (const auto& hero : HeroSystem::GetAllActiveHeroes())
      HeroSystem::CheckCanLevelUp(hero->itemId), HeroSystem::CheckCanStarUp(hero->itemId);
    for (const auto& gun : GunSystem::GetAllActiveGuns()) GunSystem::CheckGunCanLevelUp(gun->itemId);
    for (const auto needsRedDot : kRedDotChecks) needsRedDot();
  });
}

TEST_F(InventoryTotalsTest, SettlesFightWithinOneMillisecond) {
  fillInventory();
  FightSystem::EnterMission(201);
  // Fills the statistics before the measurement, with 29 kinds of monsters and kills for each
  // active hero, so that the settlement has long lists to work through.
  for (int monster = 1; monster < 30; ++monster) statistics.KillList.push_back({monster, 100});
  for (int* count :
       {&statistics.Kills, &statistics.SummonKill, &statistics.KillBoss, &statistics.KillElite, &statistics.FireCt,
        &statistics.IceCt, &statistics.VirusCt, &statistics.PoisonCt, &statistics.TrapCt, &statistics.SummonCt})
    *count = 10;
  for (const auto& hero : HeroSystem::GetAllActiveHeroes())
    statistics.ChrKills.push_back({ItemsDeploy::GetDeploy(hero->itemId)->tableId, 10});
  // The mission is entered once but settled ten times, and each settlement must succeed with 1, so
  // that no run is fast merely because it was refused.
  expectWithin(1, [this] { EXPECT_EQ(endFight(true, 100).Ret, 1); });
}

} // namespace
