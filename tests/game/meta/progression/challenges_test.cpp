/*
 * Checks the attempts, levels, rewards and carried state of the challenges and of the endless
 * mode. A test enters a mode, which fills the shared fight, then sets what happened in the fight
 * and its statistics, and ends it to see what is paid and stored. The end of a fight changes the
 * player's data, so values shown beforehand are read first. Moving the clock by 86400 seconds
 * starts a new day. Small tables replace the game's own ones, so that the expected numbers can be
 * worked out by hand.
 */
#include "game/meta/data/module.h"
#include "game/meta/progression/random_helper.h"
#include "game/shell/battle_tables.h"
#include "game/shell/g.h"
#include "tests/game/meta/progression/stub_fight.h"

#include <set>

namespace {

using enum EChallengeType;

struct ChallengesTest : StubFightTest {
  ChallengesTest() {
    for (const EModule module :
         {EModule::SlimeChallenge, EModule::GoldChallenge, EModule::BookChallenge, EModule::Expedition})
      give(module);
    // A buyCost list holds the price of each further attempt: Gold sells two, for 20 and then 50
    // diamonds. The modes that name Levels as their listTab share the two levels of the table
    // below.
    setTable("Challenge/Challenge",
             "id listTab dailyLimit buyCost adMax weakAdd rank_ios rank_android\n"
             "Gold Levels 2 20,50 1 0 _ _\nBook Levels 2 20 1 0 _ _\nSlime _ 2 20 1 0 slime slime\n"
             "Expedition Levels 2 20 1 20 trip trip\nDaily _ 1 20 1 0 _ _\n");
    setTable("Challenge/Levels", "id monsterHp missionId small small2 elite boss reward1 count1\n"
                                 "1 100 1101 611 105 181 321 10 5\n2 200 1101 611 105 181 321 10 10\n");
  }
  static int attemptsLeft(EChallengeType type) { return ChallengeSystem::GetTodayLeftCount(type); }
  static int currentLevel(EChallengeType type) { return ChallengeSystem::GetData(type).diff; }

