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

struct NoRoom : std::runtime_error {
  using std::runtime_error::runtime_error;
};

class Database {
public:
  // The tables are made when they are missing. It never grows beyond that many bytes; 0: as far as the disk goes.
  Database(std::string folder, std::string name, const char* tables, int64_t most = 0)
      : folder_(std::move(folder)), name_(std::move(name)), tables_(tables), most_(most) {}
  ~Database();
  Database(const Database&) = delete;

  // The others wait as long as it lives. What it has changed counts from its commit on, and else not at all.
  class Turn {
  public:
    explicit Turn(Database& database);
    ~Turn();
    Turn(const Turn&) = delete;

    // The first value of the first row, with the texts in the places of ?1, ?2 and so on.
    std::optional<std::string> run(const char* sql, std::initializer_list<std::string_view> texts = {});
    void commit(); // it is on the disk

  private:
    std::unique_lock<std::mutex> lock_;
    sqlite3* database_;
  };

private:
  sqlite3* open();

  const std::string folder_, name_;
  const char* const tables_;
  const int64_t most_;
  std::mutex mutex_;
  sqlite3* database_ = nullptr;
};
