/*
 * Plays tweens on a scene node and drives the global loop by hand, so that the length of each
 * frame is known. Step callbacks record the factors they receive and done callbacks count
 * completions; the tests compare both after a fixed number of frames. A tween with a duration
 * starts at factor 0 in its first frame, and time passes from the second frame on. The callbacks
 * refer to the fixture and to locals of the tests, so no frame may run them once these are gone.
 */
#include "engine/scene/loop.h"
#include "engine/scene/tween.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>

using namespace engine;

namespace {

struct TweenTest : testing::Test {
  Node node = makeNode("Node", world);
  std::vector<float> steps;
  int completedCount = 0;

  ~TweenTest() override {
    // Ends the tweens first, because the step below would otherwise run callbacks whose captured
    // locals no longer exist. The time scale is global and would stay at 0 for later tests.
    killBelow(node);
    node.destroy();
    Loop::setTimeScale(1);
    Loop::step(0);
  }
  TweenPart makePart(float seconds, Ease ease = {Curve::Linear}) {
    return {.seconds = seconds, .ease = ease, .step = [this](float k) { steps.push_back(k); }};
  }
  Tween playOne(float seconds, TweenOptions options = {}) {
    // Replaces any done callback that the caller put into the options.
    options.done = [this] { ++completedCount; };
    return play(node, {makePart(seconds)}, options);
  }
  std::vector<float> takeSteps() { return std::exchange(steps, {}); }
};

TEST_F(TweenTest, StepsFromZeroToExactlyOne) {
  const Tween tween = playOne(0.2f);
  for (int i = 0; i < 3; ++i) Loop::step(0.1f);
  EXPECT_EQ(takeSteps(), (std::vector<float>{0, 0.5f, 1}));
  EXPECT_EQ(completedCount, 1);
  EXPECT_FALSE(tween);
  Loop::step(0.1f);
  EXPECT_TRUE(takeSteps().empty());
}

TEST_F(TweenTest, ChainedTweenStartsInSameFrame) {
  std::string order;
  const auto note = [&order](char c) { return [&order, c](float) { order += c; }; };
  // Parts run by start time, not by their order in the list: frame 1 at time 0 adds a, frame 2 at
  // 0.1 adds the last a and then b, frame 3 at 0.2 adds c and completes.
  play(node,
       {{.start = 0.1f, .step = note('b')}, {.seconds = 0.1f, .step = note('a')}, {.start = 0.2f, .step = note('c')}},
       {.done = [&] { play(node, {{.seconds = 0.1f, .step = note('d')}}); }});
  Loop::step(0.1f);
  Loop::step(0.1f);
  EXPECT_EQ(order, "aab");
  Loop::step(0.1f);
  EXPECT_EQ(order, "aabcd"); // the chained tween takes its first step in the same frame
}

TEST_F(TweenTest, RepeatsBackAndForthOrRestarts) {
  playOne(0.2f, {.repeat = Repeat::BackAndForth, .times = 2});
  for (int i = 0; i < 6; ++i) Loop::step(0.1f);
  EXPECT_EQ(takeSteps(), (std::vector<float>{0, 0.5f, 1, 1, 0.5f, 0}));
  EXPECT_EQ(completedCount, 1);
  playOne(0.1f, {.repeat = Repeat::Restart});
  // Five frames give seven values, because the end of one pass and the start of the next share a
  // frame.
  for (int i = 0; i < 5; ++i) Loop::step(0.05f);
  EXPECT_EQ(takeSteps(), (std::vector<float>{0, 0.5f, 1, 0, 0.5f, 1, 0}));
  EXPECT_EQ(completedCount, 1);
}

TEST_F(TweenTest, RealClockRunsWhileGamePauses) {
  Loop::setTimeScale(0);
  playOne(0.1f);
  playOne(0.1f, {.clock = Clock::Real});
  for (int i = 0; i < 3; ++i) Loop::step(0.1f);
  EXPECT_EQ(completedCount, 1);
}

TEST_F(TweenTest, KilledTweenNeverCompletes) {
  const Node below = makeNode("Below", node);
  const Tween first = playOne(1), second = playOne(1, {.tag = 7}), third = play(below, {makePart(1)});
  Loop::step(0.1f);
  kill(node, 7);
  EXPECT_TRUE(first && !second && third);
  first.kill();
  first.kill();
  node.setActive(false); // hiding the node does not stop its tweens
  takeSteps();
  Loop::step(0.1f);
  // Only the tween on the child node is left, so one frame records one factor.
  EXPECT_EQ(takeSteps().size(), 1u);
  node.destroy();
  Loop::step(0.1f);
  EXPECT_FALSE(third);
  EXPECT_EQ(completedCount, 0);
  EXPECT_FALSE(play(node, {makePart(1)}));
}

TEST_F(TweenTest, StepMayKillItselfAndStartOthers) {
  Tween self;
  self = play(node, {{.seconds = 1, .step = [&](float) {
                        self.kill();
                        // Tweens started inside a step must not upset the running one. Without a
                        // duration they complete in the same frame.
                        for (int i = 0; i < 50; ++i) playOne(0);
                      }}});
  Loop::step(0.1f);
  EXPECT_FALSE(self);
  EXPECT_EQ(completedCount, 50);
}

TEST_F(TweenTest, EndlessInstantChainContinuesNextFrame) {
  const std::function<void()> playNext = [&] {
    ++completedCount;
    play(node, {makePart(0)}, {.done = [&] { playNext(); }});
  };
  playNext();
  // Returns only if the loop limits how far a chain of instant tweens runs within one frame.
  Loop::step(0.1f);
  const int afterFirstFrame = completedCount;
  Loop::step(0.1f);
  EXPECT_GT(completedCount, afterFirstFrame);
}

TEST_F(TweenTest, CurvesStartAtZeroEndAtOne) {
  for (int curve = 0; curve <= static_cast<int>(Curve::Bounce); ++curve)
    for (const Side side : {Side::In, Side::Out, Side::InOut}) {
      const Ease ease{static_cast<Curve>(curve), side};
      EXPECT_EQ(ease(0), 0);
      EXPECT_EQ(ease(1), 1);
      EXPECT_NEAR(ease(1e-4f), 0, 0.02f) << curve;
      EXPECT_NEAR(ease(0.9999f), 1, 0.02f) << curve;
      EXPECT_TRUE(side != Side::InOut || std::abs(ease(0.5f) - 0.5f) < 1e-3f) << curve;
    }
  // This curve overshoots, so steps must cope with factors above 1.
  EXPECT_GT((Ease{Curve::Back, Side::Out}(0.7f)), 1);
  const vec3 from{1, 2, 3};
  node.setLocalPosition(from);
  const auto step = blend([&] { return node.localPosition(); }, [&](vec3 at) { node.setLocalPosition(at); }, vec3(5));
  play(node, {{.seconds = 0.2f, .ease = {Curve::Linear}, .step = step}});
  node.setLocalPosition({3, 3, 3}); // the start value is read at the first step
  Loop::step(0.1f);
  Loop::step(0.1f);
  // Halfway from 3 to 5. Starting from the position at the time of play would give (3, 3.5, 4).
  EXPECT_EQ(node.localPosition(), vec3(4));
}

} // namespace
