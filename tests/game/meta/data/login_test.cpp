// Which record the player gets, whatever has become of his device, his account and the web service.
#include "engine/base/codecs.h"
#include "engine/base/files.h"
#include "engine/base/json.h"
#include "game/meta/progression/items_system.h"
#include "game/services/apple_auth_handler.h"
#include "game/services/cloud_sdk.h"
#include "game/services/firebase_tools.h"
#include "game/ui/model/ui_text.h"
#include "testkit/scripted_ports.h"
#include "tests/game/meta/data/in_city.h"
#include "tests/game/meta/lobby.h"
#include "tests/game/ui/stage.h"
#include "tests/scripted_service.h"

#include <thread>

using namespace engine;

namespace {

constexpr const char* kGet = "/vantor/get_save.php";
constexpr const char* kPut = "/vantor/save_data.php";
constexpr int64_t kHere = 111, kThere = 222; // when the two records were begun

// Where the player can be asked.
struct Screen : Stage {
  void TestBody() override {}
};

struct LoginTest : LobbyTest {
  Screen screen;
  InCity city;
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
    EXPECT_TRUE(until([&] { return task.done(); }));
    return task.value() ? *task.value() : T{};
  }
  void wait(const Task<>& task) {
    EXPECT_TRUE(until([&] { return task.done(); }));
  }
  static std::string record(int64_t createTime, const std::string& id = "") {
    const auto data = PlayerSystem::Create();
    data->player->createTime = createTime;
    data->player->id = id;
    return toJson(*data);
  }
  void linked() { accounts->user = User{uid, false, {EProvider::Google}}; }
  void putThere(const std::string& text) {
    linked();
    EXPECT_EQ(wait(CloudSdk::SaveCloudDataAsync(text, "another device")), 1);
  }
  bool login() {
    wait(FirebaseTools::InitRoutine());
    wait(LoginSystem::DoLogin());
    return LoginSystem::m_inited;
  }
  // When the record that the account has was begun; 0 without one.
  int64_t there() {
    const CloudResult cloud = wait(CloudSdk::LoadCloud(uid));
    return cloud.Success ? Player::ParseJson(cloud.Data)->player->createTime : 0;
  }
  // The player has won something, and the game has had time to take it to his account.
  void win() {
    frames(700); // the last time is long ago
    const std::size_t before = service.asked().size();
    Player::Save(true);
    until([&] { return service.asked().size() > before; }, 8);
    until([] { return false; }, 3);
  }
  static std::string question() {
    const Node text = Stage::top(UILayer::tips).find("Bg/Desc");
    return text ? text.get<UIText>()->text() : "";
  }
  // False when he isn't asked anything.
  static bool answer(bool yes) {
    const auto button = [=] { return Stage::top(UILayer::tips).find(yes ? "Bg/Grid/BtnOk" : "Bg/Grid/BtnCancel"); };
    if (!until([&] { return bool(button()); }, 3)) return false;
    frames(10); // it pops up
    EXPECT_TRUE(player::tap(button()));
    until([] { return false; }, 2);
    return true;
  }
};

