/*
 * Runs the desktop versions of the account and telemetry ports, and the start of the account
 * service, against a fresh folder and a null graphics back end. Each test writes the settings it
 * needs, starts a task and steps the loop until the task answers. Accounts live in local storage,
 * so creating a second LocalAccounts object plays the part of a restart. Ports and the error
 * reporter are global, so a test that sets one must reset it before it ends.
 */
#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/scene/loop.h"
#include "game/services/desktop_ports.h"
#include "game/services/firebase_tools.h"
#include "game/shell/app_settings.h"
#include "game/shell/dbg.h"
#include "game/shell/local_storage.h"
#include "testkit/scripted_ports.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

using namespace engine;

namespace {

class PortsTest : public testing::Test {
protected:
  std::filesystem::path folder = testing::TempDir() + "vantor-ports-" + std::to_string(getpid());

  PortsTest() {
    logToConsole(false);
    // An earlier process with the same id may have left files behind.
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    device().open({.backEnd = BackEnd::Null, .playerFolder = folder});
    writeSettings("{}");
    LocalStorage::SetFolder(folder.string());
  }
  ~PortsTest() override {
    LocalStorage::SetFolder(""); // no more files are written
    std::filesystem::remove_all(folder);
    logToConsole(true);
  }
  // The settings are read again at once, so later calls see the new name and password.
  void writeSettings(const char* json) {
    std::ofstream(folder / "settings.json") << json;
    AppSettings::Read();
  }
  template<class T> static T wait(const Task<T>& task, int frames = 3000) {
    // Callers rely on getting the task before its result, so a task that is done on arrival is an
    // error. For the same reason, a finished task can't be waited for twice.
    EXPECT_FALSE(task.done()) << "a port must not answer inside the call";
    // A step is 0.01 s, so the default limit is 30 s of game time.
    for (int i = 0; i < frames && !task.done(); ++i) Loop::step(0.01f);
    return task.value() ? *task.value() : T{};
  }
};

TEST_F(PortsTest, GuestKeepsUid) {
  LocalAccounts accounts;
  EXPECT_FALSE(accounts.current());
  const std::string guest = wait(accounts.signInAnonymously()).value->uid;
  EXPECT_EQ(guest.size(), 28u);
  EXPECT_FALSE(wait(accounts.providerLogin(EProvider::Google, ""))) << "the settings have no accountName";
  accounts.signOut();
  EXPECT_FALSE(accounts.current());
  // Signing out ends the session but keeps the guest's identity for the next anonymous sign-in.
  EXPECT_EQ(wait(accounts.signInAnonymously()).value->uid, guest);
  EXPECT_EQ(LocalAccounts().current()->uid, guest) << "the account must survive a restart";
}

TEST_F(PortsTest, SameNameGivesSameAccount) {
  writeSettings(R"({"accountName":"zoe","accountPassword":"p"})");
  std::string uids[2], secrets[2];
  // Each round clears the storage and uses a new object, so equal results must come from the name
  // and password.
  for (const int i : {0, 1}) {
    LocalStorage::Clear();
    LocalAccounts accounts;
    const Result<Credential> credential = wait(accounts.providerLogin(EProvider::Google, ""));
    ASSERT_TRUE(credential);
    const Result<User> user = wait(accounts.signInWith(*credential.value));
    ASSERT_TRUE(user && !user.value->anonymous);
    EXPECT_EQ(user.value->providers, std::vector{EProvider::Google});
    secrets[i] = accounts.token();
    uids[i] = user.value->uid;
  }
  EXPECT_EQ(uids[0], uids[1]);
  EXPECT_EQ(secrets[0], secrets[1]);
  EXPECT_EQ(secrets[0].size(), 64u);

  writeSettings(R"({"accountName":"zoe","accountPassword":"q"})");
  // Another password keeps the name but must change the token.
  EXPECT_NE(LocalAccounts().token(), secrets[0]);
  writeSettings(R"({"accountName":"anna","accountPassword":"p"})");
  EXPECT_FALSE(LocalAccounts().current()) << "another name must not open the stored account";
}

TEST_F(PortsTest, SignOutCancelsRunningSignIn) {
  LocalAccounts accounts;
  const auto signIn = accounts.signInAnonymously();
  // No frame has run since the sign-in started, so it is still pending. It must end without a user
  // instead of signing in after the sign-out.
  accounts.signOut();
  EXPECT_FALSE(wait(signIn));
  EXPECT_FALSE(accounts.current());
}

TEST_F(PortsTest, InitTimesOutWithoutAnswer) {
  const auto accounts = std::make_shared<ScriptedAccounts>();
  Ports::Accounts = accounts;
  // One outcome for each call below: a slow success, a refusal and no answer at all.
  accounts->nextOutcomes = {{.delay = 2}, {.error = "too old"}, {.neverCompletes = true}};
  EXPECT_TRUE(wait(FirebaseTools::InitRoutine()));
  EXPECT_FALSE(wait(FirebaseTools::InitRoutine()));
  const Task<bool> last = FirebaseTools::InitRoutine();
  // 1010 steps are 10.1 s, so the routine must give up after about ten seconds. A task still
  // running would also give false here, hence the check of done() below.
  EXPECT_FALSE(wait(last, 1010));
  EXPECT_TRUE(last.done());
  Ports::Accounts = nullptr;
}

TEST_F(PortsTest, TelemetryKeepsLast200Entries) {
  const auto telemetry = std::make_shared<LocalTelemetry>();
  Dbg::SetReporter([=](std::string_view text) { telemetry->report(text); });
  Dbg::LogError("broken");
  // With the error, this makes exactly 200 entries, so nothing is dropped yet. One more pushes out
  // the oldest, and "step" becomes the first.
  for (int i = 0; i < 199; ++i) telemetry->event("step");
  ASSERT_EQ(telemetry->entries().size(), 200u);
  EXPECT_EQ(telemetry->entries()[0].text, "broken");
  telemetry->event("one more");
  EXPECT_EQ(telemetry->entries()[0].text, "step");
  // Releases the reporter's copy of the telemetry pointer.
  Dbg::SetReporter({});
}

} // namespace
