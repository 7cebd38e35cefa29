#include "game/shell/time_utils.h"

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/scene/loop.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/http_tools.h"
#include "game/shell/remote_config.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>

using namespace engine;

namespace {

constexpr int64_t kMonday = 1672588800000, kWeek = 604800000; // a Monday at 00:00 of UTC+8, in ms
// A service that answers with another time than of this century's next years is not believed.
constexpr int64_t kEarliest = kMonday / 1000, kLatest = 4102444800;
constexpr double kRetry = 30;

int64_t difference = 0; // the service's time minus the device's
int64_t lastSeen = 0;
Task<bool> running;
double retryAt = 0; // after a failure, in real time

bool isRunning() { return !running.done() && !running.lost(); }

std::tm local(int64_t time) {
  const std::time_t seconds = time;
  std::tm date{};
  localtime_r(&seconds, &date);
  return date;
}

// The calendar knows on which days clocks are changed.
int64_t timeOf(int year, int month, int day, int hour = 0, int minute = 0, int second = 0) {
  std::tm date{};
  date.tm_year = year - 1900;
  date.tm_mon = month - 1;
  date.tm_mday = day;
  date.tm_hour = hour;
  date.tm_min = minute;
  date.tm_sec = second;
  date.tm_isdst = -1;
  return std::mktime(&date);
}

std::string format(const std::tm& date, std::string_view pattern) {
  std::string text = replaced(pattern, "yyyy", toText(date.tm_year + 1900));
  text = replaced(text, "MM", TimeUtils::PadZero(date.tm_mon + 1));
  return replaced(text, "dd", TimeUtils::PadZero(date.tm_mday));
}

Task<bool> synchronise() {
  const HttpData reply = co_await HttpTools::DoGet(URLS::TIME(), 5);
  const std::optional<int64_t> server = reply.success ? parseLong(trimmed(reply.text)) : std::nullopt;
  if (!server || *server < kEarliest || *server > kLatest) {
    retryAt = Loop::realTime() + kRetry;
    co_return false;
  }
  difference = *server - TimeUtils::DeviceClock();
  lastSeen = *server;
  TimeUtils::HAS_SERVER_SYNC = true;
  co_return true;
}

} // namespace

int64_t TimeUtils::GetTimeStampSec() { return DeviceClock() + difference; }

void TimeUtils::Heal(int64_t& stamp, int64_t ahead) {
  if (HAS_SERVER_SYNC) stamp = std::min(stamp, GetTimeStampSec() + ahead);
}

Task<bool> TimeUtils::SyncServerTimeStamp() {
  // It outlives the scene that asks for it, and whoever asks meanwhile shares it.
  if (!isRunning()) running = Scope::process().start(synchronise);
  return running;
}

Task<bool> TimeUtils::TryReconnect() {
  if (HAS_SERVER_SYNC) co_return true;
  co_return co_await SyncServerTimeStamp();
}

void TimeUtils::UpdateCheck() {
  if (isRunning()) return;
  if (!HAS_SERVER_SYNC) {
    if (running.done() && Loop::realTime() >= retryAt) SyncServerTimeStamp();
    return;
  }
  const int64_t now = GetTimeStampSec();
  if (std::abs(lastSeen - now) > 180) {
    HAS_SERVER_SYNC = false;
    log(Log::Error, compose("检查到时间改变, last:{0} curr:{1}", lastSeen, now));
    SyncServerTimeStamp();
  }
  lastSeen = now;
}

bool TimeUtils::IsSameDayMS(int64_t a, int64_t b) {
  const std::tm first = local(a / 1000), second = local(b / 1000);
  return first.tm_year == second.tm_year && first.tm_yday == second.tm_yday;
}
bool TimeUtils::IsSameWeekMS(int64_t a, int64_t b) { return (a - kMonday) / kWeek == (b - kMonday) / kWeek; }

int64_t TimeUtils::GetLocalDayStart(int64_t time) {
  const std::tm day = local(time);
  return timeOf(day.tm_year + 1900, day.tm_mon + 1, day.tm_mday);
}
int64_t TimeUtils::GetDayStart() { return GetLocalDayStart(GetTimeStampSec()); }
int64_t TimeUtils::GetDayEnd() {
  const std::tm today = local(GetTimeStampSec());
  return timeOf(today.tm_year + 1900, today.tm_mon + 1, today.tm_mday, 23, 59, 59);
}
int64_t TimeUtils::GetWeekEndMS() {
  const std::tm today = local(GetTimeStampSec());
  const int toSunday = (7 - today.tm_wday) % 7;
  return timeOf(today.tm_year + 1900, today.tm_mon + 1, today.tm_mday + toSunday + 1) * 1000 - 1;
}

int64_t TimeUtils::GetTimeStampFromString(std::string_view date) {
  const std::vector<std::string_view> parts = split(date, '/');
  if (parts.size() == 3) {
    const auto year = parseInt(parts[0]), month = parseInt(parts[1]), day = parseInt(parts[2]);
    if (year && month && day && *year >= 1 && *year <= 9999 && *month >= 1 && *month <= 12) {
      const int64_t time = timeOf(*year, *month, *day);
      if (local(time).tm_mday == *day) return time * 1000;
    }
  }
  Dbg::LogError(compose("Error parsing date: {0}", date));
  return -1;
}

std::string TimeUtils::PadZero(int64_t number) { return (number > 9 ? "" : "0") + toText(number); }

std::string TimeUtils::FormatTime(int64_t seconds, std::string_view format) {
  if (seconds < 0) seconds = 0;
  const bool allMinutes = format == "mm:ss";
  std::string text = replaced(format, "HH", PadZero(seconds / 3600));
  text = replaced(text, "mm", PadZero(allMinutes ? seconds / 60 : seconds / 60 % 60));
  return replaced(text, "ss", PadZero(seconds % 60));
}

TimeUtils::LeftTime TimeUtils::GetLeftDayHour(int64_t seconds) {
  return {seconds / 86400, seconds % 86400 / 3600, seconds % 3600 / 60, seconds % 60};
}
std::string TimeUtils::GetLeftDay(int64_t seconds) {
  const LeftTime left = GetLeftDayHour(seconds);
  if (left.days > 0) return compose(G::R("{0}天{1}时"), left.days, PadZero(left.hours));
  return compose(G::R("{0}时{1}分"), PadZero(left.hours), PadZero(left.minutes));
}
std::string TimeUtils::GetLeftDay3(int64_t seconds) {
  const LeftTime left = GetLeftDayHour(seconds);
  const std::string hours = PadZero(left.hours), minutes = PadZero(left.minutes);
  if (left.days > 0) return compose(G::R("{0}天{1}时{2}分"), left.days, hours, minutes);
  return compose(G::R("{0}时{1}分{2}秒"), hours, minutes, PadZero(left.seconds));
}
std::string TimeUtils::GetLeftDay2(int64_t seconds) {
  const LeftTime left = GetLeftDayHour(seconds);
  return left.days > 0 ? compose(G::R("{0}天"), left.days) : compose(G::R("{0}时"), PadZero(left.hours));
}

std::string TimeUtils::FormatYMD(int64_t time, std::string_view pattern) {
  const std::time_t seconds = time;
  std::tm date{};
  gmtime_r(&seconds, &date);
  return format(date, pattern);
}
std::string TimeUtils::FormatDate(int64_t time, std::string_view pattern) {
  const std::tm date = local(time);
  std::string text = replaced(format(date, pattern), "HH", PadZero(date.tm_hour));
  text = replaced(text, "mm", PadZero(date.tm_min));
  return replaced(text, "ss", PadZero(date.tm_sec));
}
