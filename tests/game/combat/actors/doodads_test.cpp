/*
 * Places doodads in an arena and checks whom they affect, how often, and when they disappear. Each
 * test adds the rows it needs, queues a DoodadCreateBuffer in the name of the hero and lets time
 * pass. The outcome is read from hit points, buff layers and the number of doodads left.
 */
#include "tests/game/combat/arena.h"

#include "game/combat/actors/buff_helper.h"

#include <gmock/gmock.h>

using namespace Combat;

namespace {

// Doodads are areas and traps on the ground that affect the creatures inside them.
struct Doodads : testing::Test {
  Arena arena;
  Entity hero = arena.addHero(vec3(0), 0);

  // Only queues the request; the doodad appears once the test runs the arena.
  void placeDoodad(int id, vec3 position) {
    arena.sendRequest(DoodadCreateBuffer{
        .DoodadId = id, .Position = position, .Attacker = hero, .AtkValue = {10, 0, ETeamId::Player}});
  }
};

TEST_F(Doodads, AreasDamageEnemiesInside) {
  arena.config().BulletConfig.add({.Id = 1,
                                   .ResourceId = 1,
                                   .Scale = 2,
                                   .IsDoodad = true,
                                   .DoodadContTime = 2,
                                   .DoodadInterval = 0.5f,
                                   .DamageFactor = 1});
  // The area has its centre at x = 3 and a Scale of 2. One monster is 0.5 units from the centre,
  // the other 3.
  const Entity in = arena.addMonster({3.5f, 0, 0}, 100), out = arena.addMonster({6, 0, 0}, 100);
  placeDoodad(1, {3, 0, 0});
  arena.runSeconds(0.25f);
  EXPECT_FLOAT_EQ(arena.creature(in).CurHp, 90);
  arena.runSeconds(3); // 4 hits in all: one immediately, then one about every 0.6 s until the area ends
  EXPECT_FLOAT_EQ(arena.creature(in).CurHp, 60);
  EXPECT_FLOAT_EQ(arena.creature(out).CurHp, 100);
  EXPECT_EQ(arena.count<DoodadProperties>(), 0);
}

TEST_F(Doodads, TrapsExplodeOnce) {
  arena.config().BulletConfig.add(
      {.Id = 1, .ResourceId = 1, .Scale = 1, .BombRadius = 2, .IsDoodad = true, .DamageFactor = 1});
  const Entity near = arena.addMonster({5, 0, 0}, 100);
  placeDoodad(1, {3, 0, 0});
  arena.runSeconds(0.5f);
  // At 2 units from the trap, the monster is too far away to set it off.
  EXPECT_FLOAT_EQ(arena.creature(near).CurHp, 100);
  arena.position(near) = {3.3f, 0, 0};
  // This monster is 1.5 units from the trap. It doesn't set it off itself but stands within the
  // BombRadius of 2.
  const Entity beside = arena.addMonster({4.5f, 0, 0}, 100);
  arena.runSeconds(0.5f);
  EXPECT_FLOAT_EQ(arena.creature(near).CurHp, 90);
  EXPECT_FLOAT_EQ(arena.creature(beside).CurHp, 90);
  EXPECT_EQ(arena.count<DoodadProperties>(), 0);
}

TEST_F(Doodads, AurasBuffOnlyTheirOwnTeam) {
  arena.config().BulletConfig.add({.Id = 1, .ResourceId = 1, .Scale = 4, .IsDoodad = true, .DoodadInterval = 1});
  arena.config().BuffConfig.add(
      {.Id = 5, .Duration = 0.3f, .LayerLimit = 1, .BuffType = ::BuffType::Dodge, .Param1 = 0});
  // The modifier belongs to the hero, and its CheckInt1 equals the Id of the doodad that he
  // places.
  arena.world.append(hero,
                     BuffAppendData{.BuffType = ::BuffType::AttackerDoodadTeamBuff, .Append1 = 5, .CheckInt1 = 1});
  const Entity enemy = arena.addMonster({1, 0, 0}, 100);
  placeDoodad(1, vec3(0));
  arena.runSeconds(2);
  // The buff lasts 0.3 s, so finding it after 2 s shows that the aura keeps renewing it, while the
  // LayerLimit holds it at one layer.
  EXPECT_EQ(BuffHelper::GetBuffLayer(arena.world, 5, hero), 1);
  EXPECT_FALSE(BuffHelper::CheckHasBuffId(arena.world, 5, enemy));
  // The aura must not queue the same request repeatedly.
  EXPECT_LE(arena.component<List<CreateBuffData>>(GlobalEntity(arena.world)).size(), 1u);
}

} // namespace
