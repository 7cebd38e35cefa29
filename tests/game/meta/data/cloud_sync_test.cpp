// One player uses the same account on two devices, with a real web service. If the game or the service crashes, the
// player's progress must not be replaced without consent.
#include "engine/base/codecs.h"
#include "engine/base/text.h"
#include "game/services/cloud_sdk.h"
#include "game/services/desktop_ports.h"
#include "game/services/firebase_tools.h"
#include "game/shell/app_settings.h"
#include "game/shell/player_prompts.h"
#include "service/store.h"
#include "tests/game/meta/data/fake_scene.h"
#include "tests/game/meta/lobby.h"
#include "tests/game/ui/ui_fixture.h"
#include "tests/scripted_service.h"

#include <algorithm>
#include <random>
#include <set>

using namespace engine;

namespace {

constexpr const char* kUploadPath = "/vantor/save_data.php";
constexpr const char* kDownloadPath = "/vantor/get_save.php";
constexpr const char* kWrongPassword = "密码未被接受, 进度只保存在这台设备上";

// A UI in which the game can ask the player questions. The empty TestBody allows creating the fixture as an object.
struct Screen : UiFixture {
  void TestBody() override {}
};

// Each victory in a test has a name. It is stored in the record as the id of an order.
using Wins = std::set<std::string>;

Wins winsIn(const PlayerData& record) {
  Wins wins;
  for (const OrderInfo& order : record.orders) wins.insert(order.oId.value_or(""));
  return wins;
}

struct CloudSyncTest : LobbyTest {
  Screen screen;
  FakeScene city;
  const std::filesystem::path home = device().playerFolder;
  std::unique_ptr<ScriptedService> service;
  int port = 0, winCount = 0;
  std::string deviceName;       // the device on which the game currently runs
  bool overwritesCloud = false; // the player's answer to "overwrite the account's save?"
  std::string password = "p";
  std::vector<std::string> messages; // error messages shown to the player
  const decltype(PlayerPrompts::ShowMessage) originalShowMessage =
      std::exchange(PlayerPrompts::ShowMessage, [this](std::string_view text) { messages.emplace_back(text); });
  Scope lobbyTasks;

  CloudSyncTest() {
    startService();
    startGameOn("phone");
  }
  ~CloudSyncTest() override {
    stopGame();
    PlayerPrompts::ShowMessage = originalShowMessage;
    Ports::Accounts = nullptr;
    URLS::Domain.clear();
    device().playerFolder = home;
    AppSettings::Read();
  }

  // ---- the service

  void startService() {
    service = std::make_unique<ScriptedService>(
        ServiceSettings{.folder = (folder / "service").string(), .port = port, .key = "secret"});
    ASSERT_EQ(service->start(), "");
    port = parseInt(service->address().substr(service->address().rfind(':') + 1)).value();
  }
  Wins cloudWins() const {
    const auto save = Store((folder / "service").string()).newestSave(sha256("Google:zoe").substr(0, 28));
    return save ? winsIn(*Player::ParseJson(*save)) : Wins();
  }

  // ---- the device

