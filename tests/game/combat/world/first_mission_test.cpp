// Plays the first mission with the game's own tables, from its set-up to the victory.
#include "engine/base/frame_memory.h"
#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/ecs/transform.h"
#include "game/combat/world/battle.h"
#include "game/combat/world/cache_initial_system.h"
#include "game/combat/world/creature.h"
#include "game/combat/world/schedule.h"
#include "game/combat/world/templates.h"
#include "game/shell/battle_tables.h"
#include "game/shell/data_transfer.h"
#include "game/shell/move_stick.h"
#include "game/shell/x_resource.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <bit>

using namespace Combat;

namespace {

// A battle in which a hero with many hearts walks in circles and shoots automatically.
struct FirstMission {
  World world;
  std::vector<std::string> errors;
  // The sink is added before the body of the constructor runs, so errors from reading the tables
  // are collected too. It holds a pointer to this object and must be removed before the object
  // goes away.
  int sink = addLogSink([this](Log level, std::string_view line) {
    if (level == Log::Error || level == Log::Exception) errors.emplace_back(line);
  });

  FirstMission() {
    logToConsole(false);
    // Resets the parameters, which are global, and then keeps a reference to them, so the lines
    // below write to the global object directly.
    MissionParam& param = DataTransfer::Params = {};
    // The row is used without a check, so the tables have to be loaded before a FirstMission is
    // created.
    const MissionDeploy* row = MissionDeploy::GetDeploy(1);
    param.MissionId = row->id;
    param.SceneId = row->SceneId;
    param.TotalDropGold = 300;
    param.TimeFactor = 1;
    param.PlayerProps.UseChrId = 601;
    param.MonsterProps = {row->Hp, row->Hp / 2};
    param.Heroes = {{.HeroId = 601, .GunId = 501}};
    param.Heroes[0].Props = {.MoveSpeed = 2.6f, .MaxHp = 1000, .PickRange = 1.6f, .BulletAtk = 40};
    CacheInitialSystem::Build(world);
    MakeGlobalEntity(world);
    MoveStick::Mode = EMoveJoyMode::Walk;
    MoveStick::Percent = 1;
  }
  // Puts the global state back: the stick, the parameters, the log and the frame memory. The
  // second run could otherwise start from what the first one left behind.
  ~FirstMission() {
    MoveStick::Mode = EMoveJoyMode::None;
    DataTransfer::Params = {};
    removeLogSink(sink);
    logToConsole(true);
    clearFrameMemory();
  }

  // play() asks this before the first frame, when the hero and its notices may not exist yet. A
  // missing list counts as not won.
  bool isWon() {
    const auto* notices = world.get<List<UIUpdateBuffer>>(LocalPlayer(world));
    return notices && std::any_of(notices->begin(), notices->end(), [](const UIUpdateBuffer& notice) {
             return notice.Type == EEventCommand::MissionWin;
           });
  }
  // Plays until the victory, at most ten minutes. Returns a hash of the position and hit points of all creatures in
  // every frame.
  uint64_t play() {
    // 10 * 60 * 60 is 36,000 frames, or ten minutes at 60 frames per second.
    for (int frame = 0; frame < 10 * 60 * 60 && !isWon(); ++frame) {
      // A full circle takes 120 * 2π, about 754 frames or 12.6 seconds. The angle depends on the
      // frame number alone, so the input is the same in each run.
      const float angle = float(frame) / 120;
      MoveStick::Direction = {cosine(angle), sine(angle)};
      RunInitialisation(world, 1 / 60.0f);
      RunSimulation(world);
      clearFrameMemory();
      world.each<CreatureProperties, LocalTransform>([&](CreatureProperties& creature, LocalTransform& transform) {
        // Mixes in the exact bits of the floats, so even the smallest deviation changes the hash.
        // The multiplication makes the order of the values count, and it may wrap around because
        // the type is unsigned.
        for (const float value : {creature.CurHp, transform.position.x, transform.position.y})
          state_ = (state_ ^ std::bit_cast<uint32_t>(value)) * 0x100000001b3;
      });
    }
    return state_;
  }

private:
  uint64_t state_ = 0;
};

TEST(FirstMission, IsWonAndRepeatsExactly) {
  ASSERT_TRUE(XResource::CacheTableFolder("content/tables"));
  uint64_t states[2];
  // The mission is destroyed at the end of each pass, so the two runs don't overlap and both start
  // from fresh parameters.
  for (uint64_t& state : states) {
    FirstMission mission;
    state = mission.play();
    EXPECT_TRUE(mission.isWon());
    EXPECT_EQ(mission.errors, std::vector<std::string>{});
  }
  EXPECT_EQ(states[0], states[1]);
  // Drops the real tables, so that tests that run later in this process don't find them.
  XResource::ZipTextCache.clear();
  TableDatabase::ClearCache();
}

} // namespace
