/*
 * Tests the web requests and the clock of the game. The first part sends real requests to a
 * scripted service that can be told to fail, answer late or reply with a given text; wait() runs
 * the loop until a task is done. The second part needs no service: it replaces the device's clock
 * and the time zone to test reset periods, calendar days and formats. Clock, sync flag and time
 * zone are shared by the whole process, so tests have to restore them.
 */
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/scene/loop.h"
#include "game/shell/app_settings.h"
#include "game/shell/g.h"
#include "game/shell/http_tools.h"
#include "game/shell/time_utils.h"
#include "tests/scripted_service.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <thread>
#include <utility>

using namespace engine;

namespace {

constexpr const char* kInfoPath = "/vantor/info_android.php";
constexpr const char* kTimePath = "/vantor/time_android.php";

class WebClientTest : public testing::Test {
protected:
  std::string folder = testing::TempDir() + "vantor-web-" + std::to_string(getpid());
  ScriptedService service{{.folder = folder}};

  WebClientTest() {
    logToConsole(false);
    EXPECT_EQ(service.start(), "");
    URLS::Domain = service.address();
  }
  ~WebClientTest() override {
    service.stop();
    std::filesystem::remove_all(folder);
    // The clock and the sync flag are static. Without this, later tests would run with the frozen
    // clock of the time test.
    TimeUtils::DeviceClock = [] { return static_cast<int64_t>(std::time(nullptr)); };
    TimeUtils::HAS_SERVER_SYNC = false;
    logToConsole(true);
  }
  template<class T> T wait(const Task<T>& task) {
    // Tasks continue while the loop runs, so sleeping alone would not finish them. After 10000
    // rounds the wait gives up, and the caller gets an empty value, such as false, instead of
    // hanging.
    for (int i = 0; i < 10000 && !task.done(); ++i) {
      Loop::step(0.01f);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return task.value() ? *task.value() : T{};
  }
};

TEST_F(WebClientTest, TriesEachRequestThreeTimes) {
  // A request is tried three times. Two faults are therefore survived, and the third makes it
  // fail. The delay of 5 exceeds the limit of 1 that is passed to DoPost, so this case runs into
  // the timeout each time.
  const struct {
    ScriptedService::Fault fault;
    int times;
    bool success;
    std::string error;
  } cases[] = {
      {{.status = 404, .body = "gone"}, 2, true, ""},
      {{.status = 404, .body = "gone"}, 3, false, "\ngone"},
      {{.delay = 5}, 3, false, "Request timeout"},
  };
  for (const auto& expected : cases) {
    const std::size_t before = service.requests().size();
    service.fail(kInfoPath, expected.fault, expected.times);
    const HttpData reply = wait(HttpTools::DoPost(URLS::INFO(), {{"ver", std::nullopt}, {"", "1"}, {"b", "2"}}, 1));
    EXPECT_EQ(reply.success, expected.success);
    // A failed request delivers no text; the body of the error page is found in the error message
    // instead.
    EXPECT_EQ(reply.text.empty(), !expected.success);
    EXPECT_NE(reply.error.find(expected.error), std::string::npos) << reply.error;
    const std::vector<ScriptedService::RecordedRequest> requests = service.requests();
    ASSERT_EQ(requests.size(), before + 3);
    using Fields = std::vector<std::pair<std::string, std::string>>;
    // A field without a value is sent as "-1", and a field without a name is left out.
    EXPECT_EQ(requests.back().fields, (Fields{{"ver", "-1"}, {"b", "2"}}));
  }
}

TEST_F(WebClientTest, ReadsRemoteConfigurationKeyByKey) {
  // The packaged values are the fallback for replies or keys that can't be used.
  const Cfg packagedConfig = AppSettings::Get().remote;
  // A missing flag becomes false, but a missing number keeps its packaged value. "150" is accepted
  // as a number, whereas 2.5 is not, and the text "true" doesn't count as a flag. A reply that
  // isn't a complete JSON object changes nothing. The expected values also show that nothing is
  // carried over from the reply before.
  const struct {
    const char* reply;
    bool isValid;
    bool banAd, banLog;
    int revive, adEasy;
    bool adDaily;
  } cases[] = {
      {R"({"banAd":true})", true, true, false, packagedConfig.revive, packagedConfig.adEasy, false},
      {R"({"revive":"150","adEasy":2.5,"levelPlay":true})", true, false, false, 150, packagedConfig.adEasy, false},
      {R"({"banAd":true,"revive":7,"adDaily":"true"})", true, true, false, 7, packagedConfig.adEasy,
       packagedConfig.adDaily},
      {R"([1])", false, packagedConfig.banAd, packagedConfig.banLog, packagedConfig.revive, packagedConfig.adEasy,
       packagedConfig.adDaily},
      {R"({"banAd":)", false, packagedConfig.banAd, packagedConfig.banLog, packagedConfig.revive, packagedConfig.adEasy,
       packagedConfig.adDaily},
  };
  for (const auto& expected : cases) {
    service.fail(kInfoPath, {.body = expected.reply});
    EXPECT_EQ(wait(G::InitCfg()), expected.isValid) << expected.reply;
    EXPECT_EQ(G::Cfg.inited, expected.isValid);
    EXPECT_EQ(G::Cfg.banAd, expected.banAd);
    EXPECT_EQ(G::Cfg.banLog, expected.banLog);
    EXPECT_EQ(G::Cfg.revive, expected.revive);
    EXPECT_EQ(G::Cfg.adEasy, expected.adEasy);
    EXPECT_EQ(G::Cfg.adDaily, expected.adDaily);
    // The key levelPlay has no effect, even though the second reply sets it to true.
    EXPECT_FALSE(G::Cfg.levelPlay);
  }
}

// The clock is a plain function pointer and can't capture a local, so the time must be global.
int64_t deviceTime = 0;

TEST_F(WebClientTest, ResyncsClockAfterDeviceTimeJump) {
  // The device is an hour slow, so the clock can be right only after a successful sync.
  deviceTime = std::time(nullptr) - 3600;
  TimeUtils::DeviceClock = [] { return deviceTime; };
  const auto isClockRight = [] { return std::abs(TimeUtils::GetTimeStampSec() - std::time(nullptr)) <= 1; };
  // The service answers successfully each time, but the text is no plausible time. Taking "17" for
  // one would set the game back to 1970.
  for (const char* nonsense : {"soon", "", "17", "1e9"}) {
    service.fail(kTimePath, {.body = nonsense});
    EXPECT_FALSE(wait(TimeUtils::SyncServerTimeStamp())) << nonsense;
  }
  EXPECT_FALSE(TimeUtils::HAS_SERVER_SYNC || isClockRight());
  const std::size_t requestsBefore = service.requests().size();
  // Both calls start before either has finished. They must share one request, which the count
  // below confirms.
  const Task<bool> first = TimeUtils::SyncServerTimeStamp(), second = TimeUtils::TryReconnect();
  EXPECT_TRUE(wait(first) && wait(second) && isClockRight());
  EXPECT_EQ(service.requests().size(), requestsBefore + 1);

  // A jump of three minutes is tolerated and keeps the sync. A jump of a whole day drops it.
  deviceTime += 180;
  TimeUtils::UpdateCheck();
  EXPECT_TRUE(TimeUtils::HAS_SERVER_SYNC);
  deviceTime += 86400;
  // Three errors use up all tries of one request, so the first new sync fails and another one has
  // to be started.
  service.fail(kTimePath, {.status = 500}, 3);
  TimeUtils::UpdateCheck();
  EXPECT_FALSE(TimeUtils::HAS_SERVER_SYNC);
  // The limit leaves room for the 180 seconds accepted before, but not for the day.
  EXPECT_LT(TimeUtils::GetTimeStampSec(), std::time(nullptr) + 200)
      << "the jump must not count before the service confirms it";
  for (int i = 0; i < 2000 && !(TimeUtils::HAS_SERVER_SYNC && isClockRight()); ++i) {
    // UpdateCheck starts the new attempts, so it has to be called repeatedly. The long steps let
    // up to 200 seconds of game time pass in a few real ones.
    TimeUtils::UpdateCheck();
    Loop::step(0.1f);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_TRUE(TimeUtils::HAS_SERVER_SYNC && isClockRight()) << "failed requests must be retried";
}

// Sets the game's clock to `now`, whatever offset to the device's clock earlier tests have left.
struct FakeClock {
  static inline int64_t now = 0, offset = 0;
  int64_t (*const originalClock)() = TimeUtils::DeviceClock;
  // The offset is measured with the real clock before that clock is replaced. If the game is 3600
  // ahead of the device and `now` is 10000, the fake clock returns 6400, and the game adds 3600
  // and gets 10000 again.
  FakeClock() {
    offset = TimeUtils::GetTimeStampSec() - originalClock();
    TimeUtils::DeviceClock = [] { return now - offset; };
  }
  ~FakeClock() { TimeUtils::DeviceClock = originalClock; }
};

TEST(TimeStamps, ResetOncePerPeriod) {
  const FakeClock clock;
  int64_t& now = FakeClock::now;
  // Days follow the local time zone, so it is fixed here to make the hours below mean the same on
  // each machine.
  setenv("TZ", "UTC", 1);
  tzset();
  constexpr int64_t kNoon = 1760011200, kHour = 3600, kDay = 86400; // kNoon is on a Thursday
  // Eleven hours before noon is 01:00 of the same day, thirteen hours before is 23:00 of the day
  // before. Five days before is a Saturday and so in the previous week. While the time is unknown,
  // a stamp that was set doesn't reset, but a stamp of 0 does in any case. A stamp in the future
  // doesn't reset either.
  const struct {
    const char* name;
    int64_t stamp;
    bool isTimeKnown;
    bool resetsDay, resetsWeek, resetsHour; // whether a daily, weekly or hourly limit must reset
  } cases[] = {
      {"just now", kNoon - 60, true, false, false, false},
      {"this morning", kNoon - 11 * kHour, true, false, false, true},
      {"last night", kNoon - 13 * kHour, true, true, false, true},
      {"last week", kNoon - 5 * kDay, true, true, true, true},
      {"last week, time unknown", kNoon - 5 * kDay, false, false, false, false},
      {"never", 0, true, true, true, true},
      {"never, time unknown", 0, false, true, true, true},
      {"from the future", kNoon + 9 * kDay, true, false, false, false},
  };
  // ResetIfElapsed changes the stamp it is given. The copy made here lets all three periods start
  // from the same one.
  const auto resets = [](int64_t stamp, auto period) { return TimeUtils::ResetIfElapsed(stamp, period); };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    now = kNoon;
    TimeUtils::HAS_SERVER_SYNC = c.isTimeKnown;
    EXPECT_EQ(resets(c.stamp, EPeriod::Day), c.resetsDay);
    EXPECT_EQ(resets(c.stamp, EPeriod::Week), c.resetsWeek);
    // An hourly limit is a plain number of seconds since the stamp, while days and weeks follow
    // the calendar.
    EXPECT_EQ(resets(c.stamp, kHour), c.resetsHour);
  }

  // If the first reset happens while the time is unknown, the period starts only when the time becomes known.
  int64_t stamp = 0;
  TimeUtils::HAS_SERVER_SYNC = false;
  EXPECT_TRUE(TimeUtils::ResetIfElapsed(stamp, EPeriod::Day));
  // The first call must leave a mark even without a known time, or the limit would reset on each
  // call.
  EXPECT_FALSE(TimeUtils::ResetIfElapsed(stamp, EPeriod::Day));
  now += 5 * kDay;
  TimeUtils::HAS_SERVER_SYNC = true;
  // Five days have passed, but the time has just become known. This call starts the period, and
  // one day later the limit resets.
  EXPECT_FALSE(TimeUtils::ResetIfElapsed(stamp, EPeriod::Day));
  now += kDay;
  EXPECT_TRUE(TimeUtils::ResetIfElapsed(stamp, EPeriod::Day));
  TimeUtils::HAS_SERVER_SYNC = false;
  unsetenv("TZ");
}

// Tests days that are shorter or longer, because the clocks change.
TEST(Calendar, HandlesDaysAndWeeksAcrossClockChanges) {
  setenv("TZ", "Europe/Berlin", 1);
  tzset();
  logToConsole(false);
  TimeUtils::HAS_SERVER_SYNC = false;
  const int64_t shortDay = 1711839600; // 2024-03-31 00:00; this day is an hour shorter
  EXPECT_EQ(TimeUtils::GetLocalDayStart(shortDay + 80000), shortDay);
  // The day has 23 hours, which are 82800 seconds, so this moment already belongs to the next day.
  // Adding 86400 to the start would miss it.
  EXPECT_EQ(TimeUtils::GetLocalDayStart(shortDay + 82800), shortDay + 82800);
  EXPECT_TRUE(TimeUtils::IsSameDayS(shortDay, shortDay + 82799));
  EXPECT_FALSE(TimeUtils::IsSameDayS(shortDay, shortDay + 82800));
  EXPECT_EQ(TimeUtils::GetTimeStampFromString("2024/3/31"), shortDay * 1000);
  // The date must exist and have three parts separated by slashes; February 30 isn't moved to
  // March. The version for milliseconds returns -1 for errors, the one for seconds returns 0.
  for (const char* invalid : {"2024/2/30", "2024/13/1", "2024-3-31", "2024/x/1", "2024/3", ""})
    EXPECT_EQ(TimeUtils::GetTimeStampFromString(invalid), -1) << invalid;
  EXPECT_EQ(TimeUtils::GetTimeStampFromStringSec("x"), 0);

  // Cairo changes its clocks at midnight: one day lacks its first hour, another one has its last hour twice.
  const FakeClock clock;
  setenv("TZ", "Africa/Cairo", 1);
  tzset();
  // The first day lasts 82800 seconds and starts at 01:00, the second one lasts 90000. The end is
  // the last second of the day, not the start of the next. On the long day, the moment half an
  // hour before the end is in the repeated hour.
  for (const auto& [start, end] : {std::pair<int64_t, int64_t>{1714082400, 1714165199}, {1730322000, 1730411999}})
    for (const int64_t moment : {start, start + 43200, end - 1800, end}) {
      FakeClock::now = moment;
      EXPECT_EQ(std::pair(TimeUtils::GetDayStart(), TimeUtils::GetDayEnd()), std::pair(start, end)) << moment;
    }

  const int64_t monday = 1672588800; // 2023-01-02 00:00 in UTC+8
  // Weeks start on Monday at midnight in UTC+8, although the time zone is set to Cairo here. The
  // last second of Sunday is 604799 after that.
  EXPECT_TRUE(TimeUtils::IsSameWeekS(monday, monday + 604799));
  EXPECT_FALSE(TimeUtils::IsSameWeekS(monday + 604799, monday + 604800));
  unsetenv("TZ");
  tzset();
  logToConsole(true);
}

TEST(Calendar, FormatsTimesAndDates) {
  EXPECT_EQ(TimeUtils::FormatTime(3725, "HH:mm:ss"), "01:02:05");
  // Without a field for hours, they are added to the minutes: 3725 seconds are 62 minutes and 5
  // seconds. Negative times are shown as zero.
  EXPECT_EQ(TimeUtils::FormatTime(3725, "mm:ss"), "62:05");
  EXPECT_EQ(TimeUtils::FormatTime(-5, "mm:ss"), "00:00");
  // 90061 seconds are a day, an hour, a minute and a second; with a day in the result, the minutes
  // are left out. Below one day, hours and minutes are shown.
  EXPECT_EQ(TimeUtils::GetLeftDay(90061), "1天01时");
  EXPECT_EQ(TimeUtils::GetLeftDay(3660), "01时01分");
  EXPECT_EQ(TimeUtils::GetLeftDay2(7200), "02时");
  EXPECT_EQ(TimeUtils::FormatYMD(1709164800, "yyyy.MM.dd"), "2024.02.29");
}

} // namespace
