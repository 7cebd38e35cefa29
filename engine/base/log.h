// The one log. A text that repeats is written once, then at most once a second with its count, so that a fault in a
// loop cannot flood anything. Any thread may write.
#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>
#include <typeinfo>

namespace engine {

enum class Log { Info, Warning, Error, Exception };

void log(Log level, std::string_view text);

// A sink gets every line that is written, one at a time, on the thread that wrote it. It may not log itself.
using LogSink = std::function<void(Log, std::string_view)>;
int addLogSink(LogSink sink);
void removeLogSink(int id);
// Lines go to the standard error stream unless this is switched off.
void logToConsole(bool on);

// A class by the name that the source has for it.
std::string typeName(const std::type_info& type);
// "kind: text" of an error that was caught.
std::string describe(std::exception_ptr error);
void logException(std::string_view owner, std::exception_ptr error);

// Calls fn; an error ends here, as a log line with the owner's name. False when there was one.
template<class F> bool guarded(std::string_view owner, F&& fn) {
  try {
    fn();
    return true;
  } catch (...) {
    logException(owner, std::current_exception());
    return false;
  }
}

} // namespace engine
