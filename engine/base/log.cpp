/*
 * Filters log lines and hands them to stderr and the registered sinks. log() adds the thread's
 * LogContext to everything above Info, then lineToWrite looks the result up in a history of recent
 * lines and either passes it on or just counts it. One mutex guards the settings, sinks and
 * history, and is held while the sinks run. Exceptions are turned into text first and then take
 * the same path.
 */
#include "engine/base/log.h"

#include "engine/base/log_context.h"

#include <cxxabi.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <utility>

namespace engine {

namespace {

using Time = std::chrono::steady_clock::time_point;

struct LineHistory {
  Time lastWritten;
  long suppressed = 0; // repetitions of the line that were not written since then
};

struct State {
  std::mutex mutex;
  std::map<int, LogSink> sinks;
  int lastSink = 0;
  bool console = true;
  std::unordered_map<std::string, LineHistory> lines;
};
State& state() {
  // Never deleted, so that destructors of static objects can still log while the program exits.
  static auto& s = *new State;
  return s;
}

constexpr std::size_t kMaxLines = 512; // number of different lines whose history is kept

const char* prefix(Log level) {
  constexpr const char* prefixes[] = {"", "warning: ", "error: ", "exception: "};
  return prefixes[static_cast<int>(level)];
}

// Returns the line to write, or an empty string if the same text was written less than a second ago.
std::string lineToWrite(State& s, Log level, std::string_view text) {
  const Time now = std::chrono::steady_clock::now();
  // The level is part of the key, so the same text as a warning and as an error is counted
  // separately.
  std::string key(1, static_cast<char>('0' + static_cast<int>(level)));
  key += text;
  // Only lines idle for a second or more are dropped, because younger ones are still needed to
  // hold back repetitions. Until then the map may exceed the limit.
  if (s.lines.size() >= kMaxLines && !s.lines.contains(key))
    std::erase_if(s.lines, [&](const auto& line) { return now - line.second.lastWritten >= std::chrono::seconds(1); });
  const auto [line, isNew] = s.lines.try_emplace(std::move(key), LineHistory{now});
  if (isNew) return std::string(text);
  if (now - line->second.lastWritten < std::chrono::seconds(1)) {
    ++line->second.suppressed;
    return {};
  }
  // Adds 1 for the present line. If a line is written at 0 s and repeated at 0.2, 0.5 and 1.1 s,
  // the last one is written with "(3 times)".
  const long count = std::exchange(line->second.suppressed, 0) + 1;
  line->second.lastWritten = now;
  return count == 1 ? std::string(text) : std::string(text) + " (" + std::to_string(count) + " times)";
}

} // namespace

std::string LogContext::suffix() {
  if (!current) return {};
  std::string text = " (" + std::string(current->table) + ", row " + std::to_string(current->row);
  if (!current->part.empty()) text.append(", ").append(current->part);
  return text + ")";
}

void log(Log level, std::string_view text) {
  State& s = state();
  const std::lock_guard lock(s.mutex);
  // The suffix is added before the lookup, so the same warning for two different rows counts as
  // two lines.
  const std::string line =
      lineToWrite(s, level, level == Log::Info ? std::string(text) : std::string(text) + LogContext::suffix());
  if (line.empty()) return;
  if (s.console) std::fprintf(stderr, "%s%s\n", prefix(level), line.c_str());
  for (const auto& [id, sink] : s.sinks) sink(level, line);
}

int addLogSink(LogSink sink) {
  State& s = state();
  const std::lock_guard lock(s.mutex);
  s.sinks.emplace(++s.lastSink, std::move(sink));
  s.lines.clear(); // forgets the recent lines, or the new sink would not get their repetitions
  return s.lastSink;
}

void removeLogSink(int id) {
  // Waits until no sink is running, so the sink isn't called again once this returns. A sink must
  // not call this itself, as its thread already holds the mutex.
  const std::lock_guard lock(state().mutex);
  state().sinks.erase(id);
}

void logToConsole(bool on) {
  const std::lock_guard lock(state().mutex);
  state().console = on;
}

std::string typeName(const std::type_info& type) {
  int status = 0;
  // __cxa_demangle allocates with malloc, hence std::free. It returns null on failure, and then
  // the raw name is used.
  const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                                    std::free);
  return name ? name.get() : type.name();
}

std::string describe(std::exception_ptr error) {
  // Rethrowing a null exception_ptr is undefined.
  if (!error) return "no error";
  try {
    std::rethrow_exception(std::move(error));
  } catch (const std::exception& e) {
    return typeName(typeid(e)) + ": " + e.what();
  } catch (...) {
    return "an exception of unknown type";
  }
}

void logException(std::string_view source, std::exception_ptr error) {
  log(Log::Exception, std::string(source) + ": " + describe(std::move(error)));
}

} // namespace engine
