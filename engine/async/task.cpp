/*
 * Suspends coroutines, resumes them once their wait is due, and takes them down when their scope
 * or owner ends. A Wait registers through Job::suspend and enters one of four heaps; resumeWaits
 * gathers what is due and resumes each job through Wait::end. Ending has two steps: abandon()
 * stops the wait and queues the job, and unwindAbandoned() later destroys the queued frames,
 * though endTasks() destroys them at once. The clock, current scope, heaps and queue are
 * process-wide and unlocked; just the posted calls have a mutex. beginFrame must precede
 * resumeWaits, because due times are compared with the clock it advances.
 */
#include "engine/async/task.h"

#include "engine/base/log.h"

#include <algorithm>
#include <functional>
#include <mutex>
#include <new>
#include <vector>

namespace engine {
namespace async {

// ---- Results

SharedState::~SharedState() {
  if (state == State::Failed && !errorSeen) logException(ownerType ? typeName(*ownerType) : "a task", error);
}

void SharedState::finish(State result) {
  state = result;
  // Starts again from the head each time and unlinks before calling, because a callback may resume
  // a coroutine that destroys this waiter or others in the list.
  while (!waiters.alone()) {
    auto& waiter = static_cast<Waiter&>(*waiters.next);
    waiter.unlink();
    if (result == State::Abandoned) waiter.onAbandoned();
    else waiter.onReady();
  }
}

bool SharedState::hasOtherProducers(const Job& waiting, const void* source) const {
  return source && producers > 1 && waiting.containsAddress(source);
}

// Losing the last producer matters only while the result is pending; a state that is already
// finished stays as it is.
void SharedState::removeProducer() {
  if (--producers == 0 && state == State::Pending) finish(State::Abandoned);
}

// ---- Scopes

struct ScopeCore {
  struct ScopeLink : Link {
    ScopeCore* core = nullptr;
  };
  // A child keeps its parent alive, while the parent reaches its children only through their
  // links.
  std::shared_ptr<ScopeCore> parent;
  ScopeLink parentLink;
  Link children; // list of ScopeLinks
  Link jobs;     // list of JobLinks, oldest first
  bool ended = false;
};

namespace {
std::shared_ptr<ScopeCore>& processScope() {
  // Allocated and never freed, so it stays usable while other static objects are destroyed at
  // exit.
  static auto& scope = *new std::shared_ptr<ScopeCore>(std::make_shared<ScopeCore>());
  return scope;
}
std::shared_ptr<ScopeCore>& currentScope() {
  static auto& scope = *new std::shared_ptr<ScopeCore>(processScope());
  return scope;
}

void markEnded(ScopeCore& scope, std::vector<Job*>& waiting) {
  scope.ended = true;
  for (Link* link = scope.children.next; link != &scope.children; link = link->next)
    markEnded(*static_cast<ScopeCore::ScopeLink*>(link)->core, waiting);
  for (Link* link = scope.jobs.next; link != &scope.jobs; link = link->next) {
    Job* job = static_cast<Job::JobLink*>(link)->job;
    // A job without a wait is running at this moment and cannot be abandoned here. Its next
    // suspend() sees `ended` and abandons it then.
    if (job->currentWait) waiting.push_back(job);
  }
}
} // namespace

InScope::InScope(std::shared_ptr<ScopeCore> scope) : previous_(std::exchange(currentScope(), std::move(scope))) {}
InScope::~InScope() { currentScope() = std::move(previous_); }

// ---- Coroutines

namespace {
uint64_t jobsStarted = 0;
Link& abandonedJobs() { // sorted by start, newest first
  static auto& jobs = *new Link;
  return jobs;
}
} // namespace

// Bytes in front of each coroutine frame, which store the frame's size and keep the frame aligned.
constexpr std::size_t kFrameHeader = alignof(std::max_align_t);

void* Job::operator new(std::size_t size) {
  auto* block = static_cast<std::byte*>(allocateBlock(size + kFrameHeader));
  // The size goes to the start of the block, where containsAddress() reads it. With a 16-byte
  // header, a 200-byte frame takes a 216-byte block.
  new (block) std::size_t(size);
  return block + kFrameHeader;
}
void Job::operator delete(void* frame, std::size_t size) {
  freeBlock(static_cast<std::byte*>(frame) - kFrameHeader, size + kFrameHeader);
}
bool Job::containsAddress(const void* p) const {
  const auto* frame = static_cast<const std::byte*>(handle.address());
  const std::size_t size = *std::launder(reinterpret_cast<const std::size_t*>(frame - kFrameHeader));
  // std::less_equal orders unrelated pointers, which the built-in operator does not guarantee. The
  // range is half-open: the address just past the frame is outside.
  const std::less_equal<const void*> lessEqual;
  return lessEqual(frame, p) && !lessEqual(frame + size, p);
}

Job::Job() : scope(currentScope()), startOrder(++jobsStarted) {
  // Three separate links let a job be in the lists of its scope, its owner and the abandoned jobs
  // at the same time.
  scopeLink.job = ownerLink.job = abandonedLink.job = this;
  scopeLink.insertBefore(scope->jobs);
}

// Returns false if the job was abandoned instead; the caller must then not register the wait.
// currentWait is set first because abandon() takes it from there.
bool Job::suspend(WaitOperation& wait) {
  currentWait = &wait;
  if (!scope->ended && !ownerGone) return true;
  abandon();
  return false;
}

void Job::resume() {
  // Coroutines started after the wait join this job's scope, not that of whoever resumed it.
  const InScope scopeGuard(scope);
  currentWait = nullptr;
  handle.resume();
}

// Needs a current wait unless the job is already abandoned. The frame stays intact until unwind().
void Job::abandon() {
  if (abandoned) return;
  abandoned = true;
  std::exchange(currentWait, nullptr)->stopWaiting();
  // Unwinds the newest coroutine first, because it may use locals of the one that started it.
  Link* position = &abandonedJobs();
  // Searches from the oldest end. Inserting start order 6 into 9, 4 passes 4 and stops at 9,
  // giving 9, 6, 4.
  while (position->previous != &abandonedJobs() &&
         static_cast<JobLink*>(position->previous)->job->startOrder < startOrder)
    position = position->previous;
  abandonedLink.insertBefore(*position);
  abandonOutcome();
}

void Job::unwind() {
  const InScope scopeGuard(scope);
  abandonedLink.unlink();
  // Destroys this Job too, since it is part of the frame, so no member may be used afterwards. The
  // guard has its own reference to the scope.
  handle.destroy();
}

std::shared_ptr<const void> shareOwnership(const SharedTaskOwner& object) { return object.weak_from_this().lock(); }

void addToOwner(Job& job, TaskOwner& owner) { job.ownerLink.insertBefore(owner.tasks_); }

Task<> delay(float seconds, Clock clock, CancelToken stop) {
  co_await Wait(clock == Clock::Game ? Wait::Kind::Game : Wait::Kind::Real, seconds, stop);
}

} // namespace async

using async::Job;

// Goes from the newest job to the oldest. Waiting and already abandoned jobs are destroyed here; a
// job that is running cannot be, so ownerGone makes its next suspend() abandon it.
void TaskOwner::endTasks() {
  while (!tasks_.alone()) {
    auto& link = static_cast<Job::JobLink&>(*tasks_.previous);
    Job& job = *link.job;
    link.unlink();
    if (job.currentWait) job.abandon();
    if (job.abandoned) job.unwind();
    else job.ownerGone = true;
  }
}

Scope::Scope() : core_(std::make_shared<async::ScopeCore>()) {
  core_->parent = async::currentScope();
  // A scope created inside an ended one is ended from the start, so its coroutines are abandoned
  // at their first wait.
  core_->ended = core_->parent->ended;
  core_->parentLink.core = core_.get();
  core_->parentLink.insertBefore(core_->parent->children);
}
Scope Scope::process() { return Scope(async::processScope()); }
Scope Scope::current() { return Scope(async::currentScope()); }

void Scope::end() const {
  std::vector<Job*> waiting;
  async::markEnded(*core_, waiting);
  // The jobs come from several scopes, each listed oldest first, so they are put in one order,
  // newest first, before any is abandoned.
  std::sort(waiting.begin(), waiting.end(), [](const Job* a, const Job* b) { return a->startOrder > b->startOrder; });
  for (Job* job : waiting) job->abandon();
}
bool Scope::ended() const { return core_->ended; }

// ---- Waits

namespace {
FrameTime now;

// Largest rounding error of summed frame times, in seconds.
constexpr double kRounding = 1e-5;
} // namespace

// A binary heap of waits, the earliest on top. Each wait knows its index in the heap.
struct WaitList {
  struct Entry {
    // Seconds on the game or real clock, or a frame number for Frames and Condition.
    double due;
    Wait* wait;
  };
  std::vector<Entry> entries;