  void startGameOn(const std::string& name) {
    deviceName = name;
    device().playerFolder = folder / name;
    std::filesystem::create_directories(device().playerFolder);
    std::ofstream(device().playerFolder / "settings.json")
        << R"({"service":"http://127.0.0.1:)" << port
        << R"(","serviceKey":"secret","accountName":"zoe","accountPassword":")" << password << R"("})";
    AppSettings::Read();
    URLS::Domain = AppSettings::Get().service;
    LocalStorage::SetFolder((device().playerFolder / "localstorage").string());
    Ports::Accounts = std::make_shared<LocalAccounts>();
    lobbyTasks = Scope::process().start([] { return Scope(); });
    const Task<> login = lobbyTasks.start([]() -> Task<> {
      co_await FirebaseTools::InitRoutine();
      co_await LoginSystem::DoLogin();
    });
    ASSERT_TRUE(runSlowlyUntil([&] { return login.done(); }));
  }
  // Kills the game: what is not on disk is lost.
  void killGame() {
    lobbyTasks.end();
    G::UIManager->Clear();
    Loop::step(0.1f);
    LoginSystem::Dispose();
    LocalStorage::SetFolder("");
    Player::m_data = nullptr;
    restart();
  }
  void stopGame() {
    Player::Flush();
    EXPECT_TRUE(LocalStorage::Flush());
    killGame();
  }
  void switchDevice(const std::string& name) {
    stopGame();
    startGameOn(name);
  }

  // ---- frames, and questions of the game

  void frame(float seconds = 0.1f) {
    Loop::step(seconds);
    Player::Update(seconds);
    lobbyTasks.start([seconds] { LoginSystem::Update(seconds); });
  }
  // Runs short frames with pauses, so that the service answers before the game's timeout.
  template<class Condition> bool runSlowlyUntil(Condition&& condition, int frames = 3000) {
    for (int i = 0; i < frames && !condition(); ++i) {
      frame(0.02f);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
  }
  void runOneMinute() {
    runSlowlyUntil([] { return false; }, 50); // lets the service answer earlier requests
    for (int i = 0; i < 610; ++i) frame();
  }
  static Node okButton() { return UiFixture::top(UILayer::tips).find("Bg/Grid/BtnOk"); }
  // Runs until the game asks a question or `isOver` returns true. Answers the question and returns whether there was
  // one.
  template<class Condition> bool answerIfAsked(bool takesCloudSave, Condition&& isOver) {
    runSlowlyUntil([&] { return okButton() || isOver(); });
    const bool asks = bool(okButton());
    if (asks) answer(takesCloudSave);
    else runSlowlyUntil([] { return false; }, 50); // lets the response arrive
    return asks;
  }
  void answer(bool takesCloudSave) {
    tapAnswer(takesCloudSave);
    if (!takesCloudSave && okButton()) tapAnswer(overwritesCloud); // the second question: overwrite the account's save?
  }
  void tapAnswer(bool yes) {
    runSlowlyUntil([] { return false; }, 50); // until the popup is open
    EXPECT_TRUE(player::tap(yes ? okButton() : okButton().parent().find("BtnCancel")));
    runSlowlyUntil([] { return false; }, 100);
  }

  // ---- actions of the player

  void win() {
    Player::data()->orders.push_back({.oId = deviceName + toText(++winCount)});
    Player::Save(true);
  }
  // Wins and waits until the save is uploaded. Returns whether the player was asked a question.
  bool winAndUpload(bool takesCloudSave = false) {
    runOneMinute();
    win();
    return answerIfAsked(takesCloudSave, [&] { return !FirebaseTools::IsLinked() || cloudWins() == localWins(); });
  }
  // Signs in to the account. Returns whether the player was asked a question.
  bool signIn(bool takesCloudSave = false) {
    const Task<bool> linked = lobbyTasks.start(FirebaseTools::LoginWithGoogle);
    const bool asked = answerIfAsked(takesCloudSave, [&] { return linked.done(); });
    EXPECT_TRUE(runSlowlyUntil([&] { return linked.done(); }));
    return asked;
  }
  // Uploads the save as if the player had requested it. Returns 1 on success.
  int upload() {
    const Task<int> uploaded = lobbyTasks.start([] { return LoginSystem::SyncDataToCloud(); });
    EXPECT_TRUE(runSlowlyUntil([&] { return uploaded.done(); }));
    return uploaded.value() ? *uploaded.value() : -2;
  }
  Wins localWins() const { return winsIn(*Player::data()); }
};

