// Tests whether the game loads the local or the cloud save at login, for all states of the device, the account and the
// web service.
#include "engine/base/codecs.h"
#include "engine/base/files.h"
#include "engine/base/json.h"
#include "game/meta/progression/items_system.h"
#include "game/services/apple_auth_handler.h"
#include "game/services/cloud_sdk.h"
#include "game/services/firebase_tools.h"
#include "game/ui/model/ui_text.h"
#include "testkit/scripted_ports.h"
#include "tests/game/meta/data/fake_scene.h"
#include "tests/game/meta/lobby.h"
#include "tests/game/ui/ui_fixture.h"
#include "tests/scripted_service.h"

#include <thread>

using namespace engine;

namespace {

constexpr const char* kDownloadPath = "/vantor/get_save.php";
constexpr const char* kUploadPath = "/vantor/save_data.php";
// Values of createTime, by which the tests recognise the device's record and the account's.
constexpr int64_t kLocalCreateTime = 111, kCloudCreateTime = 222;

// A UI in which the game can ask the player questions. The empty TestBody allows creating the fixture as an object.
struct Screen : UiFixture {
  void TestBody() override {}
};

struct LoginTest : LobbyTest {
  Screen screen;
  FakeScene city;
  std::string uid = "anna";
  ScriptedService service{{.folder = (folder / "service").string()}};
  std::shared_ptr<ScriptedAccounts> accounts = std::make_shared<ScriptedAccounts>();

  LoginTest() {
    EXPECT_EQ(service.start(), "");
    URLS::Domain = service.address();
    Ports::Accounts = accounts;
  }
  ~LoginTest() override {
    Ports::Accounts = nullptr;
    URLS::Domain.clear();
  }

