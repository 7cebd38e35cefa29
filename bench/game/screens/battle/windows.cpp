// Benchmarks of battles and their windows: the longest frame while a window opens, and the display of a battle in which
// fifty monsters die at once. Limits are milliseconds of CPU time. With VANTOR_OPENGL=1 the game has an OpenGL context.
// Also measures the texture memory of the city for a player after half a year.
#include "bench/goals.h"
#include "engine/device/device.h"
#include "engine/draw/pages.h"
#include "engine/draw/renderer.h"
#include "game/combat/presentation/fight.h"
#include "game/combat/world/cache_initial_system.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/player_system.h"
#include "game/scenes/scene_fight.h"
#include "game/screens/battle/ui_mission.h"
#include "game/screens/battle/ui_pause.h"
#include "game/screens/battle/ui_skill_select.h"
#include "game/shell/data_transfer.h"
#include "game/shell/local_storage.h"
#include "game/shell/x_resource.h"
#include "testkit/canvas.h"
#include "testkit/late_game_record.h"
#include "testkit/temp_folder.h"

#include <ctime>

namespace {

using namespace engine;

double milliseconds() {
  timespec now{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) * 1e-6;
}

// Opens the game's content and UI layers on the first call. They stay open until the program ends.
void openGame() {
  static Canvas* canvas = nullptr;
  if (canvas) return;
  logToConsole(false);
  static const TempFolder folder("vantor-bench-windows");
  device().open({.backEnd = getenv("VANTOR_OPENGL") ? BackEnd::Offscreen : BackEnd::Null,
                 .contentFolder = std::filesystem::absolute("build/content"),
                 .playerFolder = folder.path});
  setWaitsForLoading(false);
  setDrawing(true, false); // without submitting to the GPU, because software rendering would distort the times
  LocalStorage::SetFolder((folder.path / "localstorage").string());
  device().info.memory = 8000; // MB; enough to keep the views of a battle in memory
  XResource::CacheTableFolder("content/tables");
  Combat::CacheInitialSystem::Build(Combat::BattleWorld()); // as the game does when it starts
  canvas = new Canvas;
}

// Opens the city with the record of a player after half a year.
void openCity() {
  openGame();
  Player::m_data = LateGameRecord();
  PlayerSystem::LoginFixData();
  G::SceneManager->EnterMaincity();
  for (int frame = 0; frame < 300; ++frame) Loop::step(1 / 60.0f);
}
void leaveScene() {
  G::SceneManager->UnloadCurrentScene();
  closeScene();
  G::UIManager->Clear();
  Loop::step(1 / 60.0f);
}

// Returns a fight in which the hero has learned every skill that he can.
std::shared_ptr<SceneFight> fight() {
  openGame();
  Player::m_data = LateGameRecord();
  PlayerSystem::LoginFixData();
  const auto data = std::make_shared<FightStruct>();
  data->Difficult = data->MissionId = data->SceneId = 1;
  data->FreeReroll = 2;
  data->PlayerProps.UseChrId = 601;
  data->ChrList = {{.ChrId = 601}};
  data->Runtime.RuntimeChr = {{.ChrId = 601}};
  for (const SkillSelectDeploy* skill : SkillSelectDeploy::GetDeployList(false))
    if (skill->Class > 0 && skill->Branch < 2) data->Runtime.RuntimeChr[0].List.push_back(skill->id);
  return std::make_shared<SceneFight>(data, std::make_shared<FightTempData>());
}

// Calls `open` during a battle, runs 90 frames and returns the longest one in milliseconds. Only the first call loads
// pictures, so later calls return the same maximum. The battle's own display is opened before the measurement.
template<class Open> double longestFrame(const std::shared_ptr<SceneFight>& scene, Open open) {
  static double longest = 0;
  UIMission::Show(scene);
  for (int frame = 0; frame < 3; ++frame) Loop::step(1 / 60.0f);
  for (int frame = 0; frame < 90; ++frame) {
    const double begin = milliseconds();
    if (frame == 0) open();
    Loop::step(1 / 60.0f);
    longest = std::max(longest, milliseconds() - begin);
  }
  G::UIManager->Clear();
  Loop::step(1 / 60.0f);
  return longest;
}

void levelUp(benchmark::State& state) {
  const auto scene = fight();
  std::vector<int> skillIds;
  for (const SkillSelectDeploy* skill : SkillSelectDeploy::GetDeployList(false))
    if (skill->Index == 0 && skill->Class > 0) skillIds.push_back(skill->id);
  for (auto _ : state)
    state.counters["count"] = longestFrame(scene, [&] {
      UISkillSelect::Show(scene, {skillIds[0], skillIds[1], skillIds[2]}, 601, 2, 0);
    });
}
BENCHMARK(levelUp)->Iterations(1);

void pauseWithTenClasses(benchmark::State& state) {
  const auto scene = fight();
  for (auto _ : state) state.counters["count"] = longestFrame(scene, [&] { UIPause::Show(scene, false); });
}
BENCHMARK(pauseWithTenClasses)->Iterations(1);

// Measures the longest frame from the tap in the city until the hero can walk.
void enterBattle(benchmark::State& state) {
  static double longest = 0;
  openCity();
  const auto data = std::make_shared<FightStruct>();
  data->Difficult = data->MissionId = data->SceneId = 1;
  data->PlayerProps.UseChrId = 601;
  data->ChrList = {{.ChrId = 601, .GunId = 501}};
  for (auto _ : state) {
    if (!G::SceneManager->EnterFight(data)) state.SkipWithError("the battle did not start");
    for (int frame = 0; frame < 90; ++frame) {
      const double begin = milliseconds();
      Loop::step(1 / 60.0f);
      longest = std::max(longest, milliseconds() - begin);
    }
    state.counters["count"] = longest;
  }
  leaveScene();
}
BENCHMARK(enterBattle)->Iterations(1);

// Measures the texture memory of the city for a player after half a year, in MB.
void lateCity(benchmark::State& state) {
  openCity();
  for (auto _ : state) state.counters["count"] = static_cast<double>(PicturePages::usedBytes()) / 1e6;
  leaveScene();
}
BENCHMARK(lateCity)->Iterations(1);

// Sends the 200 events of a frame in which fifty monsters die.
void sendFiftyKills(SceneFight& scene, float time) {
  const auto send = [&](EEventCommand command, float param1 = 0, float param2 = 0, float param3 = 0) {
    scene.OnEvent({command, param1, param2, param3});
  };
  send(EEventCommand::SyncGlobalTime, time, 300);
  send(EEventCommand::SyncPlayerHp, 3, 5);
  send(EEventCommand::SyncPlayerShield, 0, 1, 10 - time);
  send(EEventCommand::SetSkillCd, time, 300);
  for (int i = 0; i < 49; ++i) {
    send(EEventCommand::KillCount, 1, 101);
    send(EEventCommand::GunKillCount, 1, 501);
    send(EEventCommand::HeroKillCount, 1, 601);
    send(EEventCommand::AddGold, 1);
  }
}

// Measures how much longer a frame takes with the battle's display and 200 events than without both.
void display(benchmark::State& state) {
  const auto scene = fight();
  const auto frames = [&](bool withDisplay) {
    std::vector<double> times;
    for (int frame = 0; frame < 200; ++frame) {
      const double begin = milliseconds();
      if (withDisplay) sendFiftyKills(*scene, static_cast<float>(frame) / 60);
      Loop::step(1 / 60.0f);
      times.push_back(milliseconds() - begin);
    }
    std::ranges::nth_element(times, times.begin() + 100);
    return times[100];
  };
  for (auto _ : state) {
    const double withoutDisplay = frames(false);
    scene->OnInit();
    state.counters["count"] = frames(true) - withoutDisplay;
    scene->OnLeave();
    G::UIManager->Clear();
    Loop::step(1 / 60.0f);
  }
}
BENCHMARK(display)->Iterations(1);

} // namespace

GOALS({"level-up-frame", "levelUp", "", 10}, {"pause-frame", "pauseWithTenClasses", "", 10},
      {"display", "display", "", 0.2}, {"entering-frame", "enterBattle", "", 10}, {"late-city", "lateCity", "", 120})
