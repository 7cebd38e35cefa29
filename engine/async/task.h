// Code that waits: tasks, times, answers that come later, and the scopes that end them.
//
//   Task<int> pickHero(int preset);               // runs to its first wait inside the call, whoever keeps the task
//   int hero = co_await pickHero(3);
//   co_await wait(0.4f);                          // game time; also waitReal, frames, until
//   Source<int> answer;  answer.set(1);           // resumes all who await it inside this call
//
// A coroutine belongs to the scope in which it was started and ends with it. A member coroutine of a Behaviour also
// ends with the behaviour; one of a Shared object keeps the object's memory and runs on. What can never go on
// (its source is gone, its scope has ended) is unwound at the end of the frame, and so is whoever awaits it.
//
// A lambda coroutine uses its captured values after the call: start it with launch(), or keep it in a Handler.
#pragma once

#include "engine/async/job.h"

#include <functional>

namespace engine {

enum class Clock { Game, Real };

// Base of objects whose member coroutines end with them.
class TaskOwner {
public:
  TaskOwner() = default;
  TaskOwner(const TaskOwner&) {} // a copy has none yet
  TaskOwner& operator=(const TaskOwner&) { return *this; }
  ~TaskOwner() { endTasks(); }
  // Unwinds them at once. Called before the object's own members go.
  void endTasks();

private:
  friend void async::addToOwner(async::Job&, TaskOwner&);
  async::Link tasks_;
};

// Base of objects, made by std::make_shared, that live on while a member coroutine of theirs is waiting. Such a
// coroutine asks `disposed` after each wait.
struct SharedTaskOwner : std::enable_shared_from_this<SharedTaskOwner> {
  bool disposed = false;
  virtual ~SharedTaskOwner() = default;
};

// ---- tasks ----

// A handle on a running or finished coroutine. An empty one, like a lost one, never ends.
template<class T = void> class Task {
public:
  using promise_type = async::Promise<T>;

  Task() = default;
  explicit Task(std::shared_ptr<async::SharedStateOf<T>> outcome) : outcome_(std::move(outcome)) {}
  bool done() const { return outcome_ && outcome_->finished(); } // with a value or an error
  bool abandoned() const { return !outcome_ || outcome_->state == async::SharedState::State::Abandoned; }
  // The value, without waiting; null when there is none.
  const auto* value() const requires(!std::is_void_v<T>) {
    return outcome_ && outcome_->value ? &*outcome_->value : nullptr;
  }
  const std::shared_ptr<async::SharedStateOf<T>>& outcome() const { return outcome_; }

  auto operator co_await() const& { return async::Awaiter<T>(outcome_); }
  auto operator co_await() && { return async::Awaiter<T>(std::move(outcome_)); }

private:
  std::shared_ptr<async::SharedStateOf<T>> outcome_;
};

// A value that comes later. Copies are the same source; when the last one goes without a value, whoever awaits it is
// unwound.
template<class T = void> class CompletionSource {
public:
  CompletionSource() : outcome_(async::makeSharedState<T>()) { outcome_->addProducer(); }
  CompletionSource(const CompletionSource& other) : outcome_(other.outcome_) { outcome_->addProducer(); }
  CompletionSource& operator=(const CompletionSource& other) {
    CompletionSource copy(other);
    std::swap(outcome_, copy.outcome_);
    return *this;
  }
  ~CompletionSource() { outcome_->removeProducer(); }

  // Later values are ignored.
  template<class... V> void set(V&&... value) const requires(sizeof...(V) == (std::is_void_v<T> ? 0 : 1)) {
    if (!pending()) return;
    if constexpr (!std::is_void_v<T>) outcome_->value.emplace(std::forward<V>(value)...);
    finish(async::SharedState::State::Done);
  }
  void fail(std::exception_ptr error) const {
    if (!pending()) return;
    outcome_->error = std::move(error);
    finish(async::SharedState::State::Failed);
  }
  // Says that no value will come.
  void drop() const {
    if (pending()) finish(async::SharedState::State::Abandoned);
  }
  bool pending() const { return outcome_->state == async::SharedState::State::Pending; }
  Task<T> task() const { return Task<T>(outcome_); }
  const std::shared_ptr<async::SharedStateOf<T>>& outcome() const { return outcome_; }

  auto operator co_await() const { return async::Awaiter<T>(outcome_, this); }

private:
  void finish(async::SharedState::State result) const {
    const auto held = outcome_;
    ++held->internalRefs;
    held->finish(result);
    --held->internalRefs;
  }
  std::shared_ptr<async::SharedStateOf<T>> outcome_;
};

// ---- scopes ----

// Copies are the same scope. A new one lies inside the current one and ends with it.
class Scope {
public:
  Scope();
  explicit Scope(std::shared_ptr<async::ScopeCore> core) : core_(std::move(core)) {}
  static Scope process(); // never ends
  static Scope current();