TEST_F(LoginTest, EachPlayerGetsHisOwnRecord) {
  enum Who { Nobody, Guest, Linked };
  const struct {
    const char* name;
    Who who;
    bool here;
    std::string there;            // what the account has
    ScriptedService::Fault fault; // of the service at the login
    int64_t gets, afterwards;     // begun when; what the account has after the next victory
  } cases[] = {
      {"a known device", Nobody, true, "", {}, kHere, 0},
      {"a new device", Nobody, false, "", {}, now, 0},
      {"a guest", Guest, true, "", {}, kHere, 0},
      {"a new guest", Guest, false, "", {}, now, 0},
      {"an account without a record", Linked, true, "", {}, kHere, kHere},
      {"an account with another record", Linked, true, record(kThere), {}, kHere, kThere},
      {"a new device of a known player", Linked, false, record(kThere), {}, kThere, kThere},
      {"a new player with an account", Linked, false, "", {}, now, now},
      {"the service hangs up", Linked, false, record(kThere), {.hangUp = true}, now, kThere},
      {"the service is broken", Linked, false, record(kThere), {.status = 500}, now, kThere},
      {"the service talks nonsense", Linked, false, record(kThere), {.body = "<html>"}, now, kThere},
      {"the account's record is cut off",
       Linked,
       false,
       record(kThere),
       {.body = R"({"status":"success","jsonstr":"{\"player\":{"})"},
       now,
       kThere},
      {"the account's record is nobody's",
       Linked,
       false,
       record(kThere),
       {.body = R"({"status":"success","jsonstr":"{}"})"},
       now,
       kThere},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    uid = c.name;
    restart();
    LocalStorage::Clear();
    if (!c.there.empty()) putThere(c.there);
    if (c.here) LocalStorage::Put("player", record(kHere));
    accounts->user.reset();
    if (c.who == Guest) accounts->user = User{"guest"};
    if (c.who == Linked) linked();
    service.fail(kGet, c.fault, c.fault.body ? 1 : c.fault.status || c.fault.hangUp ? 3 : 0);

    ASSERT_TRUE(login());
    EXPECT_EQ(Player::data()->player->createTime, c.gets);
    EXPECT_TRUE(ItemsSystem::hasEnoughItem(201, 1));
    win();
    answer(false);
    linked();
    EXPECT_EQ(there(), c.afterwards);
  }
}

// The account could not be asked at the login, so that the player began anew. Now it can.
TEST_F(LoginTest, ThePlayerChoosesBetweenTwoRecordsOfHis) {
  for (const bool takesTheOther : {true, false}) {
    SCOPED_TRACE(takesTheOther);
    uid = takesTheOther ? "bea" : "cleo";
    restart();
    LocalStorage::Clear();
    putThere(record(kThere));
    service.fail(kGet, {.status = 503}, 3);
    ASSERT_TRUE(login());
    restart(); // it is not forgotten by leaving
    ASSERT_TRUE(login());
    Lobby::Fight::SetData(std::make_shared<FightStruct>());
    win();
    EXPECT_EQ(there(), kThere);
    ASSERT_TRUE(answer(takesTheOther));
    EXPECT_EQ(Player::data()->player->createTime, takesTheOther ? kThere : now);
    EXPECT_EQ(!Lobby::Fight::data(), takesTheOther);
    EXPECT_EQ(FirebaseTools::IsLinked(), takesTheOther);
    linked();
    EXPECT_EQ(there(), kThere);
  }
}

// The disk is full when the account's record is taken. Until it is written, the one that was begun here may come back,
// and must not take its place on the account.
TEST_F(LoginTest, AnAccountsRecordThatCantBeWrittenHereIsNotReplacedThere) {
  putThere(record(kThere));
  service.fail(kGet, {.status = 503}, 3);
  ASSERT_TRUE(login());
  ASSERT_TRUE(Player::SaveImm());
  std::filesystem::create_directory(file("player.tmp"));
  wait(LoginSystem::TryReadCloudData(""));
  EXPECT_EQ(Player::data()->player->createTime, kThere);
  LoginSystem::Dispose(); // the game is ended here, hard
  Player::m_data = nullptr;
  LocalStorage::SetFolder((folder / "localstorage").string());
  std::filesystem::remove(file("player.tmp"));
  ASSERT_TRUE(login());
  EXPECT_EQ(Player::data()->player->createTime, now);
  win();
  EXPECT_EQ(there(), kThere);
}

TEST_F(LoginTest, ARecordThatCantBeReadIsOnlyReplacedWhenThePlayerSaysSo) {
  const std::string damaged = R"({"player":{"createTime":"yesterday"}})";
  std::filesystem::create_directories(folder / "localstorage");
  std::ofstream(file("player")) << damaged;
  EXPECT_FALSE(login());
  EXPECT_TRUE(Player::CheckEmpty());
  win();
  EXPECT_EQ(readFile(file("player")).bytes, damaged);

  putThere(record(kThere));
  for (const bool takesIt : {false, true}) {
    const Task<> entered = LoginSystem::DoLogin();
    ASSERT_TRUE(answer(takesIt));
    EXPECT_TRUE(until([&] { return entered.done(); }));
  }
  EXPECT_EQ(Player::data()->player->createTime, kThere);
  EXPECT_EQ(readFile(file("player.damaged")).bytes, damaged);
  const auto asked = service.asked();
  EXPECT_EQ(std::ranges::count(asked, std::string("/vantor/error_data_log.php"), &ScriptedService::Asked::path), 1);
}

