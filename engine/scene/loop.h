// One frame, step by step. The window calls Loop::step at most 60 times a second, tests call it by hand.
#pragma once

#include <functional>

namespace engine {

// The steps of a frame in their order. Handlers get the game's frame time from Begin to Late, the waits excepted, and
// the real one in the others.
enum class Step {
  Input,    // what the system reported since the last frame is latched
  Begin,    // the battle's initialisation
  Update,   // pointers reach the windows; then `start` and `update` of the behaviours
  Waits,    // posted calls, finished requests, due waits; then tweens, then the behaviours' `after`
  Simulate, // the battle
  Late,     // the behaviours' `late`
  Layout,   // of what changed
  Draw,
  End, // destructions and unwound tasks, in rounds until none is left
};

struct Loop {
  static void step(float elapsed);
  // The game quits: all nodes end, those that are kept as well, and so do all tasks that waited for them.
  static void close();

  // Handlers of a step run in the order in which they were added, before the behaviours' hooks of that step.
  static int on(Step step, std::function<void(float)> handler);
  static void remove(int handler);

  // Real frame time is at most 0.1 s, the game's is that times the scale; 0 stops it.
  static float timeScale();
  static void setTimeScale(float scale);
  static float frameTime(); // the game's
  static float realFrameTime();
  static double time(); // sums since the start of the process
  static double realTime();
};

} // namespace engine
