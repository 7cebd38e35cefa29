/*
 * Runs the whole game without a display and checks how it starts, fails, recovers, saves and
 * restarts. A test prepares settings, content or faults first, because open() uses them; then it
 * runs frames until a condition holds or a time limit passes. The game's state is mostly global
 * (GameInit, G, TimeUtils, DataTransfer), so tests that replace a part of it, such as the clock,
 * put it back. Scenes made for the tests record what the main loop gives them.
 */
#include "engine/base/files.h"
#include "engine/draw/renderer.h"
#include "engine/input/input.h"
#include "engine/ui/player.h"
#include "game/meta/data/player.h"
#include "game/meta/data/setting.h"
#include "game/scenes/scene_loader.h"
#include "game/services/ports.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/game_event.h"
#include "game/shell/lobby_manager.h"
#include "game/shell/pause_helper.h"
#include "game/shell/screen_scale_helper.h"
#include "game/start/game_main.h"
#include "game/ui/model/ui_text.h"
#include "tests/game/full_game.h"
#include "tests/scripted_service.h"

#include <gtest/gtest.h>
#include <zip.h>

using namespace engine;

namespace {

// The order matters: Inst is used only after Inited is true. The game counts as started when the
// loading screen is gone too, which doesn't mean that the service has answered.
bool isStarted() { return GameInit::Inited && !GameInit::Inst->LoadingRoot.active(); }

TEST(StartUp, ReachesFirstBattleWithEmbeddedService) {
  FullGame game;
  game.open();
  ASSERT_EQ(game.problem, "");
  ASSERT_TRUE(game.runUntil(isStarted));
  EXPECT_EQ(G::SceneManager->CurrentScene->sceneName, ScenePath::FightScene)
      << "a new player starts in the first battle";
  EXPECT_TRUE(game.runUntil([] { return G::Cfg.inited && TimeUtils::HAS_SERVER_SYNC; }));
  EXPECT_TRUE(std::filesystem::exists(game.playerFolder / "service"));
}

TEST(App, SimulatesLongFramesInShortSteps) {
  FullGame game;
  game.open();
  ASSERT_TRUE(game.runUntil(isStarted));
  std::vector<float> steps;
  int drawnFrames = 0, keyPresses = 0;
  // Runs once per simulation step, so one App::Frame can add several entries. The handler refers
  // to local variables and must be removed before they go out of scope.
  const int handler = Loop::on(Step::End, [&](float time) {
    steps.push_back(time);
    drawnFrames += drawsFrame();
    keyPresses += input().pressed(Key::Shift);
  });
  // A frame of 0.02 s stays whole, but 0.03 s becomes two steps of 0.015 s. 0.2 s becomes 12 steps
  // of about 0.0167 s. A frame of 3 s counts as only 0.1 s, so a long stall doesn't make the game
  // catch up.
  const struct {
    float elapsed;
    std::vector<float> steps;
  } cases[] = {{0, {0}},
               {0.015f, {0.015f}},
               {0.02f, {0.02f}},
               {0.03f, {0.015f, 0.015f}},
               {0.1f, std::vector<float>(6, 0.1f / 6)},
               {0.2f, std::vector<float>(12, 0.2f / 12)},
               {3, std::vector<float>(6, 0.1f / 6)}};
  for (const auto& frame : cases) {
    SCOPED_TRACE(frame.elapsed);
    steps.clear(), drawnFrames = keyPresses = 0;
    input().key(Key::Shift, true);
    App::Frame(frame.elapsed);
    EXPECT_EQ(steps, frame.steps);
    EXPECT_EQ(drawnFrames, 1);
    EXPECT_TRUE(drawsFrame()) << "the last step is drawn";
    EXPECT_EQ(keyPresses, 1) << "a key goes down once";
  }
  Loop::remove(handler);
  // Each frame of 0.1 s is simulated in 6 steps, but the rate must be 10 frames per second, not
  // 60.
  for (int i = 0; i < 25; ++i) App::Frame(0.1f);
  EXPECT_NEAR(Combat::Fight::GetFps(), 10, 1) << "frames that the player sees";
}

TEST(StartUp, ContinuesAndRetriesWhenServiceFails) {
  // An error status, a body that isn't JSON, a lost response, and an answer that takes longer than
  // the limit of 10 for the start below.
  const ScriptedService::Fault faults[] = {{.status = 503}, {.body = "<html>"}, {.dropResponse = true}, {.delay = 30}};
  for (const ScriptedService::Fault& fault : faults) {
    FullGame game;
    ScriptedService service({.folder = (game.playerFolder / "web").string()});
    ASSERT_EQ(service.start(), "");
    // Both requests fail three times before the service answers normally, so the last check passes
    // only if the game keeps retrying in the background after it has started.
    for (const char* path : {"/vantor/info_android.php", "/vantor/time_android.php"}) service.fail(path, fault, 3);
    game.writeSettings("{\"service\":\"" + service.address() + "\"}");
    game.open();
    ASSERT_TRUE(game.runUntil(isStarted, 10));
    EXPECT_FALSE(G::Cfg.inited || TimeUtils::HAS_SERVER_SYNC);
    EXPECT_EQ(G::Cfg.adEasy, -1) << "the packaged settings apply until the service answers";
    if (fault.delay > 0) continue; // the test doesn't wait for three attempts
    EXPECT_TRUE(game.runUntil([] { return G::Cfg.inited && TimeUtils::HAS_SERVER_SYNC; }, 120));
  }
}

TEST(StartUp, WorksOffline) {
  FullGame game;
  // The test starts no service at this address, so the game must start without an answer.
  game.writeSettings(R"({"service":"http://127.0.0.1:9"})");
  game.open();
  ASSERT_TRUE(game.runUntil(isStarted, 15));
  EXPECT_FALSE(G::Cfg.inited);
}

// Creates a separate content folder in which the table "Monster" contains `text`.
void breakTable(FullGame& game, const std::string& text) {
  namespace fs = std::filesystem;
  const fs::path contentCopy = game.playerFolder / "content";
  fs::create_directories(contentCopy / "Auto");
  // Everything outside "Auto" is only linked. The archive is a real copy, because a change through
  // a link would damage the content that other tests use.
  for (const auto& entry : fs::directory_iterator(game.contentFolder))
    if (entry.path().filename() != "Auto") fs::create_symlink(entry.path(), contentCopy / entry.path().filename());
  fs::copy_file(game.contentFolder / "Auto" / "vieslfier", contentCopy / "Auto" / "vieslfier");
  int error = 0;
  zip_t* archive = zip_open((contentCopy / "Auto" / "vieslfier").c_str(), 0, &error);
  const auto index = static_cast<zip_uint64_t>(zip_name_locate(archive, "Tables_Monster.tab", 0));
  // libzip doesn't copy the buffer and reads it only in zip_close, so `text` must live until then.
  zip_file_replace(archive, index, zip_source_buffer(archive, text.data(), text.size(), 0), 0);
  // The new entry is stored without encryption, so writing it needs no password.
  zip_file_set_encryption(archive, index, ZIP_EM_NONE, nullptr);
  // This writes the changes. If it fails, the function returns here and the game keeps its former
  // content folder.
  ASSERT_EQ(zip_close(archive), 0);
  game.contentFolder = contentCopy;
}

TEST(StartUp, ReportsBrokenTableAndRetries) {
  FullGame game;
  // Must be taken before breakTable, which points game.contentFolder to the copy.
  const std::filesystem::path intactArchive = game.contentFolder / "Auto" / "vieslfier";
  breakTable(game, "\xEF\xBB\xBFid\tHpFac\n101\tmuch\n");
  game.open();
  ASSERT_TRUE(game.runUntil([] { return GameInit::Inst->Problem.active(); }, 5));
  EXPECT_TRUE(GameInit::Failed) << "without a screen the program must exit";
  const std::string& message = GameInit::Inst->ProblemText->text();
  for (const char* part : {"Monster", "line 2", "HpFac"}) EXPECT_NE(message.find(part), std::string::npos) << message;

  const Node retry = GameInit::Inst->BtnRetry->node;
  EXPECT_EQ(retry.findBelow<Label>()->text(), "Try again") << "texts are still translated";
  EXPECT_TRUE(player::tap(retry));
  EXPECT_TRUE(game.runUntil([] { return GameInit::Inst->Problem.active(); }, 1)) << "the table is still broken";
  // Overwrites only the copy. The next retry must read the archive again instead of keeping the
  // earlier failure.
  std::filesystem::copy_file(intactArchive, game.contentFolder / "Auto" / "vieslfier",
                             std::filesystem::copy_options::overwrite_existing);
  EXPECT_TRUE(player::tap(retry));
  EXPECT_TRUE(game.runUntil(isStarted));
}

TEST(StartUp, ReportsMissingTablesAndRetries) {
  FullGame game;
  breakTable(game, "");
  // breakTable serves here only to get a separate content folder from which the archive can be
  // removed.
  const std::filesystem::path archive = game.contentFolder / "Auto" / "vieslfier";
  std::filesystem::remove(archive);
  game.open();
  ASSERT_TRUE(game.runUntil([] { return GameInit::Inst->Problem.active(); }, 5));
  EXPECT_NE(GameInit::Inst->ProblemText->text().find("vieslfier"), std::string::npos);
  std::filesystem::copy_file("build/content/Auto/vieslfier", archive);
  EXPECT_TRUE(player::tap(GameInit::Inst->BtnRetry->node));
  EXPECT_TRUE(game.runUntil(isStarted));
}

TEST(StartUp, WarnsPlayerWhenSavingFails) {
  // The toast doesn't exist until something is shown, so a missing node counts as not visible.
  const auto isWarningVisible = [] {
    const Node toast = ui.findDeep("UITips");
    return toast && toast.find<UIText>("Red/Text")->text() == G::R("存档无法写入");
  };
  // First a regular file takes the folder's place, then a link that leads to a place where nothing
  // can be created.
  for (const bool isFile : {true, false}) {
    FullGame game;
    const std::filesystem::path folder =
        game.playerFolder / "localstorage"; // a folder that can't be created in either case
    if (isFile) std::ofstream(folder) << "something else";
    else std::filesystem::create_symlink("/proc/nowhere", folder);
    game.open();
    ASSERT_TRUE(game.runUntil(isStarted)) << isFile;
    EXPECT_TRUE(game.runUntil(isWarningVisible, 20)) << "the warning must appear after the loading screen";
  }
}

TEST(StartUp, RefusesSecondInstance) {
  FullGame game;
  // The test holds the lock as another running game would. open() must report this as a problem,
  // and the same object must be able to open once the lock is released.
  std::optional<FileLock> first(game.playerFolder / "running");
  game.open();
  EXPECT_NE(game.problem, "");
  first.reset();
  game.open();
  EXPECT_EQ(game.problem, "");
}

TEST(StartUp, PhonesNeverUseDesktopStore) {
  // Ports are global, so values from an earlier test are removed first. Otherwise the last check
  // could not tell who set the store.
  Ports::Telemetry = nullptr;
  Ports::Store = nullptr;
  FullGame game;
  game.writeSettings(R"({"platform":4})");
  game.open();
  Dbg::LogError("an error without telemetry");
  EXPECT_FALSE(Ports::Store);
}

TEST(StartUp, FailsWithoutContent) {
  // The exit happens in a child process, so the test program survives. std::exit turns the result
  // of App::Run into the exit code, and the text is searched for in the error output.
  EXPECT_EXIT(
      std::exit(App::Run({.backEnd = BackEnd::Null, .contentFolder = "nothing", .playerFolder = testing::TempDir()})),
      testing::ExitedWithCode(1), "content is missing");
}

TEST(ScreenScale, PanelsAvoidNotches) {
  FullGame game;
  game.open();
  // In the second case 80 of 2400 pixels lie outside the safe area, and the panel gives up 110. In
  // the third case both sides shrink by the same factor: 1440 to 1215 and 2560 to 2160.
  const struct {
    int width, height;
    vec4 safe;
    vec2 canvas;
    float panelHeight, panelY;
  } cases[] = {
      {1080, 2400, {0, 0, 1080, 2400}, {1080, 2400}, 2400, 0},
      {1080, 2400, {0, 60, 1080, 2320}, {1080, 2400}, 2290, -25},
      {1440, 2560, {0, 0, 1440, 2560}, {1215, 2160}, 2160, 0},
  };
  struct Listener : EventReceiver {
    int callCount = 0;
    void Changed() { ++callCount; }
  } listener;
  GameEventCenter::Add(GameEvent::ScreenSizeChange, &listener, &Listener::Changed);
  for (const auto& expected : cases) {
    // The fields are set directly, so the game must notice the change while it runs frames. It
    // must send one event for all of them, not one per field or frame.
    device().info.width = expected.width;
    device().info.height = expected.height;
    device().info.safeArea = expected.safe;
    listener.callCount = 0;
    game.runFrames(20);
    EXPECT_EQ(listener.callCount, 1);
    EXPECT_EQ(ScreenScaleHelper::canvasSize(), expected.canvas);
    const ScreenScaleHelper& screen = *ScreenScaleHelper::Inst;
    EXPECT_EQ(screen.fitScreen.size(), expected.canvas);
    EXPECT_FLOAT_EQ(screen.tips.size().y, expected.panelHeight);
    EXPECT_FLOAT_EQ(screen.tips.anchoredPosition().y, expected.panelY);
  }
}

struct RecordingScene : SceneBase {
  std::vector<float> receivedParams;
  void OnInit() override {}
  void OnUpdate(float) override {}
  void OnLeave() override {}
  void OnEvent(const EventData& event) override {
    // Recorded before the exception below, so a failing event counts as delivered too.
    receivedParams.push_back(event.Param1);
    if (event.Command == EEventCommand::Dead) throw std::runtime_error("a handler fails");
    if (event.Command == EEventCommand::MissionWin) DataTransfer::Clear(); // as when the scene changes
  }
};

TEST(GameMain, DeliversEachBattleEventOnce) {
  FullGame game;
  game.open();
  ASSERT_TRUE(game.runUntil(isStarted));
  const auto scene = std::make_shared<RecordingScene>();
  G::SceneManager->CurrentScene = scene;
  // The second event throws and the third one clears the queues during delivery. The fourth must
  // still arrive, and none may come twice.
  DataTransfer::ToLobbyEvents = {{EEventCommand::AddGold, 1},
                                 {EEventCommand::Dead, 2},
                                 {EEventCommand::MissionWin, 3},
                                 {EEventCommand::AddGold, 4}};
  game.runFrames(3);
  ASSERT_GE(scene->receivedParams.size(), 4u); // the running battle sends more events
  // Cuts off the later events. With fewer than four, resize would add zeros, which the check above
  // rules out.
  scene->receivedParams.resize(4);
  EXPECT_EQ(scene->receivedParams, (std::vector<float>{1, 2, 3, 4}));
}

// The operating system may end a game in the background without notice, so the game saves before that.
TEST(GameMain, SavesWhenSentToBackground) {
  FullGame game;
  game.open();
  ASSERT_TRUE(game.runUntil(isStarted));
  Setting::SetMusicVolume(0.25f);
  Player::data()->playTime = 77;
  Player::Save(false);
  // No frame runs between this event and the checks, so both files must be written before
  // sendAppEvent returns.
  device().sendAppEvent(AppEvent::Background);
  EXPECT_NE(LocalStorage::Read("setting").text.find("\"MusicVolume\":0.25"), std::string::npos);
  EXPECT_NE(LocalStorage::Read("player").text.find("\"playTime\":77"), std::string::npos);
}

// Players must not gain a day by changing their clock, not even for one frame.
TEST(GameMain, DetectsClockJumpBeforeUpdatingScene) {
  // Notes the trust flag during the update itself. A check after the frame would miss a jump that
  // is detected too late.
  struct ClockScene : RecordingScene {
    bool isTimeTrusted = false;
    void OnUpdate(float) override { isTimeTrusted = TimeUtils::HAS_SERVER_SYNC; }
  };
  // Static, so that the clock function below can read it without a capture.
  static int64_t jump;
  jump = 0;
  FullGame game;
  game.open();
  ASSERT_TRUE(game.runUntil([] { return isStarted() && TimeUtils::HAS_SERVER_SYNC; }));
  const auto scene = std::make_shared<ClockScene>();
  G::SceneManager->CurrentScene = scene;
  const auto clock = std::exchange(TimeUtils::DeviceClock, [] { return std::time(nullptr) + jump; });
  // With a jump of 0 the replaced clock must not raise an alarm by itself.
  game.runFrames(1);
  EXPECT_TRUE(scene->isTimeTrusted);
  // One day: 24 * 60 * 60 seconds.
  jump = 86400;
  game.runFrames(1);
  EXPECT_FALSE(scene->isTimeTrusted);
  TimeUtils::DeviceClock = clock;
}

TEST(GameMain, RestartsWhileGameTimeIsStopped) {
  FullGame game;
  game.open();
  ASSERT_TRUE(game.runUntil(isStarted));
  const Ref<GameMain> before = GameMain::Inst;
  // With a time scale of 0 a delay in game time would never end, so the restart must not depend on
  // it.
  Loop::setTimeScale(0);
  LobbyManager::DelayRestart();
  EXPECT_TRUE(game.runUntil([&] { return GameMain::Inst && GameMain::Inst != before; }, 2));
  EXPECT_TRUE(game.runUntil([] { return G::SceneManager->CurrentScene != nullptr; }, 2));
  EXPECT_FALSE(isStarted()) << "the loading screen must be visible again";
  EXPECT_TRUE(game.runUntil(isStarted));
  // A second start while the game runs must be refused with one log message.
  LobbyManager::StartRun();
  EXPECT_EQ(game.countLogged("already running"), 1);
}

TEST(PauseHelper, PausesUntilAllReasonsAreGone) {
  using enum EEventCommand;
  // Empties the queue first, so the result holds only what the action sent.
  const auto commandsSentBy = [](auto&& action) {
    DataTransfer::ToBattleEvents.clear();
    action();
    std::vector<EEventCommand> commands;
    for (const EventData& event : DataTransfer::ToBattleEvents) commands.push_back(event.Command);
    return commands;
  };
  using Commands = std::vector<EEventCommand>;
  logToConsole(false);
  PauseHelper::ResetPause();
  EXPECT_EQ(commandsSentBy([] { PauseHelper::Pause("a"); }), Commands{Pause});
  // Reasons are kept by name, not counted: "a" is paused twice, yet one UnPause removes it. The
  // battle hears only of the first reason and of the end of the last one.
  EXPECT_EQ(commandsSentBy([] { PauseHelper::Pause("a"), PauseHelper::Pause("b"); }), Commands{});
  EXPECT_EQ(commandsSentBy([] { PauseHelper::UnPause("a"); }), Commands{});
  EXPECT_TRUE(PauseHelper::isPausing() && PauseHelper::inPause("b"));
  EXPECT_EQ(commandsSentBy([] { PauseHelper::UnPause("b"); }), Commands{Unpause});
  // A reset sends Unpause even when nothing is paused.
  EXPECT_EQ(commandsSentBy([] { PauseHelper::ResetPause(); }), Commands{Unpause});
  logToConsole(true);
}

} // namespace