  static WaitList& of(Wait::Kind kind) {
    static WaitList* const lists = new WaitList[4];
    return lists[static_cast<int>(kind)];
  }
  // Both sift functions store entries through this, which keeps index_ correct for stopWaiting().
  void put(std::size_t index, Entry entry) {
    entries[index] = entry;
    entry.wait->index_ = static_cast<uint32_t>(index);
  }
  void add(Entry entry) {
    entries.push_back(entry);
    siftUp(entries.size() - 1, entry);
  }
  void remove(std::size_t index) {
    const Entry last = entries.back();
    entries.pop_back();
    if (index == entries.size()) return;
    // The last entry may come from another branch and be earlier than the parent of the gap. In 1,
    // 10, 2, 11, 12, 3, removing 11 puts 3 below 10, so it must rise.
    if (index > 0 && last.due < entries[(index - 1) / 2].due) siftUp(index, last);
    else siftDown(index, last);
  }
  void siftUp(std::size_t index, Entry entry) {
    for (; index > 0 && entry.due < entries[(index - 1) / 2].due; index = (index - 1) / 2)
      put(index, entries[(index - 1) / 2]);
    put(index, entry);
  }
  void siftDown(std::size_t index, Entry entry) {
    for (std::size_t child; (child = index * 2 + 1) < entries.size(); index = child) {
      if (child + 1 < entries.size() && entries[child + 1].due < entries[child].due) ++child;
      if (entries[child].due >= entry.due) break;
      put(index, entries[child]);
    }
    put(index, entry);
  }

