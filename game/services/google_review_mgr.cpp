/*
 * Requests the store's review flow and launches it, keeping one request at a time in a static
 * scope.
 */
#include "game/services/google_review_mgr.h"

#include "engine/async/task.h"
#include "game/services/ports.h"

using namespace engine;

namespace {

Task<> review(std::function<void(bool)> callback) {
  // The copy keeps the port alive during the wait. Without a port, the empty result makes the
  // callback receive false.
  const std::shared_ptr<ReviewFlow> flow = Ports::Review;
  const Result<std::string> info = flow ? co_await flow->request() : Result<std::string>();
  if (info && !info.value->empty()) flow->launch(*info.value);
  callback(info && !info.value->empty());
}

} // namespace

void GoogleReviewMgr::Review(std::function<void(bool)> callback) {
  static Scope request;
  request.end();
  request = Scope::process().start([] { return Scope(); });
  request.start([&] { return review(std::move(callback)); });
}
