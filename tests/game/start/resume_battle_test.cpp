// Interrupts battles at any moment and resumes them: the hero must keep everything gained. Tests the lobby together
// with the real battle, because the lobby also saves changes that the battle has not applied yet.
#include "game/combat/actors/buffs.h"
#include "game/combat/actors/states.h"
#include "game/combat/hero/hero.h"
#include "game/combat/world/battle.h"
#include "game/meta/data/saved_fight.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/scenes/scene_fight.h"
#include "game/scenes/scene_loader.h"
#include "game/shell/g.h"
#include "game/shell/pause_helper.h"
#include "tests/game/full_game.h"

#include <gtest/gtest.h>

#include <array>

using namespace engine;

namespace {

// Ids of skills. The first one adds a heart, the second one heals a heart, the third one does neither.
constexpr int kThermos = 2226, kMilk = 2901, kOther = 2111;
// Luna's star skill turns all hearts into extra hearts. The chip's skill adds a heart.
constexpr int kLunasStar = 6123, kHeartChip = 5314;
constexpr int kWicksStar = 6013, kOil = 510; // Wick's star skill, and the buff that it adds at every second level

using Hearts = std::array<float, 3>; // current, maximum and extra hearts

struct ResumeBattleTest : testing::Test {
  FullGame game;
  std::optional<CompletionSource<int>> choice; // set while a skill choice is open
  std::optional<CompletionSource<bool>> revive;
  decltype(FightScreens::SkillSelect) savedSkillSelect = FightScreens::SkillSelect;
  decltype(FightScreens::Dead) savedDead = FightScreens::Dead;

  void SetUp() override {
    FightScreens::SkillSelect = [this](auto&&...) { return choice.emplace().task(); };
    FightScreens::Dead = [this](auto&&...) { return revive.emplace().task(); };
    game.open();
    ASSERT_TRUE(game.runUntil([] { return GameInit::Inited && !GameInit::Inst->LoadingRoot.active(); }));
  }
  ~ResumeBattleTest() override { FightScreens::SkillSelect = savedSkillSelect, FightScreens::Dead = savedDead; }

  static std::shared_ptr<SceneFight> scene() { return G::SceneManager->GetFightScene(); }
  static Combat::CreatureProperties& hero() {
    return *Combat::BattleWorld().get<Combat::CreatureProperties>(Combat::LocalPlayer(Combat::BattleWorld()));
  }
  static Hearts hearts() { return {hero().CurHp, hero().MaxHp, hero().ExtraHp}; }
  void runUntil(const std::function<bool()>& condition) {
    for (int i = 0; i < 300 && !condition(); ++i) game.runFrames(1);
    if (!condition()) throw std::runtime_error("condition not met within 300 frames");
  }

  void enterFight(std::shared_ptr<FightStruct> fight, std::shared_ptr<FightTempData> statistics = nullptr) {
    const std::shared_ptr<SceneFight> before = scene();
    G::SceneManager->EnterFight(std::move(fight), std::move(statistics));
    runUntil([&] { return scene() && scene() != before; });
    choice.reset(), revive.reset();
  }
  void startFight(const std::vector<int>& skills) {
    const auto fight = FightSystem::InitFightData(1, 1, EChallengeType::None, 601, 501);
    fight->ChrList[0].Skills = skills;
    fight->ChrList[0].Props.MaxHp = 4;
    fight->ReviveTotal = 1;
    enterFight(fight);
    game.runFrames(40);
  }
  // Reloads the fight from disk and resumes it.
  void interruptAndResume() {
    Lobby::Fight::Clear();
    const auto fight = std::make_shared<FightStruct>(*Lobby::Fight::data());
    fight->FromResume = true;
    enterFight(fight, std::make_shared<FightTempData>(*Lobby::Fight::statistics()));
  }

