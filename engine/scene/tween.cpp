/*
 * Animates nodes by calling step functions with eased progress from frame to frame. `play` takes a
 * slot from a pool, links it into the node's list of tweens and appends a handle to `order`;
 * `stepTweens` walks `order`, advances the live tweens and drops the handles of the ended ones. A
 * handle pairs a slot with a generation, so it goes stale when the slot is released. Step
 * functions may start tweens or kill the running one, which is why ending a tween and releasing
 * its slot are separate steps.
 */
#include "engine/scene/tween.h"

#include "engine/base/log.h"
#include "engine/base/maths.h"
#include "engine/scene/tree.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

// Tolerance in seconds, because sums of frame times are not exact.
constexpr double kTimeTolerance = 1e-5;
constexpr std::size_t kMaxStartsPerFrame = 1000;

struct RunningTween {
  uint32_t generation = 1;
  bool alive = false, stepping = false, begun = false, backward = false;
  Node node;
  uint32_t nextOnNode = 0;        // next tween of the same node; 0: none
  double time = 0, length = 0;    // seconds, of the current run
  int finishedRuns = 0;           // number of finished runs, if the tween repeats
  std::vector<TweenPart> parts;   // sorted by their start
  std::vector<char> partFinished; // whether each part is over, in the current run
  TweenOptions options;
};

// Slots are held by pointer, so a RunningTween keeps its address when a step function calls `play`
// and `slots` grows. Indices start at 1, because 0 means no tween in links and handles.
struct TweenPool {
  std::vector<std::unique_ptr<RunningTween>> slots;
  std::vector<uint32_t> free;
  std::vector<Tween> order; // oldest first

  RunningTween* get(Tween handle) {
    if (handle.index == 0 || handle.index > slots.size()) return nullptr;
    RunningTween* tween = slots[handle.index - 1].get();
    return tween->generation == handle.generation && tween->alive ? tween : nullptr;
  }
  // Raising the generation makes the old handles stale before the slot is reused. Clearing parts
  // and options destroys the callbacks with their captures, so no step function of this tween may
  // be running here.
  void release(uint32_t index) {
    RunningTween& tween = *slots[index - 1];
    ++tween.generation;
    tween.parts.clear();
    tween.options = {};
    free.push_back(index);
  }
  // Removes a tween from its node. If the tween's step function is running, the tween's data is released only after
  // that function returns.
  void end(uint32_t index) {
    RunningTween& tween = *slots[index - 1];
    // A second call finds `alive` false and returns, so a slot can't enter `free` twice.
    if (!std::exchange(tween.alive, false)) return;
    // Walks the links rather than the tweens, so the first tween needs no special case. In the
    // list 5, 3, 2, ending 3 stops at the link inside 5 and sets it to 2.
    if (NodeData* data = tree.get(tween.node)) {
      uint32_t* link = &data->firstTween;
      while (*link != index) link = &slots[*link - 1]->nextOnNode;
      *link = tween.nextOnNode;
    }
    if (!tween.stepping) release(index);
  }
};
TweenPool& tweens() {
  static auto& tweens = *new TweenPool;
  return tweens;
}

// Four parabolas that meet at 1, because `a` is the square of `b`. The first reaches 1 at k =
// 1/2.75; the second has its low point, 0.75, at 1.5/2.75 and is back at 1 at 2/2.75.
float bounceOut(float k) {
  constexpr float a = 7.5625f, b = 2.75f;
  if (k < 1 / b) return a * k * k;
  const float shift = k < 2 / b ? 1.5f : k < 2.5f / b ? 2.25f : 2.625f;
  const float rest = k < 2 / b ? 0.75f : k < 2.5f / b ? 0.9375f : 0.984375f;
  k -= shift / b;
  return a * k * k + rest;
}

// Gives the ease-in form, from which Ease::operator() derives the other sides. Expo yields 2^-10
// rather than 0 at k = 0, so the caller handles both ends itself.
float curveIn(Curve curve, float k) {
  switch (curve) {
  case Curve::Linear: return k;
  case Curve::Sine: return 1 - cosine(k * kPi / 2);
  case Curve::Quad: return k * k;
  case Curve::Cubic: return k * k * k;
  case Curve::Quart: return k * k * k * k;
  case Curve::Quint: return k * k * k * k * k;
  case Curve::Expo: return power(2, 10 * (k - 1));
  case Curve::Circ: return 1 - std::sqrt(1 - k * k);
  case Curve::Back: return k * k * (2.70158f * k - 1.70158f);
  case Curve::Elastic: return -power(2, 10 * (k - 1)) * sine((k - 1.075f) * 2 * kPi / 0.3f);
  case Curve::Bounce: return 1 - bounceOut(1 - k);
  }
  return k;
}

