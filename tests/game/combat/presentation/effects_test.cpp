// Tests of visual effects, their animations and damage numbers, without the nodes that display them.
#include "tests/game/combat/arena.h"

#include "game/combat/presentation/damage_number_helper.h"
#include "game/combat/presentation/systems.h"
#include "game/combat/world/requests.h"
#include "game/shell/x_game_setting.h"

#include <gtest/gtest.h>

using namespace Combat;

namespace {

// Each test gets a new arena with one hero and one monster five units to the right. The arena must
// stay the first member, because the initialisers of both entities use it.
struct EffectSystems : testing::Test {
  Arena arena;
  Entity hero = arena.addHero(), monster = arena.addMonster({5, 0, 0});

  // Creates an effect without waiting for the next frame.
  Entity createEffect(EffectCreateBuffer request) {
    // Overwrites any resource the test gave, so requests can leave it out.
    request.ResourceId = Arena::kResource;
    const Entity effect = FactoryHelper::CreateEffects(arena.world, request);
    // The new effect is still waiting in the command buffer initEnd. Playing it back here lets
    // tests read and change the effect before the first frame.
    arena.world.playBack(arena.world.initEnd);
    return effect;
  }
  // An entity that is marked for destruction already counts as gone, so tests don't depend on when
  // the world really removes it.
  bool isAlive(Entity effect) { return arena.world.alive(effect) && !arena.world.pendingDestroy(effect); }
};

TEST_F(EffectSystems, EndsEffectsAfterTheirLifetime) {
  // The four effects differ in what limits them: hit has neither loop nor delay, lasting loops
  // without a delay, brief loops but has a delay of 0.5 s, and frozen has the same delay but is
  // linked to the monster.
  const Entity hit = createEffect({}), lasting = createEffect({.IsLoop = true}),
               brief = createEffect({.DelayDestroy = 0.5f, .IsLoop = true}),
               frozen = createEffect({.DelayDestroy = 0.5f, .Link = monster});
  arena.singleton<GlobalTime>().InPause = true;
  arena.runSeconds(5);
  EXPECT_TRUE(isAlive(hit) && isAlive(brief)) << "a pause stops the lifetime of effects";
  arena.singleton<GlobalTime>().InPause = false;
  // Brief has no link, so its 0.5 s run out during the next 0.6 s. The time of frozen must stand
  // still, as its link points to a monster.
  arena.singleton<GlobalMonsterPause>().InMonsterPause = true;
  arena.singleton<GlobalMonsterPause>().ContTime = 100;
  arena.runSeconds(0.6f);
  EXPECT_TRUE(isAlive(hit) && !isAlive(brief) && isAlive(frozen))
      << "a monster pause stops the effects of monsters, too";
  // Now frozen gets its first 0.6 s, more than its delay of 0.5 s. Hit wasn't held up by the
  // monster pause, so it has run for 1.2 s in total. Lasting has no limit and must survive.
  arena.singleton<GlobalMonsterPause>().InMonsterPause = false;
  arena.runSeconds(0.6f);
  EXPECT_TRUE(!isAlive(hit) && !isAlive(frozen) && isAlive(lasting));
}

TEST_F(EffectSystems, RemovesEffectWithItsCreature) {
  // A looping effect without a delay doesn't end by itself, so its removal below can only come
  // from the death of the linked creature.
  const Entity effect = createEffect({.IsLoop = true, .Link = monster});
  arena.runFrames(2);
  EXPECT_TRUE(isAlive(effect));
  arena.creature(monster).InDead = true;
  arena.runFrames(1);
  EXPECT_FALSE(isAlive(effect));
}

TEST_F(EffectSystems, RemovesEffectsById) {
  // Both effects have the same parent and differ only in their Uid, so a removal that went by
  // parent would also take the second one.
  const Entity removed = createEffect({.Uid = 7, .Parent = monster, .IsLoop = true}),
               kept = createEffect({.Uid = 8, .Parent = monster, .IsLoop = true});
  // The ids 0 and 99 belong to neither effect. They surround the valid id 7 to show that a request
  // without a match doesn't block the others.
  for (const uint32_t uid : {0u, 7u, 99u}) arena.world.append(monster, DestroyEffectChild{uid});
  arena.runFrames(1);
  EXPECT_TRUE(!isAlive(removed) && isAlive(kept));
  // The list is checked after some more frames, so a request may wait a little for its effect but
  // must not stay forever.
  arena.runFrames(5);
  EXPECT_TRUE(arena.component<List<DestroyEffectChild>>(monster).empty()) << "requests for unknown ids are dropped";
}

TEST_F(EffectSystems, TurnsEffectWithItsCreature) {
  const Entity effect = createEffect({.AutoFlip = true, .Parent = monster, .IsLoop = true});
  // Only the direction of the creature changes. The effect has to pick it up within one frame and
  // pass it on to its material.
  arena.creature(monster).MoveForward = {-1, 0, 0};
  arena.runFrames(1);
  EXPECT_TRUE(arena.component<MatCommon>(effect).InLeft);
}

TEST_F(EffectSystems, PlaysRequestedAnimations) {
  // All four loop, so none of them ends before its animation has been checked.
  const Entity growing = createEffect({.ScaleAni = {true, 3, 0.5f}, .IsLoop = true}),
               following = createEffect({.FollowData = {true, monster, 2}, .IsLoop = true}),
               beam = createEffect({.Scale = 0.0001f,
                                    .StretchData = {.Enable = true, .TargetPos = {0, 4, 0}, .Time = 0.5f, .Width = 2},
                                    .IsLoop = true}),
               swinging = createEffect({.RotateData = {.Enable = true, .Speed = 180, .Radius = 2}, .IsLoop = true});
  // One second is longer than the 0.5 s of the scaling and of the beam. The other two depend on
  // the exact time: following covers 2 units per second × 1 s towards the monster and so reaches
  // (2, 0, 0), and swinging turns by 180° × 1 s.
  arena.runSeconds(1);
  EXPECT_NEAR(arena.component<LocalTransform>(growing).scale, 3, 0.1f);
  // A finished animation must remove its component.
  EXPECT_FALSE(arena.world.get<EntityScaleAnimation>(growing));
  EXPECT_NEAR(glm::distance(arena.position(following), {2, 0, 0}), 0, 0.05f);
  // The beam reaches from its start to the target and repeats its texture every two units.
  const LocalTransform& transform = arena.component<LocalTransform>(beam);
  // The beam is centred between its ends. With a length of 4 its centre lies at y = 2, and 2 - 4 /
  // 2 gives the start at 0. The texture repeats 4 / 2 = 2 times.
  EXPECT_NEAR(transform.scale, 4, 0.2f);
  EXPECT_NEAR(transform.position.y - transform.scale / 2, 0, 0.01f);
  EXPECT_NEAR(arena.component<MatOffsetTile>(beam).Tile.x, 2, 0.1f);
  // The effect has made half a turn around a point two units behind its start.
  EXPECT_NEAR(glm::distance(arena.position(swinging), {0, -4, 0}), 0, 0.15f);
}

TEST(DamageNumberText, AbbreviatesByLanguage) {
  const auto displayedText = [](int number) {
    // The position of a character in this string is its glyph index, for example 10 for "+", 26
    // for "K" and 43 for "万". The order must match the indices that the helper returns.
    constexpr std::u32string_view cells = U"0123456789+-./%*ABCDEFGHIJKLMNOPQRSTUVWXYZ,万亿萬億만억";
    std::u32string text;
    // The glyphs arrive from right to left, so each one goes to the front: K, 2, ".", 1 becomes
    // "1.2K".
    for (const int glyph : DamageNumberHelper::GetIndexByNumber(number)) text.insert(text.begin(), cells[glyph]);
    return text;
  };
  const auto expectText = [&](std::string_view language, int number, const char32_t* shown) {
    XGameSetting::LanguageBranch = language;
    EXPECT_EQ(displayedText(number), shown) << language << " " << number;
  };
  // Digits after the first decimal are cut off, not rounded: 999,999 gives 999.9K instead of
  // 1000.0K. The largest int must still fit, and the sign is dropped.
  const std::pair<int, const char32_t*> cases[] = {{0, U"0"},
                                                   {999, U"999"},
                                                   {1000, U"1.0K"},
                                                   {1234, U"1.2K"},
                                                   {999'999, U"999.9K"},
                                                   {1'300'000, U"1.3M"},
                                                   {2'000'000, U"2.0M"},
                                                   {2'147'483'647, U"2.1B"},
                                                   {-25, U"25"}};
  for (const auto& [number, shown] : cases) expectText("en_US", number, shown);
  expectText("de_DE", 1234, U"1,2K");
  // These languages group by 10,000 and 100,000,000 instead of by thousands, so 9876 stays whole
  // and 12,345 / 10,000 gives 1.2. The Korean 9.9999 is cut to 9.9, too.
  expectText("zh_CN", 9876, U"9876");
  expectText("zh_CN", 12'345, U"1.2万");
  expectText("zh_TW", 234'567'890, U"2.3億");
  expectText("ko_KR", 99'999, U"9.9만");
  // The language is global and outlives this test. A later test counts the glyphs of "1.2K" and
  // would fail with another language.
  XGameSetting::LanguageBranch = "en_US";
  clearFrameMemory();
}

TEST_F(EffectSystems, StylesNumberByHitKind) {
  using Hit = CreateDamageNumberBuffer;
  // The victim matters as well as the hit: a critical hit is red on the hero but yellow on a
  // monster. A super critical hit also sets IsCrit, and its style must win over the one for
  // critical hits.
  struct {
    Entity victim;
    Hit hit;
    float size;
    vec4 color;
  } const cases[] = {{hero, {.IsDodge = true}, 1.2f, {1, 1, 0, 1}},
                     {monster, {.Value = 5, .IsCure = true}, 1.2f, {0, 1, 0, 1}},
                     {hero, {.Value = 5, .IsCrit = true}, 1.5f, {1, 0, 0, 1}},
                     {monster, {.Value = 5, .IsCrit = true, .IsSuperCrit = true}, 2, {1, 0.5f, 0, 1}},
                     {monster, {.Value = 5, .IsCrit = true}, 1.5f, {1, 1, 0, 1}},
                     {monster, {.Value = 5, .Type = ENumberType::Fire}, 1.1f, {1, 0.5f, 0, 1}}};
  for (const auto& c : cases) {
    arena.world.append(c.victim, c.hit);
    // Runs just this system and plays back its commands, so the request stays in the list of the
    // global entity. A whole frame would already turn it into a number.
    CreatureDamageNumberSystem::run(arena.world);
    arena.world.playBack(arena.world.frameEnd);
    auto& requests = arena.component<List<DamageNumberCreateBuffer>>(GlobalEntity(arena.world));
    // The monster is hit in several cases, so a single request also proves that earlier hits
    // aren't shown again.
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_EQ(requests[0].ToScale, c.size);
    EXPECT_EQ(requests[0].Color, c.color);
    EXPECT_LE(glm::distance(requests[0].Position, arena.position(c.victim)), 0.6f);
    requests.clear();
  }
}

TEST_F(EffectSystems, AnimatesAndRemovesNumbers) {
  // Counts the entities that exist without a number. Reaching the same count at the end proves
  // that the glyphs have gone together with their number.
  const int before = arena.count<LocalTransform>();
  arena.sendRequest(DamageNumberCreateBuffer{.Number = 1234, .ToScale = 1.1f, .FlyDir = {-3, 5, 0}});
  arena.runFrames(1);
  const Entity number = arena.world.singletonEntity<DamageNumberProperties>();
  EXPECT_EQ(arena.component<Children>(number).size(), 4u) << "1.2K";
  arena.runSeconds(0.35f);
  EXPECT_NEAR(arena.component<LocalTransform>(number).scale, 2, 1e-5f);
  // FlyDir points left and up. The limits only demand a minimum distance in that direction, not an
  // exact path.
  EXPECT_LT(arena.position(number).x, -0.4f);
  EXPECT_GT(arena.position(number).y, 1.5f);
  arena.runSeconds(0.5f);
  EXPECT_EQ(arena.count<LocalTransform>(), before);
}

TEST_F(EffectSystems, KeepsNumbersOfQuickHitsReadable) {
  // All requests use the same default position, so the numbers would cover each other if nothing
  // moved them apart. The six steps take 0.3 s in total, which is short enough for the first
  // number to still exist at the end.
  for (int i = 0; i < 6; ++i) {
    arena.sendRequest(DamageNumberCreateBuffer{.Number = 40, .ToScale = 1.1f});
    arena.runSeconds(0.05f);
  }
  std::vector<vec2> positions;
  arena.world.each<DamageNumberProperties, LocalTransform>(
      [&](const DamageNumberProperties& number, const LocalTransform& transform) {
        // The shift that keeps numbers apart is stored beside the transform, so both are needed to
        // get the place where a number appears.
        positions.push_back(vec2(transform.position) + number.DisplayOffset);
      });
  ASSERT_EQ(positions.size(), 6u);
  for (std::size_t i = 0; i < positions.size(); ++i)
    for (std::size_t j = 0; j < i; ++j) {
      // Two numbers are readable if they are far enough apart on one axis. With the same x, a
      // distance of 0.35 in y is enough.
      const vec2 distance = glm::abs(positions[i] - positions[j]);
      EXPECT_TRUE(distance.x > 0.45f || distance.y > 0.3f) << i << " hides " << j;
    }
}

} // namespace
