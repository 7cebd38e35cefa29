// Kills the game between any two steps of an action that grants or takes items, and starts it again. The player must
// have all of the result or nothing, and receive each purchase paid in the store exactly once.
#include "engine/base/json.h"
#include "game/meta/progression/achievement_system.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/chip_system.h"
#include "game/meta/progression/gun_system.h"
#include "game/meta/progression/hero_system.h"
#include "game/meta/progression/patrol_system.h"
#include "game/meta/progression/sign_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/sweep_system.h"
#include "game/meta/progression/talent_system.h"
#include "game/meta/shop/fund_system.h"
#include "game/meta/shop/no_ads_system.h"
#include "game/meta/shop/package_system.h"
#include "game/meta/shop/passport_system.h"
#include "game/meta/shop/shop_system.h"
#include "game/meta/shop/vip_system.h"
#include "game/shell/g.h"
#include "game/shell/game_event.h"
#include "testkit/late_game_record.h"
#include "tests/game/meta/shop/shop.h"

#include <csignal>
#include <cstring>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;

namespace {

constexpr int kMaxKills = 12; // how often the game is killed, at most, during each tested action

// Memory shared with the killed game: its progress, and the store's state.
struct SharedState {
  volatile int steps = 0,
               killStep = 0; // steps so far; the game is killed when they reach `killStep`, never if that is 0
  volatile bool paid = false, acknowledged = false;
  // A fixed array, because the heap buffer of a std::string would belong to the killed process
  // alone and be lost with it.
  char product[40] = "";

  // Counts one point at which the game can die. SIGKILL cannot be caught, so no destructor or
  // flush runs. The test is for equality because the parent also comes through here when it
  // acknowledges a purchase after the kill: with `killStep` 3 the child dies at 3, and the parent
  // counts on to 4 and 5 unharmed.
  void step() {
    steps = steps + 1;
    if (steps == killStep) raise(SIGKILL);
  }
};

struct CrashingStore : OfferStore {
  SharedState& shared;
  explicit CrashingStore(SharedState& sharedState) : shared(sharedState) {}

