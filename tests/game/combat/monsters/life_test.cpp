#include "game/combat/actors/guns.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/systems.h"
#include "tests/game/combat/monsters/monster_fixture.h"

#include <gtest/gtest.h>

using namespace Combat;

namespace {

template<class... Systems> int framesUntil(MonsterFixture& field, auto happened) {
  for (int i = 0; i < 1000; ++i) {
    if (happened()) return i;
    field.frame<Systems...>();
  }
  return -1;
}

// ---- Set-up

struct Newborn : MonsterFixture {
  MonsterTypeConfig type{.Id = ECreatureType::Small};
  Newborn() {
    auto& cache = config();
    for (const auto& [id, action] : {std::pair{1, EDropItemAction::AddHp},
                                     {2, EDropItemAction::AddExp},
                                     {3, EDropItemAction::Magnet},
                                     {22, EDropItemAction::DailyBox2}})
      cache.DropItemConfig.add({.Id = id, .Action = action});
    const struct {
      int group;
      bool disableBoss, disableInSummon;
    } words[] = {{1, false, false}, {1, false, true}, {2, true, false}, {0, false, false}};
    for (int i = 0; i < 4; ++i)
      cache.MonsterWordConfig.add({i + 1, 100 + i, words[i].group, 1, words[i].disableBoss, words[i].disableInSummon});
    singleton<GlobalData>().CityLevel = 1;
  }
  Entity born(ECreatureType kind = ECreatureType::Small) {
    config().MonsterTypeConfig.add(type);
    return monster({}, ETeamId::Monster, kind);
  }
};

TEST(MonsterSetUp, PicksDropsByWeight) {
  const struct {
    std::vector<DropInfo> drops;
    int item;
  } cases[] = {{{{1, 0, 1}, {2, 5, 3}}, 2}, {{{1, 0, 1}}, 0}, {{{3, 1, 1}}, 0}, {{}, 0}, {{{77, 1, 1}}, 0}};
  for (const auto& c : cases) {
    Newborn field;
    field.type.Drop1 = c.drops;
    const Entity monster = field.born();
    const uint32_t before = field.singleton<RandomSeeds>().state;
    field.frame<MonsterInitialSystem>();
    EXPECT_EQ(field.singleton<RandomSeeds>().state == before, c.drops.empty());
    const auto& carried = field.component<List<MonsterDropInfo>>(monster);
    ASSERT_EQ(carried.size(), c.item ? 1u : 0u);
    if (c.item) {
      EXPECT_TRUE(carried[0].IsExp && carried[0].ItemId == c.item && carried[0].ItemCount == 3);
    }
    EXPECT_EQ(field.world.get<MonsterInitTag>(monster), nullptr);
  }
}

TEST(MonsterSetUp, SummonsInheritWordsOfElites) {
  Newborn field;
  field.singleton<GlobalData>().EliteWordCount = 4;
  const Entity elite = field.born(ECreatureType::Elite);
  field.frame<MonsterInitialSystem>();
  const auto& words = field.component<List<MonsterWordBuffer>>(elite);
  ASSERT_EQ(words.size(), 3u) << "never two words of one group";
  EXPECT_EQ(field.component<List<HybridEvent>>(elite)[0].Param3, words[2].Value);
  EXPECT_EQ(field.list<ProgressBarCreateBuffer>().size(), 1u);

  field.component<List<MonsterWordBuffer>>(elite) = {{2}, {4}};
  const std::size_t skills = field.list<CreateSkillBuffer>().size();
  EXPECT_EQ(skills, 3u);
  const Entity summon = field.monster({}, ETeamId::Monster, ECreatureType::Elite);
  field.world.put(summon, SummonParent{1, elite});
  field.frame<MonsterInitialSystem>();
  EXPECT_TRUE(field.component<List<MonsterWordBuffer>>(summon).empty());
  EXPECT_EQ(field.component<List<HybridEvent>>(summon)[0].Param1, 2);
  EXPECT_EQ(field.list<CreateSkillBuffer>().size(), skills + 1) << "the first word is not for summons";
}

TEST(MonsterSetUp, MissionBuffsAddShieldsAndBossWords) {
  Newborn field;
  field.singleton<GlobalData>().Type = EChallengeType::Daily;
  field.world.append(
      field.hero,
      BuffData{.BuffType = BuffType::MissionBuff_MonsterShield, .AddFactor = 0.5f, .AddValue = 7, .FloatParam = 12.9f});
  const Entity boss = field.born(ECreatureType::Boss),
               fence = field.monster({}, ETeamId::Monster, ECreatureType::Fence);
  field.component<MonsterProperties>(boss).DailyBossId = 2;
  field.frame<MonsterInitialSystem>();
  ASSERT_EQ(field.component<List<CreatureEvents>>(boss).size(), 1u);
  const CreatureEvents& shield = field.component<List<CreatureEvents>>(boss)[0];
  EXPECT_TRUE(shield.Type == ECreatureEvent::AddShield && shield.Param1 == 7 && shield.Param2 == 0.5f &&
              shield.Param3 == 12);
  EXPECT_TRUE(field.component<List<CreatureEvents>>(fence).empty());
  EXPECT_EQ(field.component<List<MonsterDropInfo>>(boss)[0].ItemId, 22);
  EXPECT_TRUE(field.component<List<HybridEvent>>(boss).empty()) << "no words without their buff";

  field.world.append(field.hero, BuffData{.BuffType = BuffType::MissionBuff_BossWord, .AddFactor = 9});
  field.world.put(boss, MonsterInitTag{});
  field.frame<MonsterInitialSystem>();
  EXPECT_EQ(field.component<List<MonsterWordBuffer>>(boss).size(), 2u) << "one group, and one word not for bosses";
}

// ---- Attacks

struct Shooter : MonsterFixture {
  Entity monster, gun;
  Shooter() {
    monster = MonsterFixture::monster({3, 0, 0});
    gun = world.create(singleton<GlobalTemplates>().Gun);
    world.put(gun, GunProperties{.Master = monster});
    component<CreatureProperties>(monster).EquipGun = gun;
    component<CreatureMuzzleLocal>(monster).Value = {0.5f, 0, 0};
    component<MonsterTarget>(monster) = {true, vec3(0)};
    world.put(monster, MonsterAttackTag{.Mode = EMonsterAttackMode::Shoot, .Range = 4});
  }
  // Returns whether the last event makes the gun fire.
  bool fires() {
    frame<MonsterAttackSystem>();
    const auto& events = component<List<GunEvents>>(gun);
    return !events.empty() && events.back().InShoot;
  }
};

// Guns keep firing until they are told to stop.
TEST(MonsterAttack, GunStopsWhenMonsterCannotShoot) {
  const struct {
    const char* reason;
    void (*happen)(Shooter&);
  } cases[] = {
      {"out of range", [](Shooter& s) { s.position(s.monster).x = 5; }},
      {"reload", [](Shooter& s) { s.component<GunProperties>(s.gun).InReload = true; }},
      {"death", [](Shooter& s) { s.component<CreatureProperties>(s.monster).InDead = true; }},
      {"ice", [](Shooter& s) { s.component<CreatureProperties>(s.monster).InFreeze = true; }},
      {"no target", [](Shooter& s) { s.component<MonsterTarget>(s.monster).HasTarget = false; }},
  };
  for (const auto& c : cases) {
    Shooter field;
    EXPECT_TRUE(field.fires());
    EXPECT_EQ(field.component<List<GunEvents>>(field.gun).back().Dir, vec3(-1, 0, 0));
    EXPECT_TRUE(field.world.isEnabled<GunStartShootTag>(field.gun) &&
                field.world.isEnabled<MonsterAttacking>(field.monster));
    c.happen(field);
    EXPECT_FALSE(field.fires()) << c.reason;
    EXPECT_TRUE(field.world.isEnabled<GunStopShootTag>(field.gun)) << c.reason;
    EXPECT_FALSE(field.world.isEnabled<MonsterAttacking>(field.monster)) << c.reason;
  }
}

TEST(MonsterAttack, MeleeHitsOncePerCycle) {
  MonsterFixture field;
  const Entity monster = field.monster({1.9f, 0, 0});
  field.component<LocalTransform>(monster).scale = 4;
  field.component<MonsterTarget>(monster) = {true, vec3(0)};
  field.world.put(
      monster, MonsterAttackTag{.Mode = EMonsterAttackMode::Melee, .Range = 1, .BulletId = 1, .Delay = 0.25f, .Cd = 1});
  const auto blows = [&] { return field.list<BulletCreateBuffer>().size(); };
  field.frames<MonsterAttackSystem>(16);
  EXPECT_EQ(blows(), 0u);
  field.frame<MonsterAttackSystem>();
  EXPECT_EQ(blows(), 1u);
  field.frames<MonsterAttackSystem>(65);
  EXPECT_EQ(blows(), 2u);
  EXPECT_EQ(field.component<List<HybridEvent>>(monster).size(), 1u) << "the view is notified once per attack";

  field.position(monster).x = 2.1f; // out of range: the cycle is finished first
  field.frames<MonsterAttackSystem>(30);
  EXPECT_TRUE(field.world.isEnabled<MonsterAttacking>(monster));
  field.frames<MonsterAttackSystem>(30);
  EXPECT_FALSE(field.world.isEnabled<MonsterAttacking>(monster));
  EXPECT_EQ(field.component<List<HybridEvent>>(monster).back().Event, EHybridEvent::MonsterExitAtk);
}

// ---- Hits and bars

TEST(MonsterHit, FlashShakeAndSquashFade) {
  MonsterFixture field;
  const Entity monster = field.monster({}), frozen = field.monster({}), steady = field.monster({});
  field.component<CreatureProperties>(frozen).InFreeze = true;
  field.world.setEnabled<DisableHitForceTag>(steady, true);
  for (const Entity hit : {monster, frozen, steady}) field.world.setEnabled<EnterHitTag>(hit, true);
  std::vector<float> shakes;
  for (int i = 0; i < 60; ++i) {
    field.frame<MonsterHitSystem, MonsterUpdateBlendSystem>(1 / 60.0f);
    field.singleton<GlobalTime>().Time += 1 / 60.0f;
    if (const float shake = field.component<MonsterHitData>(monster).ResultLocalPos.x) shakes.push_back(shake);
    if (i == 0) {
      EXPECT_FLOAT_EQ(field.component<MonsterHitData>(monster).ResultLocalScale.x, 0.7f);
    }
    if (i == 0) {
      EXPECT_GT(field.component<MatBlend>(monster).Value, 0.9f);
    }
  }
  ASSERT_EQ(shakes.size(), 5u);
  const float expected[] = {-0.117f, 0.083f, -0.05f, 0.017f, 0.017f};
  for (int i = 0; i < 5; ++i) EXPECT_NEAR(shakes[i], expected[i], 0.001f);
  EXPECT_NEAR(field.component<MonsterHitData>(monster).ResultLocalScale.y, 1, 0.001f);
  EXPECT_EQ(field.component<MatBlend>(monster).Value, 0);
  EXPECT_EQ(field.component<MatBlend>(frozen).Value, 0) << "frozen monsters do not flash";
  EXPECT_NE(field.component<MonsterHitData>(frozen).HitScaleX, 0);
  EXPECT_EQ(field.component<MonsterHitData>(steady).HitScaleX, 0);
  EXPECT_FALSE(field.world.isEnabled<EnterHitTag>(steady));
}

// A boss that loses its bar has to stay alive, because its death must be counted.
TEST(MonsterBars, FollowMonsterWhichOutlivesThem) {
  MonsterFixture field;
  const Entity boss = field.monster({3, 4, 0}, ETeamId::Monster, ECreatureType::Boss);
  field.component<LocalTransform>(boss).scale = 2;
  field.component<CreatureProperties>(boss).CurHp = 7.5f;
  const Entity bar = field.world.create({});
  field.world.put(bar, LocalTransform{});
  field.world.put(bar, MatProgressFill{});
  field.world.put(boss, ProgressBarComponent{bar});
  field.frame<MonsterHudSyncSystem>();
  EXPECT_EQ(field.position(bar), vec3(3, 5, 0));
  EXPECT_FLOAT_EQ(field.component<MatProgressFill>(bar).Value, 0.25f);

  field.world.destroy(bar);
  field.frame<MonsterHudSyncSystem>();
  EXPECT_FALSE(field.world.isEnabled<ProgressBarComponent>(boss));
  EXPECT_FALSE(field.world.pendingDestroy(boss));
}

// ---- Death

struct Dying : MonsterFixture {
  Entity monster;
  Dying() {
    monster = MonsterFixture::monster({2, 0, 0});
    auto& properties = component<MonsterProperties>(monster);
    properties.SpawnPointId = 5;
    properties.DynamicGoldDropProb = 0.5f;
    world.put(monster, EnterDieTag{});
  }
  template<class... More> void live(int count) {
    frames<MonsterDeadSystem, MonsterBeforeDestroySystem, MonsterDelayDieSystem, MonsterDestroySystem,
           EntityDestroySystem, More...>(count);
  }
};

TEST(MonsterDeath, DropsAppearAfterViewHasFinished) {
  Dying field;
  for (int i = 0; i < 8; ++i) field.world.append(field.monster, MonsterDropInfo{.ItemId = 10 + i, .ItemCount = 1});
  field.world.append(field.monster, MonsterDropInfo{.IsExp = true, .ItemId = 99, .ItemCount = 1});
  field.live(1);
  EXPECT_TRUE(field.component<CreatureProperties>(field.monster).InDead);
  EXPECT_EQ(field.component<List<HybridEvent>>(field.monster).back().Event, EHybridEvent::Dead);
  ASSERT_EQ(field.list<MonsterDieEvent>().size(), 1u);
  EXPECT_EQ(field.list<MonsterDieEvent>()[0].SpawnPointId, 5);

  field.world.setEnabled<EnterDieTag>(field.monster, true); // a monster dies only once
  field.live(10);
  EXPECT_EQ(field.list<MonsterDieEvent>().size(), 1u);
  EXPECT_TRUE(field.list<DropItemCreateBuffer>().empty());

  field.world.setEnabled<MonsterBeforeDestroy>(field.monster, true);
  field.live(1);
  const auto& items = field.list<DropItemCreateBuffer>();
  ASSERT_EQ(items.size(), 8u);
  EXPECT_EQ(items[0].Pos, vec3(2, 0, 0));
  EXPECT_NEAR(glm::distance(items[1].Pos, vec3(2, 1.5f, 0)), 0, 1e-5f);
  EXPECT_NEAR(glm::distance(items[7].Pos, vec3(2, 3, 0)), 0, 1e-5f);
  ASSERT_EQ(field.list<DynamicGoldDropEvents>().size(), 1u);
  EXPECT_NEAR(glm::distance(field.list<DynamicGoldDropEvents>()[0].Pos, vec3(3.5f, 2.598f, 0)), 0, 0.001f);
  field.live(3);
  EXPECT_FALSE(field.world.alive(field.monster));
}

// A daily challenge is won after three dead bosses, so late hits must not count one boss twice.
TEST(MonsterDeath, BossIsCountedOnce) {
  MonsterFixture field;
  const Entity boss = field.monster({3, 0, 0}, ETeamId::Monster, ECreatureType::Boss);
  for (int i = 0; i < 8; ++i) {
    field.hit(boss, 99, field.hero);
    field.frames(1);
  }
  EXPECT_TRUE(field.creature(boss).InDead);
  EXPECT_EQ(field.singleton<GlobalData>().KillBoss, 1);
}

TEST(MonsterDeath, CorpseWithoutViewIsRemovedAfterTimeout) {
  Dying field;
  EXPECT_NEAR((framesUntil<MonsterDeadSystem, MonsterDestroySystem, EntityDestroySystem>(
                  field, [&] { return !field.world.alive(field.monster); })),
              2 * 64 + 2, 2);
  EXPECT_TRUE(field.list<DynamicGoldDropEvents>().empty());
}

TEST(MonsterDeath, ExpiredLifetimeLeavesNoDrops) {
  Dying field;
  const Entity shortLived = field.MonsterFixture::monster({});
  field.component<MonsterProperties>(shortLived).DynamicGoldDropProb = 1;
  field.world.put(shortLived, MonsterDelayDestroy{.DelayTime = 1});
  field.live(63);
  EXPECT_FALSE(field.component<CreatureProperties>(shortLived).InDead);
  field.live(3);
  EXPECT_TRUE(field.component<CreatureProperties>(shortLived).InDead);
  field.world.setEnabled<MonsterBeforeDestroy>(shortLived, true);
  field.live(1);
  EXPECT_TRUE(field.list<DynamicGoldDropEvents>().empty());
}

TEST(MonsterDeath, SummonDeathNotifiesItsMaster) {
  Dying field;
  field.world.put(field.monster, SummonParent{1, field.hero});
  field.world.put(field.monster, MonsterAroundMove{.CircleId = 2});
  field.live(1);
  const CreatureEvents& event = field.component<List<CreatureEvents>>(field.hero).back();
  EXPECT_TRUE(event.Type == ECreatureEvent::SummonEntitiesDie && event.EntityValue == field.monster &&
              event.Param1 == 1 && event.Param2 == 0 && event.Param3 == 2);
}

} // namespace
