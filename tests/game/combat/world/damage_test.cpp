// Tests how the damage of a hit is computed and applied.
#include "game/combat/actors/states.h"
#include "game/combat/world/cache_helper.h"
#include "game/combat/world/damage_helper.h"
#include "game/shell/data_transfer.h"
#include "tests/game/combat/arena.h"

#include <gtest/gtest.h>

using namespace Combat;

namespace {

// Reads the list of the local player without a check for null, so the arena needs a hero first.
int countNotices(Arena& arena, EEventCommand command) {
  int count = 0;
  for (const UIUpdateBuffer& notice : *arena.world.get<List<UIUpdateBuffer>>(LocalPlayer(arena.world)))
    count += notice.Type == command;
  return count;
}

TEST(Damage, UsesShieldThenExtraThenHitPoints) {
  struct Points {
    float shield, extra, hp;
  };
  // Damage is rounded to whole points: 0.4 does nothing and 0.5 takes one. A shield of 5 loses 4
  // and keeps 1, but a hit of 12 breaks it and the other 7 points are lost. Extra hit points
  // absorb the rest of a hit in the same way. A value far beyond the range of int must end at 0
  // instead of wrapping around, and NaN must change nothing.
  const struct {
    Points before;
    float damage;
    Points after;
  } cases[] = {
      // A hit that breaks the shield takes no hit points, however strong it is.
      {{0, 0, 100}, 30, {0, 0, 70}},   {{5, 0, 100}, 12, {0, 0, 100}},   {{5, 0, 100}, 4, {1, 0, 100}},
      {{0, 3, 100}, 50, {0, 0, 100}},  {{0, 0, 100}, 0.4f, {0, 0, 100}}, {{0, 0, 100}, 0.5f, {0, 0, 99}},
      {{0, 0, 100}, 1e20f, {0, 0, 0}}, {{0, 0, 100}, NAN, {0, 0, 100}},
  };
  Arena arena;
  const Entity hero = arena.addHero();
  for (const auto& c : cases) {
    // Every case gets its own monster, so no shield or damage is carried over from the case
    // before.
    const Entity monster = arena.addMonster({3, 0, 0});
    CreatureProperties& creature = arena.creature(monster);
    creature.Shield.Value = c.before.shield;
    creature.ExtraHp = c.before.extra;
    arena.hit(monster, c.damage, hero);
    arena.runFrames();
    const CreatureProperties& after = arena.creature(monster);
    EXPECT_EQ(after.Shield.Value, c.after.shield) << c.damage;
    EXPECT_EQ(after.ExtraHp, c.after.extra) << c.damage;
    EXPECT_EQ(after.CurHp, c.after.hp) << c.damage;
  }
}

TEST(Damage, HeroLosesOneHeartThenIsInvulnerable) {
  Arena arena;
  const Entity hero = arena.addHero();
  const Entity monster = arena.addMonster({5, 0, 0});
  // Three hits arrive together, yet they cost one heart in total. The amount of 500 doesn't matter
  // for a hero.
  for (int i = 0; i < 3; ++i) arena.hit(hero, 500, monster);
  arena.runFrames();
  EXPECT_EQ(arena.creature(hero).CurHp, 2);
  // This hit comes right after the first ones, while the hero is still invulnerable, and must have
  // no effect.
  arena.hit(hero, 500, monster);
  arena.runFrames();
  EXPECT_EQ(arena.creature(hero).CurHp, 2);
  // After this time the hero can be hurt again. The buff then doubles the loss, so a hit of just 1
  // takes both remaining hearts.
  arena.runSeconds(0.3f);
  arena.addModifier(hero, {.BuffType = ::BuffType::PlayerDoubleHurt});
  arena.hit(hero, 1, monster);
  arena.runFrames();
  EXPECT_EQ(arena.creature(hero).CurHp, 0);
}

// More bullets may hit a monster that has no hit points left. They must not count as more kills.
TEST(Damage, KillsOnceUnderSteadyFire) {
  Arena arena;
  const Entity hero = arena.addHero();
  // With 10 hit points the first hit already kills. The second hit of the same frame and the 18
  // hits after it strike a boss that is already defeated.
  const Entity monster = arena.addMonster({3, 0, 0}, 10, ECreatureType::Boss);
  for (int i = 0; i < 10; ++i) {
    arena.hit(monster, 10, hero);
    arena.hit(monster, 10, hero);
    arena.runFrames();
  }
  EXPECT_EQ(countNotices(arena, EEventCommand::KillCount), 1);
  EXPECT_EQ(countNotices(arena, EEventCommand::GunKillCount), 1);
  EXPECT_EQ(arena.world.singleton<GlobalData>()->KillBoss, 1);
}

// Damage over time can kill a boss after its attacker is gone. The kill must count, or the mission can't be won.
TEST(Damage, BossKillCountsWithoutLivingAttacker) {
  Arena arena;
  arena.addHero();
  const Entity boss = arena.addMonster({3, 0, 0}, 10, ECreatureType::Boss);
  const Entity deadAttacker = arena.addMonster({4, 0, 0});
  // The attacker is destroyed before the hit is handled, so the hit refers to an entity that no
  // longer exists.
  arena.world.destroy(deadAttacker);
  arena.hit(boss, 10, deadAttacker);
  arena.runFrames(3);
  EXPECT_TRUE(arena.creature(boss).InDead);
  EXPECT_EQ(arena.world.singleton<GlobalData>()->KillBoss, 1);
  // The mission counts the boss, but no player is credited with the kill.
  EXPECT_EQ(countNotices(arena, EEventCommand::KillCount), 0);
}

TEST(Damage, BuffsPreventDamageOrDeath) {
  // The hit of 20 would kill a monster with 10 hit points. With ImmuneDie the hit points do fall
  // to 0 while the monster stays alive, so CurHp alone doesn't tell whether a creature is dead. A
  // dodge factor of 1 makes the dodge certain. The last row is the counter-check with a buff that
  // doesn't protect.
  const struct {
    BuffData modifier;
    float hp;
    bool isDead;
  } cases[] = {
      {{.BuffType = ::BuffType::Invincible}, 10, false},
      {{.BuffType = ::BuffType::Dodge, .AddFactor = 1}, 10, false},
      {{.BuffType = ::BuffType::ImmuneDie}, 0, false},
      {{.BuffType = ::BuffType::Crit}, 0, true},
  };
  for (const auto& c : cases) {
    // A new arena for each case keeps the buffs from adding up.
    Arena arena;
    const Entity hero = arena.addHero();
    const Entity monster = arena.addMonster({3, 0, 0}, 10);
    arena.addModifier(monster, c.modifier);
    arena.hit(monster, 20, hero);
    arena.runFrames(3);
    EXPECT_EQ(arena.creature(monster).CurHp, c.hp) << enumName(c.modifier.BuffType);
    EXPECT_EQ(arena.creature(monster).InDead, c.isDead) << enumName(c.modifier.BuffType);
  }
}

TEST(Damage, SummonDiesInsteadOfHero) {
  Arena arena;
  // The hero has a single hit point, so the hit below would kill him if the summon didn't take his
  // place.
  const Entity hero = arena.addHero({}, Arena::kGun, 1);
  arena.creature(hero).Sacrifice = 1;
  arena.world.append(GlobalEntity(arena.world),
                     SummonMonsterCreateBuffer{.MonsterId = Arena::kMonster, .Parent = hero, .BornPos = {2, 0, 0}});
  arena.runFrames();
  // The hero keeps a list of his summons, which is filled while the frames above run.
  const Entity summon = (*arena.world.get<List<SummonEntities>>(hero))[0].Value;
  arena.hit(hero, 1);
  arena.runFrames(3);
  EXPECT_EQ(arena.creature(hero).CurHp, 1);
  EXPECT_FALSE(arena.creature(hero).InDead);
  EXPECT_TRUE(arena.creature(summon).InDead);
  EXPECT_EQ(countNotices(arena, EEventCommand::OnSacrifice), 1);
}

// ---- amount of damage

TEST(DamageAmount, UsesHeroAttributes) {
  Arena arena;
  const Entity hero = arena.addHero(), monster = arena.addMonster({3, 0, 0}, 2000);
  PlayerProperties& props = *arena.world.get<PlayerProperties>(hero);
  props.BulletAtk = 1.5f;
  // The two factors are added before they are applied: 1 + 0.2 + 0.1 = 1.3. Multiplying 1.2 by 1.1
  // would give 1.32 and a damage of 39.6.
  props.BulletFactor = 0.2f;
  props.DamageFactor = 0.1f;
  // Critical hits are ruled out, so chance can't change the results.
  const Attack shot{.DamageType = EDamageType::Bullet,
                    .From = EDamageFrom::Bullet,
                    .FromParam = Arena::kBullet,
                    .Attacker = hero,
                    .Factor = 2,
                    .AtkValue = {10, 0, ETeamId::Player},
                    .IgnoreCrit = true};
  // Computes the damage directly, without a frame, so each change of an attribute or buff shows in
  // the next call.
  const auto damage = [&](const Attack& attack) { return DamageHelper::CalcDamage(arena.world, monster, attack); };
  EXPECT_FLOAT_EQ(damage(shot).Damage, 39); // 10 × 1.5 × 2 × 1.3

  // Weakness divides the damage: 39 / (1 + 0.5) = 26.
  props.Weak = 0.5f;
  EXPECT_FLOAT_EQ(damage(shot).Damage, 26);
  // A weakness of -1 would make that divisor zero, and a hurt factor of -1 would cancel all damage
  // if it were simply added to 1. The result must stay finite and above zero: half of 39.
  props.Weak = -1;
  arena.addModifier(monster, {.BuffType = ::BuffType::HurtFactor, .AddFactor = -1});
  EXPECT_FLOAT_EQ(damage(shot).Damage, 19.5f);

  Attack shareOfMaxHp = shot;
  // Takes 5 % of the 2000 hit points, which is 100. Neither the attributes of the hero nor the
  // hurt factor on the monster change this amount.
  shareOfMaxHp.Calc = EDamageCalc::EnemyMaxHp;
  shareOfMaxHp.Factor = 0.05f;
  EXPECT_FLOAT_EQ(damage(shareOfMaxHp).Damage, 100);
  EXPECT_EQ(damage(shareOfMaxHp).Percent, 0.05f);

  Attack critical = shot;
  critical.IgnoreCrit = false;
  // A chance of 1 makes the hit critical for certain. It doubles the 19.5 from above to 39; the
  // buff below raises the factor from 2 to 3, which gives 58.5.
  critical.AtkValue.Crit = 1;
  EXPECT_TRUE(damage(critical).IsCrit);
  EXPECT_FLOAT_EQ(damage(critical).Damage, 39);
  arena.addModifier(hero, {.BuffType = ::BuffType::CritDamage, .AddFactor = 1});
  EXPECT_FLOAT_EQ(damage(critical).Damage, 58.5f);
}

TEST(DamageAmount, SummonUsesMasterAttributes) {
  Arena arena;
  arena.config().MonsterConfig.add({.Id = 401, .Scale = 1, .AtkFac = 1, .ResId = Arena::kResource});
  // Differs from 401 only in DisableSummonDmg, which keeps the attributes of the master out of its
  // damage.
  arena.config().MonsterConfig.add(
      {.Id = 402, .Scale = 1, .AtkFac = 1, .ResId = Arena::kResource, .DisableSummonDmg = true});
  const Entity hero = arena.addHero(), monster = arena.addMonster({9, 0, 0});
  PlayerProperties& props = *arena.world.get<PlayerProperties>(hero);
  // For summon 401 this makes 10 × 3 × (1 + 1) = 60, while 402 stays at 10.
  props.SummonAtk = 3;
  props.SummonFactor = 1;
  // The order of the requests matters, because the checks below expect 401 at index 0 and 402 at
  // index 1.
  for (const int id : {401, 402})
    arena.world.append(GlobalEntity(arena.world), SummonMonsterCreateBuffer{.MonsterId = id, .Parent = hero});
  arena.runFrames();
  const auto& summons = *arena.world.get<List<SummonEntities>>(hero);
  const auto damageOf = [&](Entity summon) {
    return DamageHelper::CalcDamage(arena.world, monster,
                                    {.Attacker = summon, .AtkValue = {10, 0, ETeamId::Player}, .IgnoreCrit = true})
        .Damage;
  };
  EXPECT_FLOAT_EQ(damageOf(summons[0].Value), 60);
  EXPECT_FLOAT_EQ(damageOf(summons[1].Value), 10);
  // With this buff, each living summon adds 25 % to the damage of all summons.
  arena.addModifier(hero, {.BuffType = ::BuffType::SummonEntitiesDamageByCount, .AddFactor = 0.25f});
  // Two summons are alive, so the damage is 10 × (1 + 2 × 0.25) = 15. The buff also applies to
  // 402, although it ignores the other attributes.
  EXPECT_FLOAT_EQ(damageOf(summons[1].Value), 15);
  // This buff adds half the attack of summon 401 to the hero's damage.
  arena.addModifier(hero, {.BuffType = ::BuffType::DamageBySummonEntity, .AddFactor = 0.5f, .CheckInt1 = 401});
  EXPECT_FLOAT_EQ(DamageHelper::GetDamageBySummonEntity(arena.world, hero, monster), 0.75f);
}

// ---- damage by contact and over time

TEST(ContactDamage, HitsHeroInRangeAtIntervals) {
  Arena arena;
  // The monster has no collision type, so contact damage must work without one.
  arena.config().MonsterConfig.add({.Id = 7,
                                    .Scale = 2,
                                    .CollisionDamageInterval = 0.5f,
                                    .CollisionType = EMonsterCollisionType::None,
                                    .HpFac = 1,
                                    .AtkFac = 1,
                                    .ResId = Arena::kResource});
  const Entity hero = arena.addHero({}, Arena::kGun, 10);
  arena.addMonster({0.85f, 0, 0}, 100, ECreatureType::Small,
                   7); // too far away: the contact range is 0.4 × the scale of 2
  arena.runFrames(3);
  EXPECT_EQ(arena.creature(hero).CurHp, 10);
  // At 0.75 the hero is within the range of 0.8. The first hit comes at once and doesn't wait for
  // an interval.
  arena.addMonster({0, 0.75f, 0}, 100, ECreatureType::Small, 7);
  arena.runFrames(2);
  EXPECT_EQ(arena.creature(hero).CurHp, 9);
  // The interval of 0.5 s isn't over after 0.45 s. Another 0.1 s passes it, and the second hit
  // follows.
  arena.runSeconds(0.45f);
  EXPECT_EQ(arena.creature(hero).CurHp, 9);
  arena.runSeconds(0.1f);
  EXPECT_EQ(arena.creature(hero).CurHp, 8);
}

BuffDotDamage fireDamage(Entity attacker) {
  return {.BuffId = 1002, .Interval = 0.5f, .Damage = 10, .Attacker = attacker, .BuffType = ::BuffType::FireDot};
}

TEST(DamageOverTime, TicksEachInterval) {
  Arena arena;
  const Entity hero = arena.addHero(), monster = arena.addMonster({5, 0, 0});
  arena.world.append(monster, fireDamage(hero));
  arena.runFrames(32);
  EXPECT_EQ(arena.creature(monster).CurHp, 100); // the damage is only applied in the frame after the interval
  arena.runFrames(1);
  EXPECT_EQ(arena.creature(monster).CurHp, 90);
  // One more second holds two intervals: 90 - 2 × 10 = 70.
  arena.runSeconds(1);
  EXPECT_EQ(arena.creature(monster).CurHp, 70);
}

TEST(DamageOverTime, DetonationDealsRemainingDamage) {
  Arena arena;
  const Entity hero = arena.addHero(), monster = arena.addMonster({5, 0, 0});
  arena.world.append(monster, fireDamage(hero));
  // Builds the buff by hand, as the detonation needs to know how long it would still last. Its
  // BuffId has to match the one in the damage entry and in the action.
  Prototype prototype;
  prototype.put(BuffProperties{.BuffId = 1002, .BuffType = ::BuffType::FireDot, .Master = monster});
  // None of the 2 s have passed, so 2 / 0.5 = 4 intervals remain. They would deal 4 × 10 = 40, and
  // the factor of 0.5 leaves 20.
  prototype.put(BuffTimeProperty{0, 2});
  prototype.put(List<BuffUpdateBuffer>{});
  arena.world.append(monster, BuffEntities{arena.world.create(prototype)});
  arena.world.append(monster, CreatureDotAction{.Type = EDotAction::CalcDot, .BuffId = 1002, .AddFac = 0.5f});
  arena.runFrames(2);
  EXPECT_NEAR(arena.creature(monster).CurHp, 80, 1); // deals half the damage of the four remaining intervals
  // The entry must be gone after the detonation, or the same damage would be dealt again over
  // time.
  EXPECT_TRUE(arena.world.get<List<BuffDotDamage>>(monster)->empty());
}

} // namespace
