// What is being worked on while it lives. Errors that are logged meanwhile end with it: "... (Skill, row 12, Damage)".
#pragma once

#include <string>
#include <string_view>

namespace engine {

struct LogSource {
  std::string_view table, part;
  int row;

  LogSource(std::string_view table, int row, std::string_view part = {})
      : table(table), part(part), row(row), outer_(current) {
    current = this;
  }
  ~LogSource() { current = outer_; }
  LogSource(const LogSource&) = delete;

  static std::string told(); // empty when nothing is

private:
  const LogSource* outer_;
  static thread_local inline const LogSource* current = nullptr;
};

} // namespace engine
