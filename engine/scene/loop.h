// The frame loop. With a window, Loop::step is called at most 60 times a second; tests call it directly.
#pragma once

#include <functional>

namespace engine {

// The steps of a frame, in order. Handlers of Begin, Update, Simulate and Late receive the game's frame time. Handlers
// of the other steps receive the real frame time.
enum class Step {
  Input,    // collects the input since the last frame
  Begin,    // initialises a battle that has just begun
  Update,   // sends input to the UI; then `start` and `update` of the scripts
  Waits,    // resumes coroutines; then tweens, then `afterUpdate` of the scripts
  Simulate, // advances the battle
  Late,     // `lateUpdate` of the scripts
  Layout,   // lays out what has changed
  Draw,
  End, // destroys the queued nodes and cancels their tasks, until the queue stays empty
};

struct Loop {
  static void step(float elapsed);
  // Ends the game: destroys all nodes, including kept ones, and cancels all tasks that depend on them.
  static void close();

  // Adds a handler and returns its id. Handlers of a step run in the order of their registration, before the script
  // hooks of that step.
  static int on(Step step, std::function<void(float)> handler);
  static void remove(int handler);

  // The real frame time is limited to 0.1 s. The game's frame time is the real frame time multiplied by the time scale.
  // A scale of 0 pauses the game.
  static float timeScale();
  static void setTimeScale(float scale);
  static float frameTime(); // of the game, in seconds; 0 while it is paused
  static float realFrameTime();
  static double time(); // sum of the game's frame times since the process started
  static double realTime();
};

} // namespace engine
