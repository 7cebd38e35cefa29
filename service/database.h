// A SQLite file shared by several threads, one transaction at a time. Failures throw std::runtime_error. If the file
// can't be opened, each transaction tries again, because a full disk may have space later.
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
  // Creates the file and the tables of `schema` if they are missing. The file never grows beyond `maxBytes`; 0: no
  // limit.
  Database(std::string folder, std::string name, const char* schema, int64_t maxBytes = 0)
      : folder_(std::move(folder)), name_(std::move(name)), schema_(schema), maxBytes_(maxBytes) {}
  ~Database();
  Database(const Database&) = delete;

  // A transaction. Holds the lock until destroyed; rolls back unless committed.
  class Transaction {
  public:
    explicit Transaction(Database& database);
    ~Transaction();
    Transaction(const Transaction&) = delete;

    // Binds `parameters` to ?1, ?2 and so on. Returns the first value of the first row, or nullopt if there is none.
    std::optional<std::string> run(const char* sql, std::initializer_list<std::string_view> parameters = {});
    void commit();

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