TEST_F(CloudSyncTest, SharesSaveBetweenTwoDevices) {
  winAndUpload();
  EXPECT_FALSE(signIn());
  EXPECT_EQ(cloudWins(), Wins{"phone1"});

  switchDevice("tablet");
  winAndUpload();
  EXPECT_TRUE(signIn(false));
  EXPECT_FALSE(FirebaseTools::IsLinked());
  EXPECT_EQ(localWins(), Wins{"tablet2"});
  EXPECT_EQ(cloudWins(), Wins{"phone1"});
  EXPECT_TRUE(signIn(true));
  EXPECT_TRUE(FirebaseTools::IsLinked());
  switchDevice("tablet"); // the game restarts after loading a save
  EXPECT_EQ(localWins(), Wins{"phone1"});
  EXPECT_FALSE(winAndUpload());
  EXPECT_EQ(cloudWins(), (Wins{"phone1", "tablet3"}));

  switchDevice("phone"); // the phone still has its old save
  EXPECT_TRUE(winAndUpload(false));
  EXPECT_TRUE(FirebaseTools::IsLinked());
  switchDevice("phone");
  EXPECT_FALSE(winAndUpload()) << "the player is asked only once";
  EXPECT_EQ(cloudWins(), (Wins{"phone1", "tablet3"}));
  EXPECT_EQ(upload(), 1) << "a manual upload is allowed";
  EXPECT_EQ(cloudWins(), (Wins{"phone1", "phone4", "phone5"}));
  EXPECT_FALSE(winAndUpload());
  EXPECT_EQ(cloudWins(), localWins());

  FirebaseTools::Logout();
  EXPECT_FALSE(winAndUpload());
  EXPECT_NE(cloudWins(), localWins());
  EXPECT_FALSE(signIn()) << "the cloud save comes from this device";
  EXPECT_EQ(cloudWins(), localWins());

  switchDevice("tablet");
  EXPECT_TRUE(winAndUpload(true));
  EXPECT_EQ(localWins(), cloudWins());
}

TEST_F(CloudSyncTest, OverwritesCloudSaveOnRequest) {
  winAndUpload();
  EXPECT_FALSE(signIn());
  switchDevice("tablet");
  EXPECT_TRUE(signIn(true));
  switchDevice("tablet");
  winAndUpload();
  switchDevice("phone");
  overwritesCloud = true;
  EXPECT_TRUE(winAndUpload(false));
  EXPECT_EQ(cloudWins(), (Wins{"phone1", "phone3"}));
  EXPECT_FALSE(winAndUpload());
  EXPECT_EQ(cloudWins(), localWins());
}

TEST_F(CloudSyncTest, AsksAgainAfterNewSignIn) {
  winAndUpload();
  EXPECT_FALSE(signIn());
  switchDevice("tablet");
  EXPECT_TRUE(signIn(true));
  switchDevice("tablet");
  winAndUpload();
  switchDevice("phone");
  EXPECT_TRUE(winAndUpload(false));
  FirebaseTools::Logout();
  EXPECT_TRUE(signIn(false));
  EXPECT_EQ(cloudWins(), (Wins{"phone1", "tablet2"}));
  FirebaseTools::Logout();
  EXPECT_TRUE(signIn(true));
  EXPECT_EQ(localWins(), (Wins{"phone1", "tablet2"}));
}

