#include "service/store.h"

#include "engine/base/codecs.h"
#include "engine/base/files.h"
#include "engine/base/json.h"

#include <sqlite3.h>

#include <ctime>
#include <filesystem>
#include <initializer_list>
#include <stdexcept>

namespace {

constexpr std::size_t kMostReports = 50;

[[noreturn]] void fail(sqlite3* database) { throw std::runtime_error(sqlite3_errmsg(database)); }

void run(sqlite3* database, const char* sql) {
  if (sqlite3_exec(database, sql, nullptr, nullptr, nullptr) != SQLITE_OK) fail(database);
}

} // namespace

struct Store::Statement {
  sqlite3* database;
  sqlite3_stmt* statement = nullptr;

  Statement(sqlite3* database, const char* sql, std::initializer_list<std::string_view> texts) : database(database) {
    if (sqlite3_prepare_v2(database, sql, -1, &statement, nullptr) != SQLITE_OK) fail(database);
    int place = 0;
    for (const std::string_view text : texts)
      sqlite3_bind_text(statement, ++place, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
  }
  ~Statement() { sqlite3_finalize(statement); }
  Statement(const Statement&) = delete;

  bool step() {
    const int result = sqlite3_step(statement);
    if (result != SQLITE_ROW && result != SQLITE_DONE) fail(database);
    return result == SQLITE_ROW;
  }
  std::string text() const {
    return {reinterpret_cast<const char*>(sqlite3_column_text(statement, 0)),
            static_cast<std::size_t>(sqlite3_column_bytes(statement, 0))};
  }
};

Store::~Store() { sqlite3_close(database_); }

sqlite3* Store::database() {
  if (database_) return database_;
  std::filesystem::create_directories(folder_);
  const std::string path = folder_ + "/service.db";
  sqlite3* opened = nullptr;
  try {
    if (sqlite3_open(path.c_str(), &opened) != SQLITE_OK) fail(opened);
    sqlite3_busy_timeout(opened, 2000);
    run(opened, "PRAGMA journal_mode = WAL;"
                "CREATE TABLE IF NOT EXISTS logs (id INTEGER PRIMARY KEY, time INTEGER, record TEXT);"
                "CREATE TABLE IF NOT EXISTS saves (id INTEGER PRIMARY KEY, time INTEGER, user TEXT, device TEXT,"
                " save TEXT);"
                "CREATE INDEX IF NOT EXISTS savesOfUser ON saves (user, id);");
  } catch (...) {
    sqlite3_close(opened);
    throw;
  }
  return database_ = opened;
}

void Store::open() {
  const std::lock_guard lock(mutex_);
  database();
}

void Store::addLog(std::string_view record) {
  const std::lock_guard lock(mutex_);
  Statement(database(), "INSERT INTO logs (time, record) VALUES (unixepoch(), ?)", {record}).step();
  Statement(database(), "DELETE FROM logs WHERE id <= (SELECT MAX(id) FROM logs) - 5000", {}).step();
}

std::optional<std::string> Store::newestSave(std::string_view user) {
  Statement newest(database(), "SELECT save FROM saves WHERE user = ? ORDER BY id DESC LIMIT 1", {user});
  if (!newest.step()) return std::nullopt;
  return newest.text();
}

std::optional<std::string> Store::save(std::string_view user) {
  const std::lock_guard lock(mutex_);
  return newestSave(user);
}

bool Store::addSave(std::string_view user, std::string_view device, std::string_view text, std::string_view known) {
  const std::lock_guard lock(mutex_);
  if (!known.empty()) {
    const std::optional<std::string> newest = newestSave(user);
    if (newest == text) return true; // it has come before, and only the answer got lost
    if (newest && known.find(engine::sha256(*newest)) == std::string_view::npos) return false;
  }
  Statement(database(), "INSERT INTO saves (time, user, device, save) VALUES (unixepoch(), ?, ?, ?)",
            {user, device, text})
      .step();
  // The last five stay, for a player who has lost something.
  Statement(database(),
            "DELETE FROM saves WHERE user = ?1 AND id NOT IN"
            " (SELECT id FROM saves WHERE user = ?1 ORDER BY id DESC LIMIT 5)",
            {user})
      .step();
  return true;
}

void Store::addErrorReport(std::string_view device, std::string_view text) {
  std::string report = "{\"devid\":";
  engine::writeJson(report, device);
  report += ",\"save_data\":";
  engine::writeJson(report, text);
  report += "}";
  const std::string name = std::to_string(std::time(nullptr)) + "-" + engine::hex(engine::randomBytes(4)) + ".json";
  const engine::Folder reports(folder_ + "/errors");
  if (!reports.write(name, report, false)) throw std::runtime_error("the report can't be written");
  const std::vector<std::string> names = reports.list(); // the oldest first
  for (std::size_t i = 0; i + kMostReports < names.size(); ++i) reports.remove(names[i]);
}
