/*
 * Checks that memory cleared at the end of a frame is handed out again, by comparing the address
 * that two equal frames reach.
 */
#include "engine/base/frame_memory.h"

#include <gtest/gtest.h>

#include <numeric>

using namespace engine;

namespace {

TEST(FrameMemory, IsReusedAfterEachFrame) {
  const auto frame = [] {
    FrameList<int> odd, all;
    for (int i = 0; i < 100'000; ++i) {
      all.push(i);
      if (i % 2 == 1) odd.push(i);
    }
    EXPECT_EQ(std::accumulate(odd.begin(), odd.end(), int64_t{0}), int64_t{50'000} * 50'000);
    // Removal keeps the order: 8 moves to index 7.
    all.removeAt(7);
    EXPECT_EQ(all[7], 8);
    EXPECT_EQ(all.span().back(), 99'999);
    const void* const end = frameMemory(16);
    clearFrameMemory();
    return end;
  };
  frame(); // grows to the size that a frame needs
  EXPECT_EQ(frame(), frame());
}

} // namespace
