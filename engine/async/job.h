// The machinery below engine/async/task.h: running coroutines, what they wait for, and what is left of them.
// Everything here belongs to the main thread.
#pragma once

#include "engine/base/block_pool.h"

#include <array>
#include <coroutine>
#include <cstddef>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <typeinfo>
#include <utility>

namespace engine {

class TaskOwner;
struct SharedTaskOwner;
template<class T> class Task;

namespace async {

struct Job;
struct ScopeCore;

// For the results of coroutines.
template<class T> struct BlockAllocator {
  using value_type = T;
  BlockAllocator() = default;
  template<class U> BlockAllocator(const BlockAllocator<U>&) {}
  T* allocate(std::size_t n) { return static_cast<T*>(allocateBlock(n * sizeof(T))); }
  void deallocate(T* block, std::size_t n) { freeBlock(block, n * sizeof(T)); }
  template<class U> bool operator==(const BlockAllocator<U>&) const { return true; }
};

// A place in a ring of its kind; leaves the ring when it goes.
struct Link {
  Link* previous = this;
  Link* next = this;

  Link() = default;
  Link(const Link&) = delete;
  ~Link() { unlink(); }
  bool alone() const { return next == this; }
  void unlink() {
    previous->next = next;
    next->previous = previous;
    previous = next = this;
  }
  void insertBefore(Link& position) {
    unlink();
    previous = position.previous;
    next = &position;
    previous->next = this;
    position.previous = this;
  }
};

// Whoever waits for an outcome. Exactly one of the two is called, once, after it has left the outcome's list.
struct Waiter : Link {
  virtual void onReady() = 0;
  virtual void onAbandoned() = 0; // it will never be ready

protected:
  ~Waiter() = default;
};

// What a suspended job is waiting in; leaving it means that nothing there will resume the job.
struct WaitOperation {
  virtual void stopWaiting() = 0;

protected:
  ~WaitOperation() = default;
};

// The result of a task or a source, shared by all who know of it.
struct SharedState {
  enum class State : uint8_t { Pending, Done, Failed, Abandoned } state = State::Pending;
  bool errorSeen = false; // an error that nobody ever saw is logged
  int producers = 0;      // sources that could still set it
  int internalRefs = 0;   // holders inside the machinery, see Awaiter
  std::exception_ptr error;
  const std::type_info* ownerType = nullptr;
  Link waiters;

  SharedState() = default;
  ~SharedState();
  bool finished() const { return state == State::Done || state == State::Failed; }
  // Resumes all waiters, in the order of waiting. The caller holds the outcome.
  void finish(State result);
  // Is it up to copies of the awaited source to set it? The one in the waiting coroutine then does not count: the
  // coroutine is lost as soon as the copies are.
  bool hasOtherProducers(const Job& waiting, const void* source) const;
  void addProducer() { ++producers; }
  void removeProducer();
};
template<class T> struct SharedStateOf : SharedState { std::optional<T> value; };
template<> struct SharedStateOf<void> : SharedState {};
template<class T> std::shared_ptr<SharedStateOf<T>> makeSharedState() {
  return std::allocate_shared<SharedStateOf<T>>(BlockAllocator<SharedStateOf<T>>{});
}

// One running coroutine; its promise is one.
struct Job {
  std::coroutine_handle<> handle;
  std::shared_ptr<ScopeCore> scope;
  std::shared_ptr<const void> keepAlive; // the shared object whose member it is
  const std::type_info* name = nullptr;
  WaitOperation* currentWait = nullptr; // null while it runs
  uint64_t startOrder = 0;              // of the start
  bool ownerGone = false;
  bool abandoned = false;
  struct JobLink : Link {
    Job* job = nullptr;
  } scopeLink, ownerLink, abandonedLink;

  Job();
  Job(const Job&) = delete;
  static void* operator new(std::size_t size); // notes the size before the frame
  static void operator delete(void* frame, std::size_t size);

  // Whose coroutine is it? The first argument of a member coroutine is its object.
  template<class First> void setOwner(First& first);
  bool containsAddress(const void* p) const; // among its locals

