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

struct RunningTween {
  uint32_t generation = 1;
  bool alive = false, stepping = false, begun = false, backward = false;
  Node node;
  uint32_t nextOnNode = 0;
  double time = 0, length = 0; // seconds, of the current run
  int runs = 0;
  std::vector<TweenPart> parts; // sorted by their start
  std::vector<char> finished;   // whether each part is over, in the current run
  TweenOptions options;
};

struct TweenPool {
  std::vector<std::unique_ptr<RunningTween>> slots;
  std::vector<uint32_t> free;
  std::vector<Tween> order; // oldest first

  RunningTween* get(Tween tween) {
    if (tween.index == 0 || tween.index > slots.size()) return nullptr;
    RunningTween* running = slots[tween.index - 1].get();
    return running->generation == tween.generation && running->alive ? running : nullptr;
  }
  void release(uint32_t index) {
    RunningTween& running = *slots[index - 1];
    ++running.generation;
    running.parts.clear();
    running.options = {};
    free.push_back(index);
  }
  // Removes a tween from its node. If its step is running, its data stays valid until the step returns.
  void end(uint32_t index) {
    RunningTween& running = *slots[index - 1];
    if (!std::exchange(running.alive, false)) return;
    if (NodeData* data = tree.get(running.node)) {
      uint32_t* link = &data->tweens;
      while (*link != index) link = &slots[*link - 1]->nextOnNode;
      *link = running.nextOnNode;
    }
    if (!running.stepping) release(index);
  }
};
TweenPool& tweens() {
  static auto& tweens = *new TweenPool;
  return tweens;
}

float bounceOut(float k) {
  constexpr float a = 7.5625f, b = 2.75f;
  if (k < 1 / b) return a * k * k;
  const float shift = k < 2 / b ? 1.5f : k < 2.5f / b ? 2.25f : 2.625f;
  const float rest = k < 2 / b ? 0.75f : k < 2.5f / b ? 0.9375f : 0.984375f;
  k -= shift / b;
  return a * k * k + rest;
}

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

// Advances one part to a time of the current run.
void stepPart(RunningTween& running, std::size_t i, double time) {
  TweenPart& part = running.parts[i];
  const double begin = running.backward ? running.length - part.at - part.seconds : part.at;
  if (running.finished[i] || time + kTimeTolerance < begin) return;
  const bool over = time + kTimeTolerance >= begin + part.seconds;
  running.finished[i] = over;
  if (!part.step) return;
  const float k = over ? 1.0f : static_cast<float>((time - begin) / part.seconds);
  part.step(part.ease(running.backward ? 1 - k : k));
}

void stepParts(RunningTween& running, double time) {
  const std::size_t count = running.parts.size();
  for (std::size_t i = 0; i < count && running.alive; ++i)
    stepPart(running, running.backward ? count - 1 - i : i, time);
}

// Advances a tween by `dt` seconds. Returns true if it has reached its end.
bool advance(RunningTween& running, double dt) {
  if (std::exchange(running.begun, true)) running.time += dt;
  while (running.alive) {
    stepParts(running, running.time);
    if (!running.alive || running.time + kTimeTolerance < running.length) return false;
    ++running.runs;
    const TweenOptions& options = running.options;
    if (options.repeat == Repeat::None || (options.times > 0 && running.runs >= options.times)) return true;
    running.time = running.length > 0 ? std::max(running.time - running.length, 0.0) : 0;
    running.backward = options.repeat == Repeat::BackAndForth && !running.backward;
    std::fill(running.finished.begin(), running.finished.end(), char{0});
    if (running.length <= kTimeTolerance) return false; // a run without duration: repeats once per frame
  }
  return false;
}

} // namespace

float Ease::operator()(float k) const {
  if (k <= 0) return 0;
  if (k >= 1) return 1;
  if (side == Side::In) return curveIn(curve, k);
  if (side == Side::Out) return 1 - curveIn(curve, 1 - k);
  return k < 0.5f ? curveIn(curve, 2 * k) / 2 : 1 - curveIn(curve, 2 - 2 * k) / 2;
}

float punch(float k, int swings, float elasticity) {
  if (k <= 0 || k >= 1) return 0;
  const float swing = sine(k * kPi * static_cast<float>(swings)) * (1 - k);
  return swing < 0 ? swing * elasticity : swing;
}

Tween play(Node node, std::span<const TweenPart> parts, const TweenOptions& options) {
  NodeData* data = tree.get(node);
  if (!data) return {};
  TweenPool& all = tweens();
  if (all.free.empty()) {
    all.slots.push_back(std::make_unique<RunningTween>());
    all.free.push_back(static_cast<uint32_t>(all.slots.size()));
  }
  const uint32_t index = all.free.back();
  all.free.pop_back();
  RunningTween& running = *all.slots[index - 1];
  running.alive = true;
  running.begun = running.backward = false;
  running.time = running.length = 0;
  running.runs = 0;
  running.options = options;
  running.parts.assign(parts.begin(), parts.end());
  for (std::size_t i = 1; i < running.parts.size(); ++i)
    for (std::size_t j = i; j > 0 && running.parts[j].at < running.parts[j - 1].at; --j)
      std::swap(running.parts[j], running.parts[j - 1]);
  for (const TweenPart& part : running.parts)
    running.length = std::max(running.length, static_cast<double>(part.at) + part.seconds);
  running.finished.assign(parts.size(), char{0});
  running.node = node;
  running.nextOnNode = std::exchange(data->tweens, index);
  all.order.push_back({index, running.generation});
  return all.order.back();
}

Tween::operator bool() const { return tweens().get(*this) != nullptr; }
void Tween::kill() const {
  if (tweens().get(*this)) tweens().end(index);
}

namespace {
template<class F> void killWhere(const NodeData& data, F&& matches) {
  for (uint32_t i = data.tweens; i;) {
    const uint32_t next = tweens().slots[i - 1]->nextOnNode;
    if (matches(*tweens().slots[i - 1])) tweens().end(i);
    i = next;
  }
}
void killSubtree(const NodeData& data) {
  for (uint32_t i = data.first; i; i = tree[i].next) killSubtree(tree[i]);
  killWhere(data, [](const RunningTween&) { return true; });
}
} // namespace

void kill(Node node, int tag) {
  if (const NodeData* data = tree.get(node))
    killWhere(*data, [&](const RunningTween& running) { return running.options.tag == tag; });
}
void killAll(Node node) {
  if (const NodeData* data = tree.get(node)) killWhere(*data, [](const RunningTween&) { return true; });
}
void killBelow(Node node) {
  if (const NodeData* data = tree.get(node)) killSubtree(*data);
}

void stepTweens() {
  TweenPool& all = tweens();
  std::size_t kept = 0;
  // A step may start tweens. They are appended here and take their first step, at time 0, in the same frame.
  for (std::size_t i = 0; i < all.order.size(); ++i) {
    const Tween tween = all.order[i];
    RunningTween* running = all.get(tween);
    if (!running) continue;
    const FrameTime& frame = frameTime();
    const float dt = running->options.clock == Clock::Game ? frame.gameStep : frame.realStep;
    running->stepping = true;
    bool ended = false;
    callFor(running->node, "a tween of ", [&] { ended = advance(*running, dt); });
    running->stepping = false;
    if (!running->alive) {
      all.release(tween.index);
    } else if (ended) {
      const Handler<> done = running->options.done;
      const Node node = running->node;
      all.end(tween.index);
      if (done) callFor(node, "the end of a tween of ", [&] { done(); });
    } else {
      all.order[kept++] = tween;
    }
  }
  all.order.resize(kept);
}

} // namespace engine
