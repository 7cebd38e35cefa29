// Tests of SceneFight. The test itself plays the part of the battle simulation.
#include "engine/ui/player.h"
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/items_system.h"
#include "tests/game/scenes/fight.h"

namespace {

using enum EEventCommand;
using Ids = std::vector<int>;
using Texts = std::vector<std::string>;

// ---- levels

TEST_F(SceneFightTest, ComputesLevelFromExperience) {
  // No battle is entered here, because the level follows from the experience alone. GetLevelExp(n)
  // is the total at which level n ends, so reaching `first` exactly already gives level 2 with no
  // progress.
  scene = std::make_shared<SceneFight>(fight, statistics);
  const int first = DataTransfer::GetLevelExp(1), second = DataTransfer::GetLevelExp(2);
  const struct {
    int exp, level;
    float percent;
  } cases[] = {{0, 1, 0}, {first / 2, 1, 0.5f}, {first, 2, 0}, {second - 1, 2, 0.99f}, {second, 3, 0}};
  for (const auto& c : cases) {
    const BattleLevel now = scene->GetLevelAndProgress(c.exp);
    EXPECT_EQ(now.level, c.level) << c.exp;
    EXPECT_NEAR(now.percent, c.percent, 0.02f) << c.exp;
  }
  // The largest int must still give a sensible level, so the computation has to cope with totals
  // at the limit of the type.
  EXPECT_GT(SceneFight::GetLevel(2147483647), 10000);
}

TEST_F(SceneFightTest, SlimeHuntComputesLevelFromKills) {
  fight->Type = EChallengeType::Slime;
  scene = std::make_shared<SceneFight>(fight, statistics);
  // needCount is a running total, not a count per level: 15 kills lie between 10 and 30, so the
  // progress is (15 - 10) / (30 - 10) = 0.25. Outside the table the bar is full: 5 kills give
  // level 1 with a need of 0, and 70 kills stay at level 3 with the last need, 60.
  setTable("Challenge/HuntingSlimeExp", "id needCount\n1 10\n2 30\n3 60");
  const struct {
    int kills, level, nextLevelNeed;
    float percent;
  } cases[] = {{5, 1, 0, 1}, {15, 1, 30, 0.25f}, {30, 2, 60, 0}, {70, 3, 60, 1}};
  for (const auto& c : cases) {
    const BattleLevel now = scene->GetLevelAndProgress(c.kills);
    EXPECT_EQ(now.level, c.level) << c.kills;
    EXPECT_EQ(now.nextLevelNeed, c.nextLevelNeed) << c.kills;
    EXPECT_FLOAT_EQ(now.percent, c.percent) << c.kills;
  }
}

// ---- choices of skills

TEST_F(SceneFightTest, OffersOneSkillChoicePerLevel) {
  fight->FreeReroll = 1;
  fight->AdReroll = 2;
  enterBattle();
  // The total of level 2 lifts the hero from level 1 straight to level 3, so a single event earns
  // two choices, which must open one after the other.
  sendToLobby(AddExp, static_cast<float>(DataTransfer::GetLevelExp(2)));
  pass(0.2f);
  EXPECT_EQ(takeSentToBattle(UpgradeLevel).size(), 2u);
  EXPECT_TRUE(PauseHelper::inPause("DoLevelUp")) << "the battle pauses when the level is reached";
  // The pause comes first and the window follows within the next half second, so 0.2 s after the
  // event nothing is open yet.
  EXPECT_EQ(prompts, Texts{});
  pass(0.5f);
  EXPECT_EQ(prompts, Texts{"skill, free 1, ads 2"});
  EXPECT_EQ(cards.size(), 3u);
  // A reroll opens the window again, and prompt() then puts a fresh source into skillAnswer.
  // Frames must pass between two answers, or the second would go to the window that is already
  // answered.
  skillAnswer.set(kFreeReselect);
  pass(0.1f);
  skillAnswer.set(kAdReselect);
  pass(0.1f);
  EXPECT_EQ(prompts.back(), "skill, free 0, ads 1");
  const int chosen = cards[1];
  skillAnswer.set(chosen);
  pass(0.1f);
  EXPECT_EQ(takeSentToBattle(AddSkill), Ids{chosen});
  EXPECT_EQ(takeSentToBattle(OnSelectSkill).size(), 1u);
  pass(0.5f);
  // The first choice, its two rerolls and the second choice make 4 windows.
  EXPECT_EQ(prompts.size(), 4u) << "the second level's choice";
  skillAnswer.set(cards[0]);
  pass(0.1f);
  EXPECT_FALSE(PauseHelper::isPausing());
  EXPECT_EQ(Lobby::Fight::data()->Runtime.RuntimeChr[0].List.size(), 2u);
}

TEST_F(SceneFightTest, DelaysSkillChoiceWhilePaused) {
  fight->MissionWords = {1};
  setTable("MissionWord", "id Key Param1\n1 ExtraSkillSelect 1\n"); // two choices for each level
  enterBattle();
  sendToLobby(AddExp, static_cast<float>(DataTransfer::GetLevelExp(1)));
  // The pause begins 0.2 s after the choice is earned or the previous one is answered, which is
  // before the next window is due. A full second of pause must not open it; only the time after
  // the pause counts.
  for (const std::size_t before : {0u, 1u}) {
    pass(0.2f);
    PauseHelper::Pause("BattlePause");
    pass(1);
    EXPECT_EQ(prompts.size(), before);
    PauseHelper::UnPause("BattlePause");
    pass(0.5f);
    ASSERT_EQ(prompts.size(), before + 1);
    skillAnswer.set(cards[0]);
  }
  pass(0.1f);
  EXPECT_FALSE(PauseHelper::isPausing());
}

// A player with few skill classes may have learned all skills.
TEST_F(SceneFightTest, SkipsChoiceWithoutSkills) {
  ItemsSystem::playerItems().removeIf([](const ItemStruct& item) { return item.itemId > 700 && item.itemId < 800; });
  enterBattle();
  // The box earns a choice although no skill is left to offer. The choice must be dropped together
  // with its pause, or the battle would stand still with no window to answer.
  sendToLobby(DailyBox1);
  pass(1);
  EXPECT_EQ(prompts, Texts{});
  EXPECT_FALSE(PauseHelper::isPausing());
}

TEST_F(SceneFightTest, OpensNextWindowAfterOneThrows) {
  enterBattle();
  // The replacement throws before it returns a task, so no prompt is recorded for it. The revive
  // window waiting behind it must still open, and the failed choice must not leave its pause
  // behind.
  FightScreens::SkillSelect = [](auto...) -> engine::Task<int> { throw std::runtime_error("a window fails"); };
  sendToLobby(AddExp, 500);
  sendToLobby(Dead);
  pass(4);
  EXPECT_EQ(prompts, Texts{"dead, 1"});
  reviveAnswer.set(true);
  pass(0.1f);
  EXPECT_FALSE(PauseHelper::isPausing());
}

// ---- death and revival of the hero

TEST_F(SceneFightTest, LimitsRevives) {
  enterBattle();
  // 110 experience earns exactly one choice, so a single answer is enough to let the revive window
  // follow.
  sendToLobby(AddExp, 110);
  sendToLobby(Dead);
  pass(0.7f);
  EXPECT_EQ(prompts.back().substr(0, 5), "skill") << "the skill choice comes before the revive window";
  skillAnswer.set(cards[0]);
  pass(1.2f);
  EXPECT_EQ(prompts.back(), "dead, 1");
  EXPECT_TRUE(Lobby::Fight::data()->Runtime.IsDead);
  reviveAnswer.set(true);
  pass(0.2f);
  EXPECT_EQ(takeSentToBattle(Revive), Ids{0});
  EXPECT_FALSE(PauseHelper::isPausing());
  EXPECT_FALSE(Lobby::Fight::data()->Runtime.IsDead);

  // The fixture allows one revive in total and it is used up, so the second death leads to the
  // result without asking.
  sendToLobby(Dead);
  pass(1.2f);
  EXPECT_EQ(prompts.back(), "lost");
}

// ---- the end of a battle

TEST_F(SceneFightTest, EndsOnlyOnce) {
  enterBattle();
  sendToLobby(AddExp, 110);
  pass(0.1f); // the player leaves just before the choice opens
  // The choice is already earned and waiting, so ending the battle must cancel it as well as show
  // the result.
  scene->DoMissionEnd(0, false);
  pass(1);
  EXPECT_EQ(prompts, Texts{"lost"}) << "no window may open above the result";
  EXPECT_FALSE(hasLogged("get skillDeploy error")) << "a cancelled choice must not look up a skill";
  // The first result stands: a later victory, whether called directly or sent as an event, and a
  // later death must change nothing. The result window is never answered here, which is why the
  // battle remains paused at the end.
  scene->DoMissionEnd(0, true);
  sendToLobby(MissionWin);
  sendToLobby(Dead);
  pass(3);
  EXPECT_EQ(prompts, Texts{"lost"});
  EXPECT_TRUE(PauseHelper::isPausing());
}

TEST_F(SceneFightTest, EveryModeReturnsToCityAfterResult) {
  // The loop below also covers Expedition, whose challenge data needs a hero.
  ChallengeSystem::GetData(EChallengeType::Expedition).heroId = kHero;
  // The modes are read from the enum itself, so a newly added mode is tested without a change
  // here.
  for (const engine::Member& mode : membersOf(EChallengeType{})) {
    SCOPED_TRACE(mode.name);
    prompts.clear();
    fight->Type = static_cast<EChallengeType>(mode.value);
    // FirstSelected marks the opening choice as done, so the result is the only window expected.
    fight->Runtime.FirstSelected = true;
    enterBattle();
    sendToLobby(MissionWin);
    pass(1.5f);
    EXPECT_EQ(prompts, Texts{"won"});
    missionEndAnswer.set(UIMissionEndRet::None);
    pass(5.5f); // an ad can delay the return by 5 s
    ASSERT_TRUE(G::SceneManager->CurrentScene);
    EXPECT_EQ(G::SceneManager->CurrentScene->sceneName, ScenePath::MainCity);
    EXPECT_FALSE(PauseHelper::isPausing());
    // A normal mission returns to the plain city, while the challenge modes also open the
    // challenge window there.
    const bool isChallenge = fight->Type != EChallengeType::None;
    EXPECT_EQ(static_cast<bool>(engine::ui.findDeep("UIChallenge")), isChallenge);
  }
}

TEST_F(SceneFightTest, DoesNotSaveSettledFight) {
  enterBattle();
  sendToLobby(AddExp, 110);
  pass(0.7f);
  // The copy keeps hold of the window that is open now, so it can be answered after the battle has
  // ended.
  const engine::CompletionSource<int> openChoice = skillAnswer;
  scene->DoMissionEnd(0, false);
  pass(0.1f);
  // Stands for a fight that has been settled and removed. The late answer below must not store it
  // again.
  Lobby::Fight::SetData(nullptr);
  openChoice.set(cards[0]);
  pass(1);
  EXPECT_EQ(Lobby::Fight::data(), nullptr);
}

TEST_F(SceneFightTest, OpensNoWindowAfterVictory) {
  enterBattle();
  // Notice 5 announces the victory before MissionWin arrives. From here on, neither the earned
  // choice nor the death may open a window or pause the battle.
  sendToLobby(BattleNotice, 5);
  sendToLobby(AddExp, 110);
  sendToLobby(Dead);
  pass(3);
  EXPECT_EQ(prompts, Texts{});
  EXPECT_FALSE(PauseHelper::isPausing());
  DataTransfer::UncollectedGold = 30; // the player leaves before the gold has reached the hero
  // The call reports a defeat, but the victory already announced wins, and the 30 uncollected gold
  // is added to the hero's gold.
  scene->DoMissionEnd(0, false);
  pass(0.1f);
  EXPECT_EQ(prompts, Texts{"won"});
  EXPECT_EQ(scene->m_runtime().PickGold, 30);
  // The value is static and would otherwise carry over into other tests.
  DataTransfer::UncollectedGold = 0;
}

// The game ends while the victory's animation is playing and a skill choice is open.
TEST_F(SceneFightTest, RestartKeepsVictoryAndPaysItOnce) {
  fight->No = 1;
  fight->Type = EChallengeType::Endless;
  fight->Runtime.FirstSelected = true;
  enterBattle();
  sendToLobby(AddExp, 110);
  // The gold is there only while the notice is handled. Finding 30 in the result later proves that
  // it was stored at that moment and not read again.
  DataTransfer::UncollectedGold = 30;
  sendToLobby(BattleNotice, 5);
  DataTransfer::UncollectedGold = 0;
  // Drops the current fight as a restart would, so the scene that EnterMaincity opens has to come
  // from what was saved.
  Lobby::Fight::Clear();
  G::SceneManager->EnterMaincity();
  pass(1);
  ASSERT_TRUE(G::SceneManager->GetFightScene()) << "shows the result without a question";
  // The loader has created this scene, not enterBattle(), so the test must report the hero's
  // arrival itself.
  sendToLobby(PlayerInited);
  pass(0.3f);
  EXPECT_TRUE(PauseHelper::isPausing()) << "no monsters may appear before the result";
  pass(1.2f);
  EXPECT_EQ(prompts, Texts{"won"});
  EXPECT_EQ(G::SceneManager->GetFightScene()->m_runtime().PickGold, 30);
  EXPECT_EQ(EndlessSystem::GetData().mid->Runtime.Choices.size(), 1u) << "the next stage offers the open choice";
  // With the result shown, a second restart must find no fight, or the same victory would be paid
  // twice.
  Lobby::Fight::Clear();
  EXPECT_FALSE(Lobby::Fight::data());
  missionEndAnswer.set(UIMissionEndRet::None);
  pass(5.5f); // an ad can delay the return by 5 s
}

TEST_F(SceneFightTest, EndlessKeepsOpenChoiceForNextStage) {
  fight->Type = EChallengeType::Endless;
  fight->Runtime.FirstSelected = true;
  enterBattle();
  // The victory is announced before the experience arrives, so this battle never offers the choice
  // and it has to be carried over.
  sendToLobby(BattleNotice, 5);
  sendToLobby(AddExp, 110);
  sendToLobby(MissionWin);
  pass(1.5f);
  EXPECT_EQ(prompts, Texts{"won"});
  // The next stage starts from a copy of the fight that the endless mode has kept. enterBattle()
  // builds its scene from `fight`.
  fight = std::make_shared<FightStruct>(*EndlessSystem::GetData().mid);
  enterBattle();
  pass(0.5f);
  EXPECT_EQ(prompts.back(), "skill, free 0, ads 0");
}

TEST_F(SceneFightTest, EndlessRevivesHeroForNextStage) {
  fight->Type = EChallengeType::Endless;
  fight->Runtime.FirstSelected = true;
  fight->HeroItemId = kHero;
  enterBattle();
  sendToLobby(BattleNotice, 5);
  // The hero dies with 0 of 5 hearts. Carrying that 0 into the next stage would start it with a
  // dead hero.
  sendToLobby(SyncPlayerHp, 0, 5);
  sendToLobby(Dead);
  sendToLobby(MissionWin);
  pass(3);
  EXPECT_EQ(prompts, Texts{"won"});
  // Hands the next stage's fight to the test instead of opening its scene. The comma operator
  // stores it and then reports success.
  FightSystem::Begin = [this](std::shared_ptr<FightStruct> next) { return fight = std::move(next), true; };
  ASSERT_EQ(EndlessSystem::ContinueEndless(kHero, 0), 1);
  // While this choice is open, a save must contain the hearts that are still to be restored.
  fight->Runtime.Choices = {{ESkillChoice::Level, 3}};
  enterBattle();
  pass(0.5f);
  skillAnswer.set(cards[0]);
  pass(0.1f);
  // The choice was answered just before, so the save must no longer contain it, but it must still
  // know about the hearts.
  restart();
  ASSERT_TRUE(Lobby::Fight::data());
  fight = Lobby::Fight::data();
  fight->FromResume = true;
  prompts.clear(), sentCommands.clear();
  // Pauses are global and outlive the old scene, so they are cleared as a new start of the game
  // would do.
  PauseHelper::ResetPause();
  enterBattle();
  pass(2);
  EXPECT_EQ(prompts, Texts{});
  const Ids hearts = takeSentToBattle(ResetHp);
  // Several resets may be sent; the last one decides, and it must give the full 5 hearts.
  EXPECT_TRUE(!hearts.empty() && hearts.back() == 5);
}

TEST_F(SceneFightTest, ReturnsToCityIfBattleCannotStart) {
  // Stores the fight first, so that its absence below shows that it was deleted.
  Lobby::Fight::SetData(fight);
  enterBattle();
  sendToLobby(InitFailed);
  pass(0.1f);
  const engine::Node dialog = engine::ui.findDeep("UIDialog");
  ASSERT_TRUE(dialog);
  EXPECT_FALSE(Lobby::Fight::data()) << "an unplayable fight must not be offered for resuming";
  pass(0.5f);
  engine::player::tap(dialog.find("Bg/Grid/BtnOk"));
  pass(1);
  ASSERT_TRUE(G::SceneManager->CurrentScene);
  EXPECT_EQ(G::SceneManager->CurrentScene->sceneName, ScenePath::MainCity);
}

// A battle without a victory is lost shortly after the time is up.
TEST_F(SceneFightTest, LosesWhenTimeRunsOut) {
  enterBattle();
  // Notice 4 says that the time is up. After 5 s the battle is paused but still undecided, and the
  // defeat follows within the next 2 s.
  sendToLobby(BattleNotice, 4);
  pass(5);
  EXPECT_TRUE(PauseHelper::inPause("timeover"));
  EXPECT_EQ(prompts, Texts{});
  pass(2);
  EXPECT_EQ(prompts, Texts{"lost"});
}

TEST_F(SceneFightTest, VictoryCountsShortlyAfterTimeout) {
  enterBattle();
  sendToLobby(BattleNotice, 4);
  pass(2);
  // The victory arrives 2 s after the timeout, before the defeat is due. The 8 s that follow reach
  // past that moment, so a defeat shown on top would be noticed.
  sendToLobby(MissionWin);
  pass(8);
  EXPECT_EQ(prompts, Texts{"won"});
}

// ---- saving and resuming

TEST_F(SceneFightTest, SavesEveryThirtySecondsOfBattle) {
  enterBattle();
  // Starts without a stored fight, so one found later must have been saved by the timer.
  Lobby::Fight::SetData(nullptr);
  const auto saved = [&] { return Lobby::Fight::data() != nullptr; };
  // 25 s of battle and 20 s of pause exceed 30 s together, but paused time doesn't count, so no
  // save is due yet.
  pass(25);
  PauseHelper::Pause("test");
  pass(20);
  PauseHelper::UnPause("test");
  EXPECT_FALSE(saved());
  sendToLobby(SyncGlobalTime, 40, 100, 1); // a boss is alive, so the fight must not be saved
  pass(10);
  EXPECT_FALSE(saved());
  sendToLobby(SyncGlobalTime, 50, 100, 0);
  pass(30);
  EXPECT_TRUE(saved());

  Lobby::Fight::SetData(nullptr);
  sendToLobby(SyncGlobalTime, 96, 100); // the battle is nearly over, so it must not be saved
  // Longer than one interval, so only the closeness of the end (96 of 100) can hold the save back.
  pass(40);
  EXPECT_FALSE(saved());
}

TEST_F(SceneFightTest, RestoresSkillsHeartsAndOpenChoice) {
  fight->FromResume = true;
  fight->Runtime.FirstSelected = true;
  fight->Runtime.RuntimeChr = {
      {.ChrId = kHero, .List = {2111, 2121, 2112}, .Exp = 300, .CurHp = 2, .MaxHp = 6, .ExtraHp = 1}};
  fight->Runtime.Choices = {{ESkillChoice::Level, 3}};
  fight->MissionWords = {1};
  // The word grants 2121, which the save contains too. The battle must receive it once and in the
  // saved order.
  setTable("MissionWord", "id Key Param1\n1 InitSkillId 2121\n");
  enterBattle();
  EXPECT_EQ(takeSentToBattle(AddSkill), (Ids{2111, 2121, 2112}));
  pass(0.5f);
  EXPECT_EQ(prompts, Texts{"skill, free 0, ads 0"});
  EXPECT_EQ(takeSentToBattle(ResetHp), Ids{}) << "hearts are restored after the skills that add hearts";
  skillAnswer.set(cards[0]);
  pass(0.5f);
  ASSERT_EQ(takeSentToBattle(ResetHp), Ids{2});
  // enterBattle() reports 3 of 5 hearts, so a 2 here shows that the saved value wins over the
  // first report of the new battle.
  EXPECT_EQ(Lobby::Fight::data()->Runtime.RuntimeChr[0].CurHp, 2);
  EXPECT_TRUE(Lobby::Fight::data()->Runtime.Choices.empty());
}

TEST_F(SceneFightTest, OpensUncollectedDailyBoxOnResume) {
  fight->Type = EChallengeType::Daily;
  fight->FromResume = fight->Runtime.FirstSelected = true;
  // One boss was killed but no box has been counted as opened, so one is still owed. Opening it
  // raises DailyBox to 1, which keeps a further resume from giving it again.
  statistics->killBoss = 1;
  enterBattle();
  pass(0.5f);
  EXPECT_EQ(prompts, Texts{"series"});
  EXPECT_EQ(fight->Runtime.DailyBox, 1);
}

// The save says that the hero is dead, but the resumed battle starts with a living hero. The revive window must still
// open.
TEST_F(SceneFightTest, OffersReviveAgainOnResume) {
  fight->FromResume = true;
  fight->Runtime.IsDead = true;
  fight->Runtime.RuntimeChr = {{.ChrId = kHero, .MaxHp = 5}};
  enterBattle();
  EXPECT_TRUE(PauseHelper::isPausing());
  pass(1.2f);
  EXPECT_EQ(prompts, Texts{"dead, 1"});
  reviveAnswer.set(true);
  pass(1);
  // The hero of the resumed battle is alive, so a Revive command would be wrong. The accepted
  // offer only restores the 5 hearts.
  EXPECT_EQ(takeSentToBattle(Revive), Ids{});
  EXPECT_EQ(takeSentToBattle(ResetHp), Ids{5});
  EXPECT_FALSE(PauseHelper::isPausing());
}

} // namespace
