// A file of tables that several threads use one after the other. What is not possible throws std::runtime_error; it may
// be the next time, since a full disk gets room, and so the file is opened when it is needed.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>

struct sqlite3;

struct DatabaseFull : std::runtime_error {
  using std::runtime_error::runtime_error;
};

class Database {
public:
  // The tables are made when they are missing. It never grows beyond that many bytes; 0: as far as the disk goes.
  Database(std::string folder, std::string name, const char* schema, int64_t maxBytes = 0)
      : folder_(std::move(folder)), name_(std::move(name)), schema_(schema), maxBytes_(maxBytes) {}
  ~Database();
  Database(const Database&) = delete;

  // The others wait as long as it lives. What it has changed counts from its commit on, and else not at all.
  class Transaction {
  public:
    explicit Transaction(Database& database);
    ~Transaction();
    Transaction(const Transaction&) = delete;

    // The first value of the first row, with the texts in the places of ?1, ?2 and so on.
    std::optional<std::string> run(const char* sql, std::initializer_list<std::string_view> parameters = {});
    void commit(); // it is on the disk

  private:
    std::unique_lock<std::mutex> lock_;
    sqlite3* database_;
  };

private:
  sqlite3* open();

  const std::string folder_, name_;
  const char* const schema_;
  const int64_t maxBytes_;
  std::mutex mutex_;
  sqlite3* database_ = nullptr;
};
