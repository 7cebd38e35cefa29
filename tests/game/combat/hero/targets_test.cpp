// Tests all ways in which skills choose their targets, and all ways in which they are cast at them.
#include "tests/game/combat/hero/skill_fixture.h"

#include <array>

namespace {

using T = ESkillTarget;

struct Target {
  vec3 pos;
  int creatureIndex = 0; // 0: none, 1: hero, 2: enemy, 3: the hero's summon, 4: the far enemy
};

// One way of choosing targets, and the targets that it must choose. The hero stands at the origin and looks to the
// right. The enemy is at (3, 4), where it was spawned. A second enemy is out of sight at (0, 20). The hero's summon is
// at (0, -1).
struct Case {
  SkillTargetConfig target;
  std::vector<Target> chosen;
  bool byEnemy = false;
  int rounds = 1;
  vec3 eventPosition{0}; // position of the event that fires the skill; the event's creature is always the enemy
};

const vec3 kEnemy{3, 4, 0}, kFarEnemy{0, 20, 0}, kSummon{0, -1, 0};

const Case kCases[] = {
    {{T::Self}, {{{}, 1}}},
    {{T::StartPos}, {{{}}}},
    {{T::SelfSummon}, {{kSummon, 3}}},
    {{T::SelfSummon, 99}, {}},
    {{T::NearEnemy, 10}, {{kEnemy, 2}}},
    {{T::NearEnemy, 10, 1}, {{kEnemy}}},
    {{T::NearEnemy, 4}, {}},
    {{T::NearEnemyRandomPoint, 10}, {{kEnemy}}},
    {{T::SelfCircle, 2, 4}, {{{0, 2, 0}}, {{2, 0, 0}}, {{0, -2, 0}}, {{-2, 0, 0}}}},
    {{T::SelfCircle, 2, 0}, {{{0, 2, 0}}}},
    // The skill requests 3 targets, but only one enemy is in range.
    {{T::RandomEnemy, 0, 12}, {{kEnemy, 2}}, false, 3},
    {{T::RandomEnemy, 5, 12}, {}}, // targets must be farther away than 5
    // The enemy is outside of the search area, an ellipse half as wide as high.
    {{T::RandomEnemy, 0, 5.5f}, {}},
    {{T::RandomEnemy, 0, 12, 0, SkillFixture::kSporeBuff}, {}},
    {{T::RandomPoint}, {{{}}}},
    {{T::LocalPlayerRandom}, {{{}}}},
    {{T::BornRandom}, {{kEnemy}}, true},
    {{T::BornRandom, 0, 0, 9}, {{kEnemy}}, true}, // ignores the minimum distance to the hero after 7 tries
    {{T::SelfFaceForward, 2, 2}, {{{2, 0, 0}}}},
    {{T::SelfBackForward, 2, 2}, {{{-2, 0, 0}}}},
    {{T::SelfLeftForward, 2, 2}, {{{0, 2, 0}}}},
    {{T::SelfRightForward, 2, 2}, {{{0, -2, 0}}}},
    {{T::SelfMoveForward, 2, 2}, {{{0, 2, 0}}}}, // the hero moves upwards
    {{T::PrevTarget}, {}},                       // only skills that another skill has cast have a previous target
    {{T::TriggerTarget}, {{kEnemy, 2}}},
    {{T::TriggerPos}, {{{7, 8, 0}}}, false, 1, {7, 8, 0}},
    {{T::TriggerPos}, {}},
    {{T::AllEnemies}, {{kEnemy, 2}, {kFarEnemy, 4}}},
    {{T::ViewRangeEnemies}, {{kEnemy, 2}}},
    {{T::ViewRangeEnemies}, {}, true},
};

struct TargetFixture : SkillFixture {
  Entity summon, farEnemy;

