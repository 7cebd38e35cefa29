#include "service/database.h"

#include <sqlite3.h>

#include <filesystem>
#include <memory>

namespace {

constexpr int kPage = 4096; // bytes

[[noreturn]] void fail(sqlite3* database) {
  if (sqlite3_errcode(database) == SQLITE_FULL) throw NoRoom(sqlite3_errmsg(database));
  throw std::runtime_error(sqlite3_errmsg(database));
}

void runAll(sqlite3* database, const std::string& sql) {
  if (sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) fail(database);
}

} // namespace

Database::~Database() { sqlite3_close(database_); }

sqlite3* Database::open() {
  if (database_) return database_;
  std::filesystem::create_directories(folder_);
  sqlite3* opened = nullptr;
  const int result = sqlite3_open((folder_ + "/" + name_).c_str(), &opened);
  std::unique_ptr<sqlite3, int (*)(sqlite3*)> closing(opened, sqlite3_close);
  if (result != SQLITE_OK) fail(opened);
  sqlite3_busy_timeout(opened, 1000); // somebody reads it with another program
  runAll(opened, "PRAGMA journal_mode = WAL;");
  if (most_ > 0) runAll(opened, "PRAGMA max_page_count = " + std::to_string(most_ / kPage));
  runAll(opened, tables_);
  return database_ = closing.release();
}

Database::Turn::Turn(Database& database) : lock_(database.mutex_), database_(database.open()) {
  runAll(database_, "BEGIN IMMEDIATE");
}

Database::Turn::~Turn() {
  if (!sqlite3_get_autocommit(database_)) sqlite3_exec(database_, "ROLLBACK", nullptr, nullptr, nullptr);
}

void Database::Turn::commit() { runAll(database_, "COMMIT"); }

std::optional<std::string> Database::Turn::run(const char* sql, std::initializer_list<std::string_view> texts) {
  sqlite3_stmt* made = nullptr;
  if (sqlite3_prepare_v2(database_, sql, -1, &made, nullptr) != SQLITE_OK) fail(database_);
  const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> statement(made, sqlite3_finalize);
  int place = 0;
  for (const std::string_view text : texts)
    sqlite3_bind_text(made, ++place, text.data() ? text.data() : "", static_cast<int>(text.size()), SQLITE_STATIC);
  const int result = sqlite3_step(made);
  if (result == SQLITE_DONE) return std::nullopt;
  if (result != SQLITE_ROW) fail(database_);
  const auto* value = reinterpret_cast<const char*>(sqlite3_column_text(made, 0));
  return value ? std::optional(std::string(value, static_cast<std::size_t>(sqlite3_column_bytes(made, 0))))
               : std::nullopt;
}
