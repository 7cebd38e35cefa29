#include "engine/ui/player.h"

#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/scene/loop.h"
#include "engine/ui/pointers.h"

#include <algorithm>

namespace engine::player {
namespace {

constexpr float kFrame = 1 / 60.0f;
constexpr int64_t kFinger = 1000;

void touch(TouchPhase what, vec2 at) {
  input().touch(kFinger, what, at);
  Loop::step(kFrame);
}

} // namespace

bool tap(Node node) {
  const vec2 at = localToScreen(node, node.rect().centre());
  const Node touched = nodeAt(at);
  if (!node || !node.shown() || (touched != node && !touched.below(node))) {
    log(Log::Warning, "a tap on " + node.path() + " touches " + (touched ? touched.path() : "nothing"));
    return false;
  }
  touch(TouchPhase::Began, at);
  touch(TouchPhase::Ended, at);
  return true;
}

void drag(vec2 from, vec2 to, float seconds) {
  const int frames = std::max(1, toInt(seconds / kFrame + 0.5f));
  touch(TouchPhase::Began, from);
  for (int i = 1; i <= frames; ++i)
    touch(TouchPhase::Moved, glm::mix(from, to, static_cast<float>(i) / static_cast<float>(frames)));
  touch(TouchPhase::Ended, to);
}

void press(Key key) {
  input().key(key, true);
  Loop::step(kFrame);
  input().key(key, false);
  Loop::step(kFrame);
}

void type(std::string_view text) {
  input().type(text);
  Loop::step(kFrame);
}

} // namespace engine::player
