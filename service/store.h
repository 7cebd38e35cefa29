// What the web service keeps: saves and log records in a database, reports of broken saves as files beside it.
#pragma once

#include <mutex>
#include <optional>
#include <string>
#include <string_view>

struct sqlite3;

class Store {
public:
  // Makes the folder when it is missing; throws std::runtime_error when that is not possible.
  explicit Store(std::string folder);
  ~Store();
  Store(const Store&) = delete;

  void addLog(std::string_view record);
  void addSave(std::string_view user, std::string_view device, std::string_view text);
  std::optional<std::string> save(std::string_view user);
  void addErrorReport(std::string_view device, std::string_view text);

private:
  struct Statement;

  std::string folder_;
  sqlite3* database_ = nullptr;
  std::mutex mutex_;
};
