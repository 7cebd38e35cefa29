// Tells an open window when to refresh: a new day or week has begun, the event it shows has ended, or the server time
// became known or unknown.
//
//   void UISweep::OnUpdate(float) {
//     if (m_refreshTrigger.Fired()) Refresh();
//   }
#pragma once

#include "game/shell/g.h"
#include "game/shell/time_utils.h"

#include <string>
#include <utility>

class RefreshTrigger {
public:
  // Returns whether a refresh is due, once per change. `end` is the end of the event in seconds since 1970, 0 for none.
  bool Fired(int64_t end = 0) {
    const bool newPeriod =
        TimeUtils::IsOver(m_lastRefreshTime, EPeriod::Day) || TimeUtils::IsOver(m_lastRefreshTime, EPeriod::Week);
    if (newPeriod) m_lastRefreshTime = TimeUtils::GetTimeStampSec();
    const std::pair state{TimeUtils::HAS_SERVER_SYNC, end > 0 && TimeUtils::GetTimeStampSec() >= end};
    const bool changed = m_state != state;
    m_state = state;
    return newPeriod || changed;
  }

  // Returns the text for a used-up daily limit. Without the server time the limit may be outdated, so the text is "not
  // connected" then.
  static std::string UsedUpText(std::string usedUp) {
    return TimeUtils::HAS_SERVER_SYNC ? std::move(usedUp) : G::R("未连接网络");
  }

private:
  int64_t m_lastRefreshTime = TimeUtils::GetTimeStampSec();
  std::pair<bool, bool> m_state{TimeUtils::HAS_SERVER_SYNC, false}; // server time known, event over
};
