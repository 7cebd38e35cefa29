// Tells an open window once that midnight has passed: what counts by days is new.
//
//   void UISweep::OnUpdate(float) {
//     if (m_newDay.Came()) Refresh();
//   }
#pragma once

#include "game/shell/time_utils.h"

#include <utility>

class NewDay {
public:
  bool Came() {
    const int64_t today = TimeUtils::GetDayStart();
    return std::exchange(m_day, today) != today;
  }

private:
  int64_t m_day = TimeUtils::GetDayStart();
};
