// Adding, replacing and removing skills.
#include "game/combat/hero/statuses.h"
#include "tests/game/combat/hero/skill_fixture.h"

namespace {

struct Skills : testing::Test {
  SkillFixture fixture;

  void row(int id, int group, int bindingGroup = 0) {
    fixture.config().SkillConfig.add(
        {.Id = id, .CastCount = 1, .Group = group, .BindingGroup = bindingGroup, .Trigger = {ESkillTrigger::OnCrit}});
  }
  void add(std::initializer_list<int> ids) {
    for (const int id : ids) SkillHelper::AddSkill(fixture.world, fixture.hero, id, {}, {});
    settle();
  }
  void remove(int id) {
    SkillHelper::RemoveSkill(fixture.world, fixture.hero, id);
    settle();
  }
  void settle() {
    fixture.world.playBack(fixture.world.frameEnd);
    fixture.frames(3);
  }
  std::multiset<int> known() {
    std::multiset<int> ids;
    for (const auto& [skill] : fixture.list<SkillEntities>(fixture.hero))
      ids.insert(fixture.world.get<SkillTag>(skill)->Id);
    return ids;
  }
};

using Ids = std::multiset<int>;

TEST_F(Skills, NewSkillReplacesItsGroup) {
  row(11, 7), row(12, 7), row(13, 8), row(14, 0);
  add({11, 13, 14});
  add({12});
  EXPECT_EQ(known(), (Ids{12, 13, 14}));
  add({12});
  EXPECT_EQ(known(), (Ids{12, 12, 13, 14}));
  remove(12);
  EXPECT_EQ(known(), (Ids{13, 14}));
}

// A resumed fight adds all skills in one frame, in the order in which the hero got them.
TEST_F(Skills, LastOfGroupWinsWithinOneFrame) {
  row(11, 7), row(12, 7), row(13, 8);
  add({11, 13, 12});
  EXPECT_EQ(known(), (Ids{12, 13}));
}

TEST_F(Skills, RequestsAreServedInOrder) {
  row(11, 0), row(12, 0), row(13, 0);
  const auto ask = [&](int id, bool remove) {
    if (remove) SkillHelper::RemoveSkill(fixture.world, fixture.hero, id);
    else SkillHelper::AddSkill(fixture.world, fixture.hero, id, {}, {});
  };
  for (const auto& [id, remove] : {std::pair{11, false}, {11, true}, {12, true}, {12, false}, {13, false}})
    ask(id, remove);
  settle();
  EXPECT_EQ(known(), (Ids{12, 13}));
  fixture.creature(fixture.hero).InDead = true; // requests wait for the revival
  ask(11, false);
  ask(12, true);
  settle();
  ask(11, true);
  settle();
  fixture.creature(fixture.hero).InDead = false;
  settle();
  EXPECT_EQ(known(), Ids{13});
}

TEST_F(Skills, BindingGroupIsAddedAndRemovedTogether) {
  row(11, 0, 3), row(12, 0, 3), row(13, 0), row(14, 5, 4), row(15, 5, 4);
  add({11, 13, 14});
  EXPECT_EQ(known(), (Ids{11, 12, 13, 14}));
  remove(12);
  EXPECT_EQ(known(), (Ids{13, 14}));
}

TEST_F(Skills, CastChainStopsAtMaxRecursion) {
  fixture.giveSkill(
      fixture.hero,
      {.MaxRecursion = 2, .Target = {ESkillTarget::Self}, .End1 = {ESkillAction::CastSkill, SkillFixture::kSkill}});
  fixture.frames(30);
  EXPECT_EQ(known().size(), 3u); // the first and two copies
}

// A mistake in a table: the number of skills doubles every few frames.
TEST_F(Skills, EndlessCastChainIsLimited) {
  fixture.giveSkill(
      fixture.hero,
      {.CastCount = 2, .Target = {ESkillTarget::Self}, .End1 = {ESkillAction::CastSkill, SkillFixture::kSkill}});
  fixture.frames(150);
  EXPECT_LT(known().size(), 2500u);
}

TEST_F(Skills, CanInflictFindsStatusesOfHero) {
  const auto can = [&] {
    std::string all;
    for (const EBuffId status : {EBuffId::Fire, EBuffId::Ice, EBuffId::Curse})
      all += CanInflict(fixture.world, fixture.hero, status) ? 'x' : '-';
    return all;
  };
  constexpr int kFire = static_cast<int>(EBuffId::Fire), kIce = static_cast<int>(EBuffId::Ice);
  const auto row = [&](int id, SkillActionConfig end) {
    fixture.config().SkillConfig.add({.Id = id, .CastCount = 1, .Trigger = {ESkillTrigger::OnCrit}, .End1 = end});
  };
  row(11, {ESkillAction::CalcDot, kFire}); // only affects fire that burns already
  row(12, {ESkillAction::CastSkill, 13});
  row(13, {ESkillAction::AddBuff, kFire});
  add({11});
  EXPECT_EQ(can(), "---");
  add({12});
  EXPECT_EQ(can(), "x--");
  fixture.world.append(fixture.hero, BuffAppendData{.BuffType = ::BuffType::AppendBuffToBullet, .Append1 = kIce});
  EXPECT_EQ(can(), "xx-");
  fixture.addModifier(fixture.hero,
                      {.BuffType = ::BuffType::MissionBuff_DisableBuff, .CheckInt1 = int(::BuffType::FireDot)});
  EXPECT_EQ(can(), "-x-") << "the mission disables fire";
}

TEST_F(Skills, SkillStartsAfterItsCastDelay) {
  row(11, 0);
  CreateSkillBuffer request{.Master = fixture.hero, .SkillId = 11, .CastDelay = 0.5f};
  fixture.world.append(fixture.global(), request);
  fixture.seconds(0.4f);
  EXPECT_EQ(known(), Ids{});
  fixture.seconds(0.2f);
  EXPECT_EQ(known(), Ids{11});
  fixture.creature(fixture.hero).InDead = true; // the request waits for the revival
  add({11});
  EXPECT_EQ(known(), Ids{11});
}

} // namespace
