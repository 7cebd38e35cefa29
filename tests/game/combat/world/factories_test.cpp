// Tests of the factories: systems that create entities from requests.
#include "game/combat/actors/bullets.h"
#include "game/combat/presentation/views.h"
#include "game/combat/world/systems.h"
#include "game/shell/data_transfer.h"
#include "tests/game/combat/arena.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <array>

using namespace Combat;

namespace {

// Queues a request in the list of type R on the global entity, so the type of the argument alone
// picks the list. Nothing is created here: the caller has to run the initialisation or a frame
// afterwards.
template<class R> void sendRequest(Arena& arena, R request) {
  arena.world.append(GlobalEntity(arena.world), std::move(request));
}

TEST(MonsterFactory, ScalesMonsterByCreatureType) {
  Arena arena;
  // With a row scale of 1, the scale expected below is the bare factor of the creature type.
  // SkillWithScale is set so that ScaleWithSkill differs between the types too.
  arena.config().MonsterConfig.add(
      {.Id = 7, .Scale = 1, .HpFac = 2, .AtkFac = 3, .ResId = Arena::kResource, .SkillWithScale = true});
  arena.addHero();
  arena.world.singleton<GlobalData>()->MonsterProps.BaseHp = 10;
  const struct {
    ECreatureType type;
    float scale, repelFactor, skillScale;
  } cases[] = {{ECreatureType::Small, 1, 1, 1},
               {ECreatureType::Elite, 2.5f, 0.75f, 1.5f},
               {ECreatureType::Boss, 3.5f, 0.05f, 2}};
  for (const auto& c : cases) {
    const Entity monster = arena.addMonster({5, 0, 0}, 4, c.type, 7);
    const CreatureProperties& creature = arena.creature(monster);
    EXPECT_EQ(arena.world.get<LocalTransform>(monster)->scale, c.scale);
    // 80 is 10 * 2 * 4: BaseHp, the row's HpFac and the factor passed to addMonster. The creature
    // type has no part in it, so the three cases share this value.
    EXPECT_EQ(creature.MaxHp, 80);
    EXPECT_EQ(creature.AtkValue.Atk, 3);
    EXPECT_EQ(creature.RepelDistFactor, c.repelFactor);
    EXPECT_EQ(creature.ScaleWithSkill, c.skillScale);
    // The cases share one arena and the boss comes last. The tag is therefore checked to be off
    // after the small and the elite monster and on once a boss has been created.
    EXPECT_EQ(arena.world.isEnabled<GlobalClearMonsterTag>(GlobalEntity(arena.world)), c.type == ECreatureType::Boss);
  }
}

TEST(MonsterFactory, PlacesGroupsInRings) {
  Arena arena;
  arena.addHero();
  // One request with a count of 8 stands for eight monsters around BornPos. Eight is enough to
  // fill the centre and the first ring and to start the second.
  sendRequest(arena, CreateMonsterBuffer{.MonsterId = Arena::kMonster, .BornPos = {20, 0, 0}, .HpFac = 1, .Count = 8});
  RunInitialisation(arena.world, arena.frameTime);
  std::vector<vec3> positions;
  // Collects the positions in the order in which the world visits the monsters, so the indices
  // below rely on that being the order of creation.
  arena.world.each<MonsterProperties>([&](MonsterProperties& monster) { positions.push_back(monster.BornPos); });
  ASSERT_EQ(positions.size(), 8u);
  // Index 0 is the centre itself. Index 1 lies 1 unit above it and index 7 lies 2 units above it,
  // so the first ring takes the indices 1 to 6.
  EXPECT_EQ(positions[0], vec3(20, 0, 0));
  EXPECT_EQ(positions[1], vec3(20, 1, 0));
  EXPECT_EQ(positions[7], vec3(20, 2, 0));
}

// The monster pause stops all monsters, but not the hero's summons. A monster frozen by a buff stays stopped when the
// pause ends.
TEST(MonsterPause, StopsMonstersButNotSummons) {
  Arena arena;
  const Entity hero = arena.addHero();
  GlobalMonsterPause& monsterPause = *arena.world.singleton<GlobalMonsterPause>();
  monsterPause = {.InMonsterPause = true, .ContTime = 0.5f};
  const Entity monster = arena.addMonster({5, 0, 0});
  // The parent is what makes this monster a summon of the hero. Its monster id is the ordinary one
  // of the arena, so the id can't be the reason why the pause spares it.
  sendRequest(arena, SummonMonsterCreateBuffer{.MonsterId = Arena::kMonster, .Parent = hero, .BornPos = {-5, 0, 0}});
  arena.runFrames();
  // The summon exists only after the frame has handled the request, and the hero's list is where
  // its entity can be found.
  const Entity summon = (*arena.world.get<List<SummonEntities>>(hero))[0].Value;
  const auto speed = [&](Entity entity) { return arena.world.get<MatCommon>(entity)->FpsFactor; };
  EXPECT_EQ(speed(monster), 0);
  EXPECT_EQ(speed(summon), 1);

  GlobalTime& time = *arena.world.singleton<GlobalTime>();
  const float before = time.Time;
  // InPause is the state of the battle, while PauseTag announces the change to it. Both are set
  // here by hand to pause the whole battle, the summon included.
  time.InPause = time.PauseTag = true;
  arena.runSeconds(1);
  EXPECT_EQ(time.Time, before);
  EXPECT_EQ(speed(summon), 0);
  // The battle is resumed and paused again between two frames, so it has to stay paused.
  time.PauseTag = time.UnpauseTag = true;
  // Both tags are set while InPause is still true. The state has to win over the order in which
  // the tags are handled, or the summon would start moving again.
  arena.runFrames();
  EXPECT_EQ(speed(summon), 0);
  time.InPause = false;
  time.UnpauseTag = true;
  arena.runFrames();
  // The battle was paused for 1 second, longer than the 0.5 seconds of the monster pause. The
  // monster is still stopped, so the monster pause doesn't run down while the battle is paused.
  EXPECT_EQ(speed(monster), 0);
  arena.creature(monster).InFreeze = true;
  // This second monster has no freeze. It shows that the monster pause has really ended after 0.6
  // seconds, so that the first one can be standing still only because of InFreeze.
  const Entity other = arena.addMonster({7, 0, 0});
  arena.runSeconds(0.6f);
  EXPECT_EQ(speed(monster), 0);
  EXPECT_EQ(speed(other), 1);
}

// The guns, buffs, skills, bars and effects of a monster must be destroyed with it.
TEST(MonsterFactory, DestroysOwnedEntitiesWithMonster) {
  Arena arena;
  // The row gives a monster a gun through its attack and a skill through Skill1, so that it owns
  // several kinds of entities. Attack parameters are floats, hence the cast of the gun id.
  arena.config().MonsterConfig.add({.Id = 7,
                                    .Scale = 1,
                                    .CollisionDamageInterval = 1,
                                    .Attack = {EMonsterAttackMode::Shoot, float(Arena::kGun), 20},
                                    .HpFac = 1,
                                    .AtkFac = 1,
                                    .ResId = Arena::kResource,
                                    .Skill1 = 9});
  arena.config().SkillConfig.add({.Id = 9, .Trigger = {ESkillTrigger::OnHit}});
  // The duration of 60 seconds is far longer than the test runs. A buff that is gone at the end
  // must have been removed with its monster and can't have expired.
  arena.config().BuffConfig.add(
      {.Id = 7, .Duration = 60, .LayerLimit = 2, .EffectId = Arena::kResource, .BuffType = ::BuffType::Spore});
  const Entity hero = arena.addHero({}, Arena::kGun, 1000);
  // Gives the hero a second to get its own gun, view and other entities, so that they are part of
  // the count taken before the monsters arrive.
  arena.runSeconds(1);
  const auto entityCounts = [&] {
    // The checks below use the positions in this array: 1 is guns, 2 is buffs and 3 is skills.
    // Position 0 counts whatever has a transform, which also covers bars and effects.
    return std::array{arena.count<LocalTransform>(), arena.count<GunProperties>(), arena.count<BuffProperties>(),
                      arena.count<SkillTag>(), arena.count<BulletProperties>()};
  };
  const auto before = entityCounts();
  std::vector<Entity> monsters;
  for (int i = 0; i < 10; ++i) monsters.push_back(arena.addMonster({5, float(i), 0}, 100, ECreatureType::Elite, 7));
  for (const Entity monster : monsters) arena.requestBuff(monster, 7, hero);
  arena.runSeconds(2);
  // These three checks keep the test from passing for nothing: the monsters must have owned guns,
  // buffs and skills before their removal can prove anything.
  EXPECT_GT(entityCounts()[1], before[1]);
  EXPECT_GT(entityCounts()[2], before[2]);
  EXPECT_GT(entityCounts()[3], before[3]);
  for (const Entity monster : monsters) arena.hit(monster, 1000, hero);
  // Six seconds leave time for the deaths to play out and for bullets and effects still on their
  // way to end, because the comparison demands exactly the old counts.
  arena.runSeconds(6);
  EXPECT_EQ(entityCounts(), before);
}

TEST(MonsterFactory, ReportsSummonCountOncePerFrame) {
  Arena arena;
  const Entity hero = arena.addHero();
  // The three requests are queued before the frame runs, so one frame handles them together. The
  // expected result is a single notice with the final count 3, not the series 1, 2, 3.
  for (int i = 0; i < 3; ++i)
    sendRequest(arena, SummonMonsterCreateBuffer{
                           .MonsterId = Arena::kMonster, .Parent = hero, .BornPos = {float(5 + i), 0, 0}});
  arena.runFrames();
  std::vector<double> counts;
  for (const UIUpdateBuffer& notice : *arena.world.get<List<UIUpdateBuffer>>(hero))
    if (notice.Type == EEventCommand::SummonsCount) counts.push_back(notice.Param1);
  EXPECT_EQ(counts, std::vector<double>{3});
}

TEST(BulletFactory, UsesRowValuesAsDefaults) {
  Arena arena;
  arena.config().BulletConfig.add({.Id = 7,
                                   .ResourceId = Arena::kResource,
                                   .Scale = 1,
                                   .Dist = 6,
                                   .Velocity = 1,
                                   .PenetratingCount = -1,
                                   .BounceCount = 1,
                                   .DamageClass = EDamageType::Range});
  const Entity hero = arena.addHero(), gun = arena.creature(hero).EquipGun;
  // Both modifiers add 2. The row has a bounce count of 1 and a penetrating count of -1, so the
  // test can tell a count that accepts the bonus from one that refuses it.
  arena.addModifier(hero, {.BuffType = ::BuffType::BulletBounce, .AddValue = 2});
  arena.addModifier(hero, {.BuffType = ::BuffType::BulletPenetratingCount, .AddValue = 2});
  const auto shoot = [&](BulletCreateBuffer shot) {
    shot.BulletId = 7;
    shot.ShootPos = {0, 20, 0};
    shot.Direction = {0, 1, 0};
    shot.ParentCreature = hero;
    FactoryHelper::CreateBullet(arena.world, shot);
    Entity bullet;
    // CreateBullet only records the new entity in the initEnd commands, so the bullet can't be
    // found until they are played back.
    arena.world.playBack(arena.world.initEnd);
    // Keeps the last bullet visited. The first bullet still exists during the second call, so this
    // relies on the newer one being visited later.
    arena.world.each<BulletProperties>([&](Entity entity, BulletProperties&) { bullet = entity; });
    return bullet;
  };
  const Entity fromGun = shoot({.Gun = gun, .ExtraPenetrationCount = 1});
  // The row's 1 plus the modifier's 2 gives 3 bounces. The penetrating count ends at 1, which is
  // just the extra count of the request: neither the -1 nor the 2 is added to it.
  EXPECT_EQ(arena.world.get<BulletRunningData>(fromGun)->MaxBounceCount, 3);
  EXPECT_EQ(arena.world.get<BulletRunningData>(fromGun)->MaxPenetratingCount, 1)
      << "a count of -1 gets no bonus from buffs";
  EXPECT_EQ(arena.world.get<BulletProperties>(fromGun)->DamageType, EDamageType::Range);
  EXPECT_EQ(arena.world.get<BulletDirectMove>(fromGun)->MaxDist, 6);
  // A bullet without the component and one with the component disabled both count as not
  // splitting.
  EXPECT_FALSE(arena.world.get<BulletSplit>(fromGun) && arena.world.isEnabled<BulletSplit>(fromGun));

  // This shot has no gun and a forced target. The bounce count stays at the row's 1 without the
  // hero's bonus, the damage type of the request replaces the row's Range, the distance is 10
  // instead of 6, and no view is linked.
  const Entity forced = shoot({.DamageType = EDamageType::Element, .ForceHitCreature = hero});
  EXPECT_EQ(arena.world.get<BulletRunningData>(forced)->MaxBounceCount, 1);
  EXPECT_EQ(arena.world.get<BulletProperties>(forced)->DamageType, EDamageType::Element);
  EXPECT_EQ(arena.world.get<BulletDirectMove>(forced)->MaxDist, 10);
  EXPECT_FALSE(arena.world.get<HybridLinkTag>(forced));
}

TEST(EffectFactory, LimitsEffectsOfAGroup) {
  Arena arena;
  arena.addHero();
  // Runs a frame first, so that effects which come with the hero are in the starting count and
  // don't distort the difference.
  arena.runFrames();
  const int before = arena.count<EffectProperties>();
  for (int i = 0; i < 80; ++i) sendRequest(arena, EffectCreateBuffer{.ResourceId = 1, .LimitGroup = 1});
  for (int i = 0; i < 80; ++i) sendRequest(arena, EffectCreateBuffer{.ResourceId = 1, .LimitGroup = 3});
  arena.runFrames();
  // Both groups get 80 requests in the same frame. Group 1 stops at 51, while group 3 gets its
  // full 80, so the limit depends on the group and one group doesn't use up the room of another.
  EXPECT_EQ(arena.count<EffectProperties>() - before, 51 + 80);
}

// The auto-fire skill may request the removal of effect 0, which means "no effect". Other effects without an id also
// have the id 0, but must not be removed.
TEST(EffectFactory, CancelsRequestsOnlyByNonzeroId) {
  Arena arena;
  const Entity hero = arena.addHero();
  arena.runFrames();
  const int before = arena.count<EffectProperties>();
  // The removals are queued before the effects with these ids exist. They have to cancel creation
  // requests that wait in the same frame.
  for (const uint32_t uid : {0u, 8u}) arena.world.append(hero, DestroyEffectChild{uid});
  for (const uint32_t uid : {0u, 8u, 9u})
    sendRequest(arena, EffectCreateBuffer{.Uid = uid, .ResourceId = 1, .Parent = hero});
  arena.runFrames();
  // Of the ids 0, 8 and 9, only 8 is cancelled, which leaves two effects.
  EXPECT_EQ(arena.count<EffectProperties>() - before, 2);
  // The removal request for id 8 applied only to the first effect.
  sendRequest(arena, EffectCreateBuffer{.Uid = 8, .ResourceId = 1, .Parent = hero});
  arena.runFrames();
  EXPECT_EQ(arena.count<EffectProperties>() - before, 3);
}

TEST(DropFactory, RestoresSavedDropsInFull) {
  // The largest amount still fits into an int. With fewer than 500 drops, at least one of them has
  // to carry more than 4 million, so the amount must be spread over the drops instead of being cut
  // off.
  for (const int savedAmount : {1, 500, 2'000'000'000}) {
    Arena arena;
    arena.addHero();
    arena.world.singleton<GlobalData>()->StartDropExp = savedAmount;
    arena.world.singleton<GlobalData>()->StartDropGold = savedAmount;
    const auto total = [&] {
      // The drop requests are recorded in the frameEnd commands and reach the list only when these
      // are played back.
      arena.world.playBack(arena.world.frameEnd);
      auto& drops = *arena.world.get<List<DropItemCreateBuffer>>(GlobalEntity(arena.world));
      EXPECT_LT(drops.size(), 500u);
      // The sum has 64 bits, so that a wrong total above the int range shows as a wrong number and
      // doesn't overflow.
      int64_t sum = 0;
      for (const DropItemCreateBuffer& drop : drops) sum += drop.DynamicParam1;
      // Empties the list, or the gold total would also include the experience drops.
      drops.clear();
      return sum;
    };
    FactoryDropItemSystem::DropStartExp(arena.world, {});
    EXPECT_EQ(total(), savedAmount);
    FactoryDropItemSystem::DropStartGold(arena.world, {});
    EXPECT_EQ(total(), savedAmount);
  }
}

TEST(BuffFactory, AddsOnePerFrameAndDiscardsSurplus) {
  Arena arena;
  arena.config().BuffConfig.add({.Id = 7, .Duration = 5, .LayerLimit = 2, .BuffType = ::BuffType::MoveSpeed});
  arena.config().BuffConfig.add({.Id = 8, .Duration = 5, .LayerLimit = 1, .BuffType = ::BuffType::Dodge});
  arena.addHero();
  const Entity monster = arena.addMonster({5, 0, 0});
  // Requests 100 times the same buff and then once another, so that the last request can be
  // recognised by its id.
  for (int i = 0; i < 100; ++i) arena.requestBuff(monster, 7);
  arena.requestBuff(monster, 8);
  arena.runFrames();
  EXPECT_TRUE(BuffHelper::CheckHasBuffId(arena.world, 8, monster)); // the newest request is handled first
  EXPECT_FALSE(BuffHelper::CheckHasBuffId(arena.world, 7, monster));
  // Of 101 requests one was handled and at most 3 may remain, so at least 97 were thrown away. One
  // request for buff 7 has to survive this, because the next frame must add that buff.
  EXPECT_LE(arena.world.get<List<CreateBuffData>>(GlobalEntity(arena.world))->size(), 3u);
  arena.runFrames();
  EXPECT_TRUE(BuffHelper::CheckHasBuffId(arena.world, 7, monster));
}

TEST(DamageNumberFactory, CreatesGlyphsFromRequest) {
  Arena arena;
  arena.addHero();
  // The first glyph list is the one expected for a miss, the second the one expected in front of a
  // melt number.
  arena.config().NumberIndexCache = {{{28, 24, 34, 34}}, {{28, 20, 27, 35}}};
  // A miss shows its word without the number 7. 999 is written in full, but 1234 is shortened to
  // the digits 1 and 2 with two extra glyphs. Prefix mark 1 gives glyph 10 in front, and suffix
  // mark 5 gives glyph 14 at the end.
  const struct {
    DamageNumberCreateBuffer request;
    std::vector<int> glyphs;
  } cases[] = {
      {{.Number = 7, .IsMiss = true}, {28, 24, 34, 34}},
      {{.Number = 999}, {9, 9, 9}},
      {{.Number = 1234}, {1, 12, 2, 26}},
      {{.Number = 50, .PrefixMark = 1}, {10, 5, 0}},
      {{.Number = 12, .SuffixMark = 5}, {1, 2, 14}},
      {{.Number = 3, .IsMelt = true}, {28, 20, 27, 35, 71, 3}},
  };
  for (const auto& c : cases) {
    FactoryHelper::CreateDamageNumber(arena.world, c.request);
    arena.world.playBack(arena.world.initEnd);
    std::vector<int> glyphs;
    std::vector<Entity> glyphEntities;
    // Reads the glyphs in the order of the visit, which has to match their order in the number.
    // The entities are only noted here and destroyed after the loop, so that the world doesn't
    // change while it is being visited.
    arena.world.each<DamageNumberChildTag, HybridLinkTag>([&](Entity entity, HybridLinkTag& view) {
      glyphs.push_back(view.Tile);
      glyphEntities.push_back(entity);
    });
    EXPECT_EQ(glyphs, c.glyphs) << c.request.Number;
    // Without this, the next case would also collect the glyphs of this one.
    for (const Entity glyph : glyphEntities) arena.world.destroy(glyph);
  }
}

} // namespace
