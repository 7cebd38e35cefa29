/*
 * Tests coroutine tasks: waits, cancellation, errors, completion sources, scopes and owners. The
 * fixture stands in for the game loop: a test launches coroutines, calls frame() to advance time,
 * and compares the notes they wrote, whose order shows when each one resumed or was destroyed.
 * Coroutines run up to their first wait inside the call that starts them. Logged errors are
 * collected, and a test that expects some must clear them before it ends.
 */
#include "engine/async/task.h"
#include "engine/base/log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>
#include <string>
#include <thread>
#include <vector>

using namespace engine;
using testing::ElementsAre;

namespace {

// Runs frames of 0.1 s. The coroutines of a test record their progress in `notes`.
class AsyncTasks : public testing::Test {
protected:
  using Notes = std::vector<std::string>;
  Notes notes;
  std::vector<std::string> errors;
  Scope scope;
  int logSinkId = addLogSink([this](Log level, std::string_view text) {
    if (level >= Log::Error) errors.emplace_back(text);
  });

  AsyncTasks() { logToConsole(false); }
  // Ends the tasks of the scope and unwinds abandoned coroutines while the log sink is still
  // there, so that errors from their cleanup are caught too. The check comes last and fails a test
  // with errors left over.
  ~AsyncTasks() override {
    scope.end();
    unwindAbandoned();
    removeLogSink(logSinkId);
    logToConsole(true);
    EXPECT_THAT(errors, ElementsAre());
  }

