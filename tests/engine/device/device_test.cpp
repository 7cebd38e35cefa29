/*
 * Checks the main loop, app events, web addresses and the values that the device reports. The
 * fixture opens the null back end anew for each test, so changes to the shared device do not carry
 * over. Handlers and environment variables are removed by the tests that set them.
 */
#include "engine/device/device.h"

#include "engine/base/log.h"

#include <gtest/gtest.h>

#include <vector>

using namespace engine;

namespace {

struct DeviceTest : testing::Test {
  DeviceTest() {
    DeviceSettings settings;
    settings.backEnd = BackEnd::Null;
    device().open(settings);
  }
};

TEST_F(DeviceTest, RunsUntilQuit) {
  std::vector<AppEvent> received;
  const int handler = device().onAppEvent([&](AppEvent event) {
    received.push_back(event);
    // A handler that throws must neither end the loop nor miss later events, so Quitting still
    // arrives.
    if (event == AppEvent::Unfocused) throw std::runtime_error("a handler's own trouble");
  });
  int frames = 0;
  float time = 0;
  device().run([&](float elapsed) {
    time += elapsed;
    if (++frames == 3) device().sendAppEvent(AppEvent::Unfocused);
    if (frames == 6) device().quit();
  });
  device().removeAppEventHandler(handler);
  EXPECT_EQ(frames, 6);
  // Six frames have five intervals of a sixtieth between them; asking for four leaves some
  // tolerance.
  EXPECT_GE(time, 4.0f / 60) << "at most 60 frames a second";
  EXPECT_EQ(received, (std::vector{AppEvent::Unfocused, AppEvent::Quitting}));
}

TEST_F(DeviceTest, OpensOnlyWebAddresses) {
  logToConsole(false);
  EXPECT_TRUE(device().openUrl("https://example.org/a?b=1"));
  // Other schemes, spaces, line breaks and anything before the scheme are refused.
  for (const char* bad : {"file:///etc/passwd", "javascript:1", "https://a b", "http://a\n-x", "", "xhttps://a"})
    EXPECT_FALSE(device().openUrl(bad)) << bad;
  logToConsole(true);
}

TEST_F(DeviceTest, NullBackEndReportsFixedPhone) {
  EXPECT_EQ(device().info.width, 1080);
  EXPECT_EQ(device().info.height, 2160);
  device().setClipboard("código");
  EXPECT_EQ(device().clipboard(), "código");
  device().info.language = "German";
  EXPECT_EQ(device().open({.backEnd = BackEnd::Null}), "");
  EXPECT_EQ(device().info.language, "English") << "open() resets the values";
}

// Without this error, the player's data would be written to the current folder.
TEST_F(DeviceTest, FailsWithoutWritablePlayerFolder) {
  // No folder can be created under /proc, so opening must fail, with a message of one line that
  // names the path.
  setenv("XDG_DATA_HOME", "/proc/nowhere", 1);
  const std::string problem = device().open({.backEnd = BackEnd::Window});
  unsetenv("XDG_DATA_HOME");
  EXPECT_NE(problem.find("/proc/nowhere"), std::string::npos) << problem;
  EXPECT_EQ(problem.find('\n'), std::string::npos);
}

} // namespace