  template<class T> T wait(const Task<T>& task) {
    EXPECT_TRUE(runUntil([&] { return task.done(); }));
    return task.value() ? *task.value() : T{};
  }
  void wait(const Task<>& task) {
    EXPECT_TRUE(runUntil([&] { return task.done(); }));
  }
  static std::string makeRecord(int64_t createTime, const std::string& id = "") {
    const auto data = PlayerSystem::Create();
    data->player->createTime = createTime;
    data->player->id = id;
    return toJson(*data);
  }
  void signIn() { accounts->user = User{uid, false, {EProvider::Google}}; }
  void uploadSave(const std::string& text) {
    signIn();
    EXPECT_EQ(wait(CloudSdk::SaveCloudDataAsync(text, "another device")), 1);
  }
  bool login() {
    wait(FirebaseTools::InitRoutine());
    wait(LoginSystem::DoLogin());
    return LoginSystem::m_inited;
  }
  // Returns the createTime of the account's record, or 0 without one.
  int64_t cloudCreateTime() {
    const CloudResult cloud = wait(CloudSdk::LoadCloud(uid));
    return cloud.Success ? Player::ParseJson(cloud.Data)->player->createTime : 0;
  }
  // Saves the record as after a victory, and gives the upload time to finish.
  void win() {
    runFrames(700); // 70 s, because the game uploads at most once in 60 s
    const std::size_t before = service.requests().size();
    Player::Save(true);
    runUntil([&] { return service.requests().size() > before; }, 8);
    runUntil([] { return false; }, 3);
  }
  static std::string question() {
    const Node text = UiFixture::top(UILayer::tips).find("Bg/Desc");
    return text ? text.get<UIText>()->text() : "";
  }
  // Answers the question that is shown. Returns false if there is none.
  static bool answer(bool yes) {
    const auto button = [=] { return UiFixture::top(UILayer::tips).find(yes ? "Bg/Grid/BtnOk" : "Bg/Grid/BtnCancel"); };
    if (!runUntil([&] { return bool(button()); }, 3)) return false;
    runFrames(10); // until the popup is open
    EXPECT_TRUE(player::tap(button()));
    runUntil([] { return false; }, 2);
    return true;
  }
};

TEST_F(LoginTest, LoadsLocalOrCloudRecord) {
  enum AccountState { SignedOut, Guest, Linked };
  const struct {
    const char* name;
    AccountState account;
    bool hasLocal;
    std::string cloudSave;        // the account's save before the login
    ScriptedService::Fault fault; // fault of the service during the login
    // The createTime of the record that must be loaded, and of the account's save after a victory.
    int64_t loadedCreateTime, cloudAfterWin;
  } cases[] = {
      {"a known device", SignedOut, true, "", {}, kLocalCreateTime, 0},
      {"a new device", SignedOut, false, "", {}, now, 0},
      {"a guest", Guest, true, "", {}, kLocalCreateTime, 0},
      {"a new guest", Guest, false, "", {}, now, 0},
      {"an account without a record", Linked, true, "", {}, kLocalCreateTime, kLocalCreateTime},
      {"an account with another record",
       Linked,
       true,
       makeRecord(kCloudCreateTime),
       {},
       kLocalCreateTime,
       kCloudCreateTime},
      {"a new device of a known player",
       Linked,
       false,
       makeRecord(kCloudCreateTime),
       {},
       kCloudCreateTime,
       kCloudCreateTime},
      {"a new player with an account", Linked, false, "", {}, now, now},
      {"the service hangs up",
       Linked,
       false,
       makeRecord(kCloudCreateTime),
       {.dropResponse = true},
       now,
       kCloudCreateTime},
      {"the service is broken", Linked, false, makeRecord(kCloudCreateTime), {.status = 500}, now, kCloudCreateTime},
      {"the response is not JSON",
       Linked,
       false,
       makeRecord(kCloudCreateTime),
       {.body = "<html>"},
       now,
       kCloudCreateTime},
      {"the account's record is cut off",
       Linked,
       false,
       makeRecord(kCloudCreateTime),
       {.body = R"({"status":"success","jsonstr":"{\"player\":{"})"},
       now,
       kCloudCreateTime},
      {"the account's record has no player",
       Linked,
       false,
       makeRecord(kCloudCreateTime),
       {.body = R"({"status":"success","jsonstr":"{}"})"},
       now,
       kCloudCreateTime},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    uid = c.name;
    restart();
    LocalStorage::Clear();
    if (!c.cloudSave.empty()) uploadSave(c.cloudSave);
    if (c.hasLocal) LocalStorage::Put("player", makeRecord(kLocalCreateTime));
    accounts->user.reset();
    if (c.account == Guest) accounts->user = User{"guest"};
    if (c.account == Linked) signIn();
    service.fail(kDownloadPath, c.fault, c.fault.body ? 1 : c.fault.status || c.fault.dropResponse ? 3 : 0);

    ASSERT_TRUE(login());
    EXPECT_EQ(Player::data()->player->createTime, c.loadedCreateTime);
    EXPECT_TRUE(ItemsSystem::hasEnoughItem(201, 1));
    win();
    answer(false);
    signIn();
    EXPECT_EQ(cloudCreateTime(), c.cloudAfterWin);
  }
}

// The service fails during the first login, so the game creates a new record. When the service works again, the account
// turns out to have another record.
TEST_F(LoginTest, LetsPlayerChooseBetweenConflictingRecords) {
  for (const bool takesCloudSave : {true, false}) {
    SCOPED_TRACE(takesCloudSave);
    uid = takesCloudSave ? "bea" : "cleo";
    restart();
    LocalStorage::Clear();
    uploadSave(makeRecord(kCloudCreateTime));
    service.fail(kDownloadPath, {.status = 503}, 3);
    ASSERT_TRUE(login());
    restart(); // the conflict is remembered after a restart
    ASSERT_TRUE(login());
    Lobby::Fight::SetData(std::make_shared<FightStruct>());
    win();
    EXPECT_EQ(cloudCreateTime(), kCloudCreateTime);
    ASSERT_TRUE(answer(takesCloudSave));
    EXPECT_EQ(Player::data()->player->createTime, takesCloudSave ? kCloudCreateTime : now);
    EXPECT_EQ(!Lobby::Fight::data(), takesCloudSave);
    EXPECT_EQ(FirebaseTools::IsLinked(), takesCloudSave);
    signIn();
    EXPECT_EQ(cloudCreateTime(), kCloudCreateTime);
  }
}

// The disk is full when the game loads the account's save. After a crash, the device still has its old record, which
// must not overwrite the account's save.
TEST_F(LoginTest, KeepsCloudSaveWhenLocalWriteFails) {
  uploadSave(makeRecord(kCloudCreateTime));
  service.fail(kDownloadPath, {.status = 503}, 3);
  ASSERT_TRUE(login());
  ASSERT_TRUE(Player::SaveImm());
  std::filesystem::create_directory(storageFile("player.tmp"));
  wait(LoginSystem::TryReadCloudData(""));
  EXPECT_EQ(Player::data()->player->createTime, kCloudCreateTime);
  LoginSystem::Dispose(); // the game is killed here
  Player::m_data = nullptr;
  LocalStorage::SetFolder((folder / "localstorage").string());
  std::filesystem::remove(storageFile("player.tmp"));
  ASSERT_TRUE(login());
  EXPECT_EQ(Player::data()->player->createTime, now);
  win();
  EXPECT_EQ(cloudCreateTime(), kCloudCreateTime);
}

TEST_F(LoginTest, ReplacesDamagedRecordOnlyWithConsent) {
  const std::string damaged = R"({"player":{"createTime":"yesterday"}})";
  std::filesystem::create_directories(folder / "localstorage");
  std::ofstream(storageFile("player")) << damaged;
  EXPECT_FALSE(login());
  EXPECT_TRUE(Player::CheckEmpty());
  win();
  EXPECT_EQ(readFile(storageFile("player")).bytes, damaged);

  uploadSave(makeRecord(kCloudCreateTime));
  for (const bool takesCloudSave : {false, true}) {
    const Task<> loginTask = LoginSystem::DoLogin();
    ASSERT_TRUE(answer(takesCloudSave));
    EXPECT_TRUE(runUntil([&] { return loginTask.done(); }));
  }
  EXPECT_EQ(Player::data()->player->createTime, kCloudCreateTime);
  EXPECT_EQ(readFile(storageFile("player.damaged")).bytes, damaged);
  const auto requests = service.requests();
  EXPECT_EQ(
      std::ranges::count(requests, std::string("/vantor/error_data_log.php"), &ScriptedService::RecordedRequest::path),
      1);
}

TEST_F(LoginTest, UploadsAtMostOncePerMinute) {
  signIn();
  ASSERT_TRUE(login());
  win();
  const auto uploadCount = [&] {
    const auto requests = service.requests();
    return std::ranges::count(requests, std::string(kUploadPath), &ScriptedService::RecordedRequest::path);
  };
  EXPECT_EQ(uploadCount(), 1);
  Player::Save(true);
  runUntil([] { return false; }, 20);
  EXPECT_EQ(uploadCount(), 1);
  runUntil([] { return false; }, 45);
  EXPECT_EQ(uploadCount(), 1); // a request within the minute is dropped, not delayed
  Player::Save(true);
  EXPECT_TRUE(runUntil([&] { return uploadCount() == 2; }));
}

// ---- signing in

struct AccountLinkTest : LoginTest {
  AccountLinkTest() {
    LocalStorage::Put("player", makeRecord(kLocalCreateTime));
    EXPECT_TRUE(login());
  }
  std::string playedRecord(int64_t createTime, int64_t seconds) {
    const auto data = Player::ParseJson(makeRecord(createTime));
    data->playTime = seconds;
    return toJson(*data);
  }
  bool signInWithGoogle(std::optional<bool> answerYes) {
    const Task<bool> linked = FirebaseTools::LoginWithGoogle();
    EXPECT_EQ(answer(answerYes.value_or(false)), answerYes.has_value());
    if (answerYes == false) answer(false); // also declines the second question: overwrite the account's save?
    return wait(linked);
  }
};

TEST_F(AccountLinkTest, NeverReplacesProgressWithoutConsent) {
  const std::string broken = R"({"status":"success","jsonstr":"{\"player\":{"})";
  const struct {
    const char* name;
    std::string cloudSave;
    ScriptedService::Fault fault;
    std::optional<bool> answerYes; // the player's answer to the question; empty if no question is expected
    bool linked;
    int64_t localAfterwards, cloudAfterwards;
  } cases[] = {
      {"a fresh account", "", {}, {}, true, kLocalCreateTime, kLocalCreateTime},
      {"another record, which he takes",
       makeRecord(kCloudCreateTime),
       {},
       true,
       true,
       kCloudCreateTime,
       kCloudCreateTime},
      {"another record, which he leaves",
       makeRecord(kCloudCreateTime),
       {},
       false,
       false,
       kLocalCreateTime,
       kCloudCreateTime},
      {"another, begun in the same second",
       makeRecord(kLocalCreateTime, "another"),
       {},
       false,
       false,
       kLocalCreateTime,
       kLocalCreateTime},
      {"his own, played on elsewhere",
       playedRecord(kLocalCreateTime, 50),
       {},
       false,
       true,
       kLocalCreateTime,
       kLocalCreateTime},
      {"the account's record is unreadable",
       makeRecord(kCloudCreateTime),
       {.body = broken},
       {},
       false,
       kLocalCreateTime,
       kCloudCreateTime},
      {"the service is unavailable",
       makeRecord(kCloudCreateTime),
       {.status = 503},
       {},
       false,
       kLocalCreateTime,
       kCloudCreateTime},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    restart();
    LocalStorage::Clear();
    LocalStorage::Put("player", playedRecord(kLocalCreateTime, 100));
    accounts->nextUid = uid = c.name;
    if (!c.cloudSave.empty()) uploadSave(c.cloudSave);
    accounts->signOut();
    ASSERT_TRUE(login());
    service.fail(kDownloadPath, c.fault, c.fault.body ? 1 : c.fault.status ? 3 : 0);
    EXPECT_EQ(signInWithGoogle(c.answerYes), c.linked);
    EXPECT_EQ(FirebaseTools::IsLinked(), c.linked);
    EXPECT_EQ(Player::data()->player->createTime, c.localAfterwards);
    signIn();
    EXPECT_EQ(cloudCreateTime(), c.cloudAfterwards);
    if (c.answerYes == false) EXPECT_EQ(wait(CloudSdk::LoadCloud(uid)).Data, c.cloudSave);
  }
}

