/*
 * Puts creatures into states such as knockback, dash, pull, death and healing, and checks how
 * these states end. A test writes a component or queues an event on a creature, runs frames, and
 * then reads the position, the flags or the lists that the systems have left. Many expected values
 * follow from speed times duration, so they depend on the frame length, which some tests change.
 * Since requests and events are consumed by later frames, several tests look at them after every
 * frame or right after sending.
 */
#include "tests/game/combat/arena.h"

#include "game/combat/actors/states.h"
#include "game/combat/world/physics_helper.h"
#include "game/shell/data_transfer.h"

#include <gmock/gmock.h>

using namespace Combat;

namespace {

struct CreatureStates : testing::Test {
  Arena arena;
  // The initialiser uses arena, so arena has to be declared first. The gun table has no row with
  // id 0.
  Entity hero = arena.addHero(vec3(0), 0);

  // Runs one frame after queueing, so the event's direct result can be read as soon as this
  // returns.
  void send(Entity creature, CreatureEvents event) {
    arena.world.append(creature, event);
    arena.runFrames();
  }
};

TEST_F(CreatureStates, KnockbackEndsAtAnyFrameLength) {
  // 40 frames last 2, 4 and 10 seconds at these lengths. The enemy starts at x = 3 and has to be
  // pushed by between 0.3 and 1.3 units in each case, so a long frame must not carry it much
  // further than a short one.
  for (const float delta : {0.05f, 0.1f, 0.25f}) {
    arena.frameTime = delta;
    const Entity enemy = arena.addMonster({3, 0, 0}, 100);
    arena.runFrames();
    send(enemy, {.Type = ECreatureEvent::AddForce, .ParamFloat3 = {4, 0, 0}});
    arena.runFrames(40);
    EXPECT_FALSE(arena.world.isEnabled<RepelTag>(enemy)) << delta;
    EXPECT_GT(arena.position(enemy).x, 3.3f) << delta;
    EXPECT_LT(arena.position(enemy).x, 4.3f) << delta;
    // The next round places its enemy at the same spot, so the old one must not stand there.
    arena.world.destroy(enemy);
  }
}

TEST_F(CreatureStates, ProtectionLastsItsFullTime) {
  arena.world.put(hero, DisableHurtTag{.ContTime = 0.25f});
  // A power of two again, so four frames add up to exactly 0.25 seconds. With a rounded sum, the
  // check at the limit would depend on the rounding error.
  arena.frameTime = 0.0625f;
  arena.runFrames(4);
  EXPECT_TRUE(arena.world.isEnabled<DisableHurtTag>(hero)); // after exactly ContTime, the hero is still protected
  arena.runFrames();
  EXPECT_FALSE(arena.world.isEnabled<DisableHurtTag>(hero));
}

TEST_F(CreatureStates, DashCastsFollowUpSkillOnArrival) {
  const Entity enemy = arena.addMonster({3, 0, 0}, 100);
  // Returns the number of frames until the skill after the dash is requested, -1 if it never is.
  const auto framesUntilNextSkill = [&](float speed, vec3 destination) {
    arena.world.put(enemy, SkillDashAction{.Pos = destination, .Speed = speed, .ShadowCount = 2, .AfterSkillId = 9});
    for (int frames = 0; frames < 100; ++frames) {
      arena.runFrames();
      // The request has to be looked for after every frame, while it is still in the list. A
      // result of -1 lies outside the tolerance of all three checks below.
      for (const CreateSkillBuffer& skill : arena.component<List<CreateSkillBuffer>>(GlobalEntity(arena.world)))
        if (skill.SkillId == 9) return frames;
    }
    return -1;
  };
  // From x = 3 to x = 5 at speed 4 takes 0.5 seconds, which are 32 frames.
  EXPECT_NEAR(framesUntilNextSkill(4, {5, 0, 0}), 32, 2);
  EXPECT_NEAR(arena.position(enemy).x, 5, 0.1f);
  arena.runFrames();
  EXPECT_FALSE(arena.creature(enemy).InDash);
  EXPECT_NEAR(framesUntilNextSkill(0, {9, 0, 0}), 1, 1); // a dash with a speed of 0 ends immediately
  // The destination is the enemy's own position, so the dash has neither a length nor a direction.
  // It must still end and request the skill.
  EXPECT_NEAR(framesUntilNextSkill(4, arena.position(enemy)), 1, 1);
}

TEST_F(CreatureStates, FencesStopDashingHero) {
  // At a speed of 30, the hero moves one unit per frame, which is the full width of a fence. A
  // check of the end position alone could miss a fence between two frames.
  arena.frameTime = 1 / 30.0f;
  // Builds two walls of fences one unit wide, one along x = 3 and one along y = 3, which meet in
  // the corner at (3, 3). Their inner faces are at 2.5.
  for (float y = -5; y <= 5; ++y)
    for (const vec2 at : {vec2(3, y), vec2(y - 2, 3)}) {
      const Entity fence = arena.world.create({});
      arena.world.put(fence, LocalTransform{.position = vec3(at, 0)});
      arena.world.put(fence, Body{.halfSize = vec2(0.5f),
                                  .layer = PhysicsLayers::Obstacle,
                                  .group = static_cast<uint8_t>(BodyGroup::Fence)});
    }
  arena.runFrames(2);
  // The hero is not put back between the dashes, so each later dash starts where the previous one
  // was stopped. The targets lead straight at both walls and into the corner.
  for (const vec3 to : {vec3(9, 0, 0), vec3(9, 9, 0), vec3(9, 8, 0), vec3(0, 9, 0)}) {
    arena.world.put(hero, SkillDashAction{.Pos = to, .Speed = 30});
    for (int frame = 0; frame < 20; ++frame) {
      arena.runFrames();
      ASSERT_LT(arena.position(hero).x, 2.56f);
      ASSERT_LT(arena.position(hero).y, 2.56f);
    }
  }
}

TEST_F(CreatureStates, PullFieldMovesEnemiesToItsCentre) {
  const Entity enemy = arena.addMonster({6, 0, 0}, 100), immovable = arena.addMonster({0, 6, 0}, 100);
  // This collision type exempts a monster from the pull. It stands about 6.7 units from the
  // centre, inside the radius of 9, so distance is not the reason that it stays.
  arena.component<MonsterProperties>(immovable).CollisionType = EMonsterCollisionType::Character;
  arena.world.put(hero,
                  AttackerAbsorbTag{.CenterPos = {3, 0, 0}, .Speed = 2, .Interval = 0.25f, .ContTime = 1, .Radius = 9});
  arena.runSeconds(2);
  // The pull moves 2 units per second for one second, from x = 6 to x = 4, one unit short of the
  // centre. The other second of the run lets the state end.
  EXPECT_NEAR(arena.position(enemy).x, 4, 0.3f);
  EXPECT_FLOAT_EQ(arena.position(immovable).y, 6);
  EXPECT_FALSE(arena.world.isEnabled<AbsorbTag>(enemy));
}

TEST_F(CreatureStates, RemainingSummonsSpreadEvenlyOnCircle) {
  auto& summons = arena.component<List<SummonEntities>>(hero);
  for (int i = 0; i < 3; ++i) {
    const Entity summon = arena.addMonster({i + 1.0f, 5, 0}, 10);
    arena.world.put(summon, MonsterAroundMove{.CircleId = 7});
    summons.push({summon});
  }
  // The ids are copied before the event, because the list shrinks and its elements move up.
  const Entity first = summons[0].Value, dead = summons[1].Value, last = summons[2].Value;
  arena.component<MonsterAroundMove>(dead).Speed = 0;
  // Param3 holds the same number as the CircleId of the summons. The two that are left share the
  // circle, 360 / 2 = 180 degrees apart, at 90 and 270.
  send(hero, {.Type = ECreatureEvent::SummonEntitiesDie, .EntityValue = dead, .Param1 = 1, .Param3 = 7});
  EXPECT_EQ(summons.size(), 2u);
  EXPECT_FLOAT_EQ(arena.component<MonsterAroundMove>(first).AroundAngle, 90);
  EXPECT_FLOAT_EQ(arena.component<MonsterAroundMove>(last).AroundAngle, 270);
}

// While the hero is dead, a freezing buff ends and a summon dies. After the revival, the hero must neither be frozen
// nor still own the summon.
TEST_F(CreatureStates, EffectsOnDeadHeroStillEnd) {
  const Entity summon = arena.addMonster({5, 0, 0}, 10);
  arena.world.put(summon, SummonParent{Arena::kMonster, hero});
  arena.component<List<SummonEntities>>(hero).push({summon});
  arena.requestBuff(hero, int(::BuffType::Freeze), hero);
  arena.runFrames(4);
  // Without this, the test could pass although the buff had not frozen the hero at all.
  ASSERT_TRUE(arena.creature(hero).InFreeze);
  arena.creature(hero).InDead = true;
  arena.world.put(summon, EnterDieTag{});
  arena.creature(hero).InLaser = arena.creature(hero).BanTurn = arena.creature(hero).DisableShoot = true;
  arena.component<LocalTransform>(hero).scale = 1.5f;
  // A Param1 of 0 switches the state off. DisableShoot gets no such event, but has to be cleared
  // after the revival as well.
  for (const ECreatureEvent eventType : {ECreatureEvent::SetInLaser, ECreatureEvent::BanTurn})
    send(hero, {.Type = eventType});
  send(hero, {.Type = ECreatureEvent::AddScale, .Param1 = -0.5f});
  // Longer than the freezing buff's duration of 3 seconds, so the buff runs out while the hero is
  // dead.
  arena.runSeconds(4);
  arena.world.put(hero, EnterReviveTag{});
  arena.runFrames(2);
  ASSERT_FALSE(arena.creature(hero).InDead);
  EXPECT_FALSE(arena.creature(hero).InLaser || arena.creature(hero).BanTurn || arena.creature(hero).DisableShoot);
  EXPECT_EQ(arena.component<LocalTransform>(hero).scale, 1);
  EXPECT_FALSE(arena.creature(hero).InFreeze);
  EXPECT_TRUE(arena.component<List<SummonEntities>>(hero).empty());
}

TEST_F(CreatureStates, RecoveredShieldShowsItsEffect) {
  arena.creature(hero).Shield = {.MaxValue = 2, .RecoveryTimer = 59.9f, .EffectId = Arena::kResource, .InBreak = true};
  // Counted while the shield is still broken. The hero is dead for one second and alive for the
  // next, and by then the shield must be full and its effect shown exactly once.
  const int before = arena.lastingEffects();
  arena.creature(hero).InDead = true;
  arena.runSeconds(1);
  arena.creature(hero).InDead = false;
  arena.runSeconds(1);
  EXPECT_EQ(arena.creature(hero).Shield.Value, 2);
  EXPECT_EQ(arena.lastingEffects(), before + 1);
}

TEST_F(CreatureStates, HealingRoundsUpAndAppliesBuffs) {
  CreatureProperties& creature = arena.creature(hero);
  creature.MaxHp = 10;
  creature.CurHp = 4;
  send(hero, {.Type = ECreatureEvent::Cure, .Param1 = 0.25f}); // heals 2.5 of 10 hit points, rounded up to 3
  EXPECT_FLOAT_EQ(creature.CurHp, 7);
  arena.world.append(hero, BuffData{.BuffType = ::BuffType::CureHpFactor, .AddFactor = 1});
  send(hero, {.Type = ECreatureEvent::Cure, .Param2 = 1});
  // The buff doubles the flat amount: 1 * (1 + 1) = 2.
  EXPECT_FLOAT_EQ(creature.CurHp, 9);
  send(hero, {.Type = ECreatureEvent::AddMaxHp, .Param2 = -10});
  // 10 - 10 leaves a maximum of 0, and the current hit points of 9 have to come down with it.
  EXPECT_FLOAT_EQ(creature.MaxHp, 0);
  EXPECT_FLOAT_EQ(creature.CurHp, 0);
  send(hero, {.Type = ECreatureEvent::Cure, .Param2 = 1}); // must not heal above MaxHp, which is 0
  EXPECT_FLOAT_EQ(creature.CurHp, 0);
}

TEST_F(CreatureStates, KillsAreReportedToUi) {
  arena.runFrames();
  const auto noticesAfter = [&](CreatureEvents kill) {
    // Removes older notices, so the list holds those of this kill alone. The order of the notices
    // is checked too.
    arena.component<List<UIUpdateBuffer>>(hero).clear();
    std::vector<EEventCommand> list;
    send(hero, kill);
    for (const UIUpdateBuffer& notice : arena.component<List<UIUpdateBuffer>>(hero)) list.push_back(notice.Type);
    return list;
  };
  EXPECT_THAT(
      noticesAfter({.Type = ECreatureEvent::KillEnemy, .Param1 = 501, .Param5 = 601}),
      testing::ElementsAre(EEventCommand::KillCount, EEventCommand::GunKillCount, EEventCommand::HeroKillCount));
  // The Param1 is the same as before, but with a Param2 the kill is reported for a summon and no
  // longer for the gun and the hero.
  EXPECT_THAT(noticesAfter({.Type = ECreatureEvent::KillEnemy, .Param1 = 501, .Param2 = 30}),
              testing::ElementsAre(EEventCommand::KillCount, EEventCommand::SummonKillCount));
}

} // namespace