TEST_F(LoginTest, RecordsGoToTheAccountOnceAMinute) {
  linked();
  ASSERT_TRUE(login());
  win();
  const auto puts = [&] {
    const auto asked = service.asked();
    return std::ranges::count(asked, std::string(kPut), &ScriptedService::Asked::path);
  };
  EXPECT_EQ(puts(), 1);
  Player::Save(true);
  until([] { return false; }, 20);
  EXPECT_EQ(puts(), 1);
  until([] { return false; }, 45);
  EXPECT_EQ(puts(), 1); // asking too early counts for nothing
  Player::Save(true);
  EXPECT_TRUE(until([&] { return puts() == 2; }));
}

// ---- signing in

struct LinkTest : LoginTest {
  LinkTest() {
    LocalStorage::Put("player", record(kHere));
    EXPECT_TRUE(login());
  }
  std::string played(int64_t createTime, int64_t seconds) {
    const auto data = Player::ParseJson(record(createTime));
    data->playTime = seconds;
    return toJson(*data);
  }
  bool link(std::optional<bool> says) {
    const Task<bool> linked = FirebaseTools::LoginWithGoogle();
    EXPECT_EQ(answer(says.value_or(false)), says.has_value());
    if (says == false) answer(false); // nor does he want his record there
    return wait(linked);
  }
};

TEST_F(LinkTest, NoProgressIsReplacedUnasked) {
  const std::string broken = R"({"status":"success","jsonstr":"{\"player\":{"})";
  const struct {
    const char* name;
    std::string there;
    ScriptedService::Fault fault;
    std::optional<bool> says; // to the question, when there is one
    bool linked;
    int64_t here, afterwards;
  } cases[] = {
      {"a fresh account", "", {}, {}, true, kHere, kHere},
      {"another record, which he takes", record(kThere), {}, true, true, kThere, kThere},
      {"another record, which he leaves", record(kThere), {}, false, false, kHere, kThere},
      {"another, begun in the same second", record(kHere, "another"), {}, false, false, kHere, kHere},
      {"his own, played on elsewhere", played(kHere, 50), {}, false, true, kHere, kHere},
      {"nobody can read it", record(kThere), {.body = broken}, {}, false, kHere, kThere},
      {"nobody answers", record(kThere), {.status = 503}, {}, false, kHere, kThere},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    restart();
    LocalStorage::Clear();
    LocalStorage::Put("player", played(kHere, 100));
    accounts->name = uid = c.name;
    if (!c.there.empty()) putThere(c.there);
    accounts->signOut();
    ASSERT_TRUE(login());
    service.fail(kGet, c.fault, c.fault.body ? 1 : c.fault.status ? 3 : 0);
    EXPECT_EQ(link(c.says), c.linked);
    EXPECT_EQ(FirebaseTools::IsLinked(), c.linked);
    EXPECT_EQ(Player::data()->player->createTime, c.here);
    linked();
    EXPECT_EQ(there(), c.afterwards);
    if (c.says == false) EXPECT_EQ(wait(CloudSdk::LoadCloud(uid)).Data, c.there);
  }
}

// What this device knows of one player's account is not told of the other's.
TEST_F(LinkTest, TwoPlayersOfTheSameSecondAreNotMistakenForEachOther) {
  for (const char* player : {"dora", "emma"}) {
    uid = player;
    putThere(record(kHere, player));
  }
  for (const char* player : {"dora", "emma", "dora"}) {
    accounts->signOut();
    accounts->name = player;
    EXPECT_TRUE(link(true));
    EXPECT_EQ(Player::data()->player->id, player);
  }
}

