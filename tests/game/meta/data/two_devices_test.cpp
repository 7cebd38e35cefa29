// One player, two devices, one account on a real web service: whatever he does, and whoever goes down meanwhile,
// nothing that he has achieved is replaced unless he has said so.
#include "engine/base/codecs.h"
#include "engine/base/text.h"
#include "game/services/cloud_sdk.h"
#include "game/services/desktop_ports.h"
#include "game/services/firebase_tools.h"
#include "game/shell/app_settings.h"
#include "game/shell/player_prompts.h"
#include "service/store.h"
#include "tests/game/meta/data/in_city.h"
#include "tests/game/meta/lobby.h"
#include "tests/game/ui/stage.h"
#include "tests/scripted_service.h"

#include <algorithm>
#include <random>
#include <set>

using namespace engine;

namespace {

constexpr const char* kPut = "/vantor/save_data.php";
constexpr const char* kGet = "/vantor/get_save.php";
constexpr const char* kWrongPassword = "密码未被接受, 进度只保存在这台设备上";

// Stage is a test fixture too; the empty TestBody makes it a type that can be a member here,
// beside the LobbyTest base.
struct Screen : Stage {
  void TestBody() override {}
};

using Deeds = std::set<std::string>; // what is in a record

Deeds deedsIn(const PlayerData& record) {
  Deeds deeds;
  for (const OrderInfo& order : record.orders) deeds.insert(order.oId.value_or(""));
  return deeds;
}

// Both devices live in one process, one at a time. Each has a folder with its settings and
// storage, which stays when he leaves; the service has a third one. stop() or kill() has to come
// before the next sitDownAt(), because the record, the storage and the ports are global.
struct TwoDevices : LobbyTest {
  Screen screen;
  InCity city;
  const std::filesystem::path home = device().player;
  std::unique_ptr<ScriptedService> service;
  // Port 0 lets the system choose at the first start. serve() stores the result, so a restarted
  // service keeps the port in the devices' settings. deeds counts over both devices, which makes
  // names such as phone1 and tablet2 unique.
  int port = 0, deeds = 0;
  std::string at;        // the device that he plays on
  bool replaces = false; // the account's save with his own, when he doesn't take it
  std::string password = "p";
  std::vector<std::string> told; // of what has failed
  // Keeps the game's handler and collects the messages instead. The lambda holds this, so the
  // destructor has to put the handler back.
  const decltype(PlayerPrompts::ShowMessage) tell =
      std::exchange(PlayerPrompts::ShowMessage, [this](std::string_view text) { told.emplace_back(text); });
  Scope lobby;

  TwoDevices() {
    serve();
    sitDownAt("phone");
  }
  ~TwoDevices() override {
    stop();
    PlayerPrompts::ShowMessage = tell;
    Ports::Accounts = nullptr;
    URLS::Domain.clear();
    device().player = home;
    AppSettings::Read();
  }

  // ---- the service

  void serve() {
    service = std::make_unique<ScriptedService>(
        ServiceSettings{.folder = (folder / "service").string(), .port = port, .key = "secret"});
    ASSERT_EQ(service->start(), "");
    port = parseInt(service->address().substr(service->address().rfind(':') + 1)).value();
  }
  Deeds there() const {
    const auto save = Store((folder / "service").string()).save(sha256("Google:zoe").substr(0, 28));
    return save ? deedsIn(*Player::ParseJson(*save)) : Deeds();
  }

  // ---- the device

