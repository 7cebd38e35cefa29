/*
 * Runs the game one frame at a time. Loop::step derives the real and the scaled game time, then
 * calls the registered handlers step by step, with component hooks, waits and tweens at fixed
 * places between them. Handlers share one process-wide list, which run() scans for each step.
 * Destruction comes last, in endFrame(), which Loop::close also uses after queueing the nodes
 * under both roots.
 */
#include "engine/scene/loop.h"

#include "engine/async/task.h"
#include "engine/base/frame_memory.h"
#include "engine/base/log.h"
#include "engine/scene/tree.h"
#include "engine/scene/tween.h"

#include <algorithm>
#include <deque>
#include <vector>

namespace engine {
namespace {

constexpr float kMaxFrameTime = 0.1f;  // in seconds
constexpr int kMaxDestroyRounds = 100; // limit per frame, because hooks of destroyed nodes may destroy further nodes

struct Handlers {
  struct Entry {
    int id;
    Step step;
    std::function<void(float)> call;
    // Removal only sets this flag, so that the indexes in run() stay valid when a handler removes
    // itself or another.
    bool removed = false;
  };
  std::deque<Entry> entries; // a deque, so that a running handler may add other handlers
  int lastId = 0;
  float timeScale = 1;
};
Handlers& handlers() {
  static auto& handlers = *new Handlers;
  return handlers;
}

void run(Step step, float time) {
  auto& entries = handlers().entries;
  // The size is read again on each pass, so a handler added for the running step is still called
  // in this frame.
  for (std::size_t i = 0; i < entries.size(); ++i)
    if (entries[i].step == step && !entries[i].removed) guarded("the frame", [&] { entries[i].call(time); });
}

void endFrame() {
  for (int round = 0; round < kMaxDestroyRounds; ++round) {
    // Both calls are made before the test. With a direct `||`, a round that destroys nodes would
    // skip the unwinding.
    const bool destroyed = tree.destroyQueued(), unwound = unwindAbandoned();
    if (!destroyed && !unwound) return;
  }
  log(Log::Error, std::string(tree.lastDestroyer()) +
                      " keeps queueing nodes for destruction; stopped for this frame after 100 rounds");
}

} // namespace

void Loop::step(float elapsed) {
  // Zero, negative and NaN times become 0. The limit applies before scaling: 0.25 s at scale 2
  // gives 0.1 real and 0.2 game.
  const float real = elapsed > 0 ? std::min(elapsed, kMaxFrameTime) : 0;
  const float game = real * handlers().timeScale;
  beginFrame(real, game);
  run(Step::Input, real);
  run(Step::Begin, game);
  run(Step::Update, game);
  tree.runHooks(ComponentClass::Start, game);
  tree.runHooks(ComponentClass::Update, game);
  resumeWaits();
  run(Step::Waits, real);
  stepTweens();
  tree.runHooks(ComponentClass::AfterUpdate, game);
  run(Step::Simulate, game);
  run(Step::Late, game);
  tree.runHooks(ComponentClass::LateUpdate, game);
  run(Step::Layout, real);
  run(Step::Draw, real);
  run(Step::End, real);
  endFrame();
  clearFrameMemory();
}

void Loop::close() {
  beginQuitting();
  // next() is read after destroy(), so destroy() must leave the node linked until endFrame().
  for (const Node root : {ui, world})
    for (Node node = root.firstChild(); node; node = node.next()) node.destroy();
  endFrame();
  clearFrameMemory();
}

int Loop::on(Step step, std::function<void(float)> handler) {
  // Ids start at 1, so 0 is not the id of a handler.
  handlers().entries.push_back({++handlers().lastId, step, std::move(handler)});
  return handlers().lastId;
}
void Loop::remove(int handler) {
  for (auto& entry : handlers().entries)
    if (entry.id == handler) entry.removed = true;
}

float Loop::timeScale() { return handlers().timeScale; }
void Loop::setTimeScale(float scale) { handlers().timeScale = scale > 0 ? scale : 0; }
float Loop::frameTime() { return engine::frameTime().gameStep; }
float Loop::realFrameTime() { return engine::frameTime().realStep; }
double Loop::time() { return engine::frameTime().game; }
double Loop::realTime() { return engine::frameTime().real; }

} // namespace engine
