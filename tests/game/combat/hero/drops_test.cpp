// Tests of dropped items: lying on the ground, flying to the hero, and collected by the hero.
#include "game/combat/actors/states.h"
#include "game/combat/hero/drops.h"
#include "game/shell/data_transfer.h"
#include "tests/game/combat/hero/skill_fixture.h"

namespace {

using A = EDropItemAction;

// Each test gets its own world with a hero whose PickRange is 2. Tests either lay a real item on
// the ground with dropItem and let frames pass, or skip the ground and flight with pickUp, which
// writes straight into the hero's pickup buffer. Results are mostly read back from the hero's own
// lists, such as UI notices, creature events and skills.
struct ItemPickup : testing::Test {
  SkillFixture fixture;
  World& world = fixture.world;

  ItemPickup() { world.get<PlayerProperties>(fixture.hero)->PickRange = 2; }

  // The row's Id is always replaced by 70, so items of one test share it. Movement and expiry
  // values are copied from the row passed in, which lets such items still differ.
  Entity dropItem(DropItemConfig row, vec3 position) {
    row.Id = 70;
    fixture.config().DropItemConfig.add(row);
    const Entity item = world.create(world.singleton<GlobalTemplates>()->DropItem);
    world.put(item, LocalTransform{.position = position});
    world.put(item, DropItemProperties{row.Id, row.CanMagnet, row.Speed, row.DestroyDelay});
    world.put(item, DropItemIdleTag{world.singleton<GlobalTime>()->Time, row.AutoPick});
    return item;
  }
  // Appends the whole list before running a frame, so the items are handled together in that
  // frame.
  void pickUp(std::initializer_list<PickupBuffer> items) {
    for (const PickupBuffer& item : items) world.append(fixture.hero, item);
    fixture.runFrames(1);
  }
  // Later notices overwrite earlier ones. A result of -1 therefore proves that no such notice was
  // sent, as long as no real amount is negative.
  double lastNoticeParam(EEventCommand command) { // Param1 of the last UI event of this type, -1 if there is none
    double param = -1;
    for (const UIUpdateBuffer& notice : fixture.list<UIUpdateBuffer>(fixture.hero))
      if (notice.Type == command) param = notice.Param1;
    return param;
  }
  void addBuffFactor(::BuffType type, float factor) {
    world.append(fixture.hero, BuffData{.BuffType = type, .AddFactor = factor});
  }
};

// An item that has started to fly reaches the hero at any speed and any frame time.
TEST(ItemFlight, AlwaysReachesHero) {
  // A speed of 3 with an acceleration of -1 would drop to zero after 3 seconds, and a speed of 0
  // would never start to move. The item has to arrive in these cases too.
  const struct {
    DropItemConfig row;
    float frame;
  } cases[] = {
      {{.Speed = 3, .Acceleration = 0.5f, .CanMagnet = true}, 1 / 60.0f},
      {{.Speed = 3, .Acceleration = 0.5f, .CanMagnet = true}, 0.1f},
      {{.Speed = 3, .Acceleration = 0, .CanMagnet = true}, 1 / 60.0f},
      {{.Speed = 3, .Acceleration = -1, .CanMagnet = true}, 1 / 60.0f},
      {{.Speed = 0, .Acceleration = 0, .CanMagnet = true}, 1 / 60.0f},
  };
  for (const auto& c : cases) {
    // testing::Test is abstract, so an empty TestBody is needed to create the fixture by hand.
    // This gives each case a fresh world.
    struct : ItemPickup {
      void TestBody() override {}
    } drops;
    DropItemConfig row = c.row;
    row.Action = A::AddGold;
    row.Param1 = 3;
    // 1.5 is inside the PickRange of 2, so the flight starts without further help.
    const Entity item = drops.dropItem(row, {1.5f, 0, 0});
    drops.fixture.frameTime = c.frame;
    drops.fixture.runSeconds(8);
    EXPECT_FALSE(drops.world.alive(item)) << &c - cases;
    // The notice shows that the item was collected and didn't merely disappear. The pointer
    // difference prints the index of the failing case.
    EXPECT_EQ(drops.lastNoticeParam(EEventCommand::AddGold), 3) << &c - cases;
  }
}

TEST_F(ItemPickup, RangeDependsOnMagnetAndItem) {
  addBuffFactor(::BuffType::PickupRange, 0.5f); // increases the range from 2 to 3
  const Entity near = dropItem({.Speed = 1, .Acceleration = 1, .CanMagnet = true}, {2.9f, 0, 0});
  const Entity far = dropItem({.Speed = 1, .Acceleration = 1, .CanMagnet = true}, {3.1f, 0, 0});
  // At 0.8 it lies well within the range of 3, so distance can't be what keeps it on the ground.
  const Entity heavy = dropItem({.Speed = 1, .Acceleration = 1}, {0.8f, 0, 0});
  fixture.runFrames(1);
  EXPECT_TRUE(world.isEnabled<DropItemFlyTag>(near));
  EXPECT_FALSE(world.isEnabled<DropItemFlyTag>(far));
  world.get<DropItemProperties>(heavy)->CanMagnet = false;
  EXPECT_FALSE(world.isEnabled<DropItemFlyTag>(heavy));

  // The magnet has to pull in the item at 3.1, which the normal range of 3 doesn't reach.
  pickUp({{.Action = A::Magnet, .Param1 = 20}});
  fixture.runFrames(2);
  EXPECT_TRUE(world.isEnabled<DropItemFlyTag>(far));
}

TEST_F(ItemPickup, ExpiredItemRemovesItsArrow) {
  const Entity item = dropItem({.DestroyDelay = 0.2f}, {9, 0, 0});
  world.append(fixture.hero, PlayerMapItemInfo{.DropItemId = 70, .Pos = {9, 0, 0}});
  // Both arrows have the same DropItemId and differ only in position, so the Id alone can't tell
  // which one belongs to the item.
  world.append(fixture.hero, PlayerMapItemInfo{.DropItemId = 70, .Pos = {-9, 0, 0}});
  // Longer than the DestroyDelay of 0.2. At a distance of 9 the hero can't collect the item before
  // that.
  fixture.runSeconds(0.3f);
  EXPECT_FALSE(world.alive(item));
  EXPECT_EQ(fixture.list<PlayerMapItemInfo>(fixture.hero).size(), 1u);
}

TEST_F(ItemPickup, SumsItemsOfOneFrame) {
  addBuffFactor(::BuffType::GoldFactor, 0.5f);
  addBuffFactor(::BuffType::PickHpCount, 1);
  world.append(fixture.hero, PlayerMapItemInfo{.DropItemId = 71});
  fixture.creature(fixture.hero).CurHp = 3;
  // The unknown action stands before the last heart, so the heart counts only if handling goes on
  // past it.
  pickUp({{.Action = A::AddGold, .Param1 = 10},
          {.Action = A::AddGold, .DropItemId = 71, .Param1 = 15},
          {.Action = A::AddExp, .Param1 = 7},
          {.Action = A::AddHp, .Param1 = 1},
          {.Action = static_cast<A>(11)}, // an unknown action
          {.Action = A::AddHp, .Param1 = 1}});
  // 10 + 15 = 25 gold, raised by half, is 37.5, of which the notice reports the whole part.
  EXPECT_EQ(lastNoticeParam(EEventCommand::AddGold), 37);
  EXPECT_EQ(lastNoticeParam(EEventCommand::AddExp), 7);
  EXPECT_EQ(lastNoticeParam(EEventCommand::PickupMapItem), 71);
  ASSERT_EQ(fixture.list<CreatureEvents>(fixture.hero).size(), 1u);
  // 3 hit points: 1 from each of the two items, and a bonus of 1 from the buff, which counts only once
  EXPECT_EQ(fixture.list<CreatureEvents>(fixture.hero)[0].Param2, 3);
}

TEST_F(ItemPickup, DeadHeroCollectsItemsAfterRevival) {
  fixture.creature(fixture.hero).InDead = true;
  // Runs a frame while the hero is dead. The item must stay in the buffer, because nothing adds it
  // again after the revival.
  pickUp({{.Action = A::AddGold, .Param1 = 10}});
  EXPECT_EQ(lastNoticeParam(EEventCommand::AddGold), -1);
  fixture.creature(fixture.hero).InDead = false;
  fixture.runFrames(1);
  EXPECT_EQ(lastNoticeParam(EEventCommand::AddGold), 10);
}

TEST_F(ItemPickup, NewTemporarySkillReplacesOldOne) {
  for (const int id : {11, 12}) fixture.config().SkillConfig.add({.Id = id, .Trigger = {ESkillTrigger::OnCrit}});
  // A multiset keeps duplicates, so a skill that the hero holds twice shows up as two entries.
  const auto skillIds = [&] {
    std::multiset<int> ids;
    for (const auto& [skill] : fixture.list<SkillEntities>(fixture.hero)) ids.insert(world.get<SkillTag>(skill)->Id);
    return ids;
  };
  // Param1 is the skill and Param2 its duration in seconds.
  pickUp({{.Action = A::CastSkill, .Param1 = 11, .Param2 = 1}});
  fixture.runFrames(3);
  EXPECT_EQ(skillIds(), std::multiset<int>{11});
  pickUp({{.Action = A::CastSkill, .Param1 = 12, .Param2 = 1}});
  fixture.runFrames(3);
  EXPECT_EQ(skillIds(), std::multiset<int>{12});
  // Outlasts the duration of 1 second, so the replacement has to expire as well.
  fixture.runSeconds(1.5f);
  EXPECT_EQ(skillIds(), std::multiset<int>{});
  // For two skills found in the same frame, the later entry wins.
  pickUp({{.Action = A::CastSkill, .Param1 = 11, .Param2 = 1}, {.Action = A::CastSkill, .Param1 = 12, .Param2 = 1}});
  fixture.runFrames(3);
  EXPECT_EQ(skillIds(), std::multiset<int>{12}) << "found together";
  pickUp({{.Action = A::CastSkill, .Param1 = 12, .Param2 = 1}, {.Action = A::CastSkill, .Param1 = 12, .Param2 = 1}});
  fixture.runFrames(3);
  EXPECT_EQ(skillIds(), std::multiset<int>{12}) << "the same again";
}

// The item gives the hero a skill for a short time. Collects a second item in each of the frames around the expiry of
// the first skill.
TEST_F(ItemPickup, TemporarySkillAlwaysExpires) {
  fixture.config().SkillConfig.add({.Id = 11, .Trigger = {ESkillTrigger::OnCrit}});
  // At 60 frames a second the duration of 0.25 seconds is 15 frames, which lies inside this span.
  for (int frame = 12; frame < 20; ++frame) {
    pickUp({{.Action = A::CastSkill, .Param1 = 11, .Param2 = 0.25f}});
    fixture.runFrames(frame);
    pickUp({{.Action = A::CastSkill, .Param1 = 11, .Param2 = 0.25f}});
    // Four times the duration, so neither skill may remain. It also leaves the hero without skills
    // for the next pass, which uses the same world.
    fixture.runSeconds(1);
    EXPECT_TRUE(fixture.list<SkillEntities>(fixture.hero).empty()) << frame;
  }
}

TEST_F(ItemPickup, TemporaryGunExpires) {
  // This is the gun that the hero has to get back when the temporary one expires.
  fixture.creature(fixture.hero).DefaultGunId = SkillFixture::kGun;
  pickUp({{.Action = A::ChangeGun, .Param1 = 502, .Param2 = 0.5f}});
  ASSERT_EQ(fixture.list<CreatureEvents>(fixture.hero).size(), 1u);
  EXPECT_EQ(fixture.list<CreatureEvents>(fixture.hero)[0].Param1, 502);
  // Runs until the next event, which gives the hero the default gun again.
  for (int i = 0; i < 64 && fixture.list<CreatureEvents>(fixture.hero).empty() == (i > 0); ++i) fixture.runFrames(1);
  // The loop first steps past the frame that still holds the event for gun 502, then stops once
  // the list fills again. It also ends after 64 frames without an event, which this check catches
  // before the list is indexed.
  ASSERT_EQ(fixture.list<CreatureEvents>(fixture.hero).size(), 1u);
  EXPECT_EQ(fixture.list<CreatureEvents>(fixture.hero)[0].Param1, SkillFixture::kGun);
}

} // namespace