  // The clocks advance first, then due waits resume, and abandoned coroutines are unwound last,
  // including those abandoned by the resumed ones. With scale 0.5, a frame of 0.1 s adds 0.05 s of
  // game time.
  void frame(float real = 0.1f, float scale = 1) {
    beginFrame(real, real * scale);
    resumeWaits();
    unwindAbandoned();
  }
  // Stops after 1000 frames, so a wait that never ends fails the comparison instead of hanging the
  // test.
  int framesUntil(const Task<>& task, float real = 0.1f, float scale = 1) {
    int count = 0;
    while (!task.done() && count < 1000) frame(real, scale), ++count;
    return count;
  }
  void note(std::string text) { notes.push_back(std::move(text)); }
};

// Adds its name with a "~" to the notes when it is destroyed.
struct Guard {
  std::vector<std::string>& notes;
  std::string name;
  ~Guard() { notes.push_back("~" + name); }
};

Task<> startWait(Wait::Kind kind, double length) { co_await Wait(kind, length, CancelToken::never()); }

TEST_F(AsyncTasks, WaitsEndInTheFirstDueFrame) {
  using Kind = Wait::Kind;
  // At scale 0.5, 0.2 s of game time take four frames of 0.05 s, but 0.2 s of real time only two.
  // Twenty float steps of 0.02 add up to slightly less than 0.4f, which must not cost a 21st
  // frame. Zero, negative and NaN lengths take one frame.
  const struct {
    Kind kind;
    double length;
    float step, scale;
    int frames;
  } cases[] = {{Kind::Game, 0, 0.1f, 1, 1},
               {Kind::Game, 0.1f, 0.1f, 1, 1},
               {Kind::Game, 0.4f, 0.02f, 1, 20},
               {Kind::Game, 0.11f, 0.1f, 1, 2},
               {Kind::Game, 0.2f, 0.1f, 0.5f, 4},
               {Kind::Real, 0.2f, 0.1f, 0.5f, 2},
               {Kind::Game, 0, 0.1f, 0, 1},
               {Kind::Game, -1, 0.1f, 1, 1},
               {Kind::Frames, 0, 0.1f, 1, 1},
               {Kind::Frames, 3, 0.1f, 1, 3},
               {Kind::Game, std::numeric_limits<double>::quiet_NaN(), 0.1f, 1, 1}};
  for (const auto& c : cases) {
    EXPECT_EQ(framesUntil(startWait(c.kind, c.length), c.step, c.scale), c.frames) << c.length << " " << c.step;
    // A wait that begins in the middle of a frame does not count that frame.
    beginFrame(c.step, c.step * c.scale);
    const Task<> task = startWait(c.kind, c.length);
    resumeWaits();
    EXPECT_FALSE(task.done());
    EXPECT_EQ(framesUntil(task, c.step, c.scale), c.frames) << c.length << " " << c.step;
  }
}

TEST_F(AsyncTasks, DueWaitsResumeInStartOrder) {
  bool open = false;
  const auto run = [&](std::string name, auto wait) -> Task<> {
    co_await wait();
    note(name);
    open = true;
  };
  // All four are due in the second frame: a and d by time (0.15 s needs two frames of 0.1 s), b by
  // count, and c because a has set open earlier in the same frame.
  const auto a = launch(run, "a", [] { return wait(0.2f); });
  const auto b = launch(run, "b", [] { return frames(2); });
  const auto c = launch(run, "c", [&] { return until([&] { return open; }); });
  const auto d = launch(run, "d", [] { return waitReal(0.15f); });
  frame();
  EXPECT_THAT(notes, ElementsAre());
  frame();
  EXPECT_THAT(notes, ElementsAre("a", "b", "c", "d"));
}

TEST_F(AsyncTasks, UntilRethrowsErrorsOfItsCondition) {
  const Task<std::string> task = launch([]() -> Task<std::string> {
    try {
      co_await until([]() -> bool { throw std::runtime_error("no"); });
    } catch (const std::runtime_error& error) {
      co_return error.what();
    }
    co_return "";
  });
  frame();
  ASSERT_TRUE(task.value());
  EXPECT_EQ(*task.value(), "no");
}

TEST_F(AsyncTasks, CancelEndsWaitsImmediately) {
  const CancelToken token;
  const auto run = [this, token]() -> Task<> {
    note(co_await wait(9, token) ? "cancelled" : "over");
    // This token is already cancelled, so the wait returns true at once. The next wait has no
    // token and needs a frame.
    note(co_await frames(1, token) ? "cancelled" : "over");
    note(co_await wait(0.1f) ? "cancelled" : "over");
  };
  const Task<> task = launch(run);
  frame();
  token.cancel();
  EXPECT_THAT(notes, ElementsAre("cancelled", "cancelled"));
  frame();
  EXPECT_TRUE(task.done());
}

TEST_F(AsyncTasks, SetResumesWaitersInsideTheCall) {
  const CompletionSource<int> answer;
  const auto run = [&](std::string name) -> Task<> { note(name + std::to_string(co_await answer)); };
  const auto a = launch(run, "a"), b = launch(run, "b");
  answer.set(1);
  EXPECT_THAT(notes, ElementsAre("a1", "b1"));
  // The first result stays: a later set is ignored, and c gets 1.
  answer.set(2);
  const auto c = launch(run, "c"); // doesn't wait, because there is a result
  EXPECT_THAT(notes, ElementsAre("a1", "b1", "c1"));
}

TEST_F(AsyncTasks, ErrorsReachAwaitersOrTheLog) {
  const auto fail = [](int after) -> Task<int> {
    co_await frames(after);
    throw std::runtime_error("late");
    co_return 1;
  };
  const auto outer = [&](const Task<int>& inner) -> Task<> {
    try {
      co_await inner;
    } catch (const std::runtime_error& error) {
      note(error.what());
    }
  };
  const Task<int> inner = launch(fail, 1);
  const auto a = launch(outer, inner), b = launch(outer, inner);
  frame();
  EXPECT_THAT(notes, ElementsAre("late", "late"));
  // Nobody awaits this task, so its error goes to the log. The one above reached its awaiters and
  // must not appear there, hence the count of 1.
  launch(fail, 1);
  frame();
  ASSERT_EQ(errors.size(), 1u);
  EXPECT_THAT(errors[0], testing::HasSubstr("late"));
  errors.clear();
}

TEST_F(AsyncTasks, MoveOnlyResultsAreMovedOut) {
  const auto make = []() -> Task<std::unique_ptr<int>> {
    co_await frames(1);
    co_return std::make_unique<int>(5);
  };
  const auto take = [&]() -> Task<int> { co_return *co_await launch(make); };
  const Task<int> task = launch(take);
  frame();
  ASSERT_TRUE(task.value());
  EXPECT_EQ(*task.value(), 5);
}

TEST_F(AsyncTasks, DestroyedSourceUnwindsItsAwaiters) {
  // Like a dialog that lets the player pick a hero, and may be closed without a choice.
  std::function<void(int)> picked;
  const auto pick = [&]() -> Task<int> {
    const Guard guard{notes, "pick"};
    const CompletionSource<int> answer;
    // The lambda holds a copy of the source. Once it is cleared, only the copy inside the waiting
    // coroutine remains, which does not keep the wait alive.
    picked = [answer](int hero) { answer.set(hero); };
    co_return co_await answer;
  };
  const auto outer = [&]() -> Task<> {
    const Guard guard{notes, "outer"};
    note(std::to_string(co_await launch(pick)));
  };
  const Task<> chosen = launch(outer);
  picked(3);
  EXPECT_THAT(notes, ElementsAre("~pick", "3", "~outer"));
  notes.clear();
  const Task<> dropped = launch(outer);
  picked = nullptr;
  // Abandonment passes from the inner task to its awaiter at once, but the guards run only in
  // unwindAbandoned, the inner one first.
  EXPECT_TRUE(dropped.abandoned());
  EXPECT_THAT(notes, ElementsAre());
  EXPECT_TRUE(unwindAbandoned());
  EXPECT_THAT(notes, ElementsAre("~pick", "~outer"));
  EXPECT_FALSE(unwindAbandoned());
}

TEST_F(AsyncTasks, LocalSourceCanBeSetByReference) {
  std::function<void()> press;
  const auto run = [&]() -> Task<> {
    const CompletionSource<> pressed;
    // Here no copy exists outside the coroutine, so the local source must be enough to keep it
    // waiting.
    press = [&] { pressed.set(); };
    co_await pressed;
    note("pressed");
  };
  const Task<> task = launch(run);
  frame();
  press();
  EXPECT_THAT(notes, ElementsAre("pressed"));
}

TEST_F(AsyncTasks, FirstOfReturnsIndexAndOthersContinue) {
  const CompletionSource<> never, open;
  const auto run = [&](int count) -> Task<> {
    co_await frames(count);
    note(std::to_string(count));
  };
  const auto race = [&]() -> Task<int> {
    const Task<> slow = launch(run, 2), fast = launch(run, 1);
    // Returns the position of the argument: never is 0, slow 1 and fast 2.
    co_return co_await firstOf(never, slow, fast);
  };
  const Task<int> first = launch(race);
  frame();
  ASSERT_TRUE(first.value());
  EXPECT_EQ(*first.value(), 2);
  frame();
  EXPECT_THAT(notes, ElementsAre("1", "2"));

  const auto hopeless = [&]() -> Task<int> { co_return co_await firstOf(never, open); };
  const Task<int> lost = launch(hopeless);
  never.drop();
  EXPECT_FALSE(lost.abandoned());
  open.drop();
  EXPECT_TRUE(lost.abandoned());
}

TEST_F(AsyncTasks, TimeoutLeavesTheTaskRunning) {
  const auto slow = [&](int count) -> Task<int> {
    co_await frames(count);
    note("done");
    co_return count;
  };
  const auto run = [&](int count) -> Task<> {
    // The limit of 0.2 s is two frames. With a count of 4, "late" comes in the second frame, and
    // the task still writes "done" in the fourth.
    const std::optional<int> value = co_await withTimeout(launch(slow, count), 0.2f);
    note(value ? std::to_string(*value) : "late");
  };
  const auto a = launch(run, 1);
  frame();
  EXPECT_THAT(notes, ElementsAre("done", "1"));
  const auto b = launch(run, 4);
  for (int i = 0; i < 4; ++i) frame();
  EXPECT_THAT(notes, ElementsAre("done", "1", "late", "done"));
}

TEST_F(AsyncTasks, EndedScopeUnwindsItsTasks) {
  const auto run = [&](std::string name) -> Task<> {
    const Guard guard{notes, name};
    co_await frames(2);
    note(name);
  };
  const auto outer = [&]() -> Task<> {
    const Guard guard{notes, "outer"};
    co_await launch(run, "inner");
  };
  Scope::process().start([&] { launch(run, "process"); });
  scope.start([&] {
    launch(outer);
    const Scope below;
    below.start([&] { launch(run, "below"); });
  });
  frame();
  scope.end();
  unwindAbandoned();
  EXPECT_THAT(notes, ElementsAre("~below", "~inner", "~outer"));
  frame();
  EXPECT_THAT(notes, ElementsAre("~below", "~inner", "~outer", "process", "~process"));
}

TEST_F(AsyncTasks, ScopeEndingItselfRunsToNextWait) {
  const auto run = [&]() -> Task<> {
    const Guard guard{notes, "run"};
    // Ending its own scope does not interrupt the running coroutine. It goes on to its next
    // co_await and is unwound while it is suspended.
    scope.end();
    note("still here");
    co_await frames(1);
    note("never");
  };
  scope.start([&] { launch(run); });
  frame();
  EXPECT_THAT(notes, ElementsAre("still here", "~run"));
}

struct Owner : TaskOwner {
  std::vector<std::string>& notes;
  explicit Owner(std::vector<std::string>& notes) : notes(notes) {}
  Task<> run() {
    const Guard guard{notes, "swing"};
    co_await frames(1);
    notes.push_back("swung");
  }
};

TEST_F(AsyncTasks, MemberCoroutinesEndWithTheirOwner) {
  auto owner = std::make_unique<Owner>(notes);
  const auto outside = [&]() -> Task<> {
    co_await owner->run();
    note("never");
  };
  const Task<> task = launch(outside);
  // The coroutine of the owner is destroyed inside reset(), without a frame or a call of
  // unwindAbandoned. The task outside that awaits it becomes abandoned.
  owner.reset();
  EXPECT_THAT(notes, ElementsAre("~swing"));
  EXPECT_TRUE(task.abandoned());
  frame();
  EXPECT_THAT(notes, ElementsAre("~swing"));
}

struct Window : SharedTaskOwner {
  std::vector<std::string>& notes;
  explicit Window(std::vector<std::string>& notes) : notes(notes) {}
  ~Window() override { notes.push_back("~window"); }
  Task<> grant() {
    co_await frames(1);
    notes.push_back(disposed ? "closed" : "open");
  }
};

TEST_F(AsyncTasks, MemberCoroutinesKeepSharedOwnerAlive) {
  auto window = std::make_shared<Window>(notes);
  window->grant();
  // The suspended coroutine keeps the window alive, so it can still read this flag after reset().
  // The window is destroyed when the coroutine ends.
  window->disposed = true;
  window.reset();
  EXPECT_THAT(notes, ElementsAre());
  frame();
  EXPECT_THAT(notes, ElementsAre("closed", "~window"));
}

TEST_F(AsyncTasks, CoroutineKeepsCapturesOfItsHandler) {
  const auto value = std::make_shared<std::string>("kept");
  Handler<int> handler([this, value](int n) -> Task<> {
    co_await frames(n);
    note(*value);
  });
  handler(1);
  handler = {};
  // One reference is the local one, the other belongs to the lambda's captures, which the
  // coroutine keeps after the handler is gone.
  EXPECT_EQ(value.use_count(), 2);
  frame();
  EXPECT_THAT(notes, ElementsAre("kept"));
  EXPECT_EQ(value.use_count(), 1);
}

TEST_F(AsyncTasks, PostedAndDelayedCallsRunOnTime) {
  // The thread has ended before the first frame, so the posted call has to wait in a queue until
  // frame() runs it on the thread of the test.
  std::thread([&] { post([&] { note("posted"); }); }).join();
  callLater(0.2f, Clock::Real, [&] { note("later"); });
  EXPECT_THAT(notes, ElementsAre());
  frame();
  EXPECT_THAT(notes, ElementsAre("posted"));
  frame();
  EXPECT_THAT(notes, ElementsAre("posted", "later"));
}

} // namespace
