// Tests of whole battles: the same input gives the same result, nothing remains of a closed battle, and dead monsters
// stay until their death animation ends.
#include "tests/game/combat/presentation/battle_fixture.h"

#include "engine/base/maths.h"
#include "game/combat/hero/skills/skill_helper.h"
#include "game/shell/move_stick.h"

#include <gtest/gtest.h>

using namespace Combat;

namespace {

// Plays 30 s of walking in circles and shooting. Returns a hash of the final state.
uint64_t playBattle() {
  BattleFixture battle(2, 100);
  MoveStick::Mode = EMoveJoyMode::Walk;
  MoveStick::Percent = 1;
  for (int i = 0; i < 60; ++i) {
    MoveStick::Direction = {cosine(static_cast<float>(i)), sine(static_cast<float>(i))};
    battle.runSeconds(0.5f);
    DataTransfer::ToLobbyEvents.clear();
  }
  MoveStick::Mode = EMoveJoyMode::None;
  EXPECT_GT(battle.world.singleton<DynamicExpData>()->TotalDropExp, 0) << "nothing died";
  return battle.stateHash();
}

TEST(WholeBattle, RepeatsExactlyAndLeavesNothing) {
  const ErrorLog errors;
  const uint64_t first = playBattle();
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
  EXPECT_EQ(playBattle(), first);
  EXPECT_EQ(tree.nodeCount(), nodes);
  EXPECT_EQ(errors.lines, std::vector<std::string>());
}

TEST(WholeBattle, RemovesMonstersAfterDeathAnimation) {
  BattleFixture battle;
  const Entity visible = battle.addMonster({3, 8, 0}), hidden = battle.addMonster({-3, 8, 0});
  battle.viewOf(hidden)->node.setActive(false);
  battle.kill(visible);
  battle.kill(hidden);
  battle.runFrames(6);
  EXPECT_FALSE(battle.world.alive(hidden)) << "a hidden view has no death animation";
  EXPECT_TRUE(battle.world.alive(visible));
  battle.runSeconds(0.4f);
  EXPECT_FALSE(battle.world.alive(visible));
}

TEST(WholeBattle, ContinuesWithoutMissingViewAndLogsOnce) {
  BattleFixture battle;
  CacheProperties& rows = *battle.world.singleton<CacheProperties>();
  rows.ResourceConfig.add({.Id = 424242});
  rows.MonsterConfig.add({.Id = 4242, .Scale = 1, .HpFac = 1, .AtkFac = 1, .ResId = 424242});
  const ErrorLog errors;
  const Entity first = battle.addMonster({3, 8, 0}, 10, 4242);
  battle.addMonster({-3, 8, 0}, 10, 4242);
  EXPECT_EQ(errors.lines.size(), 1u);
  battle.kill(first);
  battle.runFrames(6);
  EXPECT_FALSE(battle.world.alive(first)) << "without a view there is no death animation to wait for";
}

// The skill adds a cat that scratches attackers. Casting it repeatedly while nothing hits the hero must not add further
// cats.
TEST(WholeBattle, RecastCatSkillStrikesBackOnce) {
  constexpr int kLapCat = 6101;
  BattleFixture battle;
  const Entity enemy = battle.addMonster({1, 0, 0});
  const auto creature = [&](Entity entity) -> CreatureProperties& {
    return *battle.world.get<CreatureProperties>(entity);
  };
  creature(battle.hero).DisableShoot = true;
  SkillHelper::AddSkill(battle.world, battle.hero, kLapCat, creature(battle.hero).AtkValue, {});
  battle.runFrames(5);
  const auto castSkill = [&] {
    battle.world.each<SkillTag>([](SkillTag& skill) {
      if (skill.Id == kLapCat) skill.CreateTime = -100, skill.CdTimer = 0;
    });
    battle.runFrames(10);
  };
  const auto scratchDamage = [&] {
    const float before = creature(enemy).CurHp;
    battle.world.append(battle.hero, DamageBuffer{.Damage = 1, .Attacker = enemy});
    battle.runSeconds(2); // longer than the hero is invulnerable after a hit
    return before - creature(enemy).CurHp;
  };
  castSkill();
  const float firstDamage = scratchDamage();
  EXPECT_GT(firstDamage, 0);
  castSkill(), castSkill(), castSkill();
  EXPECT_EQ(scratchDamage(), firstDamage);
}

} // namespace
