// Describes what the current thread is working on. While a LogContext exists, its table, row and part are appended to
// all warnings and errors, such as " (Skill, row 12, Damage)".
#pragma once

#include <string>
#include <string_view>

namespace engine {

struct LogContext {
  std::string_view table, part;
  int row;

  LogContext(std::string_view table, int row, std::string_view part = {})
      : table(table), part(part), row(row), outer_(current) {
    current = this;
  }
  ~LogContext() { current = outer_; }
  LogContext(const LogContext&) = delete;

  static std::string suffix(); // the text to append, empty without a context

private:
  const LogContext* outer_;
  static thread_local inline const LogContext* current = nullptr;
};

} // namespace engine