// Advances one part of a tween to `time`, in seconds since the start of the current run.
void stepPart(RunningTween& tween, std::size_t i, double time) {
  TweenPart& part = tween.parts[i];
  // A backward run mirrors the schedule: in a tween of 1 s, a part from 0.2 s to 0.5 s runs from
  // 0.5 s to 0.8 s.
  const double start = tween.backward ? tween.length - part.start - part.seconds : part.start;
  if (tween.partFinished[i] || time + kTimeTolerance < start) return;
  // A part of 0 s is over as soon as it starts, so it doesn't reach the division below. The
  // tolerance can make the progress slightly negative, which Ease clamps.
  const bool over = time + kTimeTolerance >= start + part.seconds;
  tween.partFinished[i] = over;
  if (!part.step) return;
  const float k = over ? 1.0f : static_cast<float>((time - start) / part.seconds);
  part.step(part.ease(tween.backward ? 1 - k : k));
}

// If two parts set the same value, the one called last wins, so a backward run also reverses the
// order of the calls. `alive` is tested each time because a step function may kill its own tween.
void stepParts(RunningTween& tween, double time) {
  const std::size_t count = tween.parts.size();
  for (std::size_t i = 0; i < count && tween.alive; ++i) stepPart(tween, tween.backward ? count - 1 - i : i, time);
}

// Advances a tween by `dt` seconds. Returns true if it has reached its end.
bool advance(RunningTween& tween, double dt) {
  if (std::exchange(tween.begun, true)) tween.time += dt;
  // One pass per run: if an endless tween of 0.1 s advances from 0 to 0.35 s, three runs end in
  // this call and the fourth continues at 0.05 s.
  while (tween.alive) {
    stepParts(tween, tween.time);
    if (!tween.alive || tween.time + kTimeTolerance < tween.length) return false;
    ++tween.finishedRuns;
    const TweenOptions& options = tween.options;
    // `times` counts single runs, so BackAndForth with 2 goes there and back once.
    if (options.repeat == Repeat::None || (options.times > 0 && tween.finishedRuns >= options.times)) return true;
    // Time beyond the end carries over, so repeats don't drift. The tolerance may end a run
    // slightly early, hence the clamp to 0.
    tween.time = tween.length > 0 ? std::max(tween.time - tween.length, 0.0) : 0;
    tween.backward = options.repeat == Repeat::BackAndForth && !tween.backward;
    std::fill(tween.partFinished.begin(), tween.partFinished.end(), char{0});
    if (tween.length <= kTimeTolerance) return false; // a run without duration: repeats once per frame
  }
  return false;
}

} // namespace

// Out is In turned around: Quad at 0.25 gives 1 - 0.75 * 0.75 = 0.4375. InOut joins two halves of
// half height: Quad gives 0.125 at 0.25 and 0.875 at 0.75.
float Ease::operator()(float progress) const {
  if (progress <= 0) return 0;
  if (progress >= 1) return 1;
  if (side == Side::In) return curveIn(curve, progress);
  if (side == Side::Out) return 1 - curveIn(curve, 1 - progress);
  return progress < 0.5f ? curveIn(curve, 2 * progress) / 2 : 1 - curveIn(curve, 2 - 2 * progress) / 2;
}

// Each swing is half a sine wave. With 3 swings, progress 0.5 is the middle of the second one: -1
// * 0.5, which an elasticity of 0.4 reduces to -0.2.
float punch(float progress, int swings, float elasticity) {
  if (progress <= 0 || progress >= 1) return 0;
  const float swing = sine(progress * kPi * static_cast<float>(swings)) * (1 - progress);
  return swing < 0 ? swing * elasticity : swing;
}

