// What the web service keeps: saves and log records in a database, reports of broken saves as files beside it.
#pragma once

#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

struct sqlite3;

class Store {
public:
  explicit Store(std::string folder) : folder_(std::move(folder)) {}
  ~Store();
  Store(const Store&) = delete;

  // All that follows opens the database when it is not open yet, and throws std::runtime_error when something is not
  // possible. It may be the next time: a full disk gets room.
  void open();
  void addLog(std::string_view record);
  void addSave(std::string_view user, std::string_view device, std::string_view text);
  std::optional<std::string> save(std::string_view user);
  void addErrorReport(std::string_view device, std::string_view text);

private:
  struct Statement;
  sqlite3* database(); // open; for whoever holds the lock

  std::string folder_;
  sqlite3* database_ = nullptr;
  std::mutex mutex_;
};
