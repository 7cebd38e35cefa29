// Tests every skill trigger with events that fire it and with events that don't.
#include "tests/game/combat/hero/skill_fixture.h"

namespace {

using T = ESkillTrigger;

struct Case {
  SkillTriggerConfig trigger;
  SkillTriggerData event; // reported in six consecutive frames, unless its type is None
  int expectedFirings;
  bool byEnemy = false;
};

// In all cases, the enemy is a small monster with two layers of spores, the tested skill has the id 1, and the battle's
// clock starts at 0.5 s.
constexpr int kSpore = static_cast<int>(::BuffType::Spore), kSporeBuff = SkillFixture::kSporeBuff;

const Case kCases[] = {
    // ---- triggers that depend on time
    {{T::OnCreate}, {}, 1},
    {{T::OnCreate, 0.5f}, {}, 0}, // doesn't fire, because the hero's hit points are above 50 %
    {{T::OnCreate, 0.5f}, {}, 1, true},
    {{T::Delay, 0.3f}, {}, 1},
    {{T::Delay, 3}, {}, 0},
    {{T::Interval, 0.09f, 0.25f}, {}, 3}, // fires at 0.25, 0.35 and 0.45 s
    {{T::Interval, 0.1f, 0, 1}, {}, 0},   // needs a shield, which the hero doesn't have
    {{T::PressKey, 5}, {T::PressKey}, 1},
    {{T::OnNearbyHatred, 0, 6, 5}, {}, 1, true},
    {{T::OnNearbyHatred, 0, 4, 5}, {}, 0, true},

    // ---- triggers that fire at every event
    {{T::OnHit}, {T::OnHit}, 6},
    {{T::OnHit, 0.4f}, {T::OnHit}, 1},
    {{T::OnPickHp}, {T::OnPickHp}, 6},
    {{T::OnPickHp, 1}, {T::OnPickHp}, 0},
    {{T::OnPickHp, 1}, {.Type = T::OnPickHp, .BoolValue1 = true}, 6},
    {{T::OnRevive}, {T::OnRevive}, 6},
    {{T::OnHeartToBlackCure}, {T::OnHeartToBlackCure}, 6},
    {{T::AfterSkillCast, 9}, {.Type = T::AfterSkillCast, .IntValue1 = 9}, 6},
    {{T::AfterSkillCast, 9}, {.Type = T::AfterSkillCast, .IntValue1 = 8}, 0},
    {{T::OnDotHitEnemy, 1002}, {.Type = T::OnDotHitEnemy, .IntValue1 = 1002}, 6},
    {{T::OnDotHitEnemy, 1002}, {.Type = T::OnDotHitEnemy, .IntValue1 = 1003}, 0},

    // ---- triggers that fire by chance or after a number of events
    {{T::OnShootLastBullet}, {T::OnShootLastBullet}, 6},
    {{T::OnReload}, {T::OnReload}, 6},
    {{T::AfterReload}, {T::AfterReload}, 6},
    {{T::AfterCure}, {T::AfterCure}, 6},
    {{T::OnDead}, {T::OnDead}, 6},
    {{T::OnMove1M, 0, 3}, {T::OnMove1M}, 2},
    {{T::OnPickupExp, 0, 3}, {T::OnPickupExp}, 2},
    {{T::OnPickupGold, 0, 3}, {T::OnPickupGold}, 2},
    {{T::OnLevelUp, 0, 3}, {T::OnLevelUp}, 2},
    {{T::OnShieldBreak, 0, 3}, {T::OnShieldBreak}, 2},
    {{T::OnCrit, 0, 3}, {T::OnCrit}, 2},
    {{T::OnSummonCrit, 0, 3}, {T::OnSummonCrit}, 2},
    {{T::OnShootBulletCount, 0, 10}, {.Type = T::OnShootBulletCount, .IntValue1 = 5}, 3},
    {{T::OnAddClip, 0, 10}, {.Type = T::OnAddClip, .IntValue1 = 5}, 3},

    // ---- triggers that filter events, for example by bullet or enemy
    {{T::BulletHitEnemy, 0, 2, 5}, {.Type = T::BulletHitEnemy, .BulletId = 5}, 3},
    {{T::BulletHitEnemy, 0, 1, 5}, {.Type = T::BulletHitEnemy, .BulletId = 6}, 0},
    // Hits by the skill's own bullets don't fire the skill.
    {{T::BulletHitEnemy}, {.Type = T::BulletHitEnemy, .RootSkillId = SkillFixture::kSkill}, 0},
    {{T::BulletHitEnemy}, {.Type = T::BulletHitEnemy, .BoolValue1 = true}, 0},
    {{T::BulletHitEnemy, 0, 0, 0, 1}, {.Type = T::BulletHitEnemy, .BoolValue1 = true}, 6},
    {{T::BulletHitEnemy}, {.Type = T::BulletHitEnemy, .IsSummon = true}, 0},
    {{T::BulletHitEnemy, 0, 0, 0, 0, 0, 0, 1}, {.Type = T::BulletHitEnemy, .IsSummon = true}, 6},
    {{T::BulletHitEnemy, 0, 0, 0, 0, 0, kSpore}, {T::BulletHitEnemy}, 6},
    {{T::BulletHitEnemy, 0, 0, 0, 0, 0, 1002}, {T::BulletHitEnemy}, 0},
    // The last parameter is a number of bullets that the gun's clip must exceed. The clip has 10.
    {{T::BulletHitEnemy, 0, 0, 0, 0, 0, 0, 0, 9}, {T::BulletHitEnemy}, 6},
    {{T::BulletHitEnemy, 0, 0, 0, 0, 0, 0, 0, 10}, {T::BulletHitEnemy}, 0},
    {{T::SummonHitEnemy, 0, 60}, {.Type = T::SummonHitEnemy, .IntValue1 = 60}, 6},
    {{T::SummonHitEnemy, 0, 60}, {.Type = T::SummonHitEnemy, .IntValue1 = 61}, 0},
    {{T::AddBuffToEnemy, 0, 40, 1, 0, kSporeBuff, 2}, {.Type = T::AddBuffToEnemy, .IntValue1 = 40}, 6},
    {{T::AddBuffToEnemy, 0, 40, 1, 0, kSporeBuff, 3}, {.Type = T::AddBuffToEnemy, .IntValue1 = 40}, 0},
    {{T::AddBuffToEnemy, 0, 41}, {.Type = T::AddBuffToEnemy, .IntValue1 = 40}, 0},
    {{T::KillEnemy, 0, kSpore, 5, 2}, {.Type = T::KillEnemy, .BulletId = 5, .IntValue1 = 1}, 3},
    {{T::KillEnemy, 0, 0, 5}, {.Type = T::KillEnemy, .BulletId = 6, .IntValue1 = 1}, 0},
    // The kill was made by skill 9, which is excluded.
    {{T::KillEnemy, 0, 0, 0, 0, 9}, {.Type = T::KillEnemy, .IntValue2 = 9}, 0},
    {{T::KillEnemyViaBuff, 0, 1002, 2}, {.Type = T::KillEnemyViaBuff, .IntValue1 = 1002}, 3},
    {{T::KillEnemyViaBuff, 0, 1002}, {.Type = T::KillEnemyViaBuff, .IntValue1 = 1003}, 0},
    {{T::OnBulletBounce, 0, 5}, {.Type = T::OnBulletBounce, .BulletId = 5}, 6},
    // With 1 as the last parameter, only the last bounce of a bullet fires the trigger.
    {{T::OnBulletBounce, 0, 5, 1}, {.Type = T::OnBulletBounce, .BulletId = 5}, 0},
    {{T::OnBulletPene, 0, 5}, {.Type = T::OnBulletPene, .BulletId = 5}, 6},
    {{T::OnBulletPene, 0, 5}, {.Type = T::OnBulletPene, .BulletId = 6}, 0},
    {{T::OnBulletExplosion, 0, 5}, {.Type = T::OnBulletExplosion, .BulletId = 5}, 6},
    {{T::OnTrapTrigger, 0, 12}, {.Type = T::OnTrapTrigger, .BulletId = 12}, 6},
    {{T::OnSummonMonster, 0, 2, 60}, {.Type = T::OnSummonMonster, .IntValue1 = 60}, 3},
    {{T::OnSummonMonster, 0, 1, 60}, {.Type = T::OnSummonMonster, .IntValue1 = 61}, 0},

    // ---- triggers that watch the hero's hit points
    {{T::OnHpLessThan, 0.5f}, {.Type = T::HpChange, .BeforePercent = 0.6f, .AfterPercent = 0.4f}, 6},
    {{T::OnHpLessThan, 0.5f}, {.Type = T::HpChange, .BeforePercent = 0.5f, .AfterPercent = 0.4f}, 0},
    {{T::OnHpMoreThan, 0, 100}, {.Type = T::HpChange, .BeforeValue = 90, .AfterValue = 120}, 6},
    {{T::OnHpMoreThan, 0, 100}, {.Type = T::HpChange, .BeforeValue = 120, .AfterValue = 90}, 0},
    // Each event takes a fifth of the hero's 5 hit points, so every second one reaches the limit of 30 %.
    {{T::OnHpLoss, 0, 0.3f}, {.Type = T::HpChange, .BeforeValue = 5, .AfterValue = 4}, 3},
    {{T::OnHpLoss}, {.Type = T::HpChange, .BeforeValue = 4, .AfterValue = 5}, 0},
};

int firingCount(SkillFixture& fixture, Entity master) {
  return fixture.world.get<SkillTag>(fixture.newestSkill(master))->TriggeredCount;
}

void reportEvent(SkillFixture& fixture, Entity master, const SkillTriggerData& event) {
  SkillHelper::DoSkillTrigger(fixture.world, master, event);
  fixture.world.playBack(fixture.world.frameEnd);
}

TEST(Triggers, EachTriggerFiresOnlyOnMatchingEvents) {
  std::set<T> testedTriggers;
  for (const Case& c : kCases) {
    SkillFixture fixture;
    const Entity master = c.byEnemy ? fixture.enemy : fixture.hero;
    fixture.world.put(fixture.enemy, MonsterTarget{true, vec3(0)});
    fixture.giveSkill(master, {.Trigger = c.trigger, .Target = {ESkillTarget::Self}});
    fixture.runFrames(1);
    SkillTriggerData event = c.event;
    event.EntityValue = fixture.enemy;
    for (int i = 0; i < 6; ++i) {
      if (event.Type != T::None) reportEvent(fixture, master, event);
      fixture.runFrames(1);
    }
    fixture.runFrames(23); // the test runs for half a second in all
    EXPECT_EQ(firingCount(fixture, master), c.expectedFirings) << enumName(c.trigger.Method) << " " << &c - kCases;
    testedTriggers.insert(c.trigger.Method);
  }
  EXPECT_EQ(testedTriggers.size(), static_cast<std::size_t>(T::OnDotHitEnemy));
}

// Runs the battle for some seconds and returns how many items the skills dropped meanwhile. A skill drops one item each
// time it acts.
int countDrops(SkillFixture& fixture, float seconds) {
  int count = 0;
  for (int i = 0; i < toInt(seconds / fixture.frameTime); ++i) {
    fixture.runFrames(1);
    count += static_cast<int>(fixture.requests<DropItemCreateBuffer>().size());
  }
  return count;
}
constexpr SkillActionConfig kDrop{ESkillAction::DropItem, 70};

// Skills are removed 5 s after their last cast. A skill that first acts after 7 s must not be removed before it has
// acted.
TEST(Triggers, LateSkillActsBeforeItsRemoval) {
  const SkillConfig cases[] = {
      {.Trigger = {T::Delay, 7}},
      {.MaxTriggerCount = 1, .Trigger = {T::Interval, 1, 7}},
      {.Cast = {ESkillCast::DelayCast, 7}},
  };
  for (SkillConfig row : cases) {
    SkillFixture fixture;
    row.Target = {ESkillTarget::Self};
    row.End1 = kDrop;
    fixture.giveSkill(fixture.hero, row);
    EXPECT_EQ(countDrops(fixture, 9), 1) << enumName(row.Trigger.Method);
    fixture.runSeconds(6);
    EXPECT_TRUE(fixture.list<SkillEntities>(fixture.hero).empty()); // the skill has been removed
  }
}

// Events that are added to a list while a system empties it must be handled in the next frame, not lost.
TEST(Triggers, FiringEveryFrameActsEveryFrame) {
  SkillFixture fixture;
  fixture.giveSkill(fixture.hero, {.Trigger = {T::Interval}, .Target = {ESkillTarget::Self}, .End1 = kDrop});
  fixture.runFrames(SkillFixture::kToAction);
  EXPECT_EQ(countDrops(fixture, 1), 64);
}

// A resumed battle reports all levels of the hero in one frame. Even then, a skill fires at most MaxTriggerCount times.
TEST(Triggers, MaxTriggerCountHoldsWithinOneFrame) {
  SkillFixture fixture;
  fixture.giveSkill(fixture.hero, {.MaxTriggerCount = 2, .Trigger = {T::OnLevelUp}, .Target = {ESkillTarget::Self}});
  fixture.runFrames(1);
  for (int i = 0; i < 5; ++i) reportEvent(fixture, fixture.hero, {T::OnLevelUp});
  fixture.runFrames(2);
  EXPECT_EQ(firingCount(fixture, fixture.hero), 2);
}

TEST(Triggers, PauseKeepsQueuedEvents) {
  SkillFixture fixture;
  fixture.giveSkill(fixture.hero, {.Trigger = {T::OnCrit}, .Target = {ESkillTarget::Self}});
  fixture.runFrames(1);
  fixture.world.singleton<GlobalTime>()->InPause = true;
  reportEvent(fixture, fixture.hero, {T::OnCrit});
  fixture.runFrames(5);
  EXPECT_EQ(firingCount(fixture, fixture.hero), 0);
  fixture.world.singleton<GlobalTime>()->InPause = false;
  fixture.runFrames(2);
  EXPECT_EQ(firingCount(fixture, fixture.hero), 1);
}

} // namespace
