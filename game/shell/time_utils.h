// The game's clock: the device's one, corrected by what the web service says, so that nobody gains by setting his
// clock. Times are Unix seconds unless a name ends in MS.
#pragma once

#include "engine/async/task.h"

#include <cstdint>
#include <ctime>
#include <string>
#include <string_view>

enum class EPeriod { Day, Week }; // of the calendar

struct TimeUtils {
  static constexpr int HOUR = 3600;
  static constexpr int64_t DAY = 24 * HOUR;

  static inline bool HAS_SERVER_SYNC = false; // the time is known, and no jump of the clock has cast doubt on it

  static inline int64_t (*DeviceClock)() = [] { return static_cast<int64_t>(std::time(nullptr)); };

  static int64_t GetTimeStampSec();
  static engine::Task<bool> SyncServerTimeStamp();
  static engine::Task<bool> TryReconnect(); // true at once when the time is known
  static void UpdateCheck();                // each frame

  // ---- has a new day come?
  // Whatever begins anew by the day, by the week or after so many seconds keeps a stamp of when it last did, and asks
  // here:
  //
  //   if (TimeUtils::BeginsAnew(data.lastTm, EPeriod::Day)) data.todayCt = 0;
  //
  // The answer is no as long as the time is unknown or in doubt. Only what has never begun (0) does so without the
  // time, and counts from when it is known.
  template<class Period> static bool ResetIfElapsed(int64_t& stamp, Period period) {
    if (stamp > 0 && !IsOver(stamp, period)) return false;
    stamp = GetStamp();
    return true;
  }
  static bool IsOver(int64_t& stamp, EPeriod period);  // the same, and the stamp stays
  static bool IsOver(int64_t& stamp, int64_t seconds); // more than these have passed
  static bool HasElapsed(int64_t& stamp, int64_t seconds) { return IsOver(stamp, seconds - 1); }
  static int64_t GetStamp(); // now; or a mark that the first known time replaces
  static bool IsDated(int64_t stamp);
  // A stamp from the future was made while the device's clock was wrong. Once the time is known it comes back to now,
  // or to as far ahead as it may lie. The two questions above do so by themselves.
  static void ClampToNow(int64_t& stamp, int64_t ahead = 0);

  // ---- days begin at local midnight, weeks on Monday at 00:00 of UTC+8
  static bool IsSameDayS(int64_t a, int64_t b) { return IsSameDayMS(a * 1000, b * 1000); }
  static bool IsSameDayMS(int64_t a, int64_t b);
  static bool IsSameWeekS(int64_t a, int64_t b) { return IsSameWeekMS(a * 1000, b * 1000); }
  static bool IsSameWeekMS(int64_t a, int64_t b);
  static int64_t GetDayStart();                // of today
  static int64_t GetDayEnd();                  // its last second
  static int64_t GetDaysSince(int64_t& stamp); // midnights that have passed
  static int64_t GetLocalDayStart(int64_t time);
  static int64_t GetWeekEndMS(); // the last moment of the coming local Sunday
  static int64_t GetWeekEndS() { return GetWeekEndMS() / 1000; }
  // "2024/2/29" is that day's midnight; -1 for anything else, and 0 from the second form.
  static int64_t GetTimeStampFromString(std::string_view date);
  static int64_t GetTimeStampFromStringSec(std::string_view date) { return GetTimeStampFromString(date) / 1000; }

  // ---- texts
  static std::string PadZero(int64_t number);
  // "HH:mm:ss" with all hours, or "mm:ss" with all minutes.
  static std::string FormatTime(int64_t seconds, std::string_view format);
  struct LeftTime {
    int64_t days = 0, hours = 0, minutes = 0, seconds = 0;
  };
  static LeftTime GetLeftDayHour(int64_t seconds);
  static std::string GetLeftDay(int64_t seconds);                       // "1d 01h" or "01h 01m"
  static std::string GetLeftDay3(int64_t seconds);                      // "1d 01h 01m" or "01h 01m 01s"
  static std::string GetLeftDay2(int64_t seconds);                      // "1d" or "02h"
  static std::string FormatYMD(int64_t time, std::string_view format);  // "yyyy", "MM", "dd" of the UTC date
  static std::string FormatDate(int64_t time, std::string_view format); // with "HH", "mm", "ss", in local time
};
