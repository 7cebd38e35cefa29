/*
 * Feeds touches, keys and text into input() and runs the game loop for a fixed frame after each,
 * so the ordinary handlers have reacted before a call returns.
 */
#include "engine/ui/player.h"

#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/scene/loop.h"
#include "engine/ui/pointers.h"

#include <algorithm>

namespace engine::player {
namespace {

constexpr float kFrameTime = 1 / 60.0f;
constexpr int64_t kFingerId = 1000;

void touch(TouchPhase phase, vec2 at) {
  input().touch(kFingerId, phase, at);
  Loop::step(kFrameTime);
}

} // namespace

bool tap(Node node) {
  const vec2 at = localToScreen(node, node.rect().centre());
  const Node touched = nodeAt(at);
  // Hitting a descendant counts as hitting the node, for example the label inside a button.
  if (!node || !node.shown() || (touched != node && !touched.isBelow(node))) {
    log(Log::Warning, "a tap on " + node.path() + " touches " + (touched ? touched.path() : "nothing"));
    return false;
  }
  touch(TouchPhase::Began, at);
  touch(TouchPhase::Ended, at);
  return true;
}

void drag(vec2 from, vec2 to, float seconds) {
  // Rounds to whole frames, with at least one move: 0.1 s gives 6 moves, the last exactly at `to`,
  // plus a frame each for press and release.
  const int frames = std::max(1, toInt(seconds / kFrameTime + 0.5f));
  touch(TouchPhase::Began, from);
  for (int i = 1; i <= frames; ++i)
    touch(TouchPhase::Moved, glm::mix(from, to, static_cast<float>(i) / static_cast<float>(frames)));
  touch(TouchPhase::Ended, to);
}

void press(Key key) {
  input().key(key, true);
  // The key stays down for one whole frame.
  Loop::step(kFrameTime);
  input().key(key, false);
  Loop::step(kFrameTime);
}

void type(std::string_view text) {
  input().type(text);
  Loop::step(kFrameTime);
}

} // namespace engine::player