// The game remembers digests of the cloud saves that it knows. The digests of one account must not count for another
// account.
TEST_F(AccountLinkTest, DistinguishesPlayersCreatedInSameSecond) {
  for (const char* player : {"dora", "emma"}) {
    uid = player;
    uploadSave(makeRecord(kLocalCreateTime, player));
  }
  for (const char* player : {"dora", "emma", "dora"}) {
    accounts->signOut();
    accounts->nextUid = player;
    EXPECT_TRUE(signInWithGoogle(true));
    EXPECT_EQ(Player::data()->player->id, player);
  }
}

TEST_F(AccountLinkTest, ShowsBothRecordsOnlyInCity) {
  const auto other = Player::ParseJson(makeRecord(kCloudCreateTime));
  other->player->lastLoginTm = 1735732800; // 2025-01-01 at noon
  uploadSave(toJson(*other));
  Player::data()->player->createTime = 1735819200; // 2025-01-02, which is shown because lastLoginTm is invalid
  Player::data()->player->lastLoginTm = 1;
  accounts->signOut();
  accounts->nextUid = uid;
  FakeScene::switchTo(ScenePath::FightScene);
  const Task<bool> linked = FirebaseTools::LoginWithGoogle();
  runUntil([] { return !question().empty(); }, 10);
  EXPECT_EQ(question(), "") << "no question during a battle";
  service.fail(kDownloadPath, {.delay = 0.2f});
  const std::size_t before = service.requests().size();
  FakeScene::switchTo(ScenePath::MainCity);
  ASSERT_TRUE(runUntil([&] { return service.requests().size() > before; }));
  FakeScene::switchTo(ScenePath::FightScene);
  std::this_thread::sleep_for(std::chrono::milliseconds(300));
  runUntil([] { return !question().empty(); }, 10);
  EXPECT_EQ(question(), "") << "no question if a battle starts before the service answers";
  FakeScene::switchTo(ScenePath::MainCity);
  ASSERT_TRUE(runUntil([] { return !question().empty(); }, 10));
  for (const char* part : {"本机进度：1级，2025-01-02", "云端进度：1级，2025-01-01"})
    EXPECT_NE(question().find(part), std::string::npos) << question();
  EXPECT_TRUE(answer(false));
  EXPECT_FALSE(wait(linked));
}

