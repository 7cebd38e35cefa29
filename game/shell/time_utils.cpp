#include "game/shell/time_utils.h"

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/scene/loop.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/http_tools.h"
#include "game/shell/remote_config.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <ctime>

using namespace engine;

namespace {

constexpr int64_t kMondayMs = 1672588800000,
                  kWeekMs = 604800000; // kMondayMs is a Monday at 00:00 of UTC+8; both are in ms
// Seconds. If the time changes by more between two frames, the device's clock was set.
constexpr int64_t kMaxClockStep = 180;
constexpr int64_t kUnknownTime = 1; // placeholder for times before the time was known
// Times outside this range (2023 to 2100) are rejected as errors of the service.
constexpr int64_t kEarliestValidTime = kMondayMs / 1000, kLatestValidTime = 4102444800;
constexpr double kRetrySeconds = 30;

int64_t serverOffset = 0; // the service's time minus the device's, in seconds
int64_t lastTime = 0;
Task<bool> syncTask;
double retryAt = 0; // real time of the next attempt after a failure

bool isSyncing() { return !syncTask.done() && !syncTask.abandoned(); }

std::tm toLocalTime(int64_t time) {
  const std::time_t seconds = time;
  std::tm date{};
  localtime_r(&seconds, &date);
  return date;
}

// ---- local days, counted from 1970

using std::chrono::sys_days;
using std::chrono::year_month_day;

year_month_day dateOf(int year, int month, int day) {
  return {std::chrono::year(year), std::chrono::month(static_cast<unsigned>(month)),
          std::chrono::day(static_cast<unsigned>(day))};
}
int64_t dayOf(year_month_day date) { return sys_days(date).time_since_epoch().count(); }
int64_t dayOf(int64_t time) {
  const std::tm date = toLocalTime(time);
  return dayOf(dateOf(date.tm_year + 1900, date.tm_mon + 1, date.tm_mday));
}

// Returns the first second of a day. A binary search, because where clocks change at midnight, a day can start at 01:00
// or have its first hour twice.
int64_t dayStart(int64_t day) {
  // Local time differs from UTC by less than a day.
  int64_t before = (day - 1) * TimeUtils::DAY, start = (day + 1) * TimeUtils::DAY;
  while (start - before > 1) {
    const int64_t middle = (before + start) / 2;
    (dayOf(middle) < day ? before : start) = middle;
  }
  return start;
}

std::string format(const std::tm& date, std::string_view pattern) {
  std::string text = replaced(pattern, "yyyy", toText(date.tm_year + 1900));
  text = replaced(text, "MM", TimeUtils::PadZero(date.tm_mon + 1));
  return replaced(text, "dd", TimeUtils::PadZero(date.tm_mday));
}

Task<bool> synchronise() {
  const HttpData reply = co_await HttpTools::DoGet(URLS::TIME(), 5);
  const std::optional<int64_t> serverTime = reply.success ? parseLong(trimmed(reply.text)) : std::nullopt;
  if (!serverTime || *serverTime < kEarliestValidTime || *serverTime > kLatestValidTime) {
    retryAt = Loop::realTime() + kRetrySeconds;
    co_return false;
  }
  serverOffset = *serverTime - TimeUtils::DeviceClock();
  lastTime = *serverTime;
  TimeUtils::HAS_SERVER_SYNC = true;
  co_return true;
}

} // namespace

int64_t TimeUtils::GetTimeStampSec() { return DeviceClock() + serverOffset; }

Task<bool> TimeUtils::SyncServerTimeStamp() {
  // In the process scope, because the request must outlive the scene. Callers share a running request.
  if (!isSyncing()) syncTask = Scope::process().start(synchronise);
  return syncTask;
}

Task<bool> TimeUtils::TryReconnect() {
  if (HAS_SERVER_SYNC) co_return true;
  co_return co_await SyncServerTimeStamp();
}

// Detects jumps of the device's clock.
void TimeUtils::UpdateCheck() {
  tzset(); // the player may have changed time zones
  const int64_t now = GetTimeStampSec();
  if (lastTime != 0 && std::abs(now - lastTime) > kMaxClockStep) {
    log(Log::Error, formatText("检查到时间改变, last:{0} curr:{1}", lastTime, now));
    HAS_SERVER_SYNC = false;
    // Keeps the old time until the service responds, so that the jump affects no timer.
    serverOffset += lastTime - now;
    retryAt = 0;
  }
  if (lastTime != 0) lastTime = GetTimeStampSec();
  if (!HAS_SERVER_SYNC && syncTask.done() && Loop::realTime() >= retryAt) SyncServerTimeStamp();
}

// ---- daily, weekly and other periodic resets

int64_t TimeUtils::GetStamp() { return HAS_SERVER_SYNC ? GetTimeStampSec() : kUnknownTime; }
bool TimeUtils::IsKnownTime(int64_t stamp) { return stamp > kUnknownTime; }

void TimeUtils::ClampToNow(int64_t& stamp, int64_t ahead) {
  if (HAS_SERVER_SYNC) stamp = stamp == kUnknownTime ? GetTimeStampSec() : std::min(stamp, GetTimeStampSec() + ahead);
}