  void gainLevels(int levels) { scene()->AddExp(DataTransfer::GetLevelExp(levels)); }
  void choose(int skill) {
    runUntil([&] { return choice.has_value(); });
    std::exchange(choice, {})->set(skill);
  }
  void killHero() {
    hero().CurHp = hero().ExtraHp = 0;
    Combat::BattleWorld().put(Combat::LocalPlayer(Combat::BattleWorld()), Combat::EnterDieTag{});
    game.runFrames(3);
  }
  void reviveHero() {
    runUntil([&] { return revive.has_value(); });
    std::exchange(revive, {})->set(true);
  }
  // Waits for all pending changes, then returns the hearts.
  Hearts settledHearts() {
    game.runFrames(80);
    EXPECT_FALSE(choice || revive || scene()->ended());
    return hearts();
  }
};

TEST_F(ResumeBattleTest, RestoresHeartsAfterRevivesAndSkills) {
  const std::vector<int> luna{kLunasStar}, lunaWithChip{kLunasStar, kHeartChip};
  const struct {
    const char* name;
    std::vector<int> skills;
    std::function<void()> actions;
    Hearts hearts;
  } cases[] = {
      {"one revive", {}, [&] { killHero(), reviveHero(); }, {4, 4, 0}},
      {"Luna revives", luna, [&] { killHero(), reviveHero(); }, {0, 0, 4}},
      {"Luna revives with a heart chip", lunaWithChip, [&] { killHero(), reviveHero(); }, {0, 0, 4}},
      {"a thermos", {}, [&] { hero().CurHp = 2, gainLevels(1), choose(kThermos); }, {3, 5, 0}},
      {"milk", {}, [&] { hero().CurHp = 2, gainLevels(1), choose(kMilk); }, {3, 4, 0}},
      {"Luna's thermos", luna, [&] { gainLevels(1), choose(kThermos); }, {0, 0, 7}},
      {"two choices", {}, [&] { gainLevels(2), choose(kThermos), choose(kOther); }, {5, 5, 0}},
      {"revive, then a choice", {}, [&] { killHero(), gainLevels(1), reviveHero(), choose(kThermos); }, {5, 5, 0}},
      {"a choice, then revive", {}, [&] { gainLevels(1), killHero(), choose(kThermos), reviveHero(); }, {5, 5, 0}},
  };
  // Interrupts each battle after its automatic save (kNoPause), or after a save in a pause that begins this many frames
  // after the last action.
  constexpr int kNoPause = -1;
  for (const auto& c : cases)
    for (const int frames : {kNoPause, 0, 1, 2, 3, 4, 5, 6, 30}) {
      SCOPED_TRACE(testing::Message() << c.name << ", " << frames);
      startFight(c.skills);
      c.actions();
      if (frames != kNoPause) {
        game.runFrames(frames);
        PauseHelper::Pause("BattlePause");
        game.runFrames(30);
        scene()->SaveFight();
      }
      game.runFrames(3);
      interruptAndResume();
      EXPECT_EQ(settledHearts(), c.hearts);
    }
}

TEST_F(ResumeBattleTest, GunDamageMatchesCityDisplay) {
  for (const int gun : {501, 502, 504, 508}) {
    enterFight(FightSystem::InitFightData(1, 1, EChallengeType::None, 601, gun));
    game.runFrames(40);
    const Combat::World& battle = Combat::BattleWorld();
    const float hit = battle.get<Combat::PlayerAttrCache>(Combat::LocalPlayer(Combat::BattleWorld()))->GunDamage;
    EXPECT_NEAR(UIAttrHelper::GetFinalGunDamage(601, gun), hit, 0.51f) << gun;
  }
}

TEST_F(ResumeBattleTest, OpenSkillChoiceKeepsHearts) {
  for (const auto& [first, second] : {std::pair{kThermos, kOther}, {kOther, kThermos}}) {
    startFight({});
    hero().CurHp = 2;
    gainLevels(2);
    choose(first);
    runUntil([&] { return choice.has_value(); });
    interruptAndResume();
    choose(second);
    EXPECT_EQ(settledHearts(), (Hearts{3, 5, 0})) << first;
    interruptAndResume();
    EXPECT_EQ(settledHearts(), (Hearts{3, 5, 0})) << first << ", resumed twice";
  }
}

TEST_F(ResumeBattleTest, RestoresBuffsGainedPerLevel) {
  const auto oilLayers = [] {
    int layers = 0;
    Combat::BattleWorld().each<Combat::BuffProperties>(
        [&](const Combat::BuffProperties& buff) { layers += buff.BuffId == kOil ? buff.Layer : 0; });
    return layers;
  };
  startFight({kWicksStar});
  gainLevels(5);
  for (int level = 0; level < 5; ++level) choose(kOther + level);
  game.runFrames(80);
  EXPECT_EQ(oilLayers(), 2);
  interruptAndResume();
  game.runFrames(80);
  EXPECT_EQ(oilLayers(), 2);
}

// This hero has only extra hearts. After its death all saved hearts are 0, as in a record without saved hearts, so they
// don't show that the hero is dead.
TEST_F(ResumeBattleTest, DeadHeroStillNeedsRevive) {
  startFight({kLunasStar});
  gainLevels(2);
  killHero();
  choose(kOther);
  runUntil([&] { return choice.has_value(); });
  interruptAndResume();
  choose(kThermos);
  reviveHero();
  EXPECT_EQ(settledHearts(), (Hearts{0, 0, 5}));
}

} // namespace
