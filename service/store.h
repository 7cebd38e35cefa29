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
  // With a list of digests it takes the place of these saves alone: false when the user's newest is another one.
  bool addSave(std::string_view user, std::string_view device, std::string_view text, std::string_view known = {});
  std::optional<std::string> save(std::string_view user);
  void addErrorReport(std::string_view device, std::string_view text);

private:
  struct Statement;
  // For whoever holds the lock.
  sqlite3* database(); // open
  std::optional<std::string> newestSave(std::string_view user);

  std::string folder_;
  sqlite3* database_ = nullptr;
  std::mutex mutex_;
};