  // Called when it suspends; false when it may never go on, because its scope or owner has ended.
  bool suspend(WaitOperation& wait);
  void resume();
  // No further statement of it runs; its locals go at the end of the frame, and so does whoever awaits it.
  void abandon();
  void unwind();
  virtual void abandonOutcome() = 0;

protected:
  ~Job() = default;
};
void addToOwner(Job& job, TaskOwner& owner);

std::shared_ptr<const void> shareOwnership(const SharedTaskOwner& object);

template<class First> void Job::setOwner(First& first) {
  using Object = std::remove_const_t<First>;
  name = &typeid(Object);
  if constexpr (std::is_base_of_v<TaskOwner, Object>) addToOwner(*this, const_cast<Object&>(first));
  if constexpr (std::is_base_of_v<SharedTaskOwner, Object>) keepAlive = shareOwnership(first);
}

// co_await on a task or source.
template<class T> struct Awaiter final : Waiter, WaitOperation {
  std::shared_ptr<SharedStateOf<T>> outcome;
  const void* source = nullptr; // the source object that is awaited
  Job* job = nullptr;
  bool released = false;

  explicit Awaiter(std::shared_ptr<SharedStateOf<T>> of, const void* source = nullptr)
      : outcome(std::move(of)), source(source) {}
  ~Awaiter() {
    if (released) outcome->addProducer();
  }

  bool await_ready() const { return outcome && outcome->finished(); }
  template<class Promise> void await_suspend(std::coroutine_handle<Promise> handle) {
    job = &handle.promise();
    if (!job->suspend(*this)) return;
    if (!outcome || outcome->state == SharedState::State::Abandoned) return job->abandon();
    insertBefore(outcome->waiters);
    if (outcome->hasOtherProducers(*job, source)) {
      released = true;
      const auto held = outcome;
      held->removeProducer();
    }
  }
  T await_resume() {
    outcome->errorSeen = true;
    if (outcome->error) std::rethrow_exception(outcome->error);
    if constexpr (!std::is_void_v<T>) {
      if constexpr (std::is_copy_constructible_v<T>)
        if (outcome.use_count() - outcome->internalRefs > 1) return *outcome->value;
      return std::move(*outcome->value);
    }
  }
  void onReady() override { job->resume(); }
  void onAbandoned() override { job->abandon(); }
  void stopWaiting() override { unlink(); }
};

// The end of a coroutine: its locals and memory go first, then whoever awaits it goes on.
struct End {
  bool await_ready() noexcept { return false; }
  template<class P> void await_suspend(std::coroutine_handle<P> handle) noexcept {
    const auto outcome = std::move(handle.promise().outcome);
    handle.destroy();
    ++outcome->internalRefs;
    outcome->finish(outcome->error ? SharedState::State::Failed : SharedState::State::Done);
    --outcome->internalRefs;
  }
  void await_resume() noexcept {}
};

template<class T> struct PromiseBase : Job {
  std::shared_ptr<SharedStateOf<T>> outcome = makeSharedState<T>();

  Task<T> get_return_object() {
    outcome->ownerType = name;
    return Task<T>(outcome);
  }
  std::suspend_never initial_suspend() const noexcept { return {}; }
  End final_suspend() const noexcept { return {}; }
  void unhandled_exception() { outcome->error = std::current_exception(); }
  void abandonOutcome() override {
    const auto held = outcome;
    held->finish(SharedState::State::Abandoned);
  }
};
template<class T> struct Promise final : PromiseBase<T> {
  Promise() { this->handle = std::coroutine_handle<Promise>::from_promise(*this); }
  template<class First, class... Rest> explicit Promise(First& first, Rest&...) : Promise() { this->setOwner(first); }
  template<class V> void return_value(V&& value) { this->outcome->value.emplace(std::forward<V>(value)); }
};
template<> struct Promise<void> final : PromiseBase<void> {
  Promise() { handle = std::coroutine_handle<Promise>::from_promise(*this); }
  template<class First, class... Rest> explicit Promise(First& first, Rest&...) : Promise() { setOwner(first); }
  void return_void() {}
};

// co_await on several tasks and sources: the place of the first that ends.
template<std::size_t N> class FirstOf final : WaitOperation {
public:
  template<class... Parts> explicit FirstOf(const Parts&... parts) : parts_{Part(parts)...} {}
  ~FirstOf() {
    for (Part& part : parts_)
      if (part.released) part.outcome->addProducer();
  }

  bool await_ready() {
    for (std::size_t i = 0; i < N && first_ < 0; ++i)
      if (parts_[i].outcome && parts_[i].outcome->finished()) first_ = static_cast<int>(i);
    return first_ >= 0;
  }
  template<class P> void await_suspend(std::coroutine_handle<P> handle) {
    job_ = &handle.promise();
    if (!job_->suspend(*this)) return;
    for (Part& part : parts_) {
      part.all = this;
      if (part.outcome && part.outcome->state == SharedState::State::Pending) part.insertBefore(part.outcome->waiters);
      else part.onAbandoned();
    }
    for (Part& part : parts_)
      if (!part.alone() && part.outcome->hasOtherProducers(*job_, part.source)) {
        part.released = true;
        part.outcome->removeProducer();
      }
  }
  int await_resume() {
    SharedState& outcome = *parts_[static_cast<std::size_t>(first_)].outcome;
    if (outcome.error) {
      outcome.errorSeen = true;
      std::rethrow_exception(outcome.error);
    }
    return first_;
  }

private:
  struct Part final : Waiter {
    std::shared_ptr<SharedState> outcome;
    const void* source = nullptr;
    FirstOf* all = nullptr;
    bool released = false;

    template<class Awaited> explicit Part(const Awaited& awaited) : outcome(awaited.outcome()) {
      if constexpr (requires { awaited.drop(); }) source = &awaited;
    }
    void onReady() override {
      all->first_ = static_cast<int>(this - all->parts_.data());
      all->stopWaiting();
      all->job_->resume();
    }
    void onAbandoned() override {
      if (--all->open_ == 0) all->job_->abandon();
    }
  };
  void stopWaiting() override {
    for (Part& part : parts_) part.unlink();
  }

  std::array<Part, N> parts_;
  std::size_t open_ = N;
  int first_ = -1;
  Job* job_ = nullptr;
};

} // namespace async
} // namespace engine
