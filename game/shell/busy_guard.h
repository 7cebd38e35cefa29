// Who waits for an ad, a choice or a service does not begin anew before that is over, so that nobody gets anything
// twice.
//
//   Task<> UIBuyPower::WatchAd() {
//     const Busy busy(m_busy);
//     if (!busy) co_return;
#pragma once

#include <utility>

class BusyGuard {
public:
  explicit BusyGuard(bool& flag) : flag_(std::exchange(flag, true) ? nullptr : &flag) {}
  ~BusyGuard() {
    if (flag_) *flag_ = false;
  }
  BusyGuard(const BusyGuard&) = delete;
  BusyGuard& operator=(const BusyGuard&) = delete;
  explicit operator bool() const { return flag_ != nullptr; } // false: it was waiting already

private:
  bool* flag_;
};
