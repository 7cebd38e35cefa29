/*
 * Follows buffs from the request to their removal, with the arena's systems running. A request
 * creates a buff entity with BuffProperties, which in turn puts BuffData or BuffDotDamage rows on
 * the creature it affects. The tests fill in the configuration first, then apply buffs and let
 * time pass, and check that the rows, the layers and the entity appear and vanish together.
 */
#include "tests/game/combat/arena.h"

#include "game/combat/actors/buff_helper.h"

#include <gmock/gmock.h>

using namespace Combat;

namespace {

struct BuffSystems : testing::Test {
  // The hero and the enemy are created in this arena, so it has to be declared before them.
  Arena arena;
  Entity hero = arena.addHero(vec3(0), 0);
  Entity enemy = arena.addMonster({3, 0, 0}, 100);

  // Runs a frame so that the request has been handled on return. With contTime left at 0, the buff
  // lasts for the Duration of its row.
  void apply(int id, Entity creature, float contTime = 0) {
    arena.sendRequest(CreateBuffData{creature, id, hero, contTime});
    arena.runFrames();
  }
  // Counts the rows of all buffs and those appended by a test, not the rows of one buff.
  std::size_t modifierCount(Entity creature) { return arena.component<List<BuffData>>(creature).size(); }
  int layerCount(int id, Entity creature) { return BuffHelper::GetBuffLayer(arena.world, id, creature); }
  float totalFactor(Entity creature, ::BuffType type) {
    return BuffHelper::GetBuffResult(arena.world, creature, type).AddFactor;
  }
};

TEST_F(BuffSystems, LayersStackToLimitAndExpireTogether) {
  arena.config().BuffConfig.add(
      {.Id = 1, .Duration = 1, .LayerLimit = 3, .BuffType = ::BuffType::HurtFactor, .Param1 = 0.5});
  for (int i = 0; i < 4; ++i) apply(1, enemy);
  EXPECT_EQ(layerCount(1, enemy), 3);
  // The fourth request adds no layer, so the sum is 3 * 0.5.
  EXPECT_FLOAT_EQ(totalFactor(enemy, ::BuffType::HurtFactor), 1.5f);
  arena.runSeconds(1); // the last request restarted the duration
  EXPECT_EQ(modifierCount(enemy), 3u);
  arena.runSeconds(0.25f);
  // The layers don't run out one by one: the whole buff ends, and its entity goes with it.
  EXPECT_EQ(modifierCount(enemy), 0u);
  EXPECT_EQ(layerCount(1, enemy), 0);
  EXPECT_EQ(arena.count<BuffProperties>(), 0);
}

// Applies a buff again in each of the frames around its expiry. No modifier may remain afterwards. The second request
// may only be lost in the one frame in which the old buff is being removed.
TEST_F(BuffSystems, ReapplyingAroundExpiryLeavesNoRows) {
  arena.config().BuffConfig.add(
      {.Id = 1, .Duration = 0.4f, .LayerLimit = 5, .BuffType = ::BuffType::HurtFactor, .Param1 = 1});
  int lostRequests = 0;
  for (int waitFrames = 28; waitFrames < 38; ++waitFrames) {
    apply(1, enemy);
    arena.runFrames(waitFrames);
    apply(1, enemy);
    arena.runFrames(3);
    // After three frames the second request should have produced a row; if there is none, it was
    // lost.
    lostRequests += modifierCount(enemy) == 0;
    // This is far longer than the duration of 0.4 s, so a row that is still there belongs to no
    // running buff. It also gives the next round a clean start.
    arena.runSeconds(2);
    ASSERT_EQ(modifierCount(enemy), 0u) << "applied again after " << waitFrames << " frames";
  }
  EXPECT_LE(lostRequests, 1);
}

TEST_F(BuffSystems, RemovalBeforeStartLeavesNoRows) {
  arena.config().BuffConfig.add({.Id = 1, .BuffType = ::BuffType::HurtFactor, .Param1 = 1});
  // The pause keeps the buff from starting, so that the removal reaches it between its creation
  // and its first effect.
  arena.singleton<GlobalTime>().InPause = true;
  apply(1, enemy);
  BuffHelper::RemoveBuffById(arena.world, 1, enemy);
  arena.runFrames();
  arena.singleton<GlobalTime>().InPause = false;
  arena.runFrames(3);
  EXPECT_EQ(modifierCount(enemy), 0u);
}

TEST_F(BuffSystems, ImmunityAndCooldownBlockDebuffs) {
  arena.config().BuffConfig.add(
      {.Id = 1, .Duration = 1, .BuffType = ::BuffType::HurtFactor, .IsDebuff = 1, .Param1 = 1});
  // AddValue is the cool-down in seconds. The row is appended directly, so it doesn't expire
  // during the test.
  arena.world.append(enemy, BuffData{.BuffType = ::BuffType::DebuffCd, .AddValue = 2});
  apply(1, enemy);
  EXPECT_TRUE(BuffHelper::CheckHasBuffId(arena.world, 1, enemy));
  arena.runSeconds(2); // the debuff has ended, but the cool-down of 2 s still blocks a new one
  apply(1, enemy);
  EXPECT_FALSE(BuffHelper::CheckHasBuffId(arena.world, 1, enemy));
  arena.runSeconds(2);
  apply(1, enemy);
  EXPECT_TRUE(BuffHelper::CheckHasBuffId(arena.world, 1, enemy));

  // A new monster is used because the cool-down of the first one could also block the debuff.
  const Entity immune = arena.addMonster({5, 0, 0}, 100);
  // CheckInt1 holds the type of buff that is refused, not the Id of a row.
  arena.world.append(
      immune, BuffData{.BuffType = ::BuffType::ImmuneBuffType, .CheckInt1 = static_cast<int>(::BuffType::HurtFactor)});
  apply(1, immune);
  EXPECT_FALSE(BuffHelper::CheckHasBuffId(arena.world, 1, immune));
}

TEST_F(BuffSystems, DamageOverTimeGrowsWithLayers) {
  arena.config().BuffConfig.add(
      {.Id = 20, .Duration = 3, .LayerLimit = 2, .BuffType = ::BuffType::FireDot, .Param2 = 2, .Param3 = 0.5});
  apply(20, enemy);
  const float singleLayerDamage = arena.component<List<BuffDotDamage>>(enemy)[0].Damage;
  EXPECT_GT(singleLayerDamage, 0);
  apply(20, enemy);
  // A second layer raises the damage of the existing row instead of adding another row.
  ASSERT_EQ(arena.component<List<BuffDotDamage>>(enemy).size(), 1u);
  EXPECT_FLOAT_EQ(arena.component<List<BuffDotDamage>>(enemy)[0].Damage, 2 * singleLayerDamage);
  arena.runSeconds(1);
  EXPECT_LT(arena.creature(enemy).CurHp, 100);
  const float remainingHp = arena.creature(enemy).CurHp;
  arena.runSeconds(4);
  EXPECT_LT(arena.creature(enemy).CurHp, remainingHp);
  EXPECT_TRUE(arena.component<List<BuffDotDamage>>(enemy).empty());
}

TEST_F(BuffSystems, FreezeLastsUntilLastFreezingBuffEnds) {
  arena.config().BuffConfig.add({.Id = 21, .BuffType = ::BuffType::Freeze, .Param2 = 1});
  arena.config().BuffConfig.add({.Id = 22, .BuffType = ::BuffType::Paralysis, .Param2 = 1});
  // Each call advances the arena by three frames, because a buff that was applied or removed takes
  // effect in the following frames.
  const auto isFrozen = [&] {
    arena.runFrames(3);
    return arena.creature(enemy).InFreeze;
  };
  apply(21, enemy);
  apply(22, enemy);
  EXPECT_TRUE(isFrozen());
  // Both buffs stop the enemy, so ending the first must not clear InFreeze while the second is
  // still active.
  BuffHelper::RemoveBuffById(arena.world, 21, enemy);
  EXPECT_TRUE(isFrozen());
  BuffHelper::RemoveBuffById(arena.world, 22, enemy);
  EXPECT_FALSE(isFrozen());
  EXPECT_FLOAT_EQ(arena.component<MatCommon>(enemy).FpsFactor, 1);

  // If the freeze ends while all monsters are paused, the animation stays stopped.
  apply(21, enemy);
  // The pause has to be set before the removal, and its 9 s outlast the frames that isFrozen runs.
  // The enemy is then no longer frozen, but its FpsFactor stays 0 for the sake of the pause.
  arena.singleton<GlobalMonsterPause>() = {.InMonsterPause = true, .PauseMonsterTag = true, .ContTime = 9};
  BuffHelper::RemoveBuffById(arena.world, 21, enemy);
  EXPECT_FALSE(isFrozen());
  EXPECT_FLOAT_EQ(arena.component<MatCommon>(enemy).FpsFactor, 0);
}

TEST_F(BuffSystems, ExpiryRemovesVisualEffect) {
  arena.config().ResourceConfig.add({7});
  arena.config().BuffConfig.add(
      {.Id = 1, .Duration = 0.1f, .EffectId = 7, .RemoveEffectId = 7, .BuffType = ::BuffType::Dodge});
  // The effects are compared with this number because the arena may already contain some.
  const int before = arena.lastingEffects();
  apply(1, enemy);
  arena.runFrames(2);
  EXPECT_EQ(arena.lastingEffects(), before + 1);
  arena.runSeconds(0.5f);
  EXPECT_EQ(arena.lastingEffects(), before);
}

TEST_F(BuffSystems, BuffEndsWhenItsCreatureIsDestroyed) {
  arena.config().BuffConfig.add({.Id = 1, .Duration = 0.1f, .BuffType = ::BuffType::Dodge});
  apply(1, enemy);
  // The buff entity outlives its creature here and has to end without it.
  arena.world.destroy(enemy);
  arena.runSeconds(1);
  EXPECT_EQ(arena.count<BuffProperties>(), 0);
}

} // namespace
