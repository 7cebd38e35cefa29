#include "tests/game/combat/arena.h"

#include "game/combat/actors/buff_helper.h"

#include <gmock/gmock.h>

using namespace Combat;

namespace {

struct BuffSystems : testing::Test {
  Arena arena;
  Entity hero = arena.hero(vec3(0), 0);
  Entity enemy = arena.monster({3, 0, 0}, 100);

  void apply(int id, Entity creature, float contTime = 0) {
    arena.sendRequest(CreateBuffData{creature, id, hero, contTime});
    arena.frames();
  }
  std::size_t rows(Entity creature) { return arena.component<List<BuffData>>(creature).size(); }
  int layers(int id, Entity creature) { return BuffHelper::GetBuffLayer(arena.world, id, creature); }
  float factor(Entity creature, ::BuffType type) {
    return BuffHelper::GetBuffResult(arena.world, creature, type).AddFactor;
  }
};

TEST_F(BuffSystems, LayersStackToLimitAndExpireTogether) {
  arena.config().BuffConfig.add(
      {.Id = 1, .Duration = 1, .LayerLimit = 3, .BuffType = ::BuffType::HurtFactor, .Param1 = 0.5});
  for (int i = 0; i < 4; ++i) apply(1, enemy);
  EXPECT_EQ(layers(1, enemy), 3);
  EXPECT_FLOAT_EQ(factor(enemy, ::BuffType::HurtFactor), 1.5f);
  arena.seconds(1); // the last request restarted the duration
  EXPECT_EQ(rows(enemy), 3u);
  arena.seconds(0.25f);
  EXPECT_EQ(rows(enemy), 0u);
  EXPECT_EQ(layers(1, enemy), 0);
  EXPECT_EQ(arena.count<BuffProperties>(), 0);
}

// Applies a buff again in each of the frames around its end. No modifier may remain afterwards. The new request may
// only be lost in the frame in which the old buff is being removed.
TEST_F(BuffSystems, ReapplyingAroundExpiryLeavesNoRows) {
  arena.config().BuffConfig.add(
      {.Id = 1, .Duration = 0.4f, .LayerLimit = 5, .BuffType = ::BuffType::HurtFactor, .Param1 = 1});
  int lost = 0;
  for (int wait = 28; wait < 38; ++wait) {
    apply(1, enemy);
    arena.frames(wait);
    apply(1, enemy);
    arena.frames(3);
    lost += rows(enemy) == 0;
    arena.seconds(2);
    ASSERT_EQ(rows(enemy), 0u) << "applied again after " << wait << " frames";
  }
  EXPECT_LE(lost, 1);
}

TEST_F(BuffSystems, RemovalBeforeStartLeavesNoRows) {
  arena.config().BuffConfig.add({.Id = 1, .BuffType = ::BuffType::HurtFactor, .Param1 = 1});
  arena.singleton<GlobalTime>().InPause = true;
  apply(1, enemy);
  BuffHelper::RemoveBuffById(arena.world, 1, enemy);
  arena.frames();
  arena.singleton<GlobalTime>().InPause = false;
  arena.frames(3);
  EXPECT_EQ(rows(enemy), 0u);
}

TEST_F(BuffSystems, ImmunityAndCooldownBlockDebuffs) {
  arena.config().BuffConfig.add(
      {.Id = 1, .Duration = 1, .BuffType = ::BuffType::HurtFactor, .IsDebuff = 1, .Param1 = 1});
  arena.world.append(enemy, BuffData{.BuffType = ::BuffType::DebuffCd, .AddValue = 2});
  apply(1, enemy);
  EXPECT_TRUE(BuffHelper::CheckHasBuffId(arena.world, 1, enemy));
  arena.seconds(2); // the debuff has ended, the cool-down runs
  apply(1, enemy);
  EXPECT_FALSE(BuffHelper::CheckHasBuffId(arena.world, 1, enemy));
  arena.seconds(2);
  apply(1, enemy);
  EXPECT_TRUE(BuffHelper::CheckHasBuffId(arena.world, 1, enemy));

  const Entity immune = arena.monster({5, 0, 0}, 100);
  arena.world.append(
      immune, BuffData{.BuffType = ::BuffType::ImmuneBuffType, .CheckInt1 = static_cast<int>(::BuffType::HurtFactor)});
  apply(1, immune);
  EXPECT_FALSE(BuffHelper::CheckHasBuffId(arena.world, 1, immune));
}

TEST_F(BuffSystems, DamageOverTimeGrowsWithLayers) {
  arena.config().BuffConfig.add(
      {.Id = 20, .Duration = 3, .LayerLimit = 2, .BuffType = ::BuffType::FireDot, .Param2 = 2, .Param3 = 0.5});
  apply(20, enemy);
  const float once = arena.component<List<BuffDotDamage>>(enemy)[0].Damage;
  EXPECT_GT(once, 0);
  apply(20, enemy);
  ASSERT_EQ(arena.component<List<BuffDotDamage>>(enemy).size(), 1u);
  EXPECT_FLOAT_EQ(arena.component<List<BuffDotDamage>>(enemy)[0].Damage, 2 * once);
  arena.seconds(1);
  EXPECT_LT(arena.creature(enemy).CurHp, 100);
  const float left = arena.creature(enemy).CurHp;
  arena.seconds(4);
  EXPECT_LT(arena.creature(enemy).CurHp, left);
  EXPECT_TRUE(arena.component<List<BuffDotDamage>>(enemy).empty());
}

TEST_F(BuffSystems, FreezeLastsUntilLastFreezingBuffEnds) {
  arena.config().BuffConfig.add({.Id = 21, .BuffType = ::BuffType::Freeze, .Param2 = 1});
  arena.config().BuffConfig.add({.Id = 22, .BuffType = ::BuffType::Paralysis, .Param2 = 1});
  const auto frozen = [&] {
    arena.frames(3);
    return arena.creature(enemy).InFreeze;
  };
  apply(21, enemy);
  apply(22, enemy);
  EXPECT_TRUE(frozen());
  BuffHelper::RemoveBuffById(arena.world, 21, enemy);
  EXPECT_TRUE(frozen());
  BuffHelper::RemoveBuffById(arena.world, 22, enemy);
  EXPECT_FALSE(frozen());
  EXPECT_FLOAT_EQ(arena.component<MatCommon>(enemy).FpsFactor, 1);

  // Unfrozen during a monster pause: the animation stays stopped.
  apply(21, enemy);
  arena.singleton<GlobalMonsterPause>() = {.InMonsterPause = true, .PauseMonsterTag = true, .ContTime = 9};
  BuffHelper::RemoveBuffById(arena.world, 21, enemy);
  EXPECT_FALSE(frozen());
  EXPECT_FLOAT_EQ(arena.component<MatCommon>(enemy).FpsFactor, 0);
}

TEST_F(BuffSystems, ExpiryRemovesVisualEffect) {
  arena.config().ResourceConfig.add({7});
  arena.config().BuffConfig.add(
      {.Id = 1, .Duration = 0.1f, .EffectId = 7, .RemoveEffectId = 7, .BuffType = ::BuffType::Dodge});
  const int before = arena.lastingEffects();
  apply(1, enemy);
  arena.frames(2);
  EXPECT_EQ(arena.lastingEffects(), before + 1);
  arena.seconds(0.5f);
  EXPECT_EQ(arena.lastingEffects(), before);
}

TEST_F(BuffSystems, BuffEndsWhenItsCreatureIsDestroyed) {
  arena.config().BuffConfig.add({.Id = 1, .Duration = 0.1f, .BuffType = ::BuffType::Dodge});
  apply(1, enemy);
  arena.world.destroy(enemy);
  arena.seconds(1);
  EXPECT_EQ(arena.count<BuffProperties>(), 0);
}

} // namespace
