// Internals of engine/async/task.h: running coroutines, the operations they wait for, and their results. Main thread
// only.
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

// A standard allocator that uses the block pool, for the results of coroutines.
template<class T> struct BlockAllocator {
  using value_type = T;
  BlockAllocator() = default;
  template<class U> BlockAllocator(const BlockAllocator<U>&) {}
  T* allocate(std::size_t n) { return static_cast<T*>(allocateBlock(n * sizeof(T))); }
  void deallocate(T* block, std::size_t n) { freeBlock(block, n * sizeof(T)); }
  template<class U> bool operator==(const BlockAllocator<U>&) const { return true; }
};

// A node or the head of an intrusive circular list. Unlinks itself when destroyed.
struct Link {
  Link* previous = this;
  Link* next = this;

  Link() = default;
  Link(const Link&) = delete;
  ~Link() { unlink(); }
  // Returns whether a node is in no list, or whether a list is empty.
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

// Waits for the result of a SharedState, which then unlinks the waiter and calls one of the two functions. Unlinking
// the waiter earlier ends the wait without a call.
struct Waiter : Link {
  virtual void onReady() = 0;
  virtual void onAbandoned() = 0; // there will never be a result

protected:
  ~Waiter() = default;
};

// The operation that a suspended coroutine waits for. After stopWaiting() it no longer resumes the coroutine.
struct WaitOperation {
  virtual void stopWaiting() = 0;

protected:
  ~WaitOperation() = default;
};

// The result of a task or a completion source, shared by all handles to it.
struct SharedState {
  enum class State : uint8_t { Pending, Done, Failed, Abandoned } state = State::Pending;
  bool errorSeen = false; // if still false when the state is destroyed, its error is logged
  int producers = 0;      // completion sources that can still set the result
  // References that exist only during finish(). They are ignored when deciding whether the last handle may move the
  // value out.
  int internalRefs = 0;
  std::exception_ptr error;
  const std::type_info* ownerType = nullptr;
  Link waiters;

  SharedState() = default;
  ~SharedState();
  bool finished() const { return state == State::Done || state == State::Failed; }
  // Resumes all waiters, in the order in which they began to wait. The caller must hold a reference to the state.
  void finish(State result);
  // Returns whether the completion source `source` is a local variable of the coroutine `waiting` and has copies
  // elsewhere. A waiting coroutine can't use its local source, so only the copies count as producers during the wait.
  // When the last copy is destroyed, the coroutine is abandoned, because it would wait forever.
  bool hasOtherProducers(const Job& waiting, const void* source) const;
  void addProducer() { ++producers; }
  void removeProducer();
};
template<class T> struct SharedStateOf : SharedState { std::optional<T> value; };
template<> struct SharedStateOf<void> : SharedState {};
template<class T> std::shared_ptr<SharedStateOf<T>> makeSharedState() {
  return std::allocate_shared<SharedStateOf<T>>(BlockAllocator<SharedStateOf<T>>{});
}

// A running coroutine. Base class of the promise types.
struct Job {
  std::coroutine_handle<> handle;
  std::shared_ptr<ScopeCore> scope;
  std::shared_ptr<const void> keepAlive; // the SharedTaskOwner whose member coroutine this is
  const std::type_info* ownerType = nullptr;
  WaitOperation* currentWait = nullptr; // null while running
  uint64_t startOrder = 0;              // position in the order in which all coroutines started
  bool ownerGone = false;
  bool abandoned = false;
  struct JobLink : Link {
    Job* job = nullptr;
  } scopeLink, ownerLink, abandonedLink;

  Job();
  Job(const Job&) = delete;
  static void* operator new(std::size_t size); // stores the frame's size in front of it
  static void operator delete(void* frame, std::size_t size);

  // Assigns the coroutine to its object: the first argument of a member coroutine is the object.
  template<class First> void setOwner(First& first);
  // Returns whether `p` points into this coroutine's frame, which holds its local variables.
  bool containsAddress(const void* p) const;

  // Called when the coroutine suspends. Returns false if it must not continue, because its scope or owner has ended.
  bool suspend(WaitOperation& wait);
  void resume();
  // Prevents the coroutine from ever resuming. It is unwound at the end of the frame, like all coroutines that await
  // it.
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
  ownerType = &typeid(Object);
  if constexpr (std::is_base_of_v<TaskOwner, Object>) addToOwner(*this, const_cast<Object&>(first));
  if constexpr (std::is_base_of_v<SharedTaskOwner, Object>) keepAlive = shareOwnership(first);
}

// The awaiter of a task or a completion source.
template<class T> struct Awaiter final : Waiter, WaitOperation {
  std::shared_ptr<SharedStateOf<T>> outcome;
  const void* source = nullptr; // the awaited CompletionSource, null for a task
  Job* job = nullptr;
  bool producerRemoved = false; // `source` doesn't count as a producer while its own coroutine waits

  explicit Awaiter(std::shared_ptr<SharedStateOf<T>> outcome, const void* source = nullptr)
      : outcome(std::move(outcome)), source(source) {}
  ~Awaiter() {
    if (producerRemoved) outcome->addProducer();
  }

  bool await_ready() const { return outcome && outcome->finished(); }
  template<class Promise> void await_suspend(std::coroutine_handle<Promise> handle) {
    job = &handle.promise();
    if (!job->suspend(*this)) return;
    if (!outcome || outcome->state == SharedState::State::Abandoned) return job->abandon();
    insertBefore(outcome->waiters);
    if (outcome->hasOtherProducers(*job, source)) {
      producerRemoved = true;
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

// The final awaiter. Destroys the coroutine with its locals first, then resumes the coroutines that await it.
struct FinalAwaiter {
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
    outcome->ownerType = ownerType;
    return Task<T>(outcome);
  }
  std::suspend_never initial_suspend() const noexcept { return {}; }
  FinalAwaiter final_suspend() const noexcept { return {}; }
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

// The awaiter of firstOf(), which waits for several tasks and completion sources. co_await returns the index of the
// first that finishes.
template<std::size_t N> class FirstOf final : WaitOperation {
public:
  template<class... Parts> explicit FirstOf(const Parts&... parts) : parts_{Part(parts)...} {}
  ~FirstOf() {
    for (Part& part : parts_)
      if (part.producerRemoved) part.outcome->addProducer();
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
      part.parent = this;
      if (part.outcome && part.outcome->state == SharedState::State::Pending) part.insertBefore(part.outcome->waiters);
      else part.onAbandoned();
    }
    for (Part& part : parts_)
      if (!part.alone() && part.outcome->hasOtherProducers(*job_, part.source)) {
        part.producerRemoved = true;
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
  // One of the awaited tasks or completion sources.
  struct Part final : Waiter {
    std::shared_ptr<SharedState> outcome;
    const void* source = nullptr;
    FirstOf* parent = nullptr;
    bool producerRemoved = false; // `source` doesn't count as a producer while its own coroutine waits

    template<class Awaited> explicit Part(const Awaited& awaited) : outcome(awaited.outcome()) {
      if constexpr (requires { awaited.drop(); }) source = &awaited;
    }
    void onReady() override {
      parent->first_ = static_cast<int>(this - parent->parts_.data());
      parent->stopWaiting();
      parent->job_->resume();
    }
    void onAbandoned() override {
      if (--parent->remaining_ == 0) parent->job_->abandon();
    }
  };
  void stopWaiting() override {
    for (Part& part : parts_) part.unlink();
  }

  std::array<Part, N> parts_;
  std::size_t remaining_ = N;
  int first_ = -1;
  Job* job_ = nullptr;
};

} // namespace async
} // namespace engine
