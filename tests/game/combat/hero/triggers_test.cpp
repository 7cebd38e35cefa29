// Runs every skill trigger with events that fire it and events that do not.
#include "tests/game/combat/hero/skill_fixture.h"

namespace {

using W = ESkillTrigger;

struct Case {
  SkillTriggerConfig trigger;
  SkillTriggerData event; // reported in six consecutive frames, unless its type is None
  int fired;
  bool byEnemy = false;
};

// The enemy is a small monster with two layers of spores. Skills have the root skill 1. The clock starts at 0.5 s.
constexpr int kSpore = static_cast<int>(::BuffType::Spore), kSporeBuff = SkillFixture::kSporeBuff;

const Case kCases[] = {
    // ---- by time
    {{W::OnCreate}, {}, 1},
    {{W::OnCreate, 0.5f}, {}, 0}, // the hero has full hit points
    {{W::OnCreate, 0.5f}, {}, 1, true},
    {{W::Delay, 0.3f}, {}, 1},
    {{W::Delay, 3}, {}, 0},
    {{W::Interval, 0.09f, 0.25f}, {}, 3}, // at 0.25, 0.35 and 0.45 s
    {{W::Interval, 0.1f, 0, 1}, {}, 0},   // only with a shield
    {{W::PressKey, 5}, {W::PressKey}, 1},
    {{W::OnNearbyHatred, 0, 6, 5}, {}, 1, true},
    {{W::OnNearbyHatred, 0, 4, 5}, {}, 0, true},

    // ---- by every event
    {{W::OnHit}, {W::OnHit}, 6},
    {{W::OnHit, 0.4f}, {W::OnHit}, 1},
    {{W::OnPickHp}, {W::OnPickHp}, 6},
    {{W::OnPickHp, 1}, {W::OnPickHp}, 0},
    {{W::OnPickHp, 1}, {.Type = W::OnPickHp, .BoolValue1 = true}, 6},
    {{W::OnRevive}, {W::OnRevive}, 6},
    {{W::OnHeartToBlackCure}, {W::OnHeartToBlackCure}, 6},
    {{W::AfterSkillCast, 9}, {.Type = W::AfterSkillCast, .IntValue1 = 9}, 6},
    {{W::AfterSkillCast, 9}, {.Type = W::AfterSkillCast, .IntValue1 = 8}, 0},
    {{W::OnDotHitEnemy, 1002}, {.Type = W::OnDotHitEnemy, .IntValue1 = 1002}, 6},
    {{W::OnDotHitEnemy, 1002}, {.Type = W::OnDotHitEnemy, .IntValue1 = 1003}, 0},

    // ---- counted
    {{W::OnShootLastBullet}, {W::OnShootLastBullet}, 6},
    {{W::OnReload}, {W::OnReload}, 6},
    {{W::AfterReload}, {W::AfterReload}, 6},
    {{W::AfterCure}, {W::AfterCure}, 6},
    {{W::OnDead}, {W::OnDead}, 6},
    {{W::OnMove1M, 0, 3}, {W::OnMove1M}, 2},
    {{W::OnPickupExp, 0, 3}, {W::OnPickupExp}, 2},
    {{W::OnPickupGold, 0, 3}, {W::OnPickupGold}, 2},
    {{W::OnLevelUp, 0, 3}, {W::OnLevelUp}, 2},
    {{W::OnShieldBreak, 0, 3}, {W::OnShieldBreak}, 2},
    {{W::OnCrit, 0, 3}, {W::OnCrit}, 2},
    {{W::OnSummonCrit, 0, 3}, {W::OnSummonCrit}, 2},
    {{W::OnShootBulletCount, 0, 10}, {.Type = W::OnShootBulletCount, .IntValue1 = 5}, 3},
    {{W::OnAddClip, 0, 10}, {.Type = W::OnAddClip, .IntValue1 = 5}, 3},

    // ---- with filters
    {{W::BulletHitEnemy, 0, 2, 5}, {.Type = W::BulletHitEnemy, .BulletId = 5}, 3},
    {{W::BulletHitEnemy, 0, 1, 5}, {.Type = W::BulletHitEnemy, .BulletId = 6}, 0},
    {{W::BulletHitEnemy}, {.Type = W::BulletHitEnemy, .RootSkillId = SkillFixture::kSkill}, 0}, // its own bullets
    {{W::BulletHitEnemy}, {.Type = W::BulletHitEnemy, .BoolValue1 = true}, 0},
    {{W::BulletHitEnemy, 0, 0, 0, 1}, {.Type = W::BulletHitEnemy, .BoolValue1 = true}, 6},
    {{W::BulletHitEnemy}, {.Type = W::BulletHitEnemy, .IsSummon = true}, 0},
    {{W::BulletHitEnemy, 0, 0, 0, 0, 0, 0, 1}, {.Type = W::BulletHitEnemy, .IsSummon = true}, 6},
    {{W::BulletHitEnemy, 0, 0, 0, 0, 0, kSpore}, {W::BulletHitEnemy}, 6},
    {{W::BulletHitEnemy, 0, 0, 0, 0, 0, 1002}, {W::BulletHitEnemy}, 0},
    {{W::BulletHitEnemy, 0, 0, 0, 0, 0, 0, 0, 9}, {W::BulletHitEnemy}, 6}, // the clip has 10
    {{W::BulletHitEnemy, 0, 0, 0, 0, 0, 0, 0, 10}, {W::BulletHitEnemy}, 0},
    {{W::SummonHitEnemy, 0, 60}, {.Type = W::SummonHitEnemy, .IntValue1 = 60}, 6},
    {{W::SummonHitEnemy, 0, 60}, {.Type = W::SummonHitEnemy, .IntValue1 = 61}, 0},
    {{W::AddBuffToEnemy, 0, 40, 1, 0, kSporeBuff, 2}, {.Type = W::AddBuffToEnemy, .IntValue1 = 40}, 6},
    {{W::AddBuffToEnemy, 0, 40, 1, 0, kSporeBuff, 3}, {.Type = W::AddBuffToEnemy, .IntValue1 = 40}, 0},
    {{W::AddBuffToEnemy, 0, 41}, {.Type = W::AddBuffToEnemy, .IntValue1 = 40}, 0},
    {{W::KillEnemy, 0, kSpore, 5, 2}, {.Type = W::KillEnemy, .BulletId = 5, .IntValue1 = 1}, 3},
    {{W::KillEnemy, 0, 0, 5}, {.Type = W::KillEnemy, .BulletId = 6, .IntValue1 = 1}, 0},
    {{W::KillEnemy, 0, 0, 0, 0, 9}, {.Type = W::KillEnemy, .IntValue2 = 9}, 0}, // killed by the skill that is excluded
    {{W::KillEnemyViaBuff, 0, 1002, 2}, {.Type = W::KillEnemyViaBuff, .IntValue1 = 1002}, 3},
    {{W::KillEnemyViaBuff, 0, 1002}, {.Type = W::KillEnemyViaBuff, .IntValue1 = 1003}, 0},
    {{W::OnBulletBounce, 0, 5}, {.Type = W::OnBulletBounce, .BulletId = 5}, 6},
    {{W::OnBulletBounce, 0, 5, 1}, {.Type = W::OnBulletBounce, .BulletId = 5}, 0}, // the last one only
    {{W::OnBulletPene, 0, 5}, {.Type = W::OnBulletPene, .BulletId = 5}, 6},
    {{W::OnBulletPene, 0, 5}, {.Type = W::OnBulletPene, .BulletId = 6}, 0},
    {{W::OnBulletExplosion, 0, 5}, {.Type = W::OnBulletExplosion, .BulletId = 5}, 6},
    {{W::OnTrapTrigger, 0, 12}, {.Type = W::OnTrapTrigger, .BulletId = 12}, 6},
    {{W::OnSummonMonster, 0, 2, 60}, {.Type = W::OnSummonMonster, .IntValue1 = 60}, 3},
    {{W::OnSummonMonster, 0, 1, 60}, {.Type = W::OnSummonMonster, .IntValue1 = 61}, 0},

    // ---- hit points
    {{W::OnHpLessThan, 0.5f}, {.Type = W::HpChange, .BeforePercent = 0.6f, .AfterPercent = 0.4f}, 6},
    {{W::OnHpLessThan, 0.5f}, {.Type = W::HpChange, .BeforePercent = 0.5f, .AfterPercent = 0.4f}, 0},
    {{W::OnHpMoreThan, 0, 100}, {.Type = W::HpChange, .BeforeValue = 90, .AfterValue = 120}, 6},
    {{W::OnHpMoreThan, 0, 100}, {.Type = W::HpChange, .BeforeValue = 120, .AfterValue = 90}, 0},
    // a fifth of the hit points each time
    {{W::OnHpLoss, 0, 0.3f}, {.Type = W::HpChange, .BeforeValue = 5, .AfterValue = 4}, 3},
    {{W::OnHpLoss}, {.Type = W::HpChange, .BeforeValue = 4, .AfterValue = 5}, 0},
};

int firings(SkillFixture& fixture, Entity master) {
  return fixture.world.get<SkillTag>(fixture.skill(master))->TriggeredCount;
}

void report(SkillFixture& fixture, Entity master, const SkillTriggerData& event) {
  SkillHelper::DoSkillTrigger(fixture.world, master, event);
  fixture.world.playBack(fixture.world.frameEnd);
}

TEST(Triggers, EachTriggerFiresOnlyOnMatchingEvents) {
  std::set<W> reached;
  for (const Case& c : kCases) {
    SkillFixture fixture;
    const Entity master = c.byEnemy ? fixture.enemy : fixture.hero;
    fixture.world.put(fixture.enemy, MonsterTarget{true, vec3(0)});
    fixture.giveSkill(master, {.Trigger = c.trigger, .Target = {ESkillTarget::Self}});
    fixture.frames(1);
    SkillTriggerData event = c.event;
    event.EntityValue = fixture.enemy;
    for (int i = 0; i < 6; ++i) {
      if (event.Type != W::None) report(fixture, master, event);
      fixture.frames(1);
    }
    fixture.frames(23); // half a second in all
    EXPECT_EQ(firings(fixture, master), c.fired) << enumName(c.trigger.Method) << " " << &c - kCases;
    reached.insert(c.trigger.Method);
  }
  EXPECT_EQ(reached.size(), static_cast<std::size_t>(W::OnDotHitEnemy));
}

// Returns how often skills have run their action, which is to drop an item.
int acted(SkillFixture& fixture, float seconds) {
  int count = 0;
  for (int i = 0; i < toInt(seconds / fixture.frameTime); ++i) {
    fixture.frames(1);
    count += static_cast<int>(fixture.requests<DropItemCreateBuffer>().size());
  }
  return count;
}
constexpr SkillActionConfig kDrop{ESkillAction::DropItem, 70};

// A finished skill is kept until 5 s after its last cast.
TEST(Triggers, LateSkillActsBeforeItsRemoval) {
  const SkillConfig cases[] = {
      {.Trigger = {W::Delay, 7}},
      {.MaxTriggerCount = 1, .Trigger = {W::Interval, 1, 7}},
      {.Cast = {ESkillCast::DelayCast, 7}},
  };
  for (SkillConfig row : cases) {
    SkillFixture fixture;
    row.Target = {ESkillTarget::Self};
    row.End1 = kDrop;
    fixture.giveSkill(fixture.hero, row);
    EXPECT_EQ(acted(fixture, 9), 1) << enumName(row.Trigger.Method);
    fixture.seconds(6);
    EXPECT_TRUE(fixture.list<SkillEntities>(fixture.hero).empty()); // removed afterwards
  }
}

// Entries that are added while a system empties a list must be handled in the next frame.
TEST(Triggers, FiringEveryFrameActsEveryFrame) {
  SkillFixture fixture;
  fixture.giveSkill(fixture.hero, {.Trigger = {W::Interval}, .Target = {ESkillTarget::Self}, .End1 = kDrop});
  fixture.frames(SkillFixture::kToAction);
  EXPECT_EQ(acted(fixture, 1), 64);
}

// A resumed battle reports all levels of the hero in one frame.
TEST(Triggers, MaxTriggerCountHoldsWithinOneFrame) {
  SkillFixture fixture;
  fixture.giveSkill(fixture.hero, {.MaxTriggerCount = 2, .Trigger = {W::OnLevelUp}, .Target = {ESkillTarget::Self}});
  fixture.frames(1);
  for (int i = 0; i < 5; ++i) report(fixture, fixture.hero, {W::OnLevelUp});
  fixture.frames(2);
  EXPECT_EQ(firings(fixture, fixture.hero), 2);
}

TEST(Triggers, PauseKeepsQueuedEvents) {
  SkillFixture fixture;
  fixture.giveSkill(fixture.hero, {.Trigger = {W::OnCrit}, .Target = {ESkillTarget::Self}});
  fixture.frames(1);
  fixture.world.singleton<GlobalTime>()->InPause = true;
  report(fixture, fixture.hero, {W::OnCrit});
  fixture.frames(5);
  EXPECT_EQ(firings(fixture, fixture.hero), 0);
  fixture.world.singleton<GlobalTime>()->InPause = false;
  fixture.frames(2);
  EXPECT_EQ(firings(fixture, fixture.hero), 1);
}

} // namespace
