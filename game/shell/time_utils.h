// The game's clock: the device's time, corrected by the web service, so that players gain nothing by changing their
// clock. Times are Unix seconds unless a comment or a name with MS says milliseconds.
#pragma once

#include "engine/async/task.h"

#include <cstdint>
#include <ctime>
#include <string>
#include <string_view>

enum class EPeriod { Day, Week }; // calendar periods

struct TimeUtils {
  static constexpr int HOUR = 3600;
  static constexpr int64_t DAY = 24 * HOUR;

  // Whether the web service has sent the time and the device's clock has not jumped since.
  static inline bool HAS_SERVER_SYNC = false;

  // The device's time. Tests replace it.
  static inline int64_t (*DeviceClock)() = [] { return static_cast<int64_t>(std::time(nullptr)); };

  static int64_t GetTimeStampSec();                // current time
  static engine::Task<bool> SyncServerTimeStamp(); // requests the time from the web service; false: failed
  static engine::Task<bool> TryReconnect();        // returns true immediately if the time is known
  static void UpdateCheck();                       // detects jumps of the clock; call each frame

  // ---- daily, weekly and other periodic resets
  // Data that is reset each day, each week or after some seconds stores the time of its last reset:
  //
  //   if (TimeUtils::ResetIfElapsed(data.lastTm, EPeriod::Day)) data.todayCt = 0;
  //
  // While the time is unknown, nothing is reset, except for data that has never been reset (stamp 0). The first period
  // of that data starts when the time becomes known.
  template<class Period> static bool ResetIfElapsed(int64_t& stamp, Period period) {
    if (stamp > 0 && !IsOver(stamp, period)) return false;
    stamp = GetStamp();
    return true;
  }
  // Like ResetIfElapsed, but doesn't change the time of the last reset.
  static bool IsOver(int64_t& stamp, EPeriod period);
  static bool IsOver(int64_t& stamp, int64_t seconds); // more than `seconds` have passed
  // Like IsOver, but also true if exactly `seconds` have passed.
  static bool HasElapsed(int64_t& stamp, int64_t seconds) { return IsOver(stamp, seconds - 1); }
  static int64_t GetStamp(); // returns the time, or a placeholder that is replaced when the time becomes known
  static bool IsKnownTime(int64_t stamp); // false for the placeholder of GetStamp
  // Corrects a stamp that is in the future, because the device's clock was wrong: moves it back to now, or to at most
  // `ahead` seconds later. Does nothing while the time is unknown. ResetIfElapsed and IsOver call it.
  static void ClampToNow(int64_t& stamp, int64_t ahead = 0);

  // ---- days begin at local midnight, weeks on Monday at 00:00 of UTC+8
  static bool IsSameDayS(int64_t a, int64_t b) { return IsSameDayMS(a * 1000, b * 1000); }
  static bool IsSameDayMS(int64_t a, int64_t b);
  static bool IsSameWeekS(int64_t a, int64_t b) { return IsSameWeekMS(a * 1000, b * 1000); }
  static bool IsSameWeekMS(int64_t a, int64_t b);
  static int64_t GetDayStart(); // start of today
  static int64_t GetDayEnd();   // last second of today
  // Returns the number of midnights since the stamp. Corrects a stamp that is in the future, like ClampToNow.
  static int64_t GetDaysSince(int64_t& stamp);
  static int64_t GetLocalDayStart(int64_t time); // start of the day that contains `time`
  static int64_t GetWeekEndMS();                 // last millisecond of the coming Sunday, local time
  static int64_t GetWeekEndS() { return GetWeekEndMS() / 1000; }
  // Return the local midnight of a date such as "2024/2/29". The first in milliseconds, -1 if the date is invalid; the
  // second in seconds, 0 if invalid.
  static int64_t GetTimeStampFromString(std::string_view date);
  static int64_t GetTimeStampFromStringSec(std::string_view date) { return GetTimeStampFromString(date) / 1000; }

  // ---- texts
  static std::string PadZero(int64_t number); // with at least two digits: 07
  // Formats a duration as "HH:mm:ss" or "mm:ss". The first number has no upper limit: 3725 s are "62:05".
  static std::string FormatTime(int64_t seconds, std::string_view format);
  struct LeftTime {
    int64_t days = 0, hours = 0, minutes = 0, seconds = 0;
  };
  static LeftTime GetLeftDayHour(int64_t seconds);                      // splits a duration
  static std::string GetLeftDay(int64_t seconds);                       // "1d 01h" or "01h 01m"
  static std::string GetLeftDay3(int64_t seconds);                      // "1d 01h 01m" or "01h 01m 01s"
  static std::string GetLeftDay2(int64_t seconds);                      // "1d" or "02h"
  static std::string FormatYMD(int64_t time, std::string_view format);  // "yyyy", "MM", "dd" of the UTC date
  static std::string FormatDate(int64_t time, std::string_view format); // with "HH", "mm", "ss", in local time
};
