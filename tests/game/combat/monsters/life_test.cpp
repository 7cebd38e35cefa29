/*
 * Follows monsters from their set-up through attacks and hits to death. Each test builds its own
 * world in a fixture, changes components directly, runs frames and then checks components and
 * request lists. Apart from BossIsCountedOnce, the tests name the systems that a frame runs, so
 * they set tags such as EnterHitTag or MonsterBeforeDestroy by hand, and lists can gather entries
 * over several frames. Expected frame counts rest on 64 frames per second, unless a test passes
 * its own frame length.
 */
#include "game/combat/actors/guns.h"
#include "game/combat/monsters/systems.h"
#include "game/combat/world/systems.h"
#include "tests/game/combat/monsters/monster_fixture.h"

#include <gtest/gtest.h>

using namespace Combat;

namespace {

// Returns the number of frames that ran before the condition held. It is checked ahead of each
// frame, so 0 means that it held from the start. After 1000 frames the method gives up and returns
// -1.
template<class... Systems> int framesUntil(MonsterFixture& field, auto happened) {
  for (int i = 0; i < 1000; ++i) {
    if (happened()) return i;
    field.runFrame<Systems...>();
  }
  return -1;
}

// ---- Set-up of new monsters

struct NewMonsterFixture : MonsterFixture {
  // A test changes this row before it calls createMonster, which copies it into the configuration.
  MonsterTypeConfig typeRow{.Id = ECreatureType::Small};
  NewMonsterFixture() {
    auto& cache = config();
    for (const auto& [id, action] : {std::pair{1, EDropItemAction::AddHp},
                                     {2, EDropItemAction::AddExp},
                                     {3, EDropItemAction::Magnet},
                                     {22, EDropItemAction::DailyBox2}})
      cache.DropItemConfig.add({.Id = id, .Action = action});
    // The words get the ids 1 to 4. Words 1 and 2 share a group, so a monster can have just one of
    // them. Word 2 is disabled in summons and word 3 for bosses. An elite can thus get three words
    // and a boss two.
    const struct {
      int group;
      bool disableBoss, disableInSummon;
    } affixes[] = {{1, false, false}, {1, false, true}, {2, true, false}, {0, false, false}};
    for (int i = 0; i < 4; ++i)
      cache.MonsterWordConfig.add(
          {i + 1, 100 + i, affixes[i].group, 1, affixes[i].disableBoss, affixes[i].disableInSummon});
    singleton<GlobalData>().CityLevel = 1;
  }
  Entity createMonster(ECreatureType creatureType = ECreatureType::Small) {
    config().MonsterTypeConfig.add(typeRow);
    return addMonster({}, ETeamId::Monster, creatureType);
  }
};

TEST(MonsterSetUp, PicksDropsByWeight) {
  // A drop consists of item, weight and count. In the first case the weights are 0 and 5, so item
  // 2 is certain, with a count of 3. The others yield nothing: a weight of 0, a magnet, an empty
  // list, and item 77, which has no row.
  const struct {
    std::vector<DropInfo> drops;
    int item;
  } cases[] = {{{{1, 0, 1}, {2, 5, 3}}, 2}, {{{1, 0, 1}}, 0}, {{{3, 1, 1}}, 0}, {{}, 0}, {{{77, 1, 1}}, 0}};
  for (const auto& c : cases) {
    NewMonsterFixture field;
    field.typeRow.Drop1 = c.drops;
    const Entity monster = field.createMonster();
    const uint32_t before = field.singleton<RandomSeeds>().state;
    field.runFrame<MonsterInitialSystem>();
    // Even a list whose only weight is 0 uses up a random number. An empty list doesn't touch the
    // generator.
    EXPECT_EQ(field.singleton<RandomSeeds>().state == before, c.drops.empty());
    const auto& drops = field.component<List<MonsterDropInfo>>(monster);
    ASSERT_EQ(drops.size(), c.item ? 1u : 0u);
    if (c.item) {
      EXPECT_TRUE(drops[0].IsExp && drops[0].ItemId == c.item && drops[0].ItemCount == 3);
    }
    EXPECT_EQ(field.world.get<MonsterInitTag>(monster), nullptr);
  }
}

TEST(MonsterSetUp, SummonsInheritWordsOfElites) {
  NewMonsterFixture field;
  field.singleton<GlobalData>().EliteWordCount = 4;
  const Entity elite = field.createMonster(ECreatureType::Elite);
  field.runFrame<MonsterInitialSystem>();
  const auto& affixes = field.component<List<MonsterWordBuffer>>(elite);
  ASSERT_EQ(affixes.size(), 3u) << "never two words of one group";
  EXPECT_EQ(field.component<List<HybridEvent>>(elite)[0].Param3, affixes[2].Value);
  EXPECT_EQ(field.list<ProgressBarCreateBuffer>().size(), 1u);

  // Replaces the random choice between words 1 and 2, so that the elite surely has the word that
  // is disabled in summons.
  field.component<List<MonsterWordBuffer>>(elite) = {{2}, {4}};
  const std::size_t skills = field.list<CreateSkillBuffer>().size();
  EXPECT_EQ(skills, 3u);
  const Entity summon = field.addMonster({}, ETeamId::Monster, ECreatureType::Elite);
  field.world.put(summon, SummonParent{1, elite});
  field.runFrame<MonsterInitialSystem>();
  EXPECT_TRUE(field.component<List<MonsterWordBuffer>>(summon).empty());
  // The view is told the elite's first word, 2, although that word gives the summon no skill. Only
  // word 4 adds one. The elite's three requests are still in the list, so the total is 4.
  EXPECT_EQ(field.component<List<HybridEvent>>(summon)[0].Param1, 2);
  EXPECT_EQ(field.list<CreateSkillBuffer>().size(), skills + 1) << "the first word is not for summons";
}

TEST(MonsterSetUp, MissionBuffsAddShieldsAndBossWords) {
  NewMonsterFixture field;
  field.singleton<GlobalData>().Type = EChallengeType::Daily;
  // The buff belongs to the hero but acts on new monsters. Its FloatParam of 12.9 arrives as 12,
  // because the fraction is cut off.
  field.world.append(
      field.hero,
      BuffData{.BuffType = BuffType::MissionBuff_MonsterShield, .AddFactor = 0.5f, .AddValue = 7, .FloatParam = 12.9f});
  const Entity boss = field.createMonster(ECreatureType::Boss),
               fence = field.addMonster({}, ETeamId::Monster, ECreatureType::Fence);
  field.component<MonsterProperties>(boss).DailyBossId = 2;
  field.runFrame<MonsterInitialSystem>();
  ASSERT_EQ(field.component<List<CreatureEvents>>(boss).size(), 1u);
  const CreatureEvents& shield = field.component<List<CreatureEvents>>(boss)[0];
  EXPECT_TRUE(shield.Type == ECreatureEvent::AddShield && shield.Param1 == 7 && shield.Param2 == 0.5f &&
              shield.Param3 == 12);
  EXPECT_TRUE(field.component<List<CreatureEvents>>(fence).empty());
  EXPECT_EQ(field.component<List<MonsterDropInfo>>(boss)[0].ItemId, 22);
  EXPECT_TRUE(field.component<List<HybridEvent>>(boss).empty()) << "no words without their buff";

  field.world.append(field.hero, BuffData{.BuffType = BuffType::MissionBuff_BossWord, .AddFactor = 9});
  // The system has removed the tag. Putting it back makes the boss count as new, so that its words
  // are chosen with the buff present.
  field.world.put(boss, MonsterInitTag{});
  field.runFrame<MonsterInitialSystem>();
  EXPECT_EQ(field.component<List<MonsterWordBuffer>>(boss).size(), 2u) << "one group, and one word not for bosses";
}

// ---- Attacks

struct ShootingMonsterFixture : MonsterFixture {
  Entity monster, gun;
  ShootingMonsterFixture() {
    monster = MonsterFixture::addMonster({3, 0, 0});
    gun = world.create(singleton<GlobalTemplates>().Gun);
    world.put(gun, GunProperties{.Master = monster});
    component<CreatureProperties>(monster).EquipGun = gun;
    component<CreatureMuzzleLocal>(monster).Value = {0.5f, 0, 0};
    // The target at the origin is 3 away from the monster and thus within the range of 4.
    component<MonsterTarget>(monster) = {true, vec3(0)};
    world.put(monster, MonsterAttackTag{.Mode = EMonsterAttackMode::Shoot, .Range = 4});
  }
  // Runs one frame of the attack system and returns whether the gun fires afterwards.
  bool isFiring() {
    runFrame<MonsterAttackSystem>();
    // The events gather over the frames, so the last one tells the gun's present state. If the
    // attack system merely stopped sending events, the last would still say InShoot and the gun
    // would count as firing.
    const auto& events = component<List<GunEvents>>(gun);
    return !events.empty() && events.back().InShoot;
  }
};

// A gun keeps firing until it is stopped, so everything that keeps a monster from shooting has to stop its gun.
TEST(MonsterAttack, GunStopsWhenMonsterCannotShoot) {
  const struct {
    const char* reason;
    void (*cause)(ShootingMonsterFixture&);
  } cases[] = {
      {"out of range", [](ShootingMonsterFixture& s) { s.position(s.monster).x = 5; }},
      {"reload", [](ShootingMonsterFixture& s) { s.component<GunProperties>(s.gun).InReload = true; }},
      {"death", [](ShootingMonsterFixture& s) { s.component<CreatureProperties>(s.monster).InDead = true; }},
      {"ice", [](ShootingMonsterFixture& s) { s.component<CreatureProperties>(s.monster).InFreeze = true; }},
      {"no target", [](ShootingMonsterFixture& s) { s.component<MonsterTarget>(s.monster).HasTarget = false; }},
  };
  for (const auto& c : cases) {
    ShootingMonsterFixture field;
    EXPECT_TRUE(field.isFiring());
    EXPECT_EQ(field.component<List<GunEvents>>(field.gun).back().Dir, vec3(-1, 0, 0));
    EXPECT_TRUE(field.world.isEnabled<GunStartShootTag>(field.gun) &&
                field.world.isEnabled<MonsterAttacking>(field.monster));
    c.cause(field);
    EXPECT_FALSE(field.isFiring()) << c.reason;
    EXPECT_TRUE(field.world.isEnabled<GunStopShootTag>(field.gun)) << c.reason;
    EXPECT_FALSE(field.world.isEnabled<MonsterAttacking>(field.monster)) << c.reason;
  }
}

TEST(MonsterAttack, MeleeHitsOncePerCycle) {
  MonsterFixture field;
  const Entity monster = field.addMonster({1.9f, 0, 0});
  field.component<LocalTransform>(monster).scale = 4;
  field.component<MonsterTarget>(monster) = {true, vec3(0)};
  field.world.put(
      monster, MonsterAttackTag{.Mode = EMonsterAttackMode::Melee, .Range = 1, .BulletId = 1, .Delay = 0.25f, .Cd = 1});
  const auto meleeHitCount = [&] { return field.list<BulletCreateBuffer>().size(); };
  // The delay of 0.25 s is 16 frames, so the hit comes in the 17th. The cooldown of 1 s, or 64
  // frames, counts from the start of a cycle. This puts the second hit near frame 81, within the
  // 82 that have run by then.
  field.runFrames<MonsterAttackSystem>(16);
  EXPECT_EQ(meleeHitCount(), 0u);
  field.runFrame<MonsterAttackSystem>();
  EXPECT_EQ(meleeHitCount(), 1u);
  field.runFrames<MonsterAttackSystem>(65);
  EXPECT_EQ(meleeHitCount(), 2u);
  EXPECT_EQ(field.component<List<HybridEvent>>(monster).size(), 1u) << "the view is notified once per attack";

  field.position(monster).x = 2.1f; // the target is out of range, but the monster first finishes its attack
  // The second cycle starts near frame 65 and ends near 129. The monster is thus still attacking
  // after 82 + 30 = 112 frames and has stopped after 142.
  field.runFrames<MonsterAttackSystem>(30);
  EXPECT_TRUE(field.world.isEnabled<MonsterAttacking>(monster));
  field.runFrames<MonsterAttackSystem>(30);
  EXPECT_FALSE(field.world.isEnabled<MonsterAttacking>(monster));
  EXPECT_EQ(field.component<List<HybridEvent>>(monster).back().Event, EHybridEvent::MonsterExitAtk);
}

// ---- Hits and hit point bars

TEST(MonsterHit, FlashShakeAndSquashFade) {
  MonsterFixture field;
  const Entity monster = field.addMonster({}), frozen = field.addMonster({}), unshakable = field.addMonster({});
  field.component<CreatureProperties>(frozen).InFreeze = true;
  field.world.setEnabled<DisableHitForceTag>(unshakable, true);
  for (const Entity hit : {monster, frozen, unshakable}) field.world.setEnabled<EnterHitTag>(hit, true);
  std::vector<float> shakes;
  for (int i = 0; i < 60; ++i) {
    field.runFrame<MonsterHitSystem, MonsterUpdateBlendSystem>(1 / 60.0f);
    field.singleton<GlobalTime>().Time += 1 / 60.0f;
    // Records a shake only while it isn't 0, so the number of entries is the length of the shake
    // in frames.
    if (const float shake = field.component<MonsterHitData>(monster).ResultLocalPos.x) shakes.push_back(shake);
    if (i == 0) {
      EXPECT_FLOAT_EQ(field.component<MonsterHitData>(monster).ResultLocalScale.x, 0.7f);
    }
    if (i == 0) {
      EXPECT_GT(field.component<MatBlend>(monster).Value, 0.9f);
    }
  }
  ASSERT_EQ(shakes.size(), 5u);
  // The shake swings from side to side, grows weaker and is over after 5 frames, about 0.08 s.
  const float expected[] = {-0.117f, 0.083f, -0.05f, 0.017f, 0.017f};
  for (int i = 0; i < 5; ++i) EXPECT_NEAR(shakes[i], expected[i], 0.001f);
  EXPECT_NEAR(field.component<MonsterHitData>(monster).ResultLocalScale.y, 1, 0.001f);
  EXPECT_EQ(field.component<MatBlend>(monster).Value, 0);
  EXPECT_EQ(field.component<MatBlend>(frozen).Value, 0) << "frozen monsters do not flash";
  // Ice suppresses the flash but leaves HitScaleX. DisableHitForceTag keeps HitScaleX at 0, yet
  // the hit is still used up.
  EXPECT_NE(field.component<MonsterHitData>(frozen).HitScaleX, 0);
  EXPECT_EQ(field.component<MonsterHitData>(unshakable).HitScaleX, 0);
  EXPECT_FALSE(field.world.isEnabled<EnterHitTag>(unshakable));
}

// Destroying a boss's hit point bar must not destroy the boss: the mission still has to count its death.
TEST(MonsterBars, FollowMonsterWhichOutlivesThem) {
  MonsterFixture field;
  const Entity boss = field.addMonster({3, 4, 0}, ETeamId::Monster, ECreatureType::Boss);
  field.component<LocalTransform>(boss).scale = 2;
  // A quarter of the boss's 30 hit points, which the bar has to show as 0.25.
  field.component<CreatureProperties>(boss).CurHp = 7.5f;
  const Entity bar = field.world.create({});
  field.world.put(bar, LocalTransform{});
  field.world.put(bar, MatProgressFill{});
  field.world.put(boss, ProgressBarComponent{bar});
  field.runFrame<MonsterHudSyncSystem>();
  EXPECT_EQ(field.position(bar), vec3(3, 5, 0));
  EXPECT_FLOAT_EQ(field.component<MatProgressFill>(bar).Value, 0.25f);

  // The boss still refers to the destroyed bar. The system has to disable that reference and leave
  // the boss itself alone.
  field.world.destroy(bar);
  field.runFrame<MonsterHudSyncSystem>();
  EXPECT_FALSE(field.world.isEnabled<ProgressBarComponent>(boss));
  EXPECT_FALSE(field.world.pendingDestroy(boss));
}

// ---- Death

struct DyingMonsterFixture : MonsterFixture {
  Entity monster;
  DyingMonsterFixture() {
    monster = MonsterFixture::addMonster({2, 0, 0});
    auto& properties = component<MonsterProperties>(monster);
    properties.SpawnPointId = 5;
    properties.DynamicGoldDropProb = 0.5f;
    world.put(monster, EnterDieTag{});
  }
  template<class... MoreSystems> void runDeathSystems(int count) {
    runFrames<MonsterDeadSystem, MonsterBeforeDestroySystem, MonsterDelayDieSystem, MonsterDestroySystem,
              EntityDestroySystem, MoreSystems...>(count);
  }
};

TEST(MonsterDeath, DropsAppearAfterViewHasFinished) {
  DyingMonsterFixture field;
  for (int i = 0; i < 8; ++i) field.world.append(field.monster, MonsterDropInfo{.ItemId = 10 + i, .ItemCount = 1});
  field.world.append(field.monster, MonsterDropInfo{.IsExp = true, .ItemId = 99, .ItemCount = 1});
  field.runDeathSystems(1);
  EXPECT_TRUE(field.component<CreatureProperties>(field.monster).InDead);
  EXPECT_EQ(field.component<List<HybridEvent>>(field.monster).back().Event, EHybridEvent::Dead);
  ASSERT_EQ(field.list<MonsterDieEvent>().size(), 1u);
  EXPECT_EQ(field.list<MonsterDieEvent>()[0].SpawnPointId, 5);

  field.world.setEnabled<EnterDieTag>(field.monster, true); // a monster dies only once
  field.runDeathSystems(10);
  EXPECT_EQ(field.list<MonsterDieEvent>().size(), 1u);
  EXPECT_TRUE(field.list<DropItemCreateBuffer>().empty());

  // Stands for the view's signal that it has finished. Until then, the drops are held back.
  field.world.setEnabled<MonsterBeforeDestroy>(field.monster, true);
  field.runDeathSystems(1);
  const auto& items = field.list<DropItemCreateBuffer>();
  ASSERT_EQ(items.size(), 8u);
  // Drops spread in rings around the monster at (2, 0). Item 0 lies in the centre, items 1 to 6 on
  // a ring of radius 1.5, and item 7 begins the ring of radius 3. Both rings start at the top. The
  // gold takes the next place, 30 degrees clockwise: (2 + 3 * 0.5, 3 * 0.866) = (3.5, 2.598).
  EXPECT_EQ(items[0].Pos, vec3(2, 0, 0));
  EXPECT_NEAR(glm::distance(items[1].Pos, vec3(2, 1.5f, 0)), 0, 1e-5f);
  EXPECT_NEAR(glm::distance(items[7].Pos, vec3(2, 3, 0)), 0, 1e-5f);
  ASSERT_EQ(field.list<DynamicGoldDropEvents>().size(), 1u);
  EXPECT_NEAR(glm::distance(field.list<DynamicGoldDropEvents>()[0].Pos, vec3(3.5f, 2.598f, 0)), 0, 0.001f);
  field.runDeathSystems(3);
  EXPECT_FALSE(field.world.alive(field.monster));
}

// A daily challenge is won after three dead bosses, so late hits must not count one boss twice.
TEST(MonsterDeath, BossIsCountedOnce) {
  MonsterFixture field;
  const Entity boss = field.addMonster({3, 0, 0}, ETeamId::Monster, ECreatureType::Boss);
  // The later hits reach a boss that is already dead but not yet removed.
  for (int i = 0; i < 8; ++i) {
    field.hit(boss, 99, field.hero);
    field.runFrames(1);
  }
  EXPECT_TRUE(field.creature(boss).InDead);
  EXPECT_EQ(field.singleton<GlobalData>().KillBoss, 1);
}

TEST(MonsterDeath, CorpseWithoutViewIsRemovedAfterTimeout) {
  DyingMonsterFixture field;
  // MonsterBeforeDestroy is never enabled, so the corpse goes by timeout: 2 s are 128 frames, plus
  // about 2 until the entity is gone. The extra parentheses keep the macro from splitting the call
  // at the commas between the template arguments.
  EXPECT_NEAR((framesUntil<MonsterDeadSystem, MonsterDestroySystem, EntityDestroySystem>(
                  field, [&] { return !field.world.alive(field.monster); })),
              2 * 64 + 2, 2);
  EXPECT_TRUE(field.list<DynamicGoldDropEvents>().empty());
}

TEST(MonsterDeath, ExpiredLifetimeLeavesNoDrops) {
  DyingMonsterFixture field;
  const Entity shortLived = field.MonsterFixture::addMonster({});
  // With a probability of 1, the empty list at the end can't be mere luck.
  field.component<MonsterProperties>(shortLived).DynamicGoldDropProb = 1;
  field.world.put(shortLived, MonsterDelayDestroy{.DelayTime = 1});
  // 63 frames are just short of the lifetime of 1 s, and 66 are past it.
  field.runDeathSystems(63);
  EXPECT_FALSE(field.component<CreatureProperties>(shortLived).InDead);
  field.runDeathSystems(3);
  EXPECT_TRUE(field.component<CreatureProperties>(shortLived).InDead);
  field.world.setEnabled<MonsterBeforeDestroy>(shortLived, true);
  field.runDeathSystems(1);
  // The fixture's own monster dies in this test too, but it doesn't get MonsterBeforeDestroy, and
  // the 67 frames are fewer than its timeout of 128. So it adds no gold either.
  EXPECT_TRUE(field.list<DynamicGoldDropEvents>().empty());
}

TEST(MonsterDeath, SummonDeathNotifiesItsMaster) {
  DyingMonsterFixture field;
  field.world.put(field.monster, SummonParent{1, field.hero});
  field.world.put(field.monster, MonsterAroundMove{.CircleId = 2});
  field.runDeathSystems(1);
  const CreatureEvents& event = field.component<List<CreatureEvents>>(field.hero).back();
  // Param1 repeats the first value of SummonParent, and Param3 the CircleId.
  EXPECT_TRUE(event.Type == ECreatureEvent::SummonEntitiesDie && event.EntityValue == field.monster &&
              event.Param1 == 1 && event.Param2 == 0 && event.Param3 == 2);
}

} // namespace
