// Prevents a coroutine from running twice at the same time, for example while it waits for an ad or a service.
// Otherwise a second tap on a button could grant a reward twice.
//
//   Task<> UIBuyPower::WatchAd() {
//     const BusyGuard guard(m_busy);
//     if (!guard) co_return;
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
  explicit operator bool() const { return flag_ != nullptr; } // false if the flag was already set

private:
  bool* flag_;
};
