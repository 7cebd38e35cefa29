// The log, which any thread may use. A repeated line is written at most once a second, with its count, so that an error
// in a loop can't flood the log.
#pragma once

#include <exception>
#include <functional>
#include <string>
#include <string_view>
#include <typeinfo>

namespace engine {

enum class Log { Info, Warning, Error, Exception };

void log(Log level, std::string_view text);

// Receives every line written, one at a time, on the thread that logged it. Must not call log(), which would deadlock.
using LogSink = std::function<void(Log, std::string_view)>;
int addLogSink(LogSink sink);
void removeLogSink(int id);
// Switches output to stderr on or off; it is on by default.
void logToConsole(bool on);

// Returns the type's name as written in the source code.
std::string typeName(const std::type_info& type);
// Returns "type: message" of a caught exception.
std::string describe(std::exception_ptr error);
void logException(std::string_view source, std::exception_ptr error);

// Calls fn. If it throws, logs the error and returns false. `source` names the code that runs, such as a system.
template<class F> bool guarded(std::string_view source, F&& fn) {
  try {
    fn();
    return true;
  } catch (...) {
    logException(source, std::current_exception());
    return false;
  }
}

} // namespace engine
