/*
 * Writes errors and exceptions to the engine's log first, then passes the same text to a reporter
 * that can be replaced at run time. The mutex guards only the pointer to the reporter.
 */
#include "game/shell/dbg.h"

#include <memory>
#include <mutex>
#include <set>
#include <string>

namespace {

std::mutex reporterMutex;
std::shared_ptr<const Dbg::Reporter> reporter;

void report(std::string_view text) {
  // This copy keeps the reporter alive during the call, even if SetReporter replaces it meanwhile.
  // The call happens after the lock is released, so a slow reporter doesn't block other threads.
  std::shared_ptr<const Dbg::Reporter> current;
  {
    const std::lock_guard lock(reporterMutex);
    current = reporter;
  }
  if (current && *current) engine::guarded("the reporter", [&] { (*current)(text); });
}

} // namespace

void Dbg::LogError(std::string_view text) {
  engine::log(engine::Log::Error, text);
  report(text);
}

void Dbg::LogErrorOnce(std::string_view text) {
  static std::set<std::string, std::less<>> logged;
  if (logged.emplace(text).second) LogError(text);
}

void Dbg::LogException(std::exception_ptr error) {
  const std::string text = engine::describe(std::move(error));
  engine::log(engine::Log::Exception, text);
  report(text);
}

void Dbg::SetReporter(Reporter next) {
  const std::lock_guard lock(reporterMutex);
  reporter = std::make_shared<const Reporter>(std::move(next));
}
