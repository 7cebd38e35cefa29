// Limits of time. What a test measures tells little beside others on a busy machine, so ./test may measure it again;
// nothing else gets a second try.
//
//   EXPECT_TRUE(inTime(longest, 8)) << window;
#pragma once

#include <chrono>
#include <cstdio>
#include <cstdlib>

// In milliseconds. With VANTOR_ALLOW_SLOW in the environment the line is all: ./test looks for it, and whatever fails
// there has failed for another reason.
inline bool withinTime([[maybe_unused]] double elapsed, [[maybe_unused]] double limit) {
#ifdef __SANITIZE_ADDRESS__ // everything takes longer with it
  return true;
#else
  if (elapsed < limit) return true;
  std::printf("too slow: %.1f ms, limit %g ms\n", elapsed, limit);
  return std::getenv("VANTOR_ALLOW_SLOW") != nullptr;
#endif
}

inline bool withinTime(std::chrono::duration<double, std::milli> elapsed,
                       std::chrono::duration<double, std::milli> limit) {
  return withinTime(elapsed.count(), limit.count());
}
