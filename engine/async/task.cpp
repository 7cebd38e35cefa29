// Running, suspending and unwinding coroutines, and the list of waits that the frame loop steps.
#include "engine/async/task.h"

#include "engine/base/log.h"

#include <algorithm>
#include <functional>
#include <mutex>
#include <new>
#include <vector>

namespace engine {
namespace async {

// ---- outcomes ----

Outcome::~Outcome() {
  if (state == State::Failed && !seen) logException(maker ? typeName(*maker) : "a task", error);
}

void Outcome::finish(State how) {
  state = how;
  while (!waiters.alone()) {
    auto& waiter = static_cast<Waiter&>(*waiters.next);
    waiter.leave();
    if (how == State::Lost) waiter.lost();
    else waiter.ready();
  }
}

bool Outcome::setByOthers(const Job& waiting, const void* source) const {
  return source && makers > 1 && waiting.holds(source);
}

void Outcome::dropMaker() {
  if (--makers == 0 && state == State::Open) finish(State::Lost);
}

// ---- scopes ----

struct ScopeCore {
  struct Place : Link {
    ScopeCore* core = nullptr;
  };
  std::shared_ptr<ScopeCore> outer;
  Place inOuter;
  Link inner; // Places
  Link jobs;  // Memberships, oldest first
  bool ended = false;
};

namespace {
std::shared_ptr<ScopeCore>& processScope() {
  static auto& scope = *new std::shared_ptr<ScopeCore>(std::make_shared<ScopeCore>());
  return scope;
}
std::shared_ptr<ScopeCore>& currentScope() {
  static auto& scope = *new std::shared_ptr<ScopeCore>(processScope());
  return scope;
}

void endAll(ScopeCore& scope, std::vector<Job*>& waiting) {
  scope.ended = true;
  for (Link* place = scope.inner.next; place != &scope.inner; place = place->next)
    endAll(*static_cast<ScopeCore::Place*>(place)->core, waiting);
  for (Link* place = scope.jobs.next; place != &scope.jobs; place = place->next) {
    Job* job = static_cast<Job::Membership*>(place)->job;
    if (job->waiting) waiting.push_back(job);
  }
}
} // namespace

InScope::InScope(std::shared_ptr<ScopeCore> scope) : before_(std::exchange(currentScope(), std::move(scope))) {}
InScope::~InScope() { currentScope() = std::move(before_); }

// ---- jobs ----

namespace {
uint64_t jobsStarted = 0;
Link& lostJobs() { // newest first
  static auto& jobs = *new Link;
  return jobs;
}
} // namespace

constexpr std::size_t kBefore = alignof(std::max_align_t); // room for the size, and the frame stays aligned

void* Job::operator new(std::size_t size) {
  auto* block = static_cast<std::byte*>(takeBlock(size + kBefore));
  new (block) std::size_t(size);
  return block + kBefore;
}
void Job::operator delete(void* frame, std::size_t size) {
  giveBlock(static_cast<std::byte*>(frame) - kBefore, size + kBefore);
}
bool Job::holds(const void* p) const {
  const auto* frame = static_cast<const std::byte*>(handle.address());
  const std::size_t size = *std::launder(reinterpret_cast<const std::size_t*>(frame - kBefore));
  const std::less_equal<const void*> notAfter;
  return notAfter(frame, p) && !notAfter(frame + size, p);
}

Job::Job() : scope(currentScope()), order(++jobsStarted) {
  inScope.job = ofOwner.job = lostPlace.job = this;
  inScope.enterBefore(scope->jobs);
}

bool Job::suspend(Waiting& in) {
  waiting = &in;
  if (!scope->ended && !ownerGone) return true;
  doom();
  return false;
}

void Job::resume() {
  const InScope here(scope);
  waiting = nullptr;
  handle.resume();
}

void Job::doom() {
  if (doomed) return;
  doomed = true;
  std::exchange(waiting, nullptr)->stopWaiting();
  // What was started last goes first: it may use locals of what started it.
  Link* place = &lostJobs();
  while (place->previous != &lostJobs() && static_cast<Membership*>(place->previous)->job->order < order)
    place = place->previous;
  lostPlace.enterBefore(*place);
  loseOutcome();
}

void Job::unwind() {
  const InScope here(scope);
  lostPlace.leave();
  handle.destroy();
}

std::shared_ptr<const void> keepShared(const Shared& object) { return object.weak_from_this().lock(); }

void joinOwner(Job& job, TaskOwner& owner) { job.ofOwner.enterBefore(owner.tasks_); }

Task<> limit(float seconds, Clock clock, Cancel stop) {
  co_await Wait(clock == Clock::Game ? Wait::Kind::Game : Wait::Kind::Real, seconds, stop);
}

} // namespace async

using async::Job;

void TaskOwner::endTasks() {
  while (!tasks_.alone()) {
    auto& place = static_cast<Job::Membership&>(*tasks_.previous);
    Job& job = *place.job;
    place.leave();
    if (job.waiting) job.doom();
    if (job.doomed) job.unwind();
    else job.ownerGone = true;
  }
}

Scope::Scope() : core_(std::make_shared<async::ScopeCore>()) {
  core_->outer = async::currentScope();
  core_->ended = core_->outer->ended;
  core_->inOuter.core = core_.get();
  core_->inOuter.enterBefore(core_->outer->inner);
}
Scope Scope::process() { return Scope(async::processScope()); }
Scope Scope::current() { return Scope(async::currentScope()); }

void Scope::end() const {
  std::vector<Job*> waiting;
  async::endAll(*core_, waiting);
  std::sort(waiting.begin(), waiting.end(), [](const Job* a, const Job* b) { return a->order > b->order; });
  for (Job* job : waiting) job->doom();
}
bool Scope::ended() const { return core_->ended; }

// ---- waits ----

namespace {
FrameTime now;

// Sums of float steps miss the round number by this much at most.
constexpr double kRounding = 1e-5;
} // namespace

// Waits by the time at which they are due, the earliest on top; each knows its place.
struct WaitList {
  struct Entry {
    double due;
    Wait* wait;
  };
  std::vector<Entry> entries;

