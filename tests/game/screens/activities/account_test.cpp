// Tests of the account window, opened from the settings.
#include "game/screens/activities/ui_setting.h"
#include "game/services/firebase_tools.h"
#include "testkit/scripted_ports.h"
#include "tests/game/screens/city/city_fixture.h"

using namespace engine;

namespace {

// Opens the settings with a scripted account service, so that a test decides the delay and the
// outcome of a login through nextOutcomes.
struct AccountWindow : CityFixture {
  std::shared_ptr<ScriptedAccounts> accounts = std::make_shared<ScriptedAccounts>();

  AccountWindow() {
    // The service must be set before InitRoutine() runs, which uses it.
    Ports::Accounts = accounts;
    URLS::Domain = "http://127.0.0.1:1"; // an address at which no server runs
    FirebaseTools::InitRoutine();
    UISetting::Show();
    pass(0.5f);
  }
  ~AccountWindow() override {
    // Logs out while the scripted service is still set. The port and the domain are global and
    // must not reach the next test.
    FirebaseTools::Logout();
    Ports::Accounts = nullptr;
    URLS::Domain.clear();
  }

  static Node window(std::string_view path) { return ui.findDeep("UIAccount").find(path); }
  void open() {
    tap(ui.findDeep("UISetting").find("Bg/Btns/BtnAccount"));
    pass(0.5f);
  }
  // Lists the active buttons of Grid2 and then of Grid, with a space after each name, so a
  // comparison also checks their order.
  static std::string visibleButtons() {
    std::string names;
    for (const char* grid : {"Bg/Grid2", "Bg/Grid"})
      for (Node button = window(grid).firstChild(); button; button = button.next())
        if (button.active()) names += std::string(button.name()) + ' ';
    return names;
  }
};

TEST_F(AccountWindow, CreatesAGuestAccountFirst) {
  // The login takes 2 s and open() waits only 0.5 s, so the window is first seen without buttons.
  // The 3 s below carry it past the end.
  accounts->nextOutcomes = {{.delay = 2}};
  open();
  EXPECT_EQ(visibleButtons(), "");
  EXPECT_EQ(textOf(window("Bg/Desc")), G::R("正在连结账号系统"));
  pass(3);
  EXPECT_EQ(visibleButtons(), "Button_Google ");
  EXPECT_TRUE(window("Bg/Desc2").active());
}

TEST_F(AccountWindow, ReportsFailedLogin) {
  accounts->nextOutcomes = {{.error = "no network"}};
  open();
  pass(6);
  EXPECT_EQ(visibleButtons(), "");
  EXPECT_EQ(textOf(window("Bg/Desc")), G::R("账号系统异常, 请稍后再试."));
}

TEST_F(AccountWindow, LinkedAccountsUploadOnceAMinute) {
  accounts->user = User{"anna", false, {EProvider::Google}};
  open();
  EXPECT_EQ(visibleButtons(), "Button_Google BtnLogout BtnUpload ");
  // Google is already linked, so the tap must not start another login.
  tap(window("Bg/Grid2/Button_Google"));
  EXPECT_EQ(std::ranges::count(accounts->calls, "providerLogin"), 0);
  // Taps the upload button and tells whether the question appeared. During the cool-down there is
  // no dialog.
  const auto asksToUpload = [&] {
    tap(window("Bg/Grid/BtnUpload"));
    pass(0.5f);
    return bool(ui.findDeep("UIDialog"));
  };
  for (const char* answer : {"Bg/Grid/BtnCancel", "Bg/Grid/BtnOk"}) { // a cancelled upload doesn't start the cool-down
    ASSERT_TRUE(asksToUpload());
    tap(ui.findDeep("UIDialog").find(answer));
    pass(2);
  }
  // The second round confirmed the upload, so the cool-down runs now and the question must not
  // come up.
  EXPECT_FALSE(asksToUpload());
  pass(60);
  EXPECT_TRUE(asksToUpload());
  tap(ui.findDeep("UIDialog").find("Bg/Grid/BtnCancel"));

  tap(window("Bg/Grid2/BtnLogout"));
  EXPECT_FALSE(accounts->user);
  EXPECT_EQ(visibleButtons(), "Button_Google ");
}

// If the window is opened again during a login, it waits for the result of that login.
TEST_F(AccountWindow, LoginContinuesAfterClosingTheWindow) {
  accounts->user = User{"guest"};
  open();
  // Set only after the window is open, so this outcome belongs to the tapped Google login.
  accounts->nextOutcomes = {{.delay = 3, .error = "cancelled"}};
  tap(window("Bg/Grid2/Button_Google"));
  EXPECT_EQ(visibleButtons(), "");
  tap(window("Bg/BtnClose"));
  pass(0.5f);
  // About 1 s of the 3 s login has passed here, so the new window must still show no buttons.
  open();
  EXPECT_EQ(visibleButtons(), "");
  pass(3);
  EXPECT_EQ(visibleButtons(), "Button_Google ");
  // The guest stays logged in after the failure, so the button returns and the error appears as a
  // tip.
  EXPECT_EQ(textOf(top(UILayer::tips), "Red/Text"), G::R("账号系统异常, 请稍后再试."));
}

} // namespace