  void end() const; // a coroutine that ends its own scope runs on to its next wait
  bool ended() const;
  const std::shared_ptr<async::ScopeCore>& core() const { return core_; }
  // Calls fn; the coroutines begun in it belong to this scope.
  template<class F> auto start(F&& fn) const;

private:
  std::shared_ptr<async::ScopeCore> core_;
};

namespace async {
// Makes a scope the current one for as long as it lives. Never held across a wait.
class InScope {
public:
  explicit InScope(std::shared_ptr<ScopeCore> scope);
  ~InScope();
  InScope(const InScope&) = delete;

private:
  std::shared_ptr<ScopeCore> before_;
};
} // namespace async

// ---- waits ----

// Stops waits early. Copies are the same token.
class CancelToken {
public:
  CancelToken() : done_(std::make_shared<CompletionSource<>>()) {}
  static CancelToken never() { return CancelToken(nullptr); }
  void cancel() const { // the waits end inside this call
    if (done_) done_->set();
  }
  bool cancelled() const { return done_ && !done_->pending(); }
  Task<> task() const { return done_ ? done_->task() : Task<>(); } // ends with the cancelling
  async::SharedState* outcome() const { return done_ ? done_->outcome().get() : nullptr; }

private:
  explicit CancelToken(std::nullptr_t) {}
  std::shared_ptr<CompletionSource<>> done_;
};

namespace async {
Task<> limit(float seconds, Clock clock, CancelToken stop);
}

// A wait counts the frames after the one in which it was asked for and never ends in the same frame. co_await gives
// true when it was cancelled.
class Wait : async::WaitOperation {
public:
  enum class Kind : uint8_t { Game, Real, Frames, Condition };

  Wait(Kind kind, double length, const CancelToken& token)
      : length_(length), kind_(kind), token_(token), cancelListener_(*this) {}
  Wait(const Wait&) = delete;
  virtual ~Wait() = default;

  bool await_ready() const { return token_.cancelled(); }
  template<class Promise> void await_suspend(std::coroutine_handle<Promise> handle) { begin(handle.promise()); }
  bool await_resume() const { return token_.cancelled(); }

protected:
  virtual bool fulfilled() { return true; }

private:
  friend struct WaitList;
  struct CancelListener final : async::Waiter {
    Wait& wait;
    explicit CancelListener(Wait& wait) : wait(wait) {}
    void onReady() override { wait.end(); }
    void onAbandoned() override {}
  };
  void begin(async::Job& job);
  void end();
  void stopWaiting() override;