  void sitDownAt(const std::string& name) {
    at = name;
    device().player = folder / name;
    std::filesystem::create_directories(device().player);
    // Written anew at each arrival, so a changed password counts from the next sitDownAt(). The
    // stream is a temporary and closes before AppSettings reads the file.
    std::ofstream(device().player / "settings.json")
        << R"({"service":"http://127.0.0.1:)" << port
        << R"(","serviceKey":"secret","accountName":"zoe","accountPassword":")" << password << R"("})";
    AppSettings::Read();
    URLS::Domain = AppSettings::Get().service;
    LocalStorage::SetFolder((device().player / "localstorage").string());
    Ports::Accounts = std::make_shared<LocalAccounts>();
    lobby = Scope::process().start([] { return Scope(); });
    const Task<> login = lobby.start([]() -> Task<> {
      co_await FirebaseTools::InitRoutine();
      co_await LoginSystem::DoLogin();
    });
    ASSERT_TRUE(pass([&] { return login.done(); }));
  }
  // The game ends at once, and what has not reached the disk is lost.
  void kill() {
    lobby.end();
    G::UIManager->Clear();
    Loop::step(0.1f);
    LoginSystem::Dispose();
    LocalStorage::SetFolder("");
    Player::m_data = nullptr;
    restart();
  }
  void stop() {
    // The record goes to the storage first and the storage to the disk second; the other way round
    // the last changes could stay behind in memory.
    Player::Flush();
    EXPECT_TRUE(LocalStorage::Flush());
    kill();
  }
  // With the name of the current device this is a restart of the game there.
  void moveTo(const std::string& name) {
    stop();
    sitDownAt(name);
  }

  // ---- time

  void frame(float seconds = 0.1f) {
    Loop::step(seconds);
    Player::Update(seconds);
    lobby.start([seconds] { LoginSystem::Update(seconds); });
  }
  // Slowly enough for the service to answer before the game gives up.
  template<class Condition> bool pass(Condition&& condition, int frames = 3000) {
    // The default 3000 frames are 60 seconds for the game and at least 3 real ones. A condition
    // that already holds costs no frame.
    for (int i = 0; i < frames && !condition(); ++i) {
      frame(0.02f);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
  }
  void minute() {
    pass([] { return false; }, 50); // the service answers what it was asked before
    // 610 frames of 0.1 make 61 seconds of game time, run without sleeping.
    for (int i = 0; i < 610; ++i) frame();
  }
  static Node question() { return Stage::top(UILayer::tips).find("Bg/Grid/BtnOk"); }
  // Whether he is asked something before that comes true.
  template<class Condition> bool asked(bool take, Condition&& over) {
    pass([&] { return question() || over(); });
    const bool asks = bool(question());
    if (asks) answer(take);
    else pass([] { return false; }, 50); // the service's answer comes, too
    return asks;
  }
  void answer(bool take) {
    tap(take);
    // Declining can bring up a second question, which replaces answers; taking the save needs one
    // tap.
    if (!take && question()) tap(replaces); // does the account get what he has here?
  }
  void tap(bool yes) {
    pass([] { return false; }, 50); // it pops up
    EXPECT_TRUE(player::tap(yes ? question() : question().parent().find("BtnCancel")));
    pass([] { return false; }, 100);
  }

  // ---- what he does

  void win() {
    Player::data()->orders.push_back({.oId = at + toText(++deeds)});
    Player::Save(true);
  }
  // With time for the account to hear of it. Whether he is asked something.
  bool play(bool take = false) {
    minute();
    win();
    return asked(take, [&] { return !FirebaseTools::IsLinked() || there() == here(); });
  }
  bool link(bool take = false) {
    const Task<bool> linked = lobby.start(FirebaseTools::LoginWithGoogle);
    const bool was = asked(take, [&] { return linked.done(); });
    // The task waits for the answer to the question, so it may end only after asked() returns.
    EXPECT_TRUE(pass([&] { return linked.done(); }));
    return was;
  }
  int upload() {
    const Task<int> uploaded = lobby.start([] { return LoginSystem::SyncDataToCloud(); });
    EXPECT_TRUE(pass([&] { return uploaded.done(); }));
    return uploaded.value() ? *uploaded.value() : -2;
  }
  Deeds here() const { return deedsIn(*Player::data()); }
};

