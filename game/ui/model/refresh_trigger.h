// Tells an open window when what it shows is no longer so: a day or a week has begun, the event is over, or the time is
// known again.
//
//   void UISweep::OnUpdate(float) {
//     if (m_newDay.Came()) Refresh();
//   }
#pragma once

#include "game/shell/g.h"
#include "game/shell/time_utils.h"

#include <string>
#include <utility>

class RefreshTrigger {
public:
  // With the end of the event that the window is about.
  bool Fired(int64_t end = 0) {
    const bool begun = TimeUtils::IsOver(m_since, EPeriod::Day) || TimeUtils::IsOver(m_since, EPeriod::Week);
    if (begun) m_since = TimeUtils::GetTimeStampSec();
    const std::pair state{TimeUtils::HAS_SERVER_SYNC, end > 0 && TimeUtils::GetTimeStampSec() >= end};
    const bool changed = m_state != state;
    m_state = state;
    return begun || changed;
  }

  // For the place that says "used up": without the time nobody knows whether there is more.
  static std::string UsedUpText(std::string usedUp) {
    return TimeUtils::HAS_SERVER_SYNC ? std::move(usedUp) : G::R("未连接网络");
  }

private:
  int64_t m_since = TimeUtils::GetTimeStampSec();
  std::pair<bool, bool> m_state{TimeUtils::HAS_SERVER_SYNC, false}; // the time is known, the event is over
};