  double length_;      // later: when it is due
  uint64_t order_ = 0; // of the asking
  uint32_t index_ = 0; // in its list
  Kind kind_;
  enum class State : uint8_t { Free, Listed, Due } state_ = State::Free;
  async::Job* job_ = nullptr;
  CancelToken token_;
  CancelListener cancelListener_;
};

inline Wait wait(float seconds, const CancelToken& token = CancelToken::never()) {
  return Wait(Wait::Kind::Game, seconds, token);
}
inline Wait waitReal(float seconds, const CancelToken& token = CancelToken::never()) {
  return Wait(Wait::Kind::Real, seconds, token);
}
inline Wait frames(int count, const CancelToken& token = CancelToken::never()) {
  return Wait(Wait::Kind::Frames, count, token);
}

// The condition is looked at once a frame.
template<class F> class Until final : public Wait {
public:
  Until(F condition, const CancelToken& token) : Wait(Kind::Condition, 0, token), condition_(std::move(condition)) {}

  bool await_resume() const {
    if (error_) std::rethrow_exception(error_);
    return Wait::await_resume();
  }

private:
  bool fulfilled() override {
    try {
      return condition_();
    } catch (...) {
      error_ = std::current_exception();
      return true;
    }
  }
  F condition_;
  std::exception_ptr error_;
};
template<class F> Until<F> until(F condition, const CancelToken& token = CancelToken::never()) {
  return Until<F>(std::move(condition), token);
}

// ---- calls ----

namespace async {
template<class R> constexpr bool isTask = false;
template<class T> constexpr bool isTask<Task<T>> = true;

// The coroutine that fn is, with fn itself: captured values live as long as it runs.
template<class F, class Kept, class... Args> std::invoke_result_t<F&, Args...> keeping(F& fn, Kept, Args... args) {
  co_return co_await fn(std::forward<Args>(args)...);
}
} // namespace async

// Calls fn; when it is a coroutine, its captured values live as long as it runs.
template<class F, class... Args> auto launch(F&& fn, Args&&... args) {
  using Function = std::decay_t<F>;
  if constexpr (async::isTask<std::invoke_result_t<Function&, Args...>>) {
    const auto kept = std::make_shared<Function>(std::forward<F>(fn));
    return async::keeping<Function, std::shared_ptr<Function>, Args...>(*kept, kept, std::forward<Args>(args)...);
  } else {
    return fn(std::forward<Args>(args)...);
  }
}

// A function that is kept and called later, a coroutine as well.
template<class... Args> class Handler {
public:
  Handler() = default;
  template<class F>
  requires(!std::is_same_v<std::remove_cvref_t<F>, Handler> && std::is_invocable_v<F&, Args...>) Handler(F&& fn)
      : fn_(std::make_shared<Of<std::decay_t<F>>>(std::forward<F>(fn))) {}
  explicit operator bool() const { return fn_ != nullptr; }
  void operator()(Args... args) const {
    if (const auto fn = fn_) fn->call(fn, args...);
  }
  bool operator==(const Handler& other) const { return fn_ == other.fn_; }

private:
  struct Any {
    virtual ~Any() = default;
    virtual void call(const std::shared_ptr<Any>& self, Args... args) = 0;
  };
  template<class F> struct Of final : Any {
    F fn;
    explicit Of(F fn) : fn(std::move(fn)) {}
    void call(const std::shared_ptr<Any>& self, Args... args) override {
      if constexpr (async::isTask<std::invoke_result_t<F&, Args...>>)
        async::keeping<F, std::shared_ptr<Any>, Args...>(fn, self, args...);
      else fn(args...);
    }
  };
  std::shared_ptr<Any> fn_;
};

// A call later on; it belongs to the current scope.
Task<> callLater(float seconds, Clock clock, Handler<> fn);
// A call in the next wait step, from any thread; dropped once quitting has begun.
void post(Handler<> fn);

// ---- several ----

// The place of the first task or source that ends; the others run on. An error counts as an end and travels on.
template<class... Parts> auto firstOf(const Parts&... parts) { return async::FirstOf<sizeof...(Parts)>(parts...); }

// The task's value, or none when the time is up; the task runs on. Without a value: whether it ended in time.
Task<bool> withTimeout(Task<> task, float seconds, Clock clock = Clock::Real);
template<class T> Task<std::optional<T>> withTimeout(Task<T> task, float seconds, Clock clock = Clock::Real) {
  const CancelToken stop;
  const Task<> limit = async::limit(seconds, clock, stop);
  const bool ended = co_await firstOf(task, limit) == 0;
  stop.cancel();
  if (!ended) co_return std::nullopt;
  co_return co_await std::move(task);
}

// ---- the frame loop's side ----

struct FrameTime {
  int64_t number = 0;
  double game = 0, real = 0; // sums since the start of the process
  float gameStep = 0, realStep = 0;
};
const FrameTime& frameTime();
void beginFrame(float realStep, float gameStep); // step 1
void resumeWaits();                              // step 4: posted calls, then what is due, in the order of asking
bool unwindAbandoned();                          // step 8: true when there was something, which may have caused more
void beginQuitting();                            // posted calls are dropped from now on
// Calls fn at the start of each wait step: for what finishes outside, like requests.
void onWaitStep(void (*fn)());

template<class F> auto Scope::start(F&& fn) const {
  const async::InScope here(core_);
  return launch(std::forward<F>(fn));
}

} // namespace engine