// The first account has a save from another device. The player switches accounts before answering the question about
// that save.
TEST_F(AccountLinkTest, IgnoresAnswerAfterAccountSwitch) {
  uid = "anna";
  accounts->nextUid = uid;
  ASSERT_TRUE(signInWithGoogle({}));
  uploadSave(playedRecord(kLocalCreateTime, 500));
  win();
  ASSERT_NE(question(), "");
  accounts->user = User{"bea", false, {EProvider::Google}};
  EXPECT_TRUE(answer(false));
  EXPECT_FALSE(answer(false));
  EXPECT_EQ(FirebaseTools::CurrentUid(), "bea");
  EXPECT_EQ(Player::data()->player->createTime, kLocalCreateTime);
}

TEST_F(AccountLinkTest, CancelledOrTimedOutSignInFails) {
  accounts->nextOutcomes = {{.error = "cancelled"}};
  EXPECT_FALSE(signInWithGoogle({}));
  accounts->nextOutcomes = {{}, {.error = "refused"}};
  EXPECT_FALSE(signInWithGoogle({}));
  accounts->nextOutcomes = {{}, {.delay = 25}}; // the sign-in would succeed, but only after the timeout
  EXPECT_FALSE(signInWithGoogle({}));
  runUntil([] { return false; }, 10);
  EXPECT_FALSE(FirebaseTools::IsLinked());
  accounts->nextOutcomes = {{.neverCompletes = true}};
  const Task<bool> last = FirebaseTools::LoginWithFacebook();
  runFrames(1250);
  ASSERT_TRUE(last.done());
  EXPECT_FALSE(*last.value());
}

TEST_F(AccountLinkTest, AllowsOneSignInAtATime) {
  accounts->nextOutcomes = {{.delay = 2}};
  const Task<bool> first = FirebaseTools::LoginWithGoogle();
  EXPECT_FALSE(wait(FirebaseTools::LoginWithFacebook()));
  EXPECT_TRUE(wait(first));
  EXPECT_TRUE(FirebaseTools::IsLoggedInWithGoogle());
}

// The sign-in provider signs only the hash of a nonce. The account service needs the nonce itself.
TEST_F(AccountLinkTest, AppleReceivesOnlyNonceHash) {
  EXPECT_TRUE(wait(FirebaseTools::LoginWithApple()));
  EXPECT_EQ(accounts->credential.nonce.size(), 32u);
  EXPECT_EQ(accounts->nonceHash, sha256(accounts->credential.nonce));
  EXPECT_NE(AppleAuthHandler::GenerateRandomString(32), accounts->credential.nonce);
}

} // namespace
