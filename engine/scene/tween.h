// Timelines that move nodes. A tween ends with its node, without completing; hiding the node does not stop it.
//
//   const auto opacity = [=] { return node.opacity(); };
//   const auto setOpacity = [=](float value) { node.setOpacity(value); };
//   play(node,
//        {{.seconds = 0.2f, .step = blend(opacity, setOpacity, 1.0f)},
//         {.at = 0.2f, .step = [=](float) { playSound(); }}},  // 0 seconds: a call at that time
//        {.done = [=] { node.destroy(); }});
#pragma once

#include "engine/async/task.h"
#include "engine/base/small_function.h"
#include "engine/scene/node.h"

#include <initializer_list>
#include <span>

namespace engine {

// The usual curves; Back overshoots, Elastic and Bounce swing.
enum class Curve : uint8_t { Linear, Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Back, Elastic, Bounce };
enum class Side : uint8_t { In, Out, InOut };
struct Ease {
  Curve curve = Curve::Quad;
  Side side = Side::Out;

  float operator()(float k) const; // exactly 0 at 0 and 1 at 1
};

struct TweenPart {
  float at = 0, seconds = 0;
  Ease ease = {};
  SmallFunction<void(float)> step = {}; // gets the eased progress, at its end exactly 1; none: just time
};

enum class Repeat : uint8_t { None, Restart, BackAndForth };

struct TweenOptions {
  Clock clock = Clock::Game;
  Repeat repeat = Repeat::None;
  int times = 0; // with repeat: how many runs in all; 0 is without end
  int tag = 0;
  Handler<> done = {}; // only when it came to its end
};

struct Tween {
  uint32_t index = 0, generation = 0;

  explicit operator bool() const; // runs
  void kill() const;              // the value stays where it is, `done` never runs
  friend bool operator==(Tween, Tween) = default;
};

Tween play(Node node, std::span<const TweenPart> parts, const TweenOptions& options = {});
inline Tween play(Node node, std::initializer_list<TweenPart> parts, const TweenOptions& options = {}) {
  return play(node, std::span(parts.begin(), parts.size()), options);
}
void kill(Node node, int tag); // on that node alone
void killAll(Node node);       // on that node alone, with any tag
void killBelow(Node node);     // of the whole subtree, deepest first
void stepTweens();             // by the frame loop

// A step from the value that there is when it begins to another one.
template<class T, class Get, class Set> auto blend(Get get, Set set, T to) {
  return [get, set, to, from = T{}, begun = false](float k) mutable {
    if (!begun) from = get();
    begun = true;
    set(k == 1 ? to : from + (to - from) * k);
  };
}
// A push that springs back, a damped sine: 0 at both ends, first toward 1; elasticity from 0 to 1 is how far it swings
// to the other side.
float punch(float k, int swings, float elasticity);

} // namespace engine