  // Waits that are due in this frame, in the order in which they began. A wait that was stopped meanwhile is replaced
  // by null.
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
  static uint64_t lastOrder = 0;
  job_ = &job;
  if (!job.suspend(*this)) return;
  order_ = ++lastOrder;
  if (async::SharedState* token = token_.outcome()) cancelListener_.insertBefore(token->waiters);
  // A wait never ends in the frame in which it began, not even a wait of 0 seconds.
  const double nextFrame = static_cast<double>(now.frameNumber + 1);
  // In frame 10, frames(3) ends in frame 13 and frames(0) in frame 11. Times up to kRounding
  // become frame waits, because resumeDue() looks that far ahead and would end them in the current
  // frame.
  if (kind_ == Kind::Frames) length_ = std::max(nextFrame, static_cast<double>(now.frameNumber) + length_);
  else if (kind_ == Kind::Condition) length_ = nextFrame;
  else if (length_ > kRounding) length_ += kind_ == Kind::Game ? now.game : now.real;
  else kind_ = Kind::Frames, length_ = nextFrame;
  state_ = State::Listed;
  WaitList::of(kind_).add({length_, this});
}

void Wait::stopWaiting() {
  if (state_ == State::Listed) WaitList::of(kind_).remove(index_);
  // The slot is cleared, not erased, so the indices of the other due waits stay valid while
  // resumeDue() walks the list.
  if (state_ == State::Due) WaitList::due()[index_] = nullptr;
  state_ = State::Free;
  cancelListener_.unlink();
}

void Wait::end() {
  // Must come before resuming, which may destroy this wait along with the coroutine's temporaries.
  stopWaiting();
  job_->resume();
}

void WaitList::resumeDue() {
  auto& list = due();
  const double frame = static_cast<double>(now.frameNumber);
  of(Wait::Kind::Game).collect(now.game + kRounding);
  of(Wait::Kind::Real).collect(now.real + kRounding);
  of(Wait::Kind::Frames).collect(frame);
  of(Wait::Kind::Condition).collect(frame);
  std::sort(list.begin(), list.end(), [](const Wait* a, const Wait* b) { return a->order_ < b->order_; });
  // From here index_ means the position in this list, no longer the one in a heap.
  for (std::size_t i = 0; i < list.size(); ++i) list[i]->index_ = static_cast<uint32_t>(i);
  for (std::size_t i = 0; i < list.size(); ++i) {
    Wait* wait = list[i];
    if (!wait) continue;
    const bool fulfilled = wait->fulfilled();
    if (!list[i]) continue; // the condition has stopped its own wait
    if (fulfilled) {
      wait->end();
    } else {
      // An unfulfilled condition is listed for the next frame. It keeps its order_, and so its
      // place among the waits due then.
      wait->state_ = Wait::State::Listed;
      of(Wait::Kind::Condition).add({frame + 1, wait});
    }
  }
  list.clear();
}

// ---- Posted and delayed calls

namespace {
struct PostedCalls {
  std::mutex mutex;
  std::vector<Handler<>> calls;
  bool quitting = false;
};
PostedCalls& posted() {
  static auto& calls = *new PostedCalls;
  return calls;
}
std::vector<void (*)()>& resumeHandlers() {
  static auto& handlers = *new std::vector<void (*)()>;
  return handlers;
}
} // namespace

void post(Handler<> fn) {
  const std::lock_guard lock(posted().mutex);
  // Checked under the same lock that beginQuitting() holds while clearing, so no call can slip in
  // after the clearing.
  if (!posted().quitting) posted().calls.push_back(std::move(fn));
}

void beginQuitting() {
  const std::lock_guard lock(posted().mutex);
  posted().quitting = true;
  posted().calls.clear();
}

void onResumeWaits(void (*fn)()) { resumeHandlers().push_back(fn); }

Task<> callLater(float seconds, Clock clock, Handler<> fn) {
  co_await async::delay(seconds, clock, CancelToken::never());
  fn();
}

Task<bool> withTimeout(Task<> task, float seconds, Clock clock) {
  const CancelToken stop;
  const Task<> timeout = async::delay(seconds, clock, stop);
  const bool inTime = co_await firstOf(task, timeout) == 0;
  // If the task won, this ends the delay now instead of leaving it to wait out its time.
  stop.cancel();
  co_return inTime;
}

// ---- For the frame loop

const FrameTime& frameTime() { return now; }

void beginFrame(float realStep, float gameStep) {
  ++now.frameNumber;
  now.realStep = realStep;
  now.gameStep = gameStep;
  now.real += realStep;
  now.game += gameStep;
}

void resumeWaits() {
  std::vector<Handler<>> calls;
  {
    const std::lock_guard lock(posted().mutex);
    // Takes the calls out so that they run without the lock. A call may therefore post another,
    // which runs in the next resumeWaits().
    calls.swap(posted().calls);
  }
  for (const auto& call : calls) guarded("a posted call", [&] { Scope::process().start(call); });
  // Uses an index and rereads the size, because a handler may register another and make the vector
  // reallocate.
  for (std::size_t i = 0; i < resumeHandlers().size(); ++i) resumeHandlers()[i]();
  WaitList::resumeDue();
}

bool unwindAbandoned() {
  async::Link& abandoned = async::abandonedJobs();
  const bool hadAny = !abandoned.alone();
  while (!abandoned.alone()) static_cast<Job::JobLink*>(abandoned.next)->job->unwind();
  return hadAny;
}

} // namespace engine
