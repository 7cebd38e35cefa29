/*
 * Runs SQL on one SQLite connection that several threads share. A Transaction locks the mutex,
 * opens the file if necessary and begins; run executes single statements, and commit makes them
 * permanent. Without commit, the destructor undoes them. SQLite errors become exceptions, with
 * DatabaseFull as a separate type so that callers can tell a full database apart.
 */
#include "service/database.h"

#include <sqlite3.h>

#include <filesystem>
#include <memory>

namespace {

// Used to convert the size limit to pages; equals SQLite's default page size.
constexpr int kPageSize = 4096; // bytes

[[noreturn]] void throwLastError(sqlite3* database) {
  if (sqlite3_errcode(database) == SQLITE_FULL) throw DatabaseFull(sqlite3_errmsg(database));
  throw std::runtime_error(sqlite3_errmsg(database));
}

void execute(sqlite3* database, const std::string& sql) {
  if (sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) throwLastError(database);
}

} // namespace

Database::~Database() { sqlite3_close(database_); }

sqlite3* Database::open() {
  // Runs under the mutex, because the constructor of Transaction takes the lock first.
  if (database_) return database_;
  std::filesystem::create_directories(folder_);
  sqlite3* opened = nullptr;
  const int result = sqlite3_open((folder_ + "/" + name_).c_str(), &opened);
  // SQLite usually returns a handle even if opening fails, and it has to be closed too. The
  // exception copies the message before that happens.
  std::unique_ptr<sqlite3, int (*)(sqlite3*)> owner(opened, sqlite3_close);
  if (result != SQLITE_OK) throwLastError(opened);
  sqlite3_busy_timeout(opened, 1000); // milliseconds; another program may be reading the file
  execute(opened, "PRAGMA journal_mode = WAL;");
  // Rounds down to whole pages: 1000000 bytes give 244 pages, or 999424 bytes.
  if (maxBytes_ > 0) execute(opened, "PRAGMA max_page_count = " + std::to_string(maxBytes_ / kPageSize));
  // Runs each time the file is opened, so the schema must accept tables that already exist.
  execute(opened, schema_);
  // Stored only after every step has succeeded. After a failure database_ stays null, and the next
  // transaction starts over.
  return database_ = owner.release();
}

// The order of the members matters: lock_ is declared before database_, so open runs with the lock
// held. IMMEDIATE claims the right to write at the start, so waiting for another writer happens
// here and not halfway through.
Database::Transaction::Transaction(Database& database) : lock_(database.mutex_), database_(database.open()) {
  execute(database_, "BEGIN IMMEDIATE");
}

Database::Transaction::~Transaction() {
  // Autocommit is off only while a transaction is open, so nothing happens after a commit or if
  // SQLite has already rolled back. The lock is released after this body.
  if (!sqlite3_get_autocommit(database_)) sqlite3_exec(database_, "ROLLBACK", nullptr, nullptr, nullptr);
}

void Database::Transaction::commit() { execute(database_, "COMMIT"); }

std::optional<std::string> Database::Transaction::run(const char* sql,
                                                      std::initializer_list<std::string_view> parameters) {
  sqlite3_stmt* handle = nullptr;
  if (sqlite3_prepare_v2(database_, sql, -1, &handle, nullptr) != SQLITE_OK) throwLastError(database_);
  const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> statement(handle, sqlite3_finalize);
  int index = 0;
  // Parameters count from 1. A null pointer would bind NULL, so an empty view without data becomes
  // an empty text. SQLITE_STATIC avoids a copy; the texts outlive the statement, which is
  // finalized on return.
  for (const std::string_view text : parameters)
    sqlite3_bind_text(handle, ++index, text.data() ? text.data() : "", static_cast<int>(text.size()), SQLITE_STATIC);
  // One step completes a plain INSERT or UPDATE, and gives a SELECT its first row; further rows
  // are not read.
  const int result = sqlite3_step(handle);
  if (result == SQLITE_DONE) return std::nullopt;
  if (result != SQLITE_ROW) throwLastError(database_);
  const auto* value = reinterpret_cast<const char*>(sqlite3_column_text(handle, 0));
  // NULL in the first column gives nullopt, the same as no row, while an empty text gives an empty
  // string.
  return value ? std::optional(std::string(value, static_cast<std::size_t>(sqlite3_column_bytes(handle, 0))))
               : std::nullopt;
}
