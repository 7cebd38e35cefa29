#include "service/store.h"

#include "engine/base/codecs.h"
#include "engine/base/secrets.h"

namespace {

constexpr const char* kSaves = "CREATE TABLE IF NOT EXISTS saves (id INTEGER PRIMARY KEY, time INTEGER, user TEXT,"
                               " device TEXT, save TEXT);"
                               "CREATE INDEX IF NOT EXISTS savesOfUser ON saves (user, id);"
                               "CREATE TABLE IF NOT EXISTS owners (user TEXT PRIMARY KEY, secretHash TEXT);";

constexpr const char* kRecords =
    "PRAGMA synchronous = NORMAL;" // a failure of the power may take the last ones
    "CREATE TABLE IF NOT EXISTS logs (id INTEGER PRIMARY KEY, time TEXT DEFAULT CURRENT_TIMESTAMP, event TEXT,"
    " device TEXT, version TEXT, details TEXT);"
    "CREATE TABLE IF NOT EXISTS reports (id INTEGER PRIMARY KEY, time TEXT DEFAULT CURRENT_TIMESTAMP, device TEXT,"
    " save TEXT);";

constexpr const char* kNewest = "SELECT save FROM saves WHERE user = ? ORDER BY id DESC LIMIT 1";

// Each new record lets some old ones go. In a turn of their own: they are gone even when it finds no room.
void forgetOld(Database& records) {
  Database::Turn turn(records);
  for (const char* sql : {"DELETE FROM logs WHERE id IN (SELECT id FROM logs ORDER BY id LIMIT 10)"
                          " AND time < datetime('now', '-30 days')",
                          "DELETE FROM reports WHERE id IN (SELECT id FROM reports ORDER BY id LIMIT 10)"
                          " AND time < datetime('now', '-30 days')"})
    turn.run(sql);
  turn.commit();
}

} // namespace

Store::Store(const std::string& folder, int64_t roomForRecords)
    : saves_(folder, "service.db", kSaves), records_(folder, "records.db", kRecords, roomForRecords) {}

void Store::open() { const Database::Turn saves(saves_), records(records_); }

bool Store::isOwner(std::string_view user, std::string_view secret) {
  const std::string hash = secret.empty() ? "" : engine::sha256(secret);
  Database::Turn turn(saves_);
  if (const auto known = turn.run("SELECT secretHash FROM owners WHERE user = ?", {user}))
    return engine::isSameSecret(*known, hash);
  if (hash.empty()) return true;
  turn.run("INSERT INTO owners VALUES (?, ?)", {user, hash});
  turn.commit();
  return true;
}

std::optional<std::string> Store::save(std::string_view user) { return Database::Turn(saves_).run(kNewest, {user}); }

bool Store::addSave(std::string_view user, std::string_view device, std::string_view text, std::string_view known) {
  Database::Turn turn(saves_);
  if (!known.empty()) {
    const std::optional<std::string> newest = turn.run(kNewest, {user});
    if (newest == text) return true; // it has come before, and only the answer got lost
    if (newest && known.find(engine::sha256(*newest)) == std::string_view::npos) return false;
  }
  turn.run("INSERT INTO saves (time, user, device, save) VALUES (unixepoch(), ?, ?, ?)", {user, device, text});
  // The last five stay, for a player who has lost something.
  turn.run("DELETE FROM saves WHERE user = ?1 AND id NOT IN"
           " (SELECT id FROM saves WHERE user = ?1 ORDER BY id DESC LIMIT 5)",
           {user});
  turn.commit();
  return true;
}

void Store::addLog(std::string_view event, std::string_view device, std::string_view version,
                   std::string_view details) {
  forgetOld(records_);
  Database::Turn turn(records_);
  turn.run("INSERT INTO logs (event, device, version, details) VALUES (?, ?, ?, ?)", {event, device, version, details});
  turn.commit();
}

void Store::addReport(std::string_view device, std::string_view save) {
  forgetOld(records_);
  Database::Turn turn(records_);
  turn.run("INSERT INTO reports (device, save) VALUES (?, ?)", {device, save});
  turn.commit();
}