TEST_F(CloudSyncTest, FailedSignInShowsReason) {
  EXPECT_FALSE(signIn());
  const struct {
    const char* password;
    std::optional<ScriptedService::Fault> fault;
    int times;
    const char* text;
  } cases[] = {
      {"wrong", {}, 0, kWrongPassword},
      {"p", {{.status = 503}}, 3, "账号系统异常, 请稍后再试."},
      {"p", {{.body = R"({"status":"success","jsonstr":"{"})"}}, 1, "读取云端存档失败"},
  };
  for (const auto& c : cases) {
    password = c.password;
    switchDevice("tablet");
    if (c.fault) service->fail(kDownloadPath, *c.fault, c.times);
    EXPECT_FALSE(signIn());
    EXPECT_FALSE(FirebaseTools::IsLinked());
    EXPECT_EQ(std::exchange(messages, {}), std::vector{G::R(c.text)});
  }
}

TEST_F(CloudSyncTest, ReportsRejectedPasswordOnce) {
  EXPECT_FALSE(signIn());
  password = "another";
  switchDevice("phone");
  const auto uploads = [&] {
    return std::ranges::count(service->requests(), kUploadPath, &ScriptedService::RecordedRequest::path);
  };
  FakeScene::switchTo(ScenePath::FightScene);
  for (const int upload : {1, 2}) {
    runOneMinute();
    const auto before = uploads();
    win();
    ASSERT_TRUE(
        runSlowlyUntil([&] { return uploads() > before && CloudSdk::LastAnswer == CloudSdk::Answer::Refusal; }));
    runOneMinute();
    EXPECT_EQ(messages.size(), upload - 1u) << "no message during a battle";
    FakeScene::switchTo(ScenePath::MainCity);
    runOneMinute();
    EXPECT_EQ(messages, std::vector{G::R(kWrongPassword)});
  }
}

TEST_F(CloudSyncTest, PreservesUnicodeText) {
  const std::string name = "Zoë 夜 ليل 🌙\x7F\t";
  Player::data()->orders.push_back({.oId = name});
  EXPECT_FALSE(signIn());
  EXPECT_EQ(cloudWins(), Wins{name});
}

// The service stores the upload, but its response is lost. The game must recognise the save as its own later.
TEST_F(CloudSyncTest, AcceptsOwnSaveAfterLostResponse) {
  EXPECT_FALSE(signIn());
  service->fail(kUploadPath, {.dropResponse = true}, 3);
  EXPECT_FALSE(winAndUpload());
  EXPECT_EQ(cloudWins(), Wins{"phone1"});
  switchDevice("phone");
  EXPECT_FALSE(winAndUpload());
  EXPECT_EQ(cloudWins(), (Wins{"phone1", "phone2"}));
}

TEST_F(CloudSyncTest, AsksAgainAfterRestart) {
  winAndUpload();
  EXPECT_FALSE(signIn());
  switchDevice("tablet");
  winAndUpload();
  lobbyTasks.start(FirebaseTools::LoginWithGoogle);
  ASSERT_TRUE(runSlowlyUntil([] { return bool(okButton()); }));
  EXPECT_TRUE(LocalStorage::Flush()); // writes the local record before the kill
  killGame();
  startGameOn("tablet");
  EXPECT_TRUE(FirebaseTools::IsLinked()) << "the sign-in survives a restart";
  EXPECT_TRUE(winAndUpload(false));
  EXPECT_EQ(cloudWins(), Wins{"phone1"});
  EXPECT_EQ(localWins(), (Wins{"tablet2", "tablet3"}));
}

// Random actions, with random crashes of the game and the service.
// For another sequence: --gtest_shuffle --gtest_random_seed=N
TEST_F(CloudSyncTest, RandomActionsNeverLoseProgress) {
  std::mt19937 random(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()));
  const auto chance = [&](unsigned oneIn) { return random() % oneIn == 0; };
  const auto includesAll = [](const Wins& all, const Wins& subset) { return std::ranges::includes(all, subset); };
  std::map<std::string, Wins> savedWins;
  std::string actionLog;
  for (int step = 0; step < 40 && !HasFailure(); ++step) {
    const Wins account = cloudWins();
    bool tookCloudSave = false;
    runOneMinute();
    if (chance(5))
      service->fail(kUploadPath, {.dropResponse = true}, 1 + static_cast<int>(random() % 3)),
          actionLog += "upload response lost, ";
    if (chance(8)) service->fail(kDownloadPath, {.status = 500}, 3), actionLog += "cloud save unreadable, ";

    const unsigned action = random() % 5;
    actionLog +=
        deviceName + std::array{" wins, ", " links, ", " unlinks, ", " uploads, ", " wins and links, "}[action];
    if (action == 0 || action == 4) win();
    if (action == 1 || action == 4) lobbyTasks.start(FirebaseTools::LoginWithGoogle);
    if (action == 2) FirebaseTools::Logout();
    if (action == 3) lobbyTasks.start([] { return LoginSystem::SyncDataToCloud(); });
    if (chance(5)) {
      runSlowlyUntil([] { return false; }, static_cast<int>(random() % 100));
      service = nullptr;
      actionLog += "the service ends, ";
    }
    const bool killed = chance(4);
    runSlowlyUntil([] { return bool(okButton()); }, killed ? static_cast<int>(random() % 100) : 200);
    if (!killed && okButton()) {
      tookCloudSave = chance(2);
      actionLog += tookCloudSave ? "takes, " : "keeps, ";
      answer(tookCloudSave);
    }
    if (killed) killGame();
    else stopGame();
    actionLog += killed ? "is killed; " : "stops; ";
    service = nullptr; // a restarted service keeps the saves that it has received
    startService();

    startGameOn(deviceName);
    EXPECT_TRUE(tookCloudSave || includesAll(localWins(), savedWins[deviceName])) << actionLog;
    EXPECT_TRUE(action == 3 || includesAll(cloudWins(), account)) << actionLog;
    savedWins[deviceName] = localWins();
    if (chance(2)) switchDevice(deviceName == "phone" ? "tablet" : "phone");
  }
}

} // namespace