bool TimeUtils::IsOver(int64_t& stamp, EPeriod period) {
  ClampToNow(stamp);
  const auto isSame = period == EPeriod::Day ? IsSameDayS : IsSameWeekS;
  return HAS_SERVER_SYNC && !isSame(stamp, GetTimeStampSec());
}
bool TimeUtils::IsOver(int64_t& stamp, int64_t seconds) {
  ClampToNow(stamp);
  return HAS_SERVER_SYNC && GetTimeStampSec() - stamp > seconds;
}

// ---- the calendar

bool TimeUtils::IsSameDayMS(int64_t a, int64_t b) { return dayOf(a / 1000) == dayOf(b / 1000); }
bool TimeUtils::IsSameWeekMS(int64_t a, int64_t b) { return (a - kMondayMs) / kWeekMs == (b - kMondayMs) / kWeekMs; }

int64_t TimeUtils::GetLocalDayStart(int64_t time) { return dayStart(dayOf(time)); }
int64_t TimeUtils::GetDayStart() { return GetLocalDayStart(GetTimeStampSec()); }
int64_t TimeUtils::GetDayEnd() { return dayStart(dayOf(GetTimeStampSec()) + 1) - 1; }
// Returns the number of midnights since the stamp.
int64_t TimeUtils::GetDaysSince(int64_t& stamp) {
  ClampToNow(stamp);
  return stamp == kUnknownTime ? 0 : dayOf(GetTimeStampSec()) - dayOf(stamp);
}
int64_t TimeUtils::GetWeekEndMS() {
  const int64_t now = GetTimeStampSec();
  const int toSunday = (7 - toLocalTime(now).tm_wday) % 7;
  return dayStart(dayOf(now) + toSunday + 1) * 1000 - 1;
}

int64_t TimeUtils::GetTimeStampFromString(std::string_view date) {
  const std::vector<std::string_view> parts = split(date, '/');
  if (parts.size() == 3) {
    const auto year = parseInt(parts[0]), month = parseInt(parts[1]), day = parseInt(parts[2]);
    const bool inRange =
        year && month && day && std::min({*year, *month, *day}) >= 1 && *year <= 9999 && *day <= 31 && *month <= 12;
    if (const auto date = inRange ? dateOf(*year, *month, *day) : year_month_day(); date.ok())
      return dayStart(dayOf(date)) * 1000;
  }
  Dbg::LogError(formatText("Error parsing date: {0}", date));
  return -1;
}

std::string TimeUtils::PadZero(int64_t number) { return (number > 9 ? "" : "0") + toText(number); }

std::string TimeUtils::FormatTime(int64_t seconds, std::string_view format) {
  if (seconds < 0) seconds = 0;
  const bool allMinutes = format == "mm:ss";
  std::string text = replaced(format, "HH", PadZero(seconds / HOUR));
  text = replaced(text, "mm", PadZero(allMinutes ? seconds / 60 : seconds / 60 % 60));
  return replaced(text, "ss", PadZero(seconds % 60));
}

TimeUtils::LeftTime TimeUtils::GetLeftDayHour(int64_t seconds) {
  return {seconds / DAY, seconds % DAY / HOUR, seconds % HOUR / 60, seconds % 60};
}
// Returns days and hours, or hours and minutes.
std::string TimeUtils::GetLeftDay(int64_t seconds) {
  const LeftTime left = GetLeftDayHour(seconds);
  if (left.days > 0) return formatText(G::R("{0}天{1}时"), left.days, PadZero(left.hours));
  return formatText(G::R("{0}时{1}分"), PadZero(left.hours), PadZero(left.minutes));
}
// Returns days, hours and minutes, or hours, minutes and seconds.
std::string TimeUtils::GetLeftDay3(int64_t seconds) {
  const LeftTime left = GetLeftDayHour(seconds);
  const std::string hours = PadZero(left.hours), minutes = PadZero(left.minutes);
  if (left.days > 0) return formatText(G::R("{0}天{1}时{2}分"), left.days, hours, minutes);
  return formatText(G::R("{0}时{1}分{2}秒"), hours, minutes, PadZero(left.seconds));
}
// Returns days only, or hours only.
std::string TimeUtils::GetLeftDay2(int64_t seconds) {
  const LeftTime left = GetLeftDayHour(seconds);
  return left.days > 0 ? formatText(G::R("{0}天"), left.days) : formatText(G::R("{0}时"), PadZero(left.hours));
}

// Formats the UTC date.
std::string TimeUtils::FormatYMD(int64_t time, std::string_view pattern) {
  const std::time_t seconds = time;
  std::tm date{};
  gmtime_r(&seconds, &date);
  return format(date, pattern);
}
// Formats date and time in local time.
std::string TimeUtils::FormatDate(int64_t time, std::string_view pattern) {
  const std::tm date = toLocalTime(time);
  std::string text = replaced(format(date, pattern), "HH", PadZero(date.tm_hour));
  text = replaced(text, "mm", PadZero(date.tm_min));
  return replaced(text, "ss", PadZero(date.tm_sec));
}
