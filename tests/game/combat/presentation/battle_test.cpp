// Whole battles: they are repeatable, leave nothing behind, and wait for the animations of their views.
#include "tests/game/combat/presentation/battle_fixture.h"

#include "engine/base/maths.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/shell/move_stick.h"

#include <gtest/gtest.h>

using namespace Combat;

namespace {

// Plays 30 s of walking in circles and shooting. Returns a hash of the final state.
uint64_t playAround() {
  BattleFixture stage(2, 100);
  MoveStick::Mode = EMoveJoyMode::Walk;
  MoveStick::Percent = 1;
  for (int i = 0; i < 60; ++i) {
    MoveStick::Direction = {cosine(static_cast<float>(i)), sine(static_cast<float>(i))};
    stage.seconds(0.5f);
    DataTransfer::ToLobbyEvents.clear();
  }
  MoveStick::Mode = EMoveJoyMode::None;
  EXPECT_GT(stage.world.singleton<DynamicExpData>()->TotalDropExp, 0) << "nothing died";
  return stage.stateHash();
}

TEST(WholeBattle, RepeatsExactlyAndLeavesNothing) {
  const ErrorLog errors;
  const uint64_t first = playAround();
  World& world = BattleWorld();
  const int nodes = tree.nodeCount();
  int entities = 0;
  world.each<Present<LocalTransform>>([&](auto&) { ++entities; });
  world.each<Present<HybridTransform>>([&](auto&) { ++entities; });
  EXPECT_EQ(entities, 0);
  EXPECT_FALSE(world.singletonEntity<GlobalTemplates>());
  EXPECT_TRUE(world.singletonEntity<CacheProperties>()) << "the configuration is read once a run";

  device().info.width = 540; // a smaller window with the same aspect ratio
  device().info.height = 1080;
  EXPECT_EQ(playAround(), first);
  EXPECT_EQ(tree.nodeCount(), nodes);
  EXPECT_EQ(errors.lines, std::vector<std::string>());
}

TEST(WholeBattle, RemovesMonstersAfterDeathAnimation) {
  BattleFixture stage;
  const Entity seen = stage.monster({3, 8, 0}), hidden = stage.monster({-3, 8, 0});
  stage.viewOf(hidden)->node.setActive(false);
  stage.kill(seen);
  stage.kill(hidden);
  stage.frames(6);
  EXPECT_FALSE(stage.world.alive(hidden)) << "a hidden view has no death animation";
  EXPECT_TRUE(stage.world.alive(seen));
  stage.seconds(0.4f);
  EXPECT_FALSE(stage.world.alive(seen));
}

TEST(WholeBattle, ContinuesWithoutMissingViewAndLogsOnce) {
  BattleFixture stage;
  CacheProperties& rows = *stage.world.singleton<CacheProperties>();
  rows.ResourceConfig.add({.Id = 424242});
  rows.MonsterConfig.add({.Id = 4242, .Scale = 1, .HpFac = 1, .AtkFac = 1, .ResId = 424242});
  const ErrorLog errors;
  const Entity first = stage.monster({3, 8, 0}, 10, 4242);
  stage.monster({-3, 8, 0}, 10, 4242);
  EXPECT_EQ(errors.lines.size(), 1u);
  stage.kill(first);
  stage.frames(6);
  EXPECT_FALSE(stage.world.alive(first)) << "without a view there is no death animation to wait for";
}

// The skill adds a cat that scratches attackers. Casting it repeatedly while nothing hits the hero must not add further
// cats.
TEST(WholeBattle, RecastCatSkillStrikesBackOnce) {
  constexpr int kLapCat = 6101;
  BattleFixture stage;
  const Entity enemy = stage.monster({1, 0, 0});
  const auto creature = [&](Entity entity) -> CreatureProperties& {
    return *stage.world.get<CreatureProperties>(entity);
  };
  creature(stage.hero).DisableShoot = true;
  SkillHelper::AddSkill(stage.world, stage.hero, kLapCat, creature(stage.hero).AtkValue, {});
  stage.frames(5);
  const auto castSkill = [&] {
    stage.world.each<SkillTag>([](SkillTag& skill) {
      if (skill.Id == kLapCat) skill.CreateTime = -100, skill.CdTimer = 0;
    });
    stage.frames(10);
  };
  const auto scratchDamage = [&] {
    const float before = creature(enemy).CurHp;
    stage.world.append(stage.hero, DamageBuffer{.Damage = 1, .Attacker = enemy});
    stage.seconds(2); // longer than the hero is invulnerable after a hit
    return before - creature(enemy).CurHp;
  };
  castSkill();
  const float once = scratchDamage();
  EXPECT_GT(once, 0);
  castSkill(), castSkill(), castSkill();
  EXPECT_EQ(scratchDamage(), once);
}

} // namespace