  std::string price(const std::string&) const override { return "1.00"; }
  // A kill at the first step leaves nothing paid. A kill at the second leaves a paid purchase that
  // the game has not heard of, which `unfinished` must report at the next start.
  Task<Result<StorePurchase>> buy(std::string productId, EOfferKind) override {
    shared.step();
    // `copy` writes no terminator. The array was zeroed by `recordAfter` and its last byte is left
    // out, so the text stays terminated.
    productId.copy(shared.product, sizeof shared.product - 1);
    shared.paid = true;
    shared.step();
    co_return Result<StorePurchase>{StorePurchase{std::move(productId), "order"}, {}};
  }
  // Dying before the flag is set makes the store offer the purchase again, even if its items were
  // already granted; dying after it means that the store never reports it again.
  void acknowledge(const StorePurchase&) override {
    shared.step();
    shared.acknowledged = true;
    shared.step();
  }
  Task<std::vector<StorePurchase>> unfinished() override {
    std::vector<StorePurchase> sold;
    if (shared.paid && !shared.acknowledged) sold.push_back({shared.product, "order"});
    co_return sold;
  }
};

// The mapping is created before any fork, so parent and child see the same SharedState, while all
// their other memory is separate.
struct GrantCrashTest : ShopTest, EventReceiver {
  SharedState& shared =
      *new (mmap(nullptr, sizeof(SharedState), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) SharedState;
  std::string initialRecord; // the player's record before each tested action; it makes all actions possible

  GrantCrashTest() {
    Ports::Store = std::make_shared<CrashingStore>(shared);
    Player::m_data = LateGameRecord(300);
    PlayerSystem::LoginFixData();
    give(EValueType::ChipRefiningItem, 1);
    // The package, the drawn talents and the daily list are prepared here because the tested
    // actions take elements of them by `at(0)` or `back()`, which needs lists that are not empty.
    PackageSystem::GenerateNewPackage(EPackageType::HeroPackage, 602);
    PassportSystem::TryRefreshPassport();
    PassportSystem::AddPassportExp(100);
    TalentSystem::RpcRandomTalents(false, 3);
    ShopSystem::GetDailyList();
    for (const auto& hero : HeroSystem::GetAllActiveHeroes()) hero->lv = 3, hero->ra = 1;
    Player::SaveImm();
    // Read back from storage rather than serialised again, so that `recordAfter` can compare it
    // with the stored text directly.
    initialRecord = LocalStorage::Read(G::SAVE_PLAYER).text;
  }
  ~GrantCrashTest() override { munmap(&shared, sizeof shared); }

  void step() { shared.step(); }

  // Runs an action in a child process that is killed at step `killStep`. Returns the player's record after the next
  // start.
  std::string recordAfter(const std::function<void()>& action, int killStep) {
    restart();
    if (LocalStorage::Read(G::SAVE_PLAYER).text != initialRecord)
      EXPECT_TRUE(LocalStorage::Write(G::SAVE_PLAYER, initialRecord));
    // Must happen before the fork: it clears the steps and the store's state of the previous run
    // and sets where the child dies.
    new (&shared) SharedState{.killStep = killStep};
    if (const pid_t child = fork(); child == 0) {
      // Each of these events counts as a step, which places kills inside an action, between its
      // changes. Only the child subscribes, so events in the parent are not counted.
      for (const AnyEvent event : std::initializer_list<AnyEvent>{
               GameEvent::OnItemChange, GameEvent::RefreshRedTip, GameEvent::OnLevelUp, GameEvent::HeroLevelUp,
               GameEvent::HeroStarUp, GameEvent::GunLevelUp, GameEvent::OnTalentChange, GameEvent::OnChipReset,
               GameEvent::OnPassportExpChange, GameEvent::PassportRefreshed, GameEvent::OnNoAdsChange,
               GameEvent::OnVipChange, GameEvent::OnPatrolReward, GameEvent::AchievementFinished})
        GameEventCenter::Add(event, this, &GrantCrashTest::step);
      action();
      // These two steps allow a kill just before and just after the final save.
      step();
      Player::SaveImm();
      step();
      // Leaves without running the test framework's cleanup in the copied process.
      _exit(0);
    } else {
      waitpid(child, nullptr, 0);
    }
    // Plays the part of the next start: purchases that were paid but not acknowledged are granted
    // now, in the parent.
    waitFor(PurchaseSystem::GrantUnfinished());
    return toJson(*Player::data());
  }
};

TEST_F(GrantCrashTest, GrantsAllOrNothing) {
  const int mission = StageSystem::FIRST_MISSION_ID;
  const std::pair<const char*, std::function<void()>> actions[] = {
      // Actions that are paid with money in the store.
      {"diamonds", [] { ShopSystem::RpcRechargeDiamond(2); }},
      {"ad removal", [] { NoAdsSystem::RpcPurchaseEndlessNoAds(); }},
      {"a package", [] { PackageSystem::RpcPurchase(PackageSystem::GetPackageList().at(0)); }},
      {"the membership", [] { VipSystem::RpcPurchaseVip(); }},
      {"the fund", [] { FundSystem::RpcPurchaseColumn(1, EFundColumn::High); }},
      {"the paid season pass", [] { PassportSystem::RpcPurchaseColumn(EPassportType::High); }},
      // Actions that are paid with the player's items, or free.
      {"the diamond season pass", [] { PassportSystem::RpcPurchaseColumn(EPassportType::Low); }},
      {"ten boxes", [] { ShopSystem::RpcOpenBox(2, false, true); }},
      {"all keys", [] { ShopSystem::RpcOpenBox(1, false, false); }},
      {"a daily offer", [] { ShopSystem::RpcBuyDaily(ShopSystem::GetDailyList().back()); }},
      {"gold", [] { ShopSystem::RpcBuyShopGold(1); }},
      {"rewards of the fund", [] { FundSystem::RpcFundGetAllReward(1); }},
      {"rewards of the pass", [] { PassportSystem::RpcGetAllReward(); }},
      {"a member's daily diamonds", [] { VipSystem::RpcGetDailyReward(); }},
      {"a hero's level", [] { HeroSystem::RpcLevelUp(602); }},
      {"a hero's star", [] { HeroSystem::RpcStarUp(602); }},
      {"refund of a hero's levels", [] { HeroSystem::RpcResetLevel(602); }},
      {"a gun's level", [] { GunSystem::RpcLevelUp(501); }},
      {"refund of a gun's levels", [] { GunSystem::RpcResetLevel(501); }},
      {"talents to choose from", [] { TalentSystem::RpcRandomTalents(true, 3); }},
      {"a talent", [] { TalentSystem::RpcLearnTalent(TalentSystem::GetTalentLastRandom().at(0)); }},
      {"refund of the talents", [] { TalentSystem::RpcReset(); }},
      {"merged chips", [] { ChipSystem::RpcAutoMergeChips(); }},
      {"a sweep", [=] { SweepSystem::RpcSweep(mission, EDifficult::Normal); }},
      {"a patrol", [] { PatrolSystem::RpcGetReward(); }},
      {"a day of the calendar", [] { SignSystem::GetSignList(), SignSystem::RpcGetSignReward(); }},
      {"achievements", [] { AchievementSystem::RpcGetAchievementReward(); }},
      {"an item of the slime shop", [] { ChallengeSystem::RpcBuySlimeShop(1); }},
  };
  int kills = 0;
  // An empty action goes through the same start and save, so differences caused by those alone do
  // not count as a result of an action.
  const std::string unchanged = recordAfter([] {}, 0);
  for (const auto& [name, action] : actions) {
    SCOPED_TRACE(name);
    const std::string completed = recordAfter(action, 0);
    // If both records were equal, the check below could not tell all from nothing.
    EXPECT_NE(completed, unchanged);
    // Copied, because the next `recordAfter` resets the counter.
    const int steps = shared.steps;
    // The stride keeps the kills within `kMaxKills`: 11 steps give stride 1 and 11 kills, 30 steps
    // give stride 3 and kills at 1, 4, up to 28, which are 10.
    for (int killStep = 1; killStep <= steps; killStep += 1 + steps / kMaxKills, ++kills) {
      const std::string recovered = recordAfter(action, killStep);
      // An unchanged record is accepted only while nothing was paid; after payment the player must
      // have the complete result.
      EXPECT_TRUE(recovered == completed || (recovered == unchanged && !shared.paid)) << "killed at step " << killStep;
      // Holds for actions without a store purchase too, since both flags then stay false.
      EXPECT_EQ(shared.paid, shared.acknowledged);
    }
  }
  std::printf("%d kills\n", kills);
}

} // namespace
