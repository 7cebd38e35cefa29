/*
 * Tests a mission from entry to payment, along with first victory rewards, difficulties, saved
 * fights and sweeps. A typical test enters a mission, changes the fight or its statistics, and
 * lets endFight settle it. The order matters, as the settlement uses what was set after the entry.
 * The tests about saved fights also write to the local storage and restart the game, and one runs
 * the settlement in a child process that it kills.
 */
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/progression/sweep_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "game/shell/local_storage.h"
#include "tests/game/meta/progression/stub_fight.h"

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

namespace {

using enum EDifficult;

struct MissionsTest : StubFightTest {
  // Small tables keep the expected amounts easy to derive. Row 201 also names item 202, which
  // opens the next mission.
  MissionsTest() {
    setTable("Stages/MissionReward", "id pickGold openItemId reward1 count1 reward2 count2 firstReward_1 firstCount_1\n"
                                     "201 300 202 4 8 11 3 4 50\n202 1000 203 4 10 11 1 _ _\n");
    setTable("Stages/MissionDifficult", "id rewardFac\nNormal 1\nHard 1.2\nEvil 3\n");
  }
};

TEST_F(MissionsTest, PaysByResultAndTimeSurvived) {
  // Gold is capped at four times pickGold: 300 * 4 = 1200. A talent bonus of 0.4 lifts the cap to
  // 1680, so 1500 is paid in full. A defeat pays half of the other rewards, scaled by the share of
  // time survived: 8 * 0.5 * 150 / 300 = 2, while 3 * 0.25 rounds down to nothing and is left out.
  // The share stops at 1, so 400 of 300 seconds pay 4 and 1. A total time of 0 must not lead to a
  // division by zero.
  const struct {
    const char* name;
    bool won;
    int gold;
    float seconds, totalSeconds;
    const char* rewards;
    float moreGold = 0; // bonus from talents
  } cases[] = {
      {"more gold than can have fallen", true, 1500, 300, 300, "2x1200 4x8 11x3 "},
      {"all that has fallen", true, 1500, 300, 300, "2x1500 4x8 11x3 ", 0.4f},
      {"no gold", true, 0, 300, 300, "4x8 11x3 "},
      {"half of the time", false, 500, 150, 300, "2x500 4x2 "},
      {"longer than the mission lasts", false, 0, 400, 300, "4x4 11x1 "},
      {"given up at once", false, 0, 0, 0, ""},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    ASSERT_EQ(FightSystem::EnterMission(201), 1);
    fight->PlayerProps.GoldFac = c.moreGold;
    statistics.SpendTime = c.seconds;
    statistics.TotalTime = c.totalSeconds;
    const RpcResult result = endFight(c.won, c.gold);
    EXPECT_EQ(result.Ret, 1);
    EXPECT_EQ(itemsText(result.Rewards), c.rewards);
  }
  EXPECT_TRUE(ItemsSystem::hasEnoughItem(202, 1));
  EXPECT_TRUE(StageSystem::PassFirst());
  // The longest time counts, even though the run with 400 seconds was lost.
  EXPECT_EQ(StageSystem::GetBestPassSec(201, Normal), 400);
}

TEST_F(MissionsTest, DoublesRewardOnce) {
  // The hero must be owned beforehand, so that the reward 602 turns into 20 pieces. Doubling then
  // repeats the pieces but not the hero.
  give(602);
  setTable("Stages/MissionReward", "id pickGold openItemId reward1 count1 reward2 count2\n201 300 0 4 8 602 1\n");
  FightSystem::EnterMission(201);
  EXPECT_EQ(itemsText(endFight(true).Rewards), "4x8 602x1 1602x20 ");
  EXPECT_EQ(itemsText(FightSystem::RpcDoubleMissionReward()), "4x8 1602x20 ");
  EXPECT_EQ(itemsText(FightSystem::RpcDoubleMissionReward()), "");
}

TEST_F(MissionsTest, TracksProgressPerDifficulty) {
  // Owning the item of a mission opens it on Normal without passing it, which is why the highest
  // passed mission on Normal is still 0 below.
  for (const int mission : {202, 203, 204, 205}) give(mission);
  const auto stages = [](EDifficult difficult) {
    std::string all;
    for (const ItemsDeploy* stage : StageSystem::GetStageList(difficult)) all += std::to_string(stage->id) + " ";
    return all;
  };
  EXPECT_EQ(StageSystem::RpcChangeDifficult(static_cast<EDifficult>(4)), -1);
  ASSERT_EQ(StageSystem::RpcChangeDifficult(Hard), 1);
  // Each victory on Hard opens the next mission on Hard only: passing 201 and 202 opens 203, while
  // Evil stays at 201.
  for (const int mission : {201, 202}) {
    ASSERT_EQ(FightSystem::EnterMission(mission), 1);
    EXPECT_FALSE(fight->MissionWords.empty());
    // Missions 201 and 202 use the rows 1 and 2 of the table, and the base attack is half of
    // HpHard.
    EXPECT_EQ(fight->MonsterProps.BaseAtk * 2, MissionDeploy::GetDeploy(mission - 200)->HpHard);
    endFight(true);
  }
  EXPECT_EQ(stages(Hard), "201 202 203 ");
  EXPECT_EQ(stages(Evil), "201 ");
  EXPECT_EQ(stages(Normal), "201 202 203 204 205 ");
  EXPECT_EQ(StageSystem::GetMaxPassMissionItemId(Hard), 202);
  EXPECT_EQ(StageSystem::GetMaxPassMissionItemId(Normal), 0);
  // The first text names the reward factor of Hard, 1.2 in the table above.
  EXPECT_EQ(StageSystem::GetWords(201, Hard).front().str.find("1.2") == std::string::npos, false);
}

TEST_F(MissionsTest, GivesFirstVictoryRewardOnce) {
  // The codes differ: -1 before the victory, -2 once the reward has been collected.
  EXPECT_EQ(StageSystem::RpcGetFirstReward(201, Normal).Ret, -1);
  FightSystem::EnterMission(201);
  endFight(true);
  EXPECT_FALSE(StageSystem::HasGetRewardRed()); // the red dot announces only rewards of the other difficulties
  StageSystem::RpcChangeDifficult(Hard);
  EXPECT_TRUE(StageSystem::HasGetRewardRed());
  EXPECT_EQ(itemsText(StageSystem::RpcGetFirstReward(201, Normal).Rewards), "4x50 ");
  EXPECT_EQ(StageSystem::RpcGetFirstReward(201, Normal).Ret, -2);
  EXPECT_FALSE(StageSystem::HasGetRewardRed());
}

TEST_F(MissionsTest, AddsStarSkillsToFight) {
  give(602);
  // Skills add up with the stars. Hero 602 has an automatic skill instead of one on the button, so
  // its MSkill is 0.
  const struct {
    int hero, star;
    std::vector<int> skills;
    int buttonSkill, automaticSkill;
  } cases[] = {{601, 1, {6011}, 60101, 0},
               {601, 6, {6011, 6013, 6015, 6016}, 60106, 0}, // the later skill replaces the first one on the button
               {602, 3, {6021, 6023}, 0, 60201}};
  for (const auto& c : cases) {
    // The field ra holds the star of a hero.
    ItemsSystem::GetItem(c.hero)->ra = c.star;
    const FightChrData hero = FightSystem::ReadCharacters(c.hero, 501);
    EXPECT_EQ(std::tuple(hero.Skills, hero.MSkill, hero.ASkill), std::tuple(c.skills, c.buttonSkill, c.automaticSkill));
  }
}

TEST_F(MissionsTest, GivesBeginnersFreeRerolls) {
  give(202);
  G::Cfg.freeReselect = 1;
  FightSystem::EnterMission(201);
  EXPECT_EQ(std::pair(fight->FreeReroll, fight->AdReroll), std::pair(2, 0));
  FightSystem::EnterMission(202);
  EXPECT_EQ(std::pair(fight->FreeReroll, fight->AdReroll), std::pair(0, 2));
  // The configuration is global, so it is reset to keep the flag from reaching later tests.
  G::Cfg = {};
}

TEST_F(MissionsTest, ChargesNothingDuringSceneChange) {
  // Both modules are unlocked first, so that the 0 below comes from the scene change and not from
  // a locked module.
  for (const EModule module : {EModule::SlimeChallenge, EModule::DailyChallenge}) give(module);
  isSceneChanging = true;
  EXPECT_EQ(FightSystem::EnterMission(201), 0);
  EXPECT_EQ(ChallengeSystem::EnterSlimeFarm(601, 501), 0);
  EXPECT_EQ(ChallengeSystem::EnterDailyChallenge(601, 501), 0);
  // The refused entry has not used up an attempt.
  EXPECT_EQ(ChallengeSystem::GetTodayLeftCount(EChallengeType::Slime),
            ChallengeSystem::GetDailyCount(EChallengeType::Slime));
  EXPECT_TRUE(ChallengeSystem::NeedRed_Daily());
}

TEST_F(MissionsTest, PaidFightCannotBeResumed) {
  FightSystem::EnterMission(201);
  Lobby::Fight::SetData(fight);
  const std::string saved = LocalStorage::Read("fight").text;
  endFight(true, 100);
  LocalStorage::Put("fight", saved); // as if the game was killed before it deleted the saved fight
  restart();
  EXPECT_EQ(ItemsSystem::GetItemCount(EValueType::Gold), 100);
  EXPECT_FALSE(Lobby::Fight::data());
  // A new fight in the same mission can be resumed after a restart, so it was the payment that
  // ruled out the old one.
  ASSERT_EQ(FightSystem::EnterMission(201), 1);
  Lobby::Fight::SetData(fight);
  restart();
  EXPECT_TRUE(Lobby::Fight::data());
}

// Kills the game at random moments while it pays the reward and deletes the saved fight.
TEST_F(MissionsTest, KilledFightEitherPaysOrResumes) {
  FightSystem::EnterMission(201);
  Lobby::Fight::SetData(fight);
  ASSERT_TRUE(Player::SaveImm());
  const std::string record = LocalStorage::Read("player").text, saved = LocalStorage::Read("fight").text;
  RandomHelper::Generator = engine::Random::seeded(3);
  int paid = 0, resumable = 0, maxDelay = 1000;
  // Does at least 60 runs, then goes on until both outcomes have occurred ten times, but stops
  // after 1000 so that it cannot run forever.
  for (int run = 0; run < 60 || (run < 1000 && std::min(paid, resumable) < 10); ++run) {
    // Puts both records back to the moment before the payment, so that each run starts from the
    // same state.
    ASSERT_TRUE(LocalStorage::Write("player", record) && LocalStorage::Write("fight", saved));
    restart();
    const pid_t game = fork();
    if (game == 0) {
      endFight(true, 100);
      // _exit ends the child without running the rest of the test program. Flush comes first, so
      // that a child that is not killed finishes its writes.
      _exit(LocalStorage::Flush() ? 0 : 1);
    }
    usleep(static_cast<useconds_t>(RandomHelper::RandomInt(0, maxDelay)));
    // The child may already have ended, which does no harm: its process id stays reserved until
    // waitpid collects it.
    kill(game, SIGKILL);
    waitpid(game, nullptr, 0);
    const bool hasPaid = ItemsSystem::GetItemCount(EValueType::Gold) == 100;
    ASSERT_EQ(hasPaid, !Lobby::Fight::data()) << "run " << run;
    ++(hasPaid ? paid : resumable);
    if (paid < resumable) maxDelay += 1000; // most runs were killed before they could pay, so waits longer
  }
  EXPECT_GE(std::min(paid, resumable), 10);
}

// ---- sweeps

TEST_F(MissionsTest, SweepsCostStamina) {
  EXPECT_EQ(SweepSystem::RpcSweep(202, Hard).Ret, -1);
  give(EModule::Sweep);
  setTable("Stages/Sweep", "id max powerNormal powerHard powerEvil\n1 2 5 10 15\n");
  give(EValueType::Power, 25);
  // Starts the regeneration at this moment, so that no regained stamina disturbs the count of 25 -
  // 10 = 15.
  player.power->lastTm = now;
  // Hard multiplies the row of mission 202 by 1.2: 1000 gives 1200, 10 gives 12, and 1 gives 1.2,
  // rounded down to 1.
  EXPECT_EQ(itemsText(SweepSystem::RpcSweep(202, Hard).Rewards), "2x1200 4x12 11x1 ");
  EXPECT_EQ(ItemsSystem::GetItemCount(EValueType::Power), 15);
  EXPECT_EQ(SweepSystem::RpcSweep(205, Normal).Ret, -2);
  EXPECT_EQ(SweepSystem::RpcSweep(202, Normal).Ret, 1);
  // Two sweeps are allowed per day, and the refused one for 205 did not count. The next day
  // restores both, but without a synchronised time none are offered.
  EXPECT_EQ(SweepSystem::RpcSweep(202, Normal).Ret, -1);
  now += 86400;
  EXPECT_EQ(SweepSystem::GetSweepLeftCount(), 2);
  TimeUtils::HAS_SERVER_SYNC = false;
  EXPECT_EQ(SweepSystem::GetSweepLeftCount(), 0);
}

} // namespace
