// Tweens: animations of nodes by code. When its node is destroyed, a tween stops without calling `done`. While the node
// is hidden, the tween continues.
//
//   const auto opacity = [=] { return node.opacity(); };
//   const auto setOpacity = [=](float value) { node.setOpacity(value); };
//   play(node,
//        {{.seconds = 0.2f, .step = blend(opacity, setOpacity, 1.0f)},
//         {.start = 0.2f, .step = [=](float) { playSound(); }}},  // without a duration: one call at that time
//        {.done = [=] { node.destroy(); }});
#pragma once

#include "engine/async/task.h"
#include "engine/base/small_function.h"
#include "engine/scene/node.h"

#include <initializer_list>
#include <span>

namespace engine {

// Easing curves. Back overshoots, Elastic and Bounce oscillate.
enum class Curve : uint8_t { Linear, Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Back, Elastic, Bounce };
enum class Side : uint8_t { In, Out, InOut }; // part of the motion that is eased: its start, its end or both
struct Ease {
  Curve curve = Curve::Quad;
  Side side = Side::Out;

  float operator()(float progress) const; // exactly 0 at 0 and 1 at 1
};

struct TweenPart {
  // Start and duration in seconds. If the duration is 0, `step` is called once.
  float start = 0, seconds = 0;
  Ease ease = {};
  // Receives the eased progress, which ends at exactly 1. May be empty in a part that only waits.
  SmallFunction<void(float)> step = {};
};

enum class Repeat : uint8_t { None, Restart, BackAndForth };

struct TweenOptions {
  Clock clock = Clock::Game;
  Repeat repeat = Repeat::None;
  int times = 0;       // with `repeat`: number of runs; 0: endless
  int tag = 0;         // for kill(node, tag)
  Handler<> done = {}; // called when the tween reaches its end
};

struct Tween {
  uint32_t index = 0, generation = 0;

  explicit operator bool() const; // whether the tween is still running
  void kill() const;              // stops the tween at its current value, without calling `done`
  friend bool operator==(Tween, Tween) = default;
};

Tween play(Node node, std::span<const TweenPart> parts, const TweenOptions& options = {});
inline Tween play(Node node, std::initializer_list<TweenPart> parts, const TweenOptions& options = {}) {
  return play(node, std::span(parts.begin(), parts.size()), options);
}
void kill(Node node, int tag); // stops the node's tweens with this tag, but not those of its descendants
void killAll(Node node);       // stops all tweens of the node, but not those of its descendants
void killBelow(Node node);     // stops all tweens of the node and its descendants
void stepTweens();             // called by the frame loop

// Returns a step function that animates a value to `to`. The animation starts from the value at the first call.
template<class T, class Get, class Set> auto blend(Get get, Set set, T to) {
  return [get, set, to, from = T{}, begun = false](float progress) mutable {
    if (!begun) from = get();
    begun = true;
    set(progress == 1 ? to : from + (to - from) * progress);
  };
}
// A damped sine: 0 at both ends, with the first swing toward 1. `elasticity`, 0 to 1, scales the swings in the opposite
// direction.
float punch(float progress, int swings, float elasticity);

} // namespace engine
