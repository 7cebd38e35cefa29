// Coroutines for game code: tasks, timed waits, results that arrive later, and scopes that end tasks.
//
//   Task<int> pickHero(int preset);                // a call runs up to the first wait; the Task may be discarded
//   int hero = co_await pickHero(3);
//   co_await wait(0.4f);                           // game time; also waitReal, frames, until
//   CompletionSource<int> answer;  answer.set(1);  // set() resumes all awaiting coroutines before it returns
//
// A coroutine belongs to the scope in which it was started and ends with it. A member coroutine of a TaskOwner, such as
// a Behaviour, also ends with its object; one of a SharedTaskOwner keeps its object alive. A coroutine that can never
// continue, because its scope has ended or the awaited completion source was destroyed, is abandoned: it is unwound at
// the end of the frame, together with all coroutines that await it.
//
// Start a lambda coroutine with launch() or keep it in a Handler, because it uses its captures after the call.
#pragma once

#include "engine/async/job.h"

#include <functional>

namespace engine {

enum class Clock { Game, Real };

// Base class of objects whose member coroutines end with them.
class TaskOwner {
public:
  TaskOwner() = default;
  TaskOwner(const TaskOwner&) {} // a copy gets no coroutines; they stay with the original
  TaskOwner& operator=(const TaskOwner&) { return *this; }
  ~TaskOwner() { endTasks(); }
  // Unwinds the coroutines immediately. Call it before members that they use are destroyed.
  void endTasks();

private:
  friend void async::addToOwner(async::Job&, TaskOwner&);
  async::Link tasks_;
};

// Base class of objects that stay alive until their member coroutines have ended. Create them with std::make_shared.
// The coroutines must check `disposed` after each wait.
struct SharedTaskOwner : std::enable_shared_from_this<SharedTaskOwner> {
  bool disposed = false;
  virtual ~SharedTaskOwner() = default;
};

// ---- Tasks

// A handle to a running or finished coroutine. An empty or abandoned task never finishes.
template<class T = void> class Task {
public:
  using promise_type = async::Promise<T>;

  Task() = default;
  explicit Task(std::shared_ptr<async::SharedStateOf<T>> outcome) : outcome_(std::move(outcome)) {}
  bool done() const { return outcome_ && outcome_->finished(); } // with a value or an error
  bool abandoned() const { return !outcome_ || outcome_->state == async::SharedState::State::Abandoned; }
  // Returns the result without waiting, null if there is none.
  const auto* value() const requires(!std::is_void_v<T>) {
    return outcome_ && outcome_->value ? &*outcome_->value : nullptr;
  }
  const std::shared_ptr<async::SharedStateOf<T>>& outcome() const { return outcome_; }

  auto operator co_await() const& { return async::Awaiter<T>(outcome_); }
  auto operator co_await() && { return async::Awaiter<T>(std::move(outcome_)); }

private:
  std::shared_ptr<async::SharedStateOf<T>> outcome_;
};

// A result that is set from outside a coroutine. Copies share the result. Destroying the last copy before there is a
// result abandons the coroutines that await it.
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

  // Sets the result and resumes the coroutines that await it. Ignored if there is a result already.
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
  // Abandons the coroutines that await the result.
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

// ---- Scopes

// A group of coroutines that end together. Copies refer to the same scope. A new scope is a child of the current one
// and ends with it.
class Scope {
public:
  Scope();
  explicit Scope(std::shared_ptr<async::ScopeCore> core) : core_(std::move(core)) {}
  static Scope process(); // never ends
  static Scope current();

  void end() const; // a coroutine that ends its own scope continues up to its next wait
  bool ended() const;
  const std::shared_ptr<async::ScopeCore>& core() const { return core_; }
  // Calls fn. Coroutines started by fn belong to this scope.
  template<class F> auto start(F&& fn) const;

private:
  std::shared_ptr<async::ScopeCore> core_;
};

namespace async {
// Makes a scope the current one until destroyed. Must not exist across a co_await.
class InScope {
public:
  explicit InScope(std::shared_ptr<ScopeCore> scope);
  ~InScope();
  InScope(const InScope&) = delete;

private:
  std::shared_ptr<ScopeCore> previous_;
};
} // namespace async

// ---- Waits

// Ends waits early. Copies refer to the same token.
class CancelToken {
public:
  CancelToken() : done_(std::make_shared<CompletionSource<>>()) {}
  static CancelToken never() { return CancelToken(nullptr); }
  void cancel() const { // the waiting coroutines resume before cancel() returns
    if (done_) done_->set();
  }
  bool cancelled() const { return done_ && !done_->pending(); }
  Task<> task() const { return done_ ? done_->task() : Task<>(); } // finishes when cancelled
  async::SharedState* outcome() const { return done_ ? done_->outcome().get() : nullptr; }

private:
  explicit CancelToken(std::nullptr_t) {}
  std::shared_ptr<CompletionSource<>> done_;
};

namespace async {
Task<> delay(float seconds, Clock clock, CancelToken stop);
}

// The awaiter of wait(), waitReal(), frames() and until(). Ends one frame after its start at the earliest, unless it is
// cancelled. co_await returns whether the wait was cancelled.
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