  static WaitList& of(Wait::Kind kind) {
    static WaitList* const lists = new WaitList[4];
    return lists[static_cast<int>(kind)];
  }
  void put(std::size_t place, Entry entry) {
    entries[place] = entry;
    entry.wait->place_ = static_cast<uint32_t>(place);
  }
  void add(Entry entry) {
    entries.push_back(entry);
    rise(entries.size() - 1, entry);
  }
  void remove(std::size_t place) {
    const Entry last = entries.back();
    entries.pop_back();
    if (place == entries.size()) return;
    if (place > 0 && last.due < entries[(place - 1) / 2].due) rise(place, last);
    else sink(place, last);
  }
  void rise(std::size_t place, Entry entry) {
    for (; place > 0 && entry.due < entries[(place - 1) / 2].due; place = (place - 1) / 2)
      put(place, entries[(place - 1) / 2]);
    put(place, entry);
  }
  void sink(std::size_t place, Entry entry) {
    for (std::size_t child; (child = place * 2 + 1) < entries.size(); place = child) {
      if (child + 1 < entries.size() && entries[child + 1].due < entries[child].due) ++child;
      if (entries[child].due >= entry.due) break;
      put(place, entries[child]);
    }
    put(place, entry);
  }

  // The waits that are looked at in this step, in the order of asking; null when one has gone meanwhile.
  static std::vector<Wait*>& due() {
    static auto& list = *new std::vector<Wait*>;
    return list;
  }
  void collect(double until) {
    while (!entries.empty() && entries[0].due <= until) {
      Wait* wait = entries[0].wait;
      remove(0);
      wait->state_ = Wait::State::Due;
      due().push_back(wait);
    }
  }
  static void resumeDue();
};

void Wait::begin(Job& job) {
  static uint64_t asked = 0;
  job_ = &job;
  if (!job.suspend(*this)) return;
  order_ = ++asked;
  if (async::Outcome* token = token_.outcome()) stop_.enterBefore(token->waiters);
  // Never in the same frame, also for 0.
  const double next = static_cast<double>(now.number + 1);
  if (kind_ == Kind::Frames) length_ = std::max(next, static_cast<double>(now.number) + length_);
  else if (kind_ == Kind::Condition) length_ = next;
  else if (length_ > kRounding) length_ += kind_ == Kind::Game ? now.game : now.real;
  else kind_ = Kind::Frames, length_ = next;
  state_ = State::Listed;
  WaitList::of(kind_).add({length_, this});
}

void Wait::stopWaiting() {
  if (state_ == State::Listed) WaitList::of(kind_).remove(place_);
  if (state_ == State::Due) WaitList::due()[place_] = nullptr;
  state_ = State::Free;
  stop_.leave();
}

void Wait::end() {
  stopWaiting();
  job_->resume();
}

void WaitList::resumeDue() {
  auto& list = due();
  const double frame = static_cast<double>(now.number);
  of(Wait::Kind::Game).collect(now.game + kRounding);
  of(Wait::Kind::Real).collect(now.real + kRounding);
  of(Wait::Kind::Frames).collect(frame);
  of(Wait::Kind::Condition).collect(frame);
  std::sort(list.begin(), list.end(), [](const Wait* a, const Wait* b) { return a->order_ < b->order_; });
  for (std::size_t i = 0; i < list.size(); ++i) list[i]->place_ = static_cast<uint32_t>(i);
  for (std::size_t i = 0; i < list.size(); ++i) {
    Wait* wait = list[i];
    if (!wait) continue;
    const bool fulfilled = wait->fulfilled();
    if (!list[i]) continue; // the condition ended its own wait
    if (fulfilled) {
      wait->end();
    } else {
      wait->state_ = Wait::State::Listed;
      of(Wait::Kind::Condition).add({frame + 1, wait});
    }
  }
  list.clear();
}

// ---- calls ----

namespace {
struct Posted {
  std::mutex mutex;
  std::vector<Handler<>> calls;
  bool quitting = false;
};
Posted& posted() {
  static auto& box = *new Posted;
  return box;
}
std::vector<void (*)()>& waitSteps() {
  static auto& steps = *new std::vector<void (*)()>;
  return steps;
}
} // namespace

void post(Handler<> fn) {
  const std::lock_guard lock(posted().mutex);
  if (!posted().quitting) posted().calls.push_back(std::move(fn));
}

void beginQuitting() {
  const std::lock_guard lock(posted().mutex);
  posted().quitting = true;
  posted().calls.clear();
}

void eachWaitStep(void (*fn)()) { waitSteps().push_back(fn); }

Task<> later(float seconds, Clock clock, Handler<> fn) {
  co_await async::limit(seconds, clock, Cancel::never());
  fn();
}

Task<bool> within(Task<> task, float seconds, Clock clock) {
  const Cancel stop;
  const Task<> limit = async::limit(seconds, clock, stop);
  const bool ended = co_await firstOf(task, limit) == 0;
  stop.cancel();
  co_return ended;
}

// ---- the frame loop's side ----

const FrameTime& frameTime() { return now; }

void beginFrame(float realStep, float gameStep) {
  ++now.number;
  now.realStep = realStep;
  now.gameStep = gameStep;
  now.real += realStep;
  now.game += gameStep;
}

void resumeWaits() {
  std::vector<Handler<>> calls;
  {
    const std::lock_guard lock(posted().mutex);
    calls.swap(posted().calls);
  }
  for (const auto& call : calls) guarded("a posted call", [&] { Scope::process().start(call); });
  for (std::size_t i = 0; i < waitSteps().size(); ++i) waitSteps()[i]();
  WaitList::resumeDue();
}

bool unwindLost() {
  async::Link& lost = async::lostJobs();
  const bool any = !lost.alone();
  while (!lost.alone()) static_cast<Job::Membership*>(lost.next)->job->unwind();
  return any;
}

} // namespace engine