  // Uses EXPECT_EQ for the entry because the ASSERT macros return without a value and so can't be
  // used in a function that returns a result.
  RpcResult playFarm(EChallengeType type, bool won, int gold = 0) {
    EXPECT_EQ(ChallengeSystem::EnterHunting(type, 601, 501), 1);
    return endFight(won, gold);
  }
  // ASSERT_EQ leaves just this helper when the entry fails, so the fight isn't ended without
  // having begun, but the calling test goes on.
  void playExpedition(bool won) {
    ASSERT_EQ(ChallengeSystem::EnterExpedition(501), 1);
    EXPECT_EQ(endFight(won).Ret, 1);
  }
};

TEST_F(ChallengesTest, LimitsExtraAttemptsPerDay) {
  const auto buy = [] { return ChallengeSystem::RpcBuyDayCount(Gold); };
  EXPECT_EQ(buy(), -3);
  give(EValueType::Diamond, 100);
  EXPECT_EQ(std::tuple(buy(), buy(), buy()), std::tuple(1, 1, -1));
  // The two purchases take 20 + 50 of the 100 diamonds. The refused one takes nothing.
  EXPECT_EQ(ItemsSystem::GetItemCount(EValueType::Diamond), 30);
  EXPECT_EQ(ChallengeSystem::RpcAddCountByAd(Gold), 1);
  EXPECT_EQ(ChallengeSystem::RpcAddCountByAd(Gold), -2);
  // 2 daily attempts + 2 bought + 1 for an ad.
  EXPECT_EQ(attemptsLeft(Gold), 5);
  // Extra attempts last for the day: tomorrow the count is back at the daily limit of 2.
  now += 86400;
  EXPECT_EQ(attemptsLeft(Gold), 2);
  EXPECT_EQ(ChallengeSystem::GetDiamondBuyDayCount(Gold), 2);
}

TEST_F(ChallengesTest, KeepsBoughtAttemptsAfterRestart) {
  give(EValueType::Diamond, 1000);
  for (const EChallengeType type : {Gold, Book, Slime, Expedition, Daily}) {
    SCOPED_TRACE(engine::enumName(type));
    // The daily challenge starts with 1 attempt and the others with 2, so the test compares with
    // the count before the purchase.
    const int before = attemptsLeft(type);
    EXPECT_EQ(ChallengeSystem::RpcBuyDayCount(type), 1);
    EXPECT_EQ(ChallengeSystem::RpcAddCountByAd(type), 1);
    // The restart loads the player from the save, so the new attempts must be written before it.
    ASSERT_TRUE(Player::SaveImm());
    restart();
    EXPECT_EQ(attemptsLeft(type), before + 2);
  }
}

TEST_F(ChallengesTest, RefundsAttemptWhenFightCannotStart) {
  for (const EChallengeType type : {Gold, Slime, Expedition, Daily}) {
    SCOPED_TRACE(engine::enumName(type));
    const int before = attemptsLeft(type);
    // The modes have separate entry calls, and an expedition takes just a gun, since its hero is
    // chosen elsewhere.
    EXPECT_EQ(type == Gold         ? ChallengeSystem::EnterHunting(type, 601, 501)
              : type == Slime      ? ChallengeSystem::EnterSlimeFarm(601, 501)
              : type == Expedition ? ChallengeSystem::EnterExpedition(501)
                                   : ChallengeSystem::EnterDailyChallenge(601, 501),
              1);
    // A mode that took an attempt at the entry must give it back, and one that took none must not
    // gain one.
    ChallengeSystem::RefundAttempt(type);
    EXPECT_EQ(attemptsLeft(type), before);
  }
}

TEST_F(ChallengesTest, FarmsUseAttemptOnlyOnVictory) {
  // A defeat still pays the gold that was picked up: 100 of item 2. The attempt and the level stay
  // as they were.
  EXPECT_EQ(itemsText(playFarm(Gold, false, 100).Rewards), "2x100 ");
  EXPECT_EQ(std::pair(attemptsLeft(Gold), currentLevel(Gold)), std::pair(2, 1));
  // There is no victory to repeat yet, so the sweep fails with -2. Once the attempts are used up,
  // it fails with -3 instead.
  EXPECT_EQ(ChallengeSystem::RpcHuntingSweep(Gold).Ret, -2);
  playFarm(Gold, true);
  EXPECT_EQ(std::pair(attemptsLeft(Gold), currentLevel(Gold)), std::pair(1, 2));
  playFarm(Gold, true);
  EXPECT_EQ(std::pair(attemptsLeft(Gold), currentLevel(Gold)), std::pair(0, 2)); // 2 is the highest level
  EXPECT_EQ(ChallengeSystem::EnterHunting(Gold, 601, 501), -1);
  EXPECT_EQ(ChallengeSystem::RpcHuntingSweep(Gold).Ret, -3);

  const std::string shown = itemsText(ChallengeSystem::GetData(Book).cacheRwd);
  EXPECT_NE(shown, "");
  // The victory pays the books that were picked at random and shown before the fight.
  EXPECT_EQ(itemsText(playFarm(Book, true).Rewards), shown);
  ChallengeSystem::GetData(Book).diff = 99; // saved by an older version, whose table had more levels
  // The stored level 99 is brought down to the table's highest level, so the fight gets difficulty
  // 2.
  EXPECT_EQ(ChallengeSystem::EnterHunting(Book, 601, 501), 1);
  EXPECT_EQ(fight->Difficult, 2);
}

TEST_F(ChallengesTest, SlimeHuntPaysEvenOnDefeat) {
  setTable("Challenge/HuntingSlimeShop", "id reward count needSlime\n1 2 1000 300\n");
  ASSERT_EQ(ChallengeSystem::EnterSlimeFarm(601, 501), 1);
  // The hunt uses its attempt at the entry, unlike the farms above, which use it on victory.
  EXPECT_EQ(attemptsLeft(Slime), 1);
  statistics.Kills = 350;
  // 350 kills pay 350 of item 8. The sweep then pays the same again with the last attempt, which
  // makes 700, and the shop takes 300 of them, so 400 remain.
  EXPECT_EQ(itemsText(endFight(false).Rewards), "8x350 ");
  EXPECT_EQ(itemsText(ChallengeSystem::RpcSlimeSweep().Rewards), "8x350 ");
  EXPECT_EQ(ChallengeSystem::RpcSlimeSweep().Ret, -1);
  EXPECT_EQ(itemsText(ChallengeSystem::RpcBuySlimeShop(1).Rewards), "2x1000 ");
  EXPECT_EQ(ItemsSystem::GetItemCount(EValueType::Slime), 400);
}

TEST_F(ChallengesTest, ExpeditionVictoriesWeakenHero) {
  give(602);
  give(502);
  playExpedition(true); // no hero was chosen for the expedition, so the hero that is selected for missions fights
  EXPECT_EQ(fight->HeroItemId, 601);
  playExpedition(true);
  // Victories use no attempt. Two of them raise the level from 1 to 2 and no further, as the table
  // ends there.
  EXPECT_EQ(std::pair(currentLevel(Expedition), attemptsLeft(Expedition)), std::pair(2, 2));
  ChallengeSystem::EnterExpedition(502);
  EXPECT_EQ(ChallengeSystem::GetGunId(Expedition), 502); // the gun stays selected for the next expedition
  // Each victory adds the weakAdd of 20 percent to the hero who fought: 2 x 0.2 = 0.4.
  EXPECT_FLOAT_EQ(fight->ChrList[0].Weak, 0.4f);
  ChallengeSystem::RpcChangeHero(Expedition, 602);
  playExpedition(true);
  // While hero 602 fights, hero 601 recovers by 0.04 per finished fight, won or lost: 0.4, 0.36,
  // 0.32.
  EXPECT_FLOAT_EQ(ChallengeSystem::GetHeroWeakness(601), 0.36f);
  playExpedition(false);
  // The defeat uses an attempt and returns the expedition to level 1. It also leaves hero 602
  // without the weakness gained by the victory before.
  EXPECT_EQ(std::pair(currentLevel(Expedition), attemptsLeft(Expedition)), std::pair(1, 1));
  EXPECT_FLOAT_EQ(ChallengeSystem::GetHeroWeakness(601), 0.32f);
  EXPECT_EQ(ChallengeSystem::GetHeroWeakness(602), 0);
}

// ---- the daily challenge

TEST_F(ChallengesTest, DailyWordsHaveDistinctGroups) {
  // The words are drawn at random, so the draw is repeated to make a rare clash of groups likely
  // to show up.
  for (int i = 0; i < 50; ++i) {
    std::multiset<int> groups;
    std::string signs;
    for (const int id : ChallengeSystem::RandomDailyWords()) {
      const MissionWordDeploy* word = MissionWordDeploy::GetDeploy(id);
      groups.insert(word->Group);
      signs += word->IsGood ? '+' : '-';
    }
    EXPECT_EQ(signs, "+++---");
    EXPECT_EQ(std::set(groups.begin(), groups.end()).size(), 6u);
  }
}

TEST_F(ChallengesTest, KeepsDailyBoxesUntilOpened) {
  for (const int stage : {201, 202, 203, 204, 205}) {
    give(stage);
    StageSystem::RecordStageInfo(stage, true, 300, EDifficult::Normal);
  }
  ASSERT_EQ(ChallengeSystem::EnterDailyChallenge(601, 501), 1);
  EXPECT_EQ(fight->MonsterProps.BaseHp, MissionDeploy::GetDeploy(3)->Hp);
  EXPECT_EQ(std::set(fight->NormalPool.begin(), fight->NormalPool.end()).size(), 4u);
  // The added 0 makes this one check do two jobs: the set has 4 elements only if the three bosses
  // differ from each other and none of them is 0.
  EXPECT_EQ(std::set({fight->Boss1, fight->Boss2, fight->Boss3, 0}).size(), 4u);

  // The fight reached the second box before the defeat, so boxes 1 and 2 are won and box 3 is not.
  fight->Runtime.DailyBox = 2;
  endFight(false);
  now += 86400;
  // Boxes that were won yesterday stay, and a new challenge is refused with -3 until they are
  // opened.
  EXPECT_EQ(ChallengeSystem::EnterDailyChallenge(601, 501), -3);
  EXPECT_NE(itemsText(ChallengeSystem::RpcGetDailyBox(1).Rewards), "");
  EXPECT_EQ(ChallengeSystem::RpcGetDailyBox(1).Ret, -1);
  EXPECT_EQ(ChallengeSystem::RpcGetDailyBox(2).Ret, 1);
  EXPECT_EQ(ChallengeSystem::RpcGetDailyBox(3).Ret, -1);
  EXPECT_EQ(ChallengeSystem::EnterDailyChallenge(601, 501), 1);
  endFight(true);
  EXPECT_EQ(ChallengeSystem::RpcGetDailyBox(1).Ret, 1);
  EXPECT_TRUE(ChallengeSystem::CheckDailyBoxHasGet(1));
  // The new day clears the mark of the opened box 1, while box 3, won but not opened, can still be
  // claimed.
  now += 86400;
  EXPECT_FALSE(ChallengeSystem::CheckDailyBoxHasGet(1)) << "a new box can be won today";
  EXPECT_TRUE(ChallengeSystem::CheckDailyBoxCanGet(3));
}

// ---- the endless mode

struct EndlessTest : StubFightTest {
  // Writes the time and the gold before the call, because the result is computed from them. A
  // fight must have been started, as the pointer is dereferenced.
  EndlessSystem::EndlessEndResult endStage(bool won, float seconds = 300, int gold = 0) {
    statistics.SpendTime = seconds;
    fight->Runtime.PickGold = gold;
    return EndlessSystem::RpcEndlessEnd(*fight, statistics, won);
  }
};

TEST_F(EndlessTest, CarriesRunAcrossStages) {
  setTable("Challenge/EndlessList", "id missionId heroDebrisCount\n1 1601 5\n2 1602 5\n3 1603 5\n");
  give(602), give(502);
  ASSERT_EQ(EndlessSystem::EnterEndless(601, 501), 1);
  fight->FromResume = true; // the fight was resumed after a restart
  fight->Runtime.RuntimeChr = {{.ChrId = fight->ChrList[0].ChrId, .List = {1, 2, 3}}};
  const std::string expectedRewards = itemsText(EndlessSystem::GetData().caches);
  EXPECT_EQ(itemsText(endStage(true, 300, 9000).Rewards), expectedRewards + "2x9000 ");

  ASSERT_EQ(EndlessSystem::ContinueEndless(602, 502), 1);
  EXPECT_FALSE(fight->FromResume);
  EXPECT_EQ(std::tuple(fight->Difficult, fight->HeroItemId, fight->GunItemId, fight->ChrList.size()),
            std::tuple(2, 602, 502, 2u));
  // The picked gold was paid with the first stage, so it starts again from 0, while the hero's
  // three runtime entries carry over.
  EXPECT_EQ(std::pair(fight->Runtime.PickGold, fight->Runtime.RuntimeChr[0].List.size()), std::pair(0, std::size_t{3}));
  endStage(true);
  ASSERT_EQ(EndlessSystem::ContinueEndless(601, 0), 1); // gun 0: the hero keeps the previous gun
  // Hero 601 is already in the list, so coming back doesn't add a third entry.
  EXPECT_EQ(std::tuple(fight->Difficult, fight->HeroItemId, fight->GunItemId, fight->ChrList.size()),
            std::tuple(3, 601, 501, 2u));
  const auto last = endStage(true);
  EXPECT_TRUE(last.PassAll && last.BestRecord);
  EXPECT_EQ(last.PassTime, 900);
  // After the last stage, continuing starts the run over from stage 1.
  EXPECT_EQ(EndlessSystem::ContinueEndless(601, 0), 1);
  EXPECT_EQ(fight->Difficult, 1);
}

TEST_F(EndlessTest, DefeatEndsRun) {
  // The two won stages take 300 seconds each. The lost one adds 270 of its 290 seconds in the
  // first run, which makes 870, and its full 100 in the second, which makes 700.
  for (const auto& [seconds, expectedTime] : {std::pair(290.0f, 870), std::pair(100.0f, 700)}) {
    EndlessSystem::EnterEndless(601, 501);
    endStage(true);
    EndlessSystem::ContinueEndless(601, 0);
    endStage(true);
    EndlessSystem::ContinueEndless(601, 0);
    const auto lost = endStage(false, seconds, 50);
    EXPECT_EQ(lost.PassTime, expectedTime);
    EXPECT_EQ(itemsText(lost.Rewards), "2x50 ");
    EXPECT_EQ(EndlessSystem::GetData().curr, 1);
    // A lost run can't be continued, so the loop has to enter the mode anew.
    EXPECT_EQ(EndlessSystem::ContinueEndless(601, 0), -1);
  }
}

TEST_F(EndlessTest, RejectsGunOfAnotherHero) {
  give(602), give(502);
  EndlessSystem::EnterEndless(601, 501);
  endStage(true);
  // Gun 0 stands for the previous gun, here 501, so both values ask hero 602 to use the gun of
  // hero 601. A refusal must not add the hero to the run, as the next check shows.
  for (const int gun : {501, 0}) EXPECT_EQ(EndlessSystem::ContinueEndless(602, gun), -3) << gun;
  EXPECT_EQ(EndlessSystem::GetData().mid->ChrList.size(), 1u);
  EXPECT_EQ(EndlessSystem::ContinueEndless(602, 502), 1);
}

TEST_F(EndlessTest, PreloadsAdOnlyWhenDue) {
  G::Cfg.adEndless = 3;
  G::Cfg.adEasy = 1;
  for (const int stage : {1, 2}) {
    stage == 1 ? EndlessSystem::EnterEndless(601, 501) : EndlessSystem::ContinueEndless(601, 0);
    // Asked before the stage ends, because the end changes the run's data. The early answer must
    // agree with IsAdDue afterwards, or the wrong stage would preload an ad.
    const bool hasPreloadedAd = FightSystem::CheckHasForceAd(*fight);
    endStage(true);
    EXPECT_EQ(hasPreloadedAd, stage == 2);
    EXPECT_EQ(hasPreloadedAd, EndlessSystem::IsAdDue(EndlessSystem::GetData().curr));
  }
  // The settings are global and outlive the test, so they are reset for the tests that follow.
  G::Cfg = {};
}

} // namespace