TEST_F(TwoDevices, TakeTurns) {
  play();
  EXPECT_FALSE(link());
  EXPECT_EQ(there(), Deeds{"phone1"});

  moveTo("tablet");
  play();
  EXPECT_TRUE(link(false));
  EXPECT_FALSE(FirebaseTools::IsLinked());
  EXPECT_EQ(here(), Deeds{"tablet2"});
  EXPECT_EQ(there(), Deeds{"phone1"});
  EXPECT_TRUE(link(true));
  EXPECT_TRUE(FirebaseTools::IsLinked());
  moveTo("tablet"); // the game starts anew after that
  EXPECT_EQ(here(), Deeds{"phone1"});
  // tablet2 went when he took the account's save; tablet3 builds on phone1 and goes up unasked.
  EXPECT_FALSE(play());
  EXPECT_EQ(there(), (Deeds{"phone1", "tablet3"}));

  moveTo("phone"); // has not heard of that
  // The phone has phone1 and phone4, the account phone1 and tablet3. He declines but stays linked,
  // and phone5 below isn't sent either.
  EXPECT_TRUE(play(false));
  EXPECT_TRUE(FirebaseTools::IsLinked());
  moveTo("phone");
  EXPECT_FALSE(play()) << "once is enough";
  EXPECT_EQ(there(), (Deeds{"phone1", "tablet3"}));
  // Replaces the account's save, tablet3 included, after which this device's wins go up by
  // themselves again.
  EXPECT_EQ(upload(), 1) << "by hand he may";
  EXPECT_EQ(there(), (Deeds{"phone1", "phone4", "phone5"}));
  EXPECT_FALSE(play());
  EXPECT_EQ(there(), here());

  FirebaseTools::Logout();
  EXPECT_FALSE(play());
  EXPECT_NE(there(), here());
  // phone7 was won after the logout. The account hasn't changed since this phone's last upload, so
  // nothing is asked and it goes up.
  EXPECT_FALSE(link()) << "it is still his own";
  EXPECT_EQ(there(), here());

  moveTo("tablet");
  EXPECT_TRUE(play(true));
  EXPECT_EQ(here(), there());
}

TEST_F(TwoDevices, HisOwnRecordCountsWhenHeSaysSo) {
  play();
  EXPECT_FALSE(link());
  moveTo("tablet");
  EXPECT_TRUE(link(true));
  moveTo("tablet");
  play();
  moveTo("phone");
  // The second question now gets a yes: phone3 goes up, tablet2 is gone from the account, and the
  // next win follows unasked.
  replaces = true;
  EXPECT_TRUE(play(false));
  EXPECT_EQ(there(), (Deeds{"phone1", "phone3"}));
  EXPECT_FALSE(play());
  EXPECT_EQ(there(), here());
}

TEST_F(TwoDevices, WhoeverSignsInAnewIsAskedAnew) {
  play();
  EXPECT_FALSE(link());
  moveTo("tablet");
  EXPECT_TRUE(link(true));
  moveTo("tablet");
  play();
  moveTo("phone");
  EXPECT_TRUE(play(false));
  FirebaseTools::Logout();
  // He has declined once while linked; a new sign-in asks again, and the account keeps tablet2.
  EXPECT_TRUE(link(false));
  EXPECT_EQ(there(), (Deeds{"phone1", "tablet2"}));
  FirebaseTools::Logout();
  EXPECT_TRUE(link(true));
  EXPECT_EQ(here(), (Deeds{"phone1", "tablet2"}));
}

TEST_F(TwoDevices, ASignInThatFailsSaysWhy) {
  EXPECT_FALSE(link());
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
    // Set before moveTo(), which writes it to the settings. The fault comes after, or the login
    // inside moveTo() could use it up.
    password = c.password;
    moveTo("tablet");
    if (c.fault) service->fail(kGet, *c.fault, c.times);
    EXPECT_FALSE(link());
    EXPECT_FALSE(FirebaseTools::IsLinked());
    EXPECT_EQ(std::exchange(told, {}), std::vector{G::R(c.text)});
  }
}

TEST_F(TwoDevices, WhoeverHasChangedHisPasswordHearsOnceThatNothingIsKept) {
  EXPECT_FALSE(link());
  password = "another";
  moveTo("phone");
  const auto uploads = [&] { return std::ranges::count(service->asked(), kPut, &ScriptedService::Asked::path); };
  InCity::go(ScenePath::FightScene);
  for (const int upload : {1, 2}) {
    minute();
    const auto before = uploads();
    win();
    // LastAnswer may still hold the refusal of an earlier upload, so the number of requests must
    // have grown, too.
    ASSERT_TRUE(pass([&] { return uploads() > before && CloudSdk::LastAnswer == CloudSdk::Answer::Refusal; }));
    minute();
    // In the first round the fight holds the message back, so the count is 0. In the second he has
    // been told once, and it stays at 1.
    EXPECT_EQ(told.size(), upload - 1u) << "not in a battle";
    InCity::go(ScenePath::MainCity);
    minute();
    EXPECT_EQ(told, std::vector{G::R(kWrongPassword)});
  }
}

