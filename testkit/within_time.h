// Time limits in tests. On a busy machine, a test that measures time can fail without a fault, so ./test repeats it. No
// other failure gets a second try.
//
//   EXPECT_TRUE(withinTime(longest, 8)) << window;
#pragma once

#include <chrono>
#include <cstdio>
#include <cstdlib>

// Returns whether a measured time is below its limit, both in milliseconds. If VANTOR_ALLOW_SLOW is set in the
// environment, a time over the limit only prints a line, and the function returns true. ./test finds the line in the
// log and repeats the test.
inline bool withinTime([[maybe_unused]] double elapsed, [[maybe_unused]] double limit) {
#ifdef __SANITIZE_ADDRESS__ // the sanitizer makes everything slower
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
