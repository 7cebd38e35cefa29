// Fixture for a player on a phone. The test decides how third-party services answer.
#pragma once

#include "game/meta/shop/ad_system.h"
#include "game/services/ad_backend.h"
#include "game/services/desktop_ports.h"
#include "game/services/meta_sdk.h"
#include "game/shell/app_settings.h"
#include "game/shell/g.h"
#include "game/shell/x_platform.h"
#include "testkit/scripted_ports.h"
#include "tests/game/meta/lobby.h"

// One scripted object stands behind each port, so a test can set the answers in advance and
// inspect the calls afterwards. The ports are global, which is why the destructor resets them.
struct PhoneTest : LobbyTest {
  std::shared_ptr<ScriptedAds> ads = std::make_shared<ScriptedAds>();
  std::shared_ptr<ScriptedGameCentre> games = std::make_shared<ScriptedGameCentre>();
  std::shared_ptr<LocalTelemetry> telemetry = std::make_shared<LocalTelemetry>();
  PlayerData& player = loginNewPlayer();

  PhoneTest() {
    // The stream is a temporary and closes at the end of this statement, so the file is complete
    // when Read opens it.
    std::ofstream(folder / "settings.json")
        << R"({"ads":{"android":{"rewarded":"video","interstitial":"between"},"network":"mobile",)"
        << R"("mediation":{"rewarded":"video","interstitial":"between"}}})";
    AppSettings::Read();
    // Both ad routes share one object, so tests can switch levelPlay and still use the same
    // script.
    Ports::Ads = Ports::Mediation = ads;
    Ports::GameCentre = games;
    Ports::Telemetry = telemetry;
    MetaSdk::Init();
    setPlatform(XPlatform::EPlatform::Android);
    G::Cfg = {};
    runFrames(2);
  }
  ~PhoneTest() override {
    // Must run while the telemetry port is still set.
    runFrames(1); // sends the last events
    AdSystem::Backend = nullptr;
    Ports::Ads = Ports::Mediation = nullptr;
    Ports::GameCentre = nullptr;
    Ports::Telemetry = nullptr;
    setPlatform(XPlatform::EPlatform::Standalone);
    G::Cfg = {};
  }
  // The platform is kept in two places, which must agree; change it only through this method.
  static void setPlatform(XPlatform::EPlatform platform) {
    XPlatform::Platform = platform;
    G::android = platform == XPlatform::EPlatform::Android;
  }

  // Runs frames until the task ends, for at most `seconds` of game time, and returns its result.
  template<class T> static T waitFor(const engine::Task<T>& task, int seconds = 400) {
    // Ten frames make one second of game time, so the default allows 4000 frames.
    for (int i = 0; i < seconds * 10 && !task.done(); ++i) runFrames(1);
    EXPECT_TRUE(task.done()) << "the task did not end in time";
    // A task that ended without a value, or not at all, gives a default value, such as false or an
    // empty result.
    return task.value() ? *task.value() : T{};
  }
  // Cuts off parts of a frame: 0.55 s runs 5 frames.
  static void pass(float seconds) { runFrames(static_cast<int>(seconds * 10)); }
  int eventCount(std::string_view event) const {
    runFrames(1); // sends queued events
    const auto entries = telemetry->entries();
    return static_cast<int>(std::ranges::count(entries, event, &LocalTelemetry::Entry::text));
  }
};
