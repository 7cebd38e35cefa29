// A small battle with all systems: every monster dies exactly once, and equal seeds give equal results.
#include "tests/game/combat/arena.h"

#include "game/shell/data_transfer.h"

#include <gtest/gtest.h>

#include <bit>

using namespace Combat;

namespace {

constexpr int kMonsterCount = 40;

// The rows refer to each other by number: gun 510 fires bullet 1, whose hits apply buff 20 and
// whose explosion leaves doodad 2, which in turn applies buff 21. Changing an Id here means
// changing the rows that name it.
struct Battle : Arena {
  Entity player;

  Battle() {
    config().BulletConfig.add({.Id = 1,
                               .ResourceId = kResource,
                               .Scale = 0.5f,
                               .Dist = 8,
                               .Velocity = 12,
                               .BombRadius = 0.6f,
                               .HitForce = 10,
                               .BombDoodadId = 2,
                               .HitBuffId = 20,
                               .SplitCount = 3,
                               .SplitParam = 12,
                               .PenetratingCount = 1,
                               .BounceCount = 1,
                               .DamageFactor = 3});
    config().BulletConfig.add({.Id = 2,
                               .ResourceId = kResource,
                               .Scale = 1.5f,
                               .HitBuffId = 21,
                               .IsDoodad = true,
                               .DoodadContTime = 1,
                               .DoodadInterval = 0.25f,
                               .DamageFactor = 1});
    config().BuffConfig.add(
        {.Id = 20, .Duration = 2, .LayerLimit = 3, .BuffType = ::BuffType::FireDot, .Param2 = 1, .Param3 = 0.25});
    config().BuffConfig.add({.Id = 21, .Duration = 0.5f, .BuffType = ::BuffType::Freeze, .Param2 = 1, .Param3 = 1});
    config().GunConfig.add({.Id = 510,
                            .ViewRange = 12,
                            .FireRate = 10,
                            .BulletId = 1,
                            .ClipCount = 20,
                            .ReloadRate = 0.5f,
                            .ScatteringAngle = 20,
                            .BulletCost = 1});
    player = addHero(vec3(0), 510, 1000);
    // The monsters stand on a spiral, 2.4 radians apart, at distances from 3 up to 3 + 39 * 0.15 =
    // 8.85. That is within the gun's ViewRange of 12, and no random numbers are used for it.
    for (int i = 0; i < kMonsterCount; ++i) {
      const float angle = static_cast<float>(i) * 2.4f, distance = 3 + static_cast<float>(i) * 0.15f;
      addMonster({distance * std::cos(angle), distance * std::sin(angle), 0}, 30, ECreatureType::Small, kWalker);
    }
  }

  // Returns a hash of the positions and hit points of all creatures, and of the state of the random number generator.
  uint64_t stateHash() {
    uint64_t hash = 0;
    // The exact bits are mixed, so even a rounding difference changes the hash. The multiplication
    // makes the order of the values count, so two equal battles must also visit their creatures in
    // the same order.
    const auto mix = [&](float value) { hash = (hash ^ std::bit_cast<uint32_t>(value)) * 0x100000001b3; };
    world.each<CreatureProperties, LocalTransform>(
        [&](const CreatureProperties& creature, const LocalTransform& transform) {
          for (const float value : {creature.CurHp, transform.position.x, transform.position.y}) mix(value);
        });
    // Including the generator's state reveals a run that drew other random numbers before this has
    // moved any creature.
    return hash ^ singleton<RandomSeeds>().state;
  }
};

TEST(BattleSimulation, EveryMonsterDiesOnce) {
  Battle battle;
  battle.runSeconds(40);
  int alive = 0, kills = 0;
  // Monsters that have already been destroyed are not visited here, so alive alone can't tell
  // whether each one died once. The kill notices below settle that: a monster that died twice
  // would make their number exceed 40.
  battle.world.each<MonsterProperties, CreatureProperties>(
      [&](MonsterProperties&, const CreatureProperties& creature) { alive += !creature.InDead; });
  for (const UIUpdateBuffer& notice : battle.component<List<UIUpdateBuffer>>(battle.player))
    kills += notice.Type == EEventCommand::KillCount;
  EXPECT_EQ(alive, 0);
  EXPECT_EQ(kills, kMonsterCount);
  // The doodads last 1 s and the longest buff 2 s, so 5 s without targets are enough for
  // everything to run out.
  battle.runSeconds(5);
  EXPECT_EQ(battle.count<BulletProperties>(), 0);
  EXPECT_EQ(battle.count<DoodadProperties>(), 0);
  EXPECT_EQ(battle.count<BuffProperties>(), 0);
}

TEST(BattleSimulation, PauseFreezesCreatures) {
  Battle battle;
  // Without a gun the hero doesn't shoot the monsters while they approach.
  battle.creature(battle.player).EquipGun = {};
  battle.runSeconds(6); // until the monsters surround the hero
  battle.singleton<GlobalTime>().InPause = true;
  battle.runFrames(2); // requests made before the pause are still handled
  const uint64_t before = battle.stateHash();
  battle.runSeconds(1);
  EXPECT_EQ(battle.stateHash(), before);
  battle.singleton<GlobalTime>().InPause = false;
  battle.runFrames(2);
  // This shows that the hash does notice movement, without which the equality above would prove
  // nothing.
  EXPECT_NE(battle.stateHash(), before);
}

TEST(BattleSimulation, SameSeedGivesIdenticalState) {
  Battle battle, sameBattle;
  for (int second = 0; second < 10; ++second) {
    battle.runSeconds(1);
    sameBattle.runSeconds(1);
    // Comparing after every second narrows a failure down to the second in which the battles
    // diverged.
    ASSERT_EQ(battle.stateHash(), sameBattle.stateHash()) << "second " << second;
  }
}

} // namespace
