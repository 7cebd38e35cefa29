// Tests of heroes: creation, movement, aim, hits, death and revival.
#include "game/combat/actors/states.h"
#include "game/combat/hero/hero_systems.h"
#include "game/shell/data_transfer.h"
#include "tests/game/combat/hero/skill_fixture.h"

namespace {

// Positions and directions come from float arithmetic, so they are compared with a small tolerance
// instead of exactly.
bool isNear(vec3 a, vec3 b) { return glm::length(a - b) < 1e-4f; }

// Counts instead of just searching, so that a notice sent twice is noticed.
int noticeCount(SkillFixture& s, EEventCommand command) {
  int count = 0;
  for (const UIUpdateBuffer& notice : s.list<UIUpdateBuffer>(s.hero)) count += notice.Type == command;
  return count;
}

// The references point into the components of the hero made by the fixture, so a test that
// destroys this hero can't use them. The tests that do so create their own SkillFixture instead.
struct Hero : testing::Test {
  SkillFixture fixture;
  World& world = fixture.world;
  CreatureProperties& hero = fixture.creature(fixture.hero);
  vec3& position = world.get<LocalTransform>(fixture.hero)->position;

  // The stick and the transfer parameters are static and outlive the world. Without this reset,
  // the next test would start with a pushed stick or with leftover skills.
  ~Hero() {
    MoveStick::Mode = EMoveJoyMode::None;
    DataTransfer::Params = {};
  }
  // Changes only the static stick state. The hero reacts when a later frame or a direct run of
  // InputSystem reads it.
  void pushStick(vec2 direction, float percent = 1) {
    MoveStick::Mode = EMoveJoyMode::Walk;
    MoveStick::Direction = direction;
    MoveStick::Percent = percent;
  }
};

TEST(Heroes, SideHeroesFormRingAroundLocalHero) {
  SkillFixture fixture;
  World& world = fixture.world;
  // The heroes of this test have to come from the InitCharacters list, so the ready-made one goes
  // first.
  world.destroy(fixture.hero);
  for (const int id : {602, 603}) fixture.config().PlayerConfig.add({.Id = id, .Scale = 1});
  // Four entries but only three different ids: kHero is listed twice, and the repetition must not
  // add a place to the ring.
  for (const int id : {602, SkillFixture::kHero, 603, SkillFixture::kHero})
    world.append(fixture.global(),
                 InitCharacters{.ChrId = id, .GunId = SkillFixture::kGun, .Props = {.MoveSpeed = 2, .MaxHp = 5}});
  DataTransfer::Params.Heroes = {{.HeroId = 603, .Skills = {8}}};
  // The 0 stands for no skill: the requests expected below are just 8 and 9.
  DataTransfer::Params.LocalPlayerSkills = {9, 0};
  fixture.runFrames(1);

  // The helpers look up notices through fixture.hero, which still names the destroyed entity until
  // now.
  fixture.hero = LocalPlayer(world);
  ASSERT_TRUE(fixture.hero);
  std::map<int, vec3> positions;
  world.each<PlayerProperties, LocalTransform>([&](const PlayerProperties& player, const LocalTransform& transform) {
    positions[player.Id] = transform.position;
  });
  EXPECT_EQ(positions.size(), 3u);
  // The two side heroes stand opposite each other, 3 to either side of the centre on the x axis.
  EXPECT_TRUE(isNear(positions[602], {3, 0, 0}));
  EXPECT_TRUE(isNear(positions[603], {-3, 0, 0}));

  // The notice and the skill requests are checked one frame after the heroes appear.
  fixture.runFrames(1);
  EXPECT_EQ(noticeCount(fixture, EEventCommand::PlayerInited), 1);
  std::vector<int> requestedSkills;
  for (const CreateSkillBuffer& request : fixture.requests<CreateSkillBuffer>())
    requestedSkills.push_back(request.SkillId);
  // The order in which heroes request their skills doesn't matter, so the ids are sorted before
  // the comparison.
  std::sort(requestedSkills.begin(), requestedSkills.end());
  EXPECT_EQ(requestedSkills, (std::vector<int>{8, 9}));
  DataTransfer::Params = {};
}

TEST(Heroes, EarlyPauseKeepsMissionSkills) {
  // The pause begins at different points of the start of the battle, from the first frame to well
  // after it.
  for (const int pauseFrame : {1, 2, 4, 20}) {
    SkillFixture fixture;
    // Acts once on creation by requesting an item drop, which makes the number of actions
    // countable.
    fixture.config().SkillConfig.add({.Id = 9,
                                      .CastCount = 1,
                                      .Trigger = {ESkillTrigger::OnCreate},
                                      .Target = {ESkillTarget::Self},
                                      .Cast = {ESkillCast::Imminently},
                                      .End1 = {ESkillAction::DropItem, 70}});
    fixture.world.destroy(fixture.hero);
    fixture.world.append(fixture.global(), InitCharacters{.ChrId = SkillFixture::kHero, .GunId = SkillFixture::kGun});
    DataTransfer::Params.LocalPlayerSkills = {9};
    std::size_t actionCount = 0;
    const auto runFrames = [&](int count) {
      // Adds up the requests after each single frame, including those in the pause. A total of 1
      // means that the skill was neither lost nor repeated.
      for (; count > 0; --count) fixture.runFrames(1), actionCount += fixture.requests<DropItemCreateBuffer>().size();
    };
    runFrames(pauseFrame);
    fixture.world.singleton<GlobalTime>()->InPause = true;
    runFrames(60);
    fixture.world.singleton<GlobalTime>()->InPause = false;
    runFrames(20);
    EXPECT_EQ(actionCount, 1u) << pauseFrame;
    DataTransfer::Params = {};
  }
}

TEST(Heroes, MissingLocalHeroFailsInitialisation) {
  SkillFixture fixture;
  fixture.world.destroy(fixture.hero);
  // The list names a hero, but not kHero, the one that becomes the local hero in the other tests.
  fixture.world.append(fixture.global(), InitCharacters{.ChrId = 602});
  fixture.runFrames(3);
  EXPECT_TRUE(fixture.world.singleton<GlobalInitFailed>());
  // No hero is left behind, not even the one that was listed.
  EXPECT_EQ(fixture.count<PlayerProperties>(), 0);
}

TEST_F(Hero, WalksInStickDirection) {
  // The distance is speed times stick percentage times frame time: 2 * 1 * 0.125 = 0.25, and half
  // of that for a half-pushed stick. A blocked hero stays at 0. The expected speed is separate,
  // because dashing and frozen heroes still have a speed of 2 without walking.
  const struct {
    float percent;
    // Points to the state flag that the case switches on, or is null for a hero without a special
    // state.
    bool CreatureProperties::*setFlag;
    float expectedX, expectedSpeed;
  } cases[] = {
      {1, nullptr, 0.25f, 2},
      {0.5f, nullptr, 0.125f, 1},
      {1, &CreatureProperties::InShoot, 0.25f, 2}, // shooting doesn't slow the hero down
      {1, &CreatureProperties::InDash, 0, 2},
      {1, &CreatureProperties::InFreeze, 0, 2},
      {1, &CreatureProperties::InDead, 0, 4},
  };
  for (const auto& c : cases) {
    // The previous case left the stick pushed, and the new world should be set up with it
    // released.
    MoveStick::Mode = EMoveJoyMode::None;
    SkillFixture s;
    CreatureProperties& walker = s.creature(s.hero);
    walker.MoveSpeed = 2;
    // Faces along y while the stick points along x, so a hero who walked where he looks would
    // fail.
    walker.FaceForward = {0, 1, 0};
    if (c.setFlag) walker.*c.setFlag = true;
    pushStick({1, 0}, c.percent);
    InputSystem::run(s.world);
    s.frameTime = 0.125f;
    s.runFrames(1);
    EXPECT_TRUE(isNear(s.world.get<LocalTransform>(s.hero)->position, {c.expectedX, 0, 0})) << &c - cases;
    EXPECT_EQ(walker.MoveSpeedResult, c.expectedSpeed) << &c - cases;
    EXPECT_EQ(walker.InMove, c.expectedX > 0) << &c - cases;
  }
}

TEST_F(Hero, StandsStillWhileRooted) {
  // With speed and stick both set, only DisableMoveTag can hold the hero in place.
  hero.MoveSpeed = 2;
  world.setEnabled<DisableMoveTag>(fixture.hero, true);
  pushStick({1, 0});
  fixture.runFrames(3);
  EXPECT_TRUE(isNear(position, {}));
}

TEST_F(Hero, FiresAtNearestLivingEnemy) {
  fixture.runFrames(60);
  EXPECT_FALSE(hero.InShoot); // heroes don't shoot in the first two seconds of a battle
  fixture.runFrames(60);
  // A reference to the live component, so the checks after the enemy's death see its new state.
  const PlayerAutoShoot& aim = *world.get<PlayerAutoShoot>(fixture.hero);
  EXPECT_EQ(aim.Target, fixture.enemy);
  EXPECT_TRUE(hero.InShoot);
  // The unit vector along (3, 4, 0), whose length is 5.
  EXPECT_TRUE(isNear(hero.FaceForward, {0.6f, 0.8f, 0}));

  // No other enemy was added, so the hero must drop the target and stop firing.
  fixture.creature(fixture.enemy).InDead = true;
  fixture.runFrames(2);
  EXPECT_FALSE(aim.Target);
  EXPECT_FALSE(hero.InShoot);
}

TEST_F(Hero, PrefersTargetsWithoutFullBuffStacks) {
  auto& guns = fixture.config().GunConfig;
  GunConfig sporeGun = *guns.find(SkillFixture::kLoudGun);
  sporeGun.Id = 503;
  // The gun avoids enemies that have 3 or more stacks of spores. This enemy has 30.
  sporeGun.TargetCheckBuffType = ::BuffType::Spore;
  guns.add(sporeGun);
  // Switches the existing gun to the new row by changing its Id.
  world.get<GunProperties>(fixture.gun)->Id = 503;
  // At 5.5 this monster is farther away than the first enemy at 5, so distance alone would pick
  // the wrong one.
  const Entity other = fixture.addMonster({0, 5.5f, 0});
  // Enough for a target, although the hero doesn't fire yet at this point: aiming starts before
  // shooting is allowed.
  fixture.runFrames(60);
  EXPECT_EQ(world.get<PlayerAutoShoot>(fixture.hero)->Target, other);
}

TEST_F(Hero, HitPushesEnemiesBack) {
  world.put(fixture.hero, EnterHitTag{fixture.enemy});
  fixture.runFrames(1);
  // The tag must be used up after one frame, or the same hit would count again in the next one.
  EXPECT_FALSE(world.isEnabled<EnterHitTag>(fixture.hero));
  ASSERT_EQ(fixture.list<CreatureEvents>(fixture.enemy).size(), 1u);
  // The push points from the hero towards the enemy, and so away from the hero.
  EXPECT_TRUE(isNear(fixture.list<CreatureEvents>(fixture.enemy)[0].ParamFloat3, {3, 4, 0}));
  EXPECT_EQ(noticeCount(fixture, EEventCommand::PlayerHit), 1);
}

TEST_F(Hero, DiesOnceAndRevivesWithFullHp) {
  hero.InShoot = true;
  hero.CurHp = 0;
  world.put(fixture.hero, EnterDieTag{});
  fixture.runFrames(1);
  EXPECT_TRUE(hero.InDead);
  EXPECT_FALSE(hero.InShoot);
  EXPECT_TRUE(world.isEnabled<GunStopShootTag>(fixture.gun));
  // A second death while already dead. The count below must stay at 1.
  world.put(fixture.hero, EnterDieTag{});
  fixture.runFrames(3);
  EXPECT_EQ(noticeCount(fixture, EEventCommand::Dead), 1);

  world.put(fixture.hero, EnterReviveTag{.AddMaxHp = 1});
  fixture.runFrames(1);
  EXPECT_FALSE(hero.InDead);
  // The maximum first grows from 5 to 6, then the hero is filled up to the new value.
  EXPECT_EQ(hero.CurHp, 6);
  EXPECT_EQ(hero.MaxHp, 6);
  EXPECT_TRUE(world.isEnabled<DisableHurtTag>(fixture.hero));
  // A death request left over from before the revival would kill the hero again at once.
  EXPECT_FALSE(world.isEnabled<EnterDieTag>(fixture.hero));
}

// The hero may die just after gaining a level. The player still chooses a skill for that level and can then revive the
// hero, who has to receive the skill.
TEST_F(Hero, ReceivesSkillsChosenWhileDead) {
  hero.InDead = true;
  fixture.giveSkill(fixture.hero, {.Trigger = {ESkillTrigger::OnCrit}});
  fixture.runFrames(3);
  // The skill must wait while the hero is dead, but its request must not be lost: nothing repeats
  // it after the revival.
  EXPECT_TRUE(fixture.list<SkillEntities>(fixture.hero).empty());
  hero.InDead = false;
  fixture.runFrames(1);
  EXPECT_EQ(fixture.list<SkillEntities>(fixture.hero).size(), 1u);
}

// The skill action HeartToBlack turns hearts into extra hit points. A buff of the same name, which the skill may add
// too, must not undo that.
TEST_F(Hero, HeartToBlackIgnoresItsOwnBuff) {
  fixture.addModifier(fixture.hero, {.BuffType = ::BuffType::HeartToBlack});
  fixture.giveSkill(fixture.hero, {.Target = {ESkillTarget::Self}, .End1 = {ESkillAction::HeartToBlack}});
  fixture.runFrames(SkillFixture::kToAction + 1);
  // All 5 hearts have moved to the extra hit points, which leaves no normal maximum.
  EXPECT_EQ(hero.MaxHp, 0);
  EXPECT_EQ(hero.ExtraHp, 5);
}

TEST_F(Hero, HeartToBlackRevivesWithExtraHp) {
  hero.InDead = true;
  fixture.addModifier(fixture.hero, {.BuffType = ::BuffType::HeartToBlack});
  world.put(fixture.hero, EnterReviveTag{});
  fixture.runFrames(1);
  // With this buff the 5 hit points come back as extra ones, so a maximum of 0 doesn't mean that
  // the revival failed.
  EXPECT_EQ(hero.MaxHp, 0);
  EXPECT_EQ(hero.ExtraHp, 5);
}

TEST_F(Hero, SumsDamageOfConsecutiveFrames) {
  for (int i = 0; i < 4; ++i) {
    world.frameEnd.append(fixture.hero, DpsCalcBuffer{10});
    fixture.runFrames(1);
  }
  // Records added through frameEnd may be read only in the following frame, so the last one needs
  // another frame.
  fixture.runFrames(1);
  // 4 * 10. A record counted again in a later frame would push the total above 40.
  EXPECT_EQ(world.get<LocalPlayerTag>(fixture.hero)->DpsTotalDamage, 40);
}

TEST_F(Hero, ComputesStatsWithoutBattleRandomness) {
  PlayerProperties& player = *world.get<PlayerProperties>(fixture.hero);
  player.Weak = 0.5f;
  player.ElementAtk = 30;
  hero.CurHp = 3;
  fixture.addModifier(fixture.hero, {.BuffType = ::BuffType::BulletSplit, .AddFactor = 0.5f, .AddValue = 2});
  fixture.addModifier(fixture.hero, {.BuffType = ::BuffType::GoldFactor, .AddFactor = 0.1f});
  fixture.addModifier(fixture.hero, {.BuffType = ::BuffType::GoldFactorByLostHp, .AddFactor = 0.05f});
  fixture.addModifier(fixture.hero, {.BuffType = ::BuffType::Crit, .AddFactor = 0.5f});
  // Any draw from the generator would change this state.
  const uint32_t seed = world.singleton<RandomSeeds>()->state;
  // Runs the system by itself, because other systems in a full frame could draw random numbers
  // too.
  PlayerAttrCacheSystem::run(world);
  // Computing the stats must not use the random number generator.
  EXPECT_EQ(world.singleton<RandomSeeds>()->state, seed);
  const PlayerAttrCache& stats = *world.get<PlayerAttrCache>(fixture.hero);
  // 30 / (1 + 0.5) = 20, with the 0.5 coming from Weak.
  EXPECT_EQ(stats.ElementDamage, 20);
  EXPECT_EQ(stats.SplitCount, 3);
  // 0.1 from the plain buff, plus 0.05 for each of the 2 hit points missing from 5.
  EXPECT_FLOAT_EQ(stats.GoldFactor, 0.2f);
  // No modifier above affects reloading, so the gun's base value has to come through unchanged.
  EXPECT_FLOAT_EQ(stats.ReloadTime, SkillFixture::kReload);
  EXPECT_FLOAT_EQ(stats.ShootRate, 4);
  EXPECT_FLOAT_EQ(stats.GunCritDmg, 2);
}

} // namespace