Tween play(Node node, std::span<const TweenPart> parts, const TweenOptions& options) {
  NodeData* data = tree.get(node);
  if (!data) return {};
  TweenPool& pool = tweens();
  if (pool.free.empty()) {
    pool.slots.push_back(std::make_unique<RunningTween>());
    pool.free.push_back(static_cast<uint32_t>(pool.slots.size()));
  }
  const uint32_t index = pool.free.back();
  pool.free.pop_back();
  RunningTween& tween = *pool.slots[index - 1];
  tween.alive = true;
  tween.begun = tween.backward = false;
  tween.time = tween.length = 0;
  tween.finishedRuns = 0;
  tween.options = options;
  tween.parts.assign(parts.begin(), parts.end());
  // An insertion sort keeps parts with equal starts in the caller's order.
  for (std::size_t i = 1; i < tween.parts.size(); ++i)
    for (std::size_t j = i; j > 0 && tween.parts[j].start < tween.parts[j - 1].start; --j)
      std::swap(tween.parts[j], tween.parts[j - 1]);
  for (const TweenPart& part : tween.parts)
    tween.length = std::max(tween.length, static_cast<double>(part.start) + part.seconds);
  tween.partFinished.assign(parts.size(), char{0});
  tween.node = node;
  tween.nextOnNode = std::exchange(data->firstTween, index);
  pool.order.push_back({index, tween.generation});
  return pool.order.back();
}

Tween::operator bool() const { return tweens().get(*this) != nullptr; }
// `end` takes a bare index, so the handle is checked first; a stale one would end the slot's next
// tween.
void Tween::kill() const {
  if (tweens().get(*this)) tweens().end(index);
}

namespace {
template<class F> void killTweensWhere(const NodeData& data, F&& matches) {
  for (uint32_t i = data.firstTween; i;) {
    const uint32_t next = tweens().slots[i - 1]->nextOnNode;
    if (matches(*tweens().slots[i - 1])) tweens().end(i);
    i = next;
  }
}
void killSubtreeTweens(const NodeData& data) {
  for (uint32_t i = data.first; i; i = tree[i].next) killSubtreeTweens(tree[i]);
  killTweensWhere(data, [](const RunningTween&) { return true; });
}
} // namespace

void kill(Node node, int tag) {
  if (const NodeData* data = tree.get(node))
    killTweensWhere(*data, [&](const RunningTween& tween) { return tween.options.tag == tag; });
}
void killAll(Node node) {
  if (const NodeData* data = tree.get(node)) killTweensWhere(*data, [](const RunningTween&) { return true; });
}
void killBelow(Node node) {
  if (const NodeData* data = tree.get(node)) killSubtreeTweens(*data);
}

void stepTweens() {
  TweenPool& pool = tweens();
  std::size_t kept = 0, i = 0;
  // A step function may start tweens. They are appended to `order`, so this loop also runs their first step, at time 0.
  // If they are too many, the rest starts in the next frame, because tweens of 0 s may start each other endlessly.
  const std::size_t end = pool.order.size() + kMaxStartsPerFrame;
  for (; i < std::min(pool.order.size(), end); ++i) {
    // A copy, because `play` in a step function may reallocate `order`.
    const Tween handle = pool.order[i];
    RunningTween* tween = pool.get(handle);
    if (!tween) continue;
    const FrameTime& frame = frameTime();
    const float dt = tween->options.clock == Clock::Game ? frame.gameStep : frame.realStep;
    tween->stepping = true;
    bool ended = false;
    callFor(tween->node, "a tween of ", [&] { ended = advance(*tween, dt); });
    tween->stepping = false;
    // The tween was killed during its own step. `end` has already unlinked it and left the release
    // to this line.
    if (!tween->alive) {
      pool.release(handle.index);
    } else if (ended) {
      // Copied first, because `end` releases the slot and clears its options. `done` may therefore
      // play a new tween, even in the same slot.
      const Handler<> done = tween->options.done;
      const Node node = tween->node;
      pool.end(handle.index);
      if (done) callFor(node, "the end of a tween of ", [&] { done(); });
    } else {
      pool.order[kept++] = handle;
    }
  }
  // Closes the gap left by ended tweens: with 5 handles of which 3 are kept, entries 3 and 4 go.
  // Handles from `i` on wait for the next frame.
  pool.order.erase(pool.order.begin() + static_cast<std::ptrdiff_t>(kept),
                   pool.order.begin() + static_cast<std::ptrdiff_t>(i));
}

} // namespace engine