  double length_;      // until begin(): the length of the wait; then the time or frame at which it ends
  uint64_t order_ = 0; // position in the order in which all waits began
  uint32_t index_ = 0; // index in its WaitList, or in WaitList::due() once due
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

// Waits until the condition returns true. Evaluates it once a frame.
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

// ---- Calls

namespace async {
template<class R> constexpr bool isTask = false;
template<class T> constexpr bool isTask<Task<T>> = true;

// Runs the coroutine fn. The second argument owns fn and keeps its captures valid until the coroutine ends.
template<class F, class Kept, class... Args>
std::invoke_result_t<F&, Args...> runKeepingAlive(F& fn, Kept, Args... args) {
  co_return co_await fn(std::forward<Args>(args)...);
}
} // namespace async

// Calls fn. If fn is a coroutine, its captures stay valid until it ends.
template<class F, class... Args> auto launch(F&& fn, Args&&... args) {
  using Function = std::decay_t<F>;
  if constexpr (async::isTask<std::invoke_result_t<Function&, Args...>>) {
    const auto kept = std::make_shared<Function>(std::forward<F>(fn));
    return async::runKeepingAlive<Function, std::shared_ptr<Function>, Args...>(*kept, kept,
                                                                                std::forward<Args>(args)...);
  } else {
    return fn(std::forward<Args>(args)...);
  }
}

// A stored callback, which may be a coroutine. Copies share it.
template<class... Args> class Handler {
public:
  Handler() = default;
  template<class F>
  requires(!std::is_same_v<std::remove_cvref_t<F>, Handler> && std::is_invocable_v<F&, Args...>) Handler(F&& fn)
      : fn_(std::make_shared<CallbackOf<std::decay_t<F>>>(std::forward<F>(fn))) {}
  explicit operator bool() const { return fn_ != nullptr; }
  void operator()(Args... args) const {
    if (const auto fn = fn_) fn->call(fn, args...);
  }
  bool operator==(const Handler& other) const { return fn_ == other.fn_; }

private:
  struct Callback {
    virtual ~Callback() = default;
    virtual void call(const std::shared_ptr<Callback>& self, Args... args) = 0;
  };
  template<class F> struct CallbackOf final : Callback {
    F fn;
    explicit CallbackOf(F fn) : fn(std::move(fn)) {}
    void call(const std::shared_ptr<Callback>& self, Args... args) override {
      if constexpr (async::isTask<std::invoke_result_t<F&, Args...>>)
        async::runKeepingAlive<F, std::shared_ptr<Callback>, Args...>(fn, self, args...);
      else fn(args...);
    }
  };
  std::shared_ptr<Callback> fn_;
};

// Calls fn after a delay, unless the current scope ends first.
Task<> callLater(float seconds, Clock clock, Handler<> fn);
// Calls fn in the next resumeWaits(). Callable from any thread. Ignored once the game is quitting.
void post(Handler<> fn);

// ---- Several tasks

// co_await returns the index of the first task or completion source that finishes, or throws its error. The others
// continue.
template<class... Parts> auto firstOf(const Parts&... parts) { return async::FirstOf<sizeof...(Parts)>(parts...); }

// Returns the task's result, or nullopt after `seconds`; for a Task<>, whether it finished in time. The task continues
// after a timeout.
Task<bool> withTimeout(Task<> task, float seconds, Clock clock = Clock::Real);
template<class T> Task<std::optional<T>> withTimeout(Task<T> task, float seconds, Clock clock = Clock::Real) {
  const CancelToken stop;
  const Task<> timeout = async::delay(seconds, clock, stop);
  const bool inTime = co_await firstOf(task, timeout) == 0;
  stop.cancel();
  if (!inTime) co_return std::nullopt;
  co_return co_await std::move(task);
}

// ---- For the frame loop

struct FrameTime {
  int64_t frameNumber = 0;
  double game = 0, real = 0; // seconds since the start of the process
  // Lengths of the current frame in seconds.
  float gameStep = 0, realStep = 0;
};
const FrameTime& frameTime();
void beginFrame(float realStep, float gameStep); // called first in a frame
// Called once a frame. Runs posted calls, then resumes due waits in the order in which they began.
void resumeWaits();
// Unwinds abandoned coroutines at the end of a frame. Returns whether there were any; repeat until it returns false,
// because unwinding can abandon more.
bool unwindAbandoned();
void beginQuitting(); // ignores posted calls from now on
// Calls fn in each resumeWaits(), before due waits resume. For work that finishes elsewhere, such as web requests.
void onResumeWaits(void (*fn)());

template<class F> auto Scope::start(F&& fn) const {
  const async::InScope scopeGuard(core_);
  return launch(std::forward<F>(fn));
}

} // namespace engine
