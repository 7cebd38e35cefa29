// A hero from his arrival to his revival.
#include "game/combat/actors/states.h"
#include "game/combat/hero/hero_systems.h"
#include "game/shell/data_transfer.h"
#include "tests/game/combat/hero/stage.h"

namespace {

bool near(vec3 a, vec3 b) { return glm::length(a - b) < 1e-4f; }

int notices(Stage& s, EEventCommand command) {
  int count = 0;
  for (const UIUpdateBuffer& notice : s.list<UIUpdateBuffer>(s.hero)) count += notice.Type == command;
  return count;
}

struct Hero : testing::Test {
  Stage stage;
  World& world = stage.world;
  CreatureProperties& hero = stage.creature(stage.hero);
  vec3& position = world.get<LocalTransform>(stage.hero)->position;

  ~Hero() {
    MoveStick::Mode = EMoveJoyMode::None;
    DataTransfer::Params = {};
  }
  void push(vec2 direction, float percent = 1) {
    MoveStick::Mode = EMoveJoyMode::Walk;
    MoveStick::Direction = direction;
    MoveStick::Percent = percent;
  }
};

TEST(Heroes, TheOneInUseLeadsTheOthersRoundHim) {
  Stage stage;
  World& world = stage.world;
  world.destroy(stage.hero);
  for (const int id : {602, 603}) stage.config().PlayerConfig.add({.Id = id, .Scale = 1});
  for (const int id : {602, Stage::kHero, 603, Stage::kHero})
    world.append(stage.global(),
                 InitCharacters{.ChrId = id, .GunId = Stage::kGun, .Props = {.MoveSpeed = 2, .MaxHp = 5}});
  DataTransfer::Params.Heroes = {{.HeroId = 603, .Skills = {8}}};
  DataTransfer::Params.LocalPlayerSkills = {9, 0};
  stage.frames(1);

  stage.hero = LocalPlayer(world);
  ASSERT_TRUE(stage.hero);
  std::map<int, vec3> places;
  world.each<PlayerProperties, LocalTransform>(
      [&](const PlayerProperties& player, const LocalTransform& transform) { places[player.Id] = transform.position; });
  EXPECT_EQ(places.size(), 3u);
  EXPECT_TRUE(near(places[602], {3, 0, 0}));
  EXPECT_TRUE(near(places[603], {-3, 0, 0}));

  stage.frames(1);
  EXPECT_EQ(notices(stage, EEventCommand::PlayerInited), 1);
  std::vector<int> asked;
  for (const CreateSkillBuffer& request : stage.requests<CreateSkillBuffer>()) asked.push_back(request.SkillId);
  std::sort(asked.begin(), asked.end());
  EXPECT_EQ(asked, (std::vector<int>{8, 9}));
  DataTransfer::Params = {};
}

TEST(Heroes, AnEarlyPauseLosesNoWordOfTheMission) {
  for (const int begin : {1, 2, 4, 20}) {
    Stage stage;
    stage.config().SkillConfig.add({.Id = 9,
                                    .CastCount = 1,
                                    .Trigger = {ESkillTrigger::OnCreate},
                                    .Target = {ESkillTarget::Self},
                                    .Cast = {ESkillCast::Imminently},
                                    .End1 = {ESkillAction::DropItem, 70}});
    stage.world.destroy(stage.hero);
    stage.world.append(stage.global(), InitCharacters{.ChrId = Stage::kHero, .GunId = Stage::kGun});
    DataTransfer::Params.LocalPlayerSkills = {9};
    std::size_t acted = 0;
    const auto frames = [&](int count) {
      for (; count > 0; --count) stage.frames(1), acted += stage.requests<DropItemCreateBuffer>().size();
    };
    frames(begin);
    stage.world.singleton<GlobalTime>()->InPause = true;
    frames(60);
    stage.world.singleton<GlobalTime>()->InPause = false;
    frames(20);
    EXPECT_EQ(acted, 1u) << begin;
    DataTransfer::Params = {};
  }
}

TEST(Heroes, WithoutTheOneInUseThereIsNoBattle) {
  Stage stage;
  stage.world.destroy(stage.hero);
  stage.world.append(stage.global(), InitCharacters{.ChrId = 602});
  stage.frames(3);
  EXPECT_TRUE(stage.world.singleton<GlobalInitFailed>());
  EXPECT_EQ(stage.count<PlayerProperties>(), 0);
}

TEST_F(Hero, WalksAsTheStickSays) {
  const struct {
    float percent;
    bool CreatureProperties::*state;
    float x, speed;
  } cases[] = {
      {1, nullptr, 0.25f, 2},
      {0.5f, nullptr, 0.125f, 1},
      {1, &CreatureProperties::InShoot, 0.25f, 2}, // and keeps facing his target
      {1, &CreatureProperties::InDash, 0, 2},
      {1, &CreatureProperties::InFreeze, 0, 2},
      {1, &CreatureProperties::InDead, 0, 4},
  };
  for (const auto& c : cases) {
    MoveStick::Mode = EMoveJoyMode::None;
    Stage s;
    CreatureProperties& walker = s.creature(s.hero);
    walker.MoveSpeed = 2;
    walker.FaceForward = {0, 1, 0};
    if (c.state) walker.*c.state = true;
    push({1, 0}, c.percent);
    InputSystem::run(s.world);
    s.frameTime = 0.125f;
    s.frames(1);
    EXPECT_TRUE(near(s.world.get<LocalTransform>(s.hero)->position, {c.x, 0, 0})) << &c - cases;
    EXPECT_EQ(walker.MoveSpeedResult, c.speed) << &c - cases;
    EXPECT_EQ(walker.InMove, c.x > 0) << &c - cases;
  }
}

TEST_F(Hero, StandsStillWhileRooted) {
  hero.MoveSpeed = 2;
  world.setEnabled<DisableMoveTag>(stage.hero, true);
  push({1, 0});
  stage.frames(3);
  EXPECT_TRUE(near(position, {}));
}

TEST_F(Hero, FiresAtTheNearestLivingEnemyInSight) {
  stage.frames(60);
  EXPECT_FALSE(hero.InShoot); // not in the first two seconds
  stage.frames(60);
  const PlayerAutoShoot& aim = *world.get<PlayerAutoShoot>(stage.hero);
  EXPECT_EQ(aim.Target, stage.foe);
  EXPECT_TRUE(hero.InShoot);
  EXPECT_TRUE(near(hero.FaceForward, {0.6f, 0.8f, 0}));

  stage.creature(stage.foe).InDead = true;
  stage.frames(2);
  EXPECT_FALSE(aim.Target);
  EXPECT_FALSE(hero.InShoot);
}

TEST_F(Hero, AimsLastAtThoseWhoHaveEnoughOfHisGunsBuff) {
  auto& guns = stage.config().GunConfig;
  GunConfig spores = *guns.find(Stage::kLoudGun);
  spores.Id = 503;
  spores.TargetCheckBuffType = ::BuffType::Spore; // the foe has more than 3
  guns.add(spores);
  world.get<GunProperties>(stage.gun)->Id = 503;
  const Entity other = stage.monster({0, 5.5f, 0});
  stage.frames(60);
  EXPECT_EQ(world.get<PlayerAutoShoot>(stage.hero)->Target, other);
}

TEST_F(Hero, AHitThrowsEnemiesBack) {
  world.put(stage.hero, EnterHitTag{stage.foe});
  stage.frames(1);
  EXPECT_FALSE(world.isEnabled<EnterHitTag>(stage.hero));
  ASSERT_EQ(stage.list<CreatureEvents>(stage.foe).size(), 1u);
  EXPECT_TRUE(near(stage.list<CreatureEvents>(stage.foe)[0].ParamFloat3, {3, 4, 0}));
  EXPECT_EQ(notices(stage, EEventCommand::PlayerHit), 1);
}

TEST_F(Hero, DiesOnceAndComesBackWhole) {
  hero.InShoot = true;
  hero.CurHp = 0;
  world.put(stage.hero, EnterDieTag{});
  stage.frames(1);
  EXPECT_TRUE(hero.InDead);
  EXPECT_FALSE(hero.InShoot);
  EXPECT_TRUE(world.isEnabled<GunStopShootTag>(stage.gun));
  world.put(stage.hero, EnterDieTag{});
  stage.frames(3);
  EXPECT_EQ(notices(stage, EEventCommand::Dead), 1);

  world.put(stage.hero, EnterReviveTag{.AddMaxHp = 1});
  stage.frames(1);
  EXPECT_FALSE(hero.InDead);
  EXPECT_EQ(hero.CurHp, 6);
  EXPECT_EQ(hero.MaxHp, 6);
  EXPECT_TRUE(world.isEnabled<DisableHurtTag>(stage.hero));
  EXPECT_FALSE(world.isEnabled<EnterDieTag>(stage.hero));
}

// He may have gained a level just before he fell; the player chooses a skill for it, and then brings him back.
TEST_F(Hero, KeepsWhatHeLearnsWhileHeLiesThere) {
  hero.InDead = true;
  stage.giveSkill(stage.hero, {.Trigger = {ESkillTrigger::OnCrit}});
  stage.frames(3);
  EXPECT_TRUE(stage.list<SkillEntities>(stage.hero).empty());
  hero.InDead = false;
  stage.frames(1);
  EXPECT_EQ(stage.list<SkillEntities>(stage.hero).size(), 1u);
}

// The same skill may bring the buff that turns new hearts black; it must not undo the change.
TEST_F(Hero, HeartsTurnBlackWithTheirBuffOn) {
  stage.modify(stage.hero, {.BuffType = ::BuffType::HeartToBlack});
  stage.giveSkill(stage.hero, {.Target = {ESkillTarget::Self}, .End1 = {ESkillAction::HeartToBlack}});
  stage.frames(Stage::kToAction + 1);
  EXPECT_EQ(hero.MaxHp, 0);
  EXPECT_EQ(hero.ExtraHp, 5);
}

TEST_F(Hero, BlackHeartsComeBackAsExtraHitPoints) {
  hero.InDead = true;
  stage.modify(stage.hero, {.BuffType = ::BuffType::HeartToBlack});
  world.put(stage.hero, EnterReviveTag{});
  stage.frames(1);
  EXPECT_EQ(hero.MaxHp, 0);
  EXPECT_EQ(hero.ExtraHp, 5);
}

TEST_F(Hero, DamageIsSummedAlsoWhenItComesInEveryFrame) {
  for (int i = 0; i < 4; ++i) {
    world.frameEnd.append(stage.hero, DpsCalcBuffer{10});
    stage.frames(1);
  }
  stage.frames(1);
  EXPECT_EQ(world.get<LocalPlayerTag>(stage.hero)->DpsTotalDamage, 40);
}

TEST_F(Hero, KnowsHisFigures) {
  PlayerProperties& player = *world.get<PlayerProperties>(stage.hero);
  player.Weak = 0.5f;
  player.ElementAtk = 30;
  hero.CurHp = 3;
  stage.modify(stage.hero, {.BuffType = ::BuffType::BulletSplit, .AddFactor = 0.5f, .AddValue = 2});
  stage.modify(stage.hero, {.BuffType = ::BuffType::GoldFactor, .AddFactor = 0.1f});
  stage.modify(stage.hero, {.BuffType = ::BuffType::GoldFactorByLostHp, .AddFactor = 0.05f});
  stage.modify(stage.hero, {.BuffType = ::BuffType::Crit, .AddFactor = 0.5f});
  const uint32_t seed = world.singleton<RandomSeeds>()->state;
  PlayerAttrCacheSystem::run(world);
  EXPECT_EQ(world.singleton<RandomSeeds>()->state, seed); // looking at them changes no battle
  const PlayerAttrCache& sheet = *world.get<PlayerAttrCache>(stage.hero);
  EXPECT_EQ(sheet.ElementDamage, 20);
  EXPECT_EQ(sheet.SplitCount, 3);
  EXPECT_FLOAT_EQ(sheet.GoldFactor, 0.2f);
  EXPECT_FLOAT_EQ(sheet.ReloadTime, Stage::kReload);
  EXPECT_FLOAT_EQ(sheet.ShootRate, 4);
  EXPECT_FLOAT_EQ(sheet.GunCritDmg, 2);
}

} // namespace
