// Tests of the events and commands that the battle and the screens exchange, and of the battle's camera.
#include "tests/game/combat/presentation/battle_fixture.h"

#include "game/combat/hero/drops.h"
#include "game/combat/world/systems.h"
#include "game/shell/x_game_setting.h"

#include <algorithm>

#include <gtest/gtest.h>

using namespace Combat;

namespace {

// Checks both directions of the exchange: the battle reports through ToLobbyEvents and other
// DataTransfer fields, and takes commands from ToBattleEvents. A test queues events or changes the
// world, runs frames so that the battle's systems process them, and then looks at the results. The
// battle member must stay first, since world and hero are initialized from it. The constructor
// drops the events that piled up while the battle started, so tests see only their own.
struct ScreenBridge : testing::Test {
  BattleFixture battle;
  World& world = battle.world;
  Entity hero = battle.hero;

  ScreenBridge() { DataTransfer::ToLobbyEvents.clear(); }
  void sendToLobby(EEventCommand command, double param1 = 0) { world.append(hero, UIUpdateBuffer{command, param1}); }
  void sendToBattle(EEventCommand command, float param1 = 0, float param2 = 0, float param3 = 0) {
    DataTransfer::ToBattleEvents.push_back({command, param1, param2, param3});
  }
  // Returns the commands sent to the lobby, without the cool-downs of skills and the status that is sent in every
  // frame.
  std::vector<EEventCommand> receivedCommands() {
    std::vector<EEventCommand> commands;
    // Relies on the order of the enumerators: everything from SetSkillCd to SyncPlayerShield, both
    // included, is left out.
    for (const EventData& event : DataTransfer::ToLobbyEvents)
      if (event.Command < EEventCommand::SetSkillCd || event.Command > EEventCommand::SyncPlayerShield)
        commands.push_back(event.Command);
    return commands;
  }
};

TEST_F(ScreenBridge, SendsNewestEventFirstAndDeathOnce) {
  using enum EEventCommand;
  for (const EEventCommand command : {Dead, AddGold, Dead, PlayerHit}) sendToLobby(command);
  battle.runFrames(1);
  sendToLobby(Dead);
  battle.runFrames(1);
  // The first frame reverses its four events and keeps only the newer Dead. The Dead of the second
  // frame is dropped because death was already reported.
  EXPECT_EQ(receivedCommands(), (std::vector{PlayerHit, Dead, AddGold}));
  // The status events close the list, so they are found by counting back from its end.
  const std::size_t count = DataTransfer::ToLobbyEvents.size();
  EXPECT_EQ(DataTransfer::ToLobbyEvents[count - 5].Command, SyncGlobalTime);
  EXPECT_EQ(DataTransfer::ToLobbyEvents[count - 4].Param1, 4) << "hearts";
}

TEST_F(ScreenBridge, UpdatesArrowsOfMapItems) {
  auto& items = *world.get<List<PlayerMapItemInfo>>(hero);
  items.push({.DropItemId = 1, .Pos = {1, 0, 0}});
  battle.runFrames(1);
  items.clear();
  // The list holds one item before and after the change, so comparing lengths alone would leave
  // the arrow of item 1 in place.
  items.push({.DropItemId = 2, .Pos = {2, 0, 0}});
  battle.runFrames(1);
  ASSERT_EQ(DataTransfer::DropItemArrows.size(), 1u);
  EXPECT_EQ(DataTransfer::DropItemArrows[0].DropItemId, 2);
}

TEST_F(ScreenBridge, ExecutesCommandsOfScreens) {
  sendToBattle(EEventCommand::Pause);
  battle.runFrames(2);
  EXPECT_TRUE(DataTransfer::InPause);
  const float time = DataTransfer::Time;
  // Ten frames would add about 0.17 s if the pause did not stop the clock.
  battle.runFrames(10);
  EXPECT_EQ(DataTransfer::Time, time);
  sendToBattle(EEventCommand::Unpause);

  // Of these values only 0.9 truncates to 0, which fits EffectAlpha ending up off. Rounding or a
  // test for nonzero would turn all three on.
  sendToBattle(EEventCommand::SettingChange, 1.7f, 0.9f, 1);
  sendToBattle(EEventCommand::ResetHp, 2, 6, 1);
  sendToBattle(EEventCommand::AddSkill, 2111, BattleFixture::kHero);
  sendToBattle(EEventCommand::AddSkill, 2112, 999); // there is no hero 999
  sendToBattle(EEventCommand::AddMonster, BattleFixture::kSlime, static_cast<float>(ECreatureType::Elite), -1);
  // After the odd type 77 and the bare command number 40, the battle must still answer the
  // requests below, and the number of elites must stay 1.
  sendToBattle(EEventCommand::AddMonster, BattleFixture::kSlime, 77);
  sendToBattle(static_cast<EEventCommand>(40));
  battle.runFrames(4);
  const SettingData& setting = *world.singleton<SettingData>();
  EXPECT_TRUE(setting.BanHurtNumber && !setting.EffectAlpha);
  const CreatureProperties& creature = *world.get<CreatureProperties>(hero);
  EXPECT_EQ(vec3(creature.CurHp, creature.MaxHp, creature.ExtraHp), vec3(2, 6, 1));

  // Requested only after the earlier commands have run, so that the lists show their effects.
  sendToBattle(EEventCommand::RequestSkillList);
  sendToBattle(EEventCommand::RequestMonsters);
  battle.runFrames(1);
  const auto learned = [](int id) {
    return std::ranges::any_of(DataTransfer::RuntimeSkills, [&](const RuntimeSkills& s) { return s.SkillId == id; });
  };
  EXPECT_TRUE(learned(2111) && !learned(2112));
  const auto elites = std::ranges::count_if(DataTransfer::RuntimeEnemies,
                                            [](const EnemyInfo& e) { return e.Type == ECreatureType::Elite; });
  EXPECT_EQ(elites, 1);
}

TEST_F(ScreenBridge, GroupsEqualEnemies) {
  for (const float x : {1.0f, 2.0f, 3.0f}) battle.addMonster({x, 9, 0}, 50);
  battle.addMonster({4, 9, 0}, 75);
  // This monster is still playing its death animation when the list is made, but must not be
  // counted: the group with 50 has 3 members, not 4.
  battle.kill(battle.addMonster({5, 9, 0}, 50));
  sendToBattle(EEventCommand::RequestMonsters);
  battle.runFrames(1);
  int groups = 0;
  for (const EnemyInfo& group : DataTransfer::RuntimeEnemies) {
    // Skips monsters that the mission may have spawned itself.
    if (group.HpFac != 50 && group.HpFac != 75) continue;
    EXPECT_EQ(group.Count, group.HpFac == 50 ? 3 : 1);
    ++groups;
  }
  // Fails if a group is missing, or if equal monsters are split over several entries.
  EXPECT_EQ(groups, 2);
}

// In each frame, all dropped experience and gold must count either as collected or as still on the ground, even if a
// skill reduces what the hero gains from it.
TEST_F(ScreenBridge, CountsEachDropCollectedOrUncollected) {
  sendToBattle(EEventCommand::AddSkill, 5345, BattleFixture::kHero); // reduces the experience that the hero gains
  const vec3 heroPosition = world.get<LocalTransform>(hero)->position;
  // Lies 1 away from the hero, within the pick-up range of 2, so it gets collected.
  Request(world, DropItemCreateBuffer{131, heroPosition + vec3(1, 0, 0), 1, 0}); // worth 40 experience
  world.singleton<GlobalData>()->StartDropExp = 60;
  // Drops the 60 experience 90 away, out of reach, so it stays on the ground to the end. With the
  // 40 above, the total is 100.
  FactoryDropItemSystem::DropStartExp(world, heroPosition + vec3(90, 0, 0));
  Request(world, DropItemCreateBuffer{1004, heroPosition + vec3(1, 0, 0), 1, 0});
  battle.runFrames(2);
  float exp = 0, credited = 0, gold = 0;
  for (int frame = 0; frame < 150; ++frame) {
    // Emptied before each frame, so that no event is added to the sums twice.
    DataTransfer::ToLobbyEvents.clear();
    battle.runFrames(1);
    for (const EventData& event : DataTransfer::ToLobbyEvents) {
      // Param2 is the full worth of the drop and keeps the balance, while Param1 is what the hero
      // gains after the skill's reduction.
      if (event.Command == EEventCommand::AddExp) exp += event.Param2, credited += event.Param1;
      if (event.Command == EEventCommand::AddGold) gold += event.Param2;
    }
    ASSERT_EQ(exp + static_cast<float>(DataTransfer::UncollectedExp), 100) << frame;
    ASSERT_EQ(gold + static_cast<float>(DataTransfer::UncollectedGold), 2) << frame;
  }
  EXPECT_EQ(DataTransfer::UncollectedExp, 60);
  EXPECT_EQ(DataTransfer::UncollectedGold, 0);
  EXPECT_LT(credited, 40);
}

TEST_F(ScreenBridge, ReportsFailedStartOnce) {
  closeScene();
  battle.runFrames(1);
  DataTransfer::Params.MissionId = 99999;
  openScene("Scenes/FightScene");
  // Nine frames leave room for a repeated report, which would make the list longer than one entry.
  battle.runFrames(9);
  EXPECT_EQ(receivedCommands(), std::vector{EEventCommand::InitFailed});
}

TEST_F(ScreenBridge, CameraFollowsHeroAndReportsVisibleArea) {
  LocalTransform& transform = *world.get<LocalTransform>(hero);
  transform.position = {100, 50, 0};
  battle.runFrames(1);
  // The bounds are left, bottom, right and top. The half height of 10 comes from
  // MainCamera::Init(10), and the half width is 5 because the screen is twice as high as wide.
  EXPECT_EQ(world.singleton<GlobalData>()->ScreenBound, vec4(95, 40, 105, 60));
  for (int i = 0; i < 5; ++i) MainCamera::AddCameraDist(0.2f);
  battle.runSeconds(3);
  EXPECT_NEAR(MainCamera::Main()->half, 13, 0.01f);
  // Far more than the 1 added above, yet the half height returns to 10 and goes no lower.
  MainCamera::AddCameraDist(-9);
  battle.runSeconds(3);
  EXPECT_NEAR(MainCamera::Main()->half, 10, 0.01f);
}

TEST_F(ScreenBridge, CameraKeepsLongerShake) {
  const auto cameraOffset = [&] {
    const vec3 camera = MainCamera::Main()->node.worldPosition();
    return std::abs(camera.x - world.get<LocalTransform>(hero)->position.x);
  };
  CameraHelper::ShakeRandomCircle(1, 0.1f, {30, 0, 0}); // too far away to shake the camera
  battle.runFrames(1);
  EXPECT_EQ(cameraOffset(), 0);
  CameraHelper::ShakeRandomCircle(0.5f, 0.1f, {3, 0, 0});
  // Stronger but shorter than the shake before it, so it must be ignored: the offset stays near
  // 0.1 instead of growing towards 5.
  CameraHelper::ShakeRandomCircle(0.2f, 5, {3, 0, 0});
  battle.runFrames(1);
  EXPECT_NEAR(cameraOffset(), 0.1f, 0.01f);
  // Together with the frame above this makes 34 frames, about 0.57 s, just past the 0.5 s of the
  // longer shake.
  battle.runSeconds(0.55f);
  EXPECT_EQ(cameraOffset(), 0);
  XGameSetting::CameraShake = false;
  CameraHelper::ShakeRandomCircle(1, 0.1f, {3, 0, 0});
  battle.runFrames(1);
  EXPECT_EQ(cameraOffset(), 0);
  // The setting is static and outlives the fixture, so it is switched back on for later tests.
  XGameSetting::CameraShake = true;
}

} // namespace
