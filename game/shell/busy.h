// Who waits for an ad, a choice or a service does not begin anew before that is over, so that nobody gets anything
// twice.
//
//   Task<> UIBuyPower::WatchAd() {
//     const Busy busy(m_busy);
//     if (!busy) co_return;
#pragma once

#include <utility>

class Busy {
public:
  explicit Busy(bool& flag) : flag_(std::exchange(flag, true) ? nullptr : &flag) {}
  ~Busy() {
    if (flag_) *flag_ = false;
  }
  Busy(const Busy&) = delete;
  Busy& operator=(const Busy&) = delete;
  explicit operator bool() const { return flag_ != nullptr; } // false: it was waiting already

private:
  bool* flag_;
};