TEST_F(TwoDevices, NamesInAnyScriptGoThereAndBack) {
  const std::string name = "Zoë 夜 ليل 🌙\x7F\t";
  Player::data()->orders.push_back({.oId = name});
  EXPECT_FALSE(link());
  EXPECT_EQ(there(), Deeds{name});
}

// What was sent has come, but nobody has told the game.
TEST_F(TwoDevices, ALostAnswerIsNoOtherDevice) {
  EXPECT_FALSE(link());
  service->fail(kPut, {.hangUp = true}, 3);
  EXPECT_FALSE(play());
  EXPECT_EQ(there(), Deeds{"phone1"});
  moveTo("phone");
  // The account holds phone1, whose arrival was never confirmed. After the restart the game must
  // know that save as its own and not ask.
  EXPECT_FALSE(play());
  EXPECT_EQ(there(), (Deeds{"phone1", "phone2"}));
}

TEST_F(TwoDevices, TheQuestionOutlivesTheGame) {
  play();
  EXPECT_FALSE(link());
  moveTo("tablet");
  play();
  lobby.start(FirebaseTools::LoginWithGoogle);
  ASSERT_TRUE(pass([] { return bool(question()); }));
  // Unlike stop(), this doesn't flush the record first; kill() then ends the game with the
  // question still open.
  EXPECT_TRUE(LocalStorage::Flush()); // who he is there
  kill();
  sitDownAt("tablet");
  EXPECT_TRUE(FirebaseTools::IsLinked()) << "the provider remembers him";
  EXPECT_TRUE(play(false));
  EXPECT_EQ(there(), Deeds{"phone1"});
  EXPECT_EQ(here(), (Deeds{"tablet2", "tablet3"}));
}

// Whatever he does in whatever order, and whoever ends in the middle of it.
// Another walk: --gtest_shuffle --gtest_random_seed=N
TEST_F(TwoDevices, NothingIsEverReplacedUnasked) {
  // The seed is 0 unless the tests are shuffled, so a plain run takes the same walk each time.
  std::mt19937 random(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed()));
  const auto chance = [&](unsigned of) { return random() % of == 0; };
  const auto holds = [](const Deeds& all, const Deeds& some) { return std::ranges::includes(all, some); };
  // What each device had at its last start; a device not seen yet has the empty set, which any
  // record holds.
  std::map<std::string, Deeds> written;
  std::string story;
  for (int step = 0; step < 40 && !HasFailure(); ++step) {
    const Deeds account = there();
    bool taken = false;
    minute();
    if (chance(5)) service->fail(kPut, {.hangUp = true}, 1 + static_cast<int>(random() % 3)), story += "unheard, ";
    if (chance(8)) service->fail(kGet, {.status = 500}, 3), story += "unreadable, ";

    const unsigned deed = random() % 5;
    story += at + std::array{" wins, ", " links, ", " unlinks, ", " uploads, ", " wins and links, "}[deed];
    if (deed == 0 || deed == 4) win();
    if (deed == 1 || deed == 4) lobby.start(FirebaseTools::LoginWithGoogle);
    if (deed == 2) FirebaseTools::Logout();
    if (deed == 3) lobby.start([] { return LoginSystem::SyncDataToCloud(); });
    if (chance(5)) {
      pass([] { return false; }, static_cast<int>(random() % 100));
      service = nullptr;
      story += "the service ends, ";
    }
    const bool killed = chance(4);
    pass([] { return bool(question()); }, killed ? static_cast<int>(random() % 100) : 200);
    if (!killed && question()) {
      taken = chance(2);
      story += taken ? "takes, " : "keeps, ";
      answer(taken);
    }
    if (killed) kill();
    else stop();
    story += killed ? "is killed; " : "stops; ";
    service = nullptr; // what it has got by now it still keeps
    // The new service also starts without faults left over from this step.
    serve();

    sitDownAt(at);
    // A win of this step may be lost by a kill, so the device is measured by its last start.
    // Taking the account's save is the one excuse.
    EXPECT_TRUE(taken || holds(here(), written[at])) << story;
    // Only an upload by hand (deed 3) may drop something from the account, since replaces stays
    // false in this test.
    EXPECT_TRUE(deed == 3 || holds(there(), account)) << story;
    written[at] = here();
    if (chance(2)) moveTo(at == "phone" ? "tablet" : "phone");
  }
}

} // namespace