  TargetFixture() {
    summon = addMonster(kSummon);
    creature(summon).AtkValue.Team = ETeamId::Player;
    world.get<Body>(summon)->layer = PhysicsLayers::Character;
    world.append(hero, SummonEntities{summon});
    farEnemy = addMonster(kFarEnemy);
    creature(hero).MoveForward = {0, 1, 0};
  }
  Entity creatureAt(int index) const { return std::array{Entity{}, hero, enemy, summon, farEnemy}[index]; }
};

TEST(Targets, EachMethodChoosesExpectedTargets) {
  std::set<T> testedMethods;
  for (const Case& c : kCases) {
    TargetFixture field;
    const Entity master = c.byEnemy ? field.enemy : field.hero;
    const auto trigger = c.target.Method == T::TriggerPos ? ESkillTrigger::OnBulletExplosion : ESkillTrigger::OnCrit;
    field.giveSkill(master, {.CastCount = c.rounds, .Trigger = {trigger}, .Target = c.target});
    field.runFrames(1);
    SkillHelper::DoSkillTrigger(field.world, master,
                                {.Type = trigger, .EntityValue = field.enemy, .Pos = c.eventPosition});
    field.world.playBack(field.world.frameEnd);
    field.runFrames(SkillFixture::kToTarget);

    const auto& chosen = field.list<SkillTargetBuffer>(field.newestSkill(master));
    const std::string name = std::string(enumName(c.target.Method)) + " " + std::to_string(&c - kCases);
    ASSERT_EQ(chosen.size(), c.chosen.size()) << name;
    for (std::size_t i = 0; i < chosen.size(); ++i) {
      EXPECT_LT(glm::length(chosen[i].Pos - c.chosen[i].pos), 1e-4f) << name;
      EXPECT_EQ(chosen[i].Entity, field.creatureAt(c.chosen[i].creatureIndex)) << name;
    }
    testedMethods.insert(c.target.Method);
  }
  // ViewRangeEnemies is the last method, so this checks that every method has a case.
  EXPECT_EQ(testedMethods.size(), static_cast<std::size_t>(T::ViewRangeEnemies));
}

TEST(Casts, CastsImmediatelyDelayedOrByBullet) {
  const struct {
    SkillCastConfig cast;
    int bulletRequests, castResults, delayedTargets; // expected numbers after kToCast frames
  } cases[] = {
      {{ESkillCast::Imminently}, 0, 1, 0},
      {{ESkillCast::DelayCast, 0.1f}, 0, 0, 1},
      {{ESkillCast::Bullet, 5}, 1, 0, 0},
      {{ESkillCast::Bullet}, 1, 0, 0}, // without an id, the skill uses the bullet of the hero's gun
  };
  for (const auto& c : cases) {
    SkillFixture fixture;
    fixture.giveSkill(fixture.hero, {.Target = {T::NearEnemy, 10}, .Cast = c.cast});
    fixture.runFrames(SkillFixture::kToCast);
    const Entity skill = fixture.newestSkill(fixture.hero);
    const auto& bullets = fixture.requests<BulletCreateBuffer>();
    EXPECT_EQ(bullets.size(), c.bulletRequests);
    if (!bullets.empty()) {
      EXPECT_EQ(bullets[0].BulletId, c.cast.Param1 > 0 ? 5 : SkillFixture::kBullet);
      EXPECT_FLOAT_EQ(bullets[0].ForceDistance, 5);
      EXPECT_EQ(bullets[0].SkillEntity, skill);
    }
    EXPECT_EQ(fixture.list<SkillEndBuffer>(skill).size(), c.castResults);
    EXPECT_EQ(fixture.list<SkillTargetBuffer>(skill).size(), c.delayedTargets);
    EXPECT_EQ(fixture.world.get<SkillTag>(skill)->TargetCacheEntity == fixture.enemy, c.delayedTargets == 0);
    fixture.runFrames(6);
    EXPECT_TRUE(fixture.list<SkillTargetBuffer>(skill).empty());
  }
}

} // namespace
