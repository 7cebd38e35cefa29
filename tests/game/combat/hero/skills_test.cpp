// Tests of adding, replacing and removing skills.
#include "game/combat/hero/statuses.h"
#include "tests/game/combat/hero/skill_fixture.h"

namespace {

struct Skills : testing::Test {
  SkillFixture fixture;

  void addSkillRow(int id, int group, int bindingGroup = 0) {
    fixture.config().SkillConfig.add(
        {.Id = id, .CastCount = 1, .Group = group, .BindingGroup = bindingGroup, .Trigger = {ESkillTrigger::OnCrit}});
  }
  void addSkills(std::initializer_list<int> ids) {
    for (const int id : ids) SkillHelper::AddSkill(fixture.world, fixture.hero, id, {}, {});
    applyRequests();
  }
  void removeSkill(int id) {
    SkillHelper::RemoveSkill(fixture.world, fixture.hero, id);
    applyRequests();
  }
  void applyRequests() {
    fixture.world.playBack(fixture.world.frameEnd);
    fixture.runFrames(3);
  }
  std::multiset<int> heroSkillIds() {
    std::multiset<int> ids;
    for (const auto& [skill] : fixture.list<SkillEntities>(fixture.hero))
      ids.insert(fixture.world.get<SkillTag>(skill)->Id);
    return ids;
  }
};

using Ids = std::multiset<int>;

TEST_F(Skills, NewSkillReplacesItsGroup) {
  addSkillRow(11, 7), addSkillRow(12, 7), addSkillRow(13, 8), addSkillRow(14, 0);
  addSkills({11, 13, 14});
  addSkills({12});
  EXPECT_EQ(heroSkillIds(), (Ids{12, 13, 14}));
  addSkills({12});
  EXPECT_EQ(heroSkillIds(), (Ids{12, 12, 13, 14}));
  removeSkill(12);
  EXPECT_EQ(heroSkillIds(), (Ids{13, 14}));
}

// A hero keeps only the last learned skill of each group. This must also hold in a resumed fight, which adds all
// learned skills in one frame.
TEST_F(Skills, LastOfGroupWinsWithinOneFrame) {
  addSkillRow(11, 7), addSkillRow(12, 7), addSkillRow(13, 8);
  addSkills({11, 13, 12});
  EXPECT_EQ(heroSkillIds(), (Ids{12, 13}));
}

TEST_F(Skills, RequestsAreServedInOrder) {
  addSkillRow(11, 0), addSkillRow(12, 0), addSkillRow(13, 0);
  const auto request = [&](int id, bool remove) {
    if (remove) SkillHelper::RemoveSkill(fixture.world, fixture.hero, id);
    else SkillHelper::AddSkill(fixture.world, fixture.hero, id, {}, {});
  };
  for (const auto& [id, remove] : {std::pair{11, false}, {11, true}, {12, true}, {12, false}, {13, false}})
    request(id, remove);
  applyRequests();
  EXPECT_EQ(heroSkillIds(), (Ids{12, 13}));
  fixture.creature(fixture.hero).InDead = true; // requests for a dead hero wait for the revival
  request(11, false);
  request(12, true);
  applyRequests();
  request(11, true);
  applyRequests();
  fixture.creature(fixture.hero).InDead = false;
  applyRequests();
  EXPECT_EQ(heroSkillIds(), Ids{13});
}

TEST_F(Skills, BindingGroupIsAddedAndRemovedTogether) {
  addSkillRow(11, 0, 3), addSkillRow(12, 0, 3), addSkillRow(13, 0), addSkillRow(14, 5, 4), addSkillRow(15, 5, 4);
  addSkills({11, 13, 14});
  EXPECT_EQ(heroSkillIds(), (Ids{11, 12, 13, 14}));
  removeSkill(12);
  EXPECT_EQ(heroSkillIds(), (Ids{13, 14}));
}

TEST_F(Skills, CastChainStopsAtMaxRecursion) {
  fixture.giveSkill(
      fixture.hero,
      {.MaxRecursion = 2, .Target = {ESkillTarget::Self}, .End1 = {ESkillAction::CastSkill, SkillFixture::kSkill}});
  fixture.runFrames(30);
  EXPECT_EQ(heroSkillIds().size(), 3u); // the first skill and the two that were cast in a chain
}

// A faulty table row: each skill casts itself twice, so the number of skills doubles every few frames.
TEST_F(Skills, EndlessCastChainIsLimited) {
  fixture.giveSkill(
      fixture.hero,
      {.CastCount = 2, .Target = {ESkillTarget::Self}, .End1 = {ESkillAction::CastSkill, SkillFixture::kSkill}});
  fixture.runFrames(150);
  EXPECT_LT(heroSkillIds().size(), 2500u);
}

TEST_F(Skills, CanInflictFindsStatusesOfHero) {
  // Returns an x for each status that the hero's skills can inflict, in the order fire, ice, curse.
  const auto inflictableStatuses = [&] {
    std::string all;
    for (const EBuffId status : {EBuffId::Fire, EBuffId::Ice, EBuffId::Curse})
      all += CanInflict(fixture.world, fixture.hero, status) ? 'x' : '-';
    return all;
  };
  constexpr int kFire = static_cast<int>(EBuffId::Fire), kIce = static_cast<int>(EBuffId::Ice);
  const auto addRowWithAction = [&](int id, SkillActionConfig action) {
    fixture.config().SkillConfig.add({.Id = id, .CastCount = 1, .Trigger = {ESkillTrigger::OnCrit}, .End1 = action});
  };
  addRowWithAction(11, {ESkillAction::CalcDot, kFire}); // needs an enemy that already burns, so it can't inflict fire
  addRowWithAction(12, {ESkillAction::CastSkill, 13});
  addRowWithAction(13, {ESkillAction::AddBuff, kFire});
  addSkills({11});
  EXPECT_EQ(inflictableStatuses(), "---");
  addSkills({12});
  EXPECT_EQ(inflictableStatuses(), "x--");
  fixture.world.append(fixture.hero, BuffAppendData{.BuffType = ::BuffType::AppendBuffToBullet, .Append1 = kIce});
  EXPECT_EQ(inflictableStatuses(), "xx-");
  fixture.addModifier(fixture.hero,
                      {.BuffType = ::BuffType::MissionBuff_DisableBuff, .CheckInt1 = int(::BuffType::FireDot)});
  EXPECT_EQ(inflictableStatuses(), "-x-") << "the mission disables fire";
}

TEST_F(Skills, SkillStartsAfterItsCastDelay) {
  addSkillRow(11, 0);
  CreateSkillBuffer request{.Master = fixture.hero, .SkillId = 11, .CastDelay = 0.5f};
  fixture.world.append(fixture.global(), request);
  fixture.runSeconds(0.4f);
  EXPECT_EQ(heroSkillIds(), Ids{});
  fixture.runSeconds(0.2f);
  EXPECT_EQ(heroSkillIds(), Ids{11});
  fixture.creature(fixture.hero).InDead = true; // requests for a dead hero wait for the revival
  addSkills({11});
  EXPECT_EQ(heroSkillIds(), Ids{11});
}

} // namespace