TEST_F(LinkTest, HeIsAskedInTheCityAndSeesBothRecords) {
  const auto other = Player::ParseJson(record(kThere));
  other->player->lastLoginTm = 1735732800; // 2025-01-01 at noon
  putThere(toJson(*other));
  Player::data()->player->createTime = 1735819200; // the day after, and the time has not been known since
  Player::data()->player->lastLoginTm = 1;
  accounts->signOut();
  accounts->name = uid;
  InCity::go(ScenePath::FightScene);
  const Task<bool> linked = FirebaseTools::LoginWithGoogle();
  until([] { return !question().empty(); }, 10);
  EXPECT_EQ(question(), "") << "he fights";
  service.fail(kGet, {.delay = 0.2f});
  const std::size_t before = service.asked().size();
  InCity::go(ScenePath::MainCity);
  ASSERT_TRUE(until([&] { return service.asked().size() > before; }));
  InCity::go(ScenePath::FightScene);
  std::this_thread::sleep_for(std::chrono::milliseconds(300));
  until([] { return !question().empty(); }, 10);
  EXPECT_EQ(question(), "") << "he has begun another battle before the service answers";
  InCity::go(ScenePath::MainCity);
  ASSERT_TRUE(until([] { return !question().empty(); }, 10));
  for (const char* part : {"本机进度：1级，2025-01-02", "云端进度：1级，2025-01-01"})
    EXPECT_NE(question().find(part), std::string::npos) << question();
  EXPECT_TRUE(answer(false));
  EXPECT_FALSE(wait(linked));
}

// The account that he had before has a save from elsewhere, and the service is slow to say so.
TEST_F(LinkTest, WhatWasAskedAboutOneAccountSaysNothingAboutTheNext) {
  uid = "anna";
  accounts->name = uid;
  ASSERT_TRUE(link({}));
  putThere(played(kHere, 500));
  win();
  ASSERT_NE(question(), "");
  accounts->user = User{"bea", false, {EProvider::Google}};
  EXPECT_TRUE(answer(false));
  EXPECT_FALSE(answer(false));
  EXPECT_EQ(FirebaseTools::CurrentUid(), "bea");
  EXPECT_EQ(Player::data()->player->createTime, kHere);
}

TEST_F(LinkTest, WhoChangesHisMindOrWaitsInVainIsNotSignedIn) {
  accounts->next = {{.error = "cancelled"}};
  EXPECT_FALSE(link({}));
  accounts->next = {{}, {.error = "refused"}};
  EXPECT_FALSE(link({}));
  accounts->next = {{}, {.delay = 25}}; // longer than anybody waits, and then it would succeed
  EXPECT_FALSE(link({}));
  until([] { return false; }, 10);
  EXPECT_FALSE(FirebaseTools::IsLinked());
  accounts->next = {{.silent = true}};
  const Task<bool> last = FirebaseTools::LoginWithFacebook();
  frames(1250);
  ASSERT_TRUE(last.done());
  EXPECT_FALSE(*last.value());
}

TEST_F(LinkTest, OneSignsInAtATime) {
  accounts->next = {{.delay = 2}};
  const Task<bool> first = FirebaseTools::LoginWithGoogle();
  EXPECT_FALSE(wait(FirebaseTools::LoginWithFacebook()));
  EXPECT_TRUE(wait(first));
  EXPECT_TRUE(FirebaseTools::IsLoggedInWithGoogle());
}

// The provider signs the digest of a secret; the account wants to see the secret itself.
TEST_F(LinkTest, AppleNeverLearnsTheSecret) {
  EXPECT_TRUE(wait(FirebaseTools::LoginWithApple()));
  EXPECT_EQ(accounts->credential.nonce.size(), 32u);
  EXPECT_EQ(accounts->nonceHash, sha256(accounts->credential.nonce));
  EXPECT_NE(AppleAuthHandler::GenerateRandomString(32), accounts->credential.nonce);
}

} // namespace
