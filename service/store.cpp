/*
 * Keeps saves and records in two separate SQLite databases, so that the size limit for records,
 * which anyone can send, doesn't apply to saves. Writing methods change data in a transaction that
 * they commit at the end. addSave() and newestSave() don't check access; callers have to ask
 * authorize() first.
 */
#include "service/store.h"

#include "engine/base/codecs.h"
#include "engine/base/secrets.h"

namespace {

// SQLite numbers new rows upwards, so a higher id means a newer save, whatever the clock says. The
// index finds a user's newest save without sorting.
constexpr const char* kSaveSchema = "CREATE TABLE IF NOT EXISTS saves (id INTEGER PRIMARY KEY, time INTEGER, user TEXT,"
                                    " device TEXT, save TEXT);"
                                    "CREATE INDEX IF NOT EXISTS savesOfUser ON saves (user, id);"
                                    "CREATE TABLE IF NOT EXISTS owners (user TEXT PRIMARY KEY, secretHash TEXT);";

// CURRENT_TIMESTAMP has the same text format as datetime(), so deleteOldRecords() can compare the
// two as text.
constexpr const char* kRecordSchema =
    "PRAGMA synchronous = NORMAL;" // faster; a power failure may lose the latest records
    "CREATE TABLE IF NOT EXISTS logs (id INTEGER PRIMARY KEY, time TEXT DEFAULT CURRENT_TIMESTAMP, event TEXT,"
    " device TEXT, version TEXT, details TEXT);"
    "CREATE TABLE IF NOT EXISTS reports (id INTEGER PRIMARY KEY, time TEXT DEFAULT CURRENT_TIMESTAMP, device TEXT,"
    " save TEXT);";

constexpr const char* kSelectNewestSave = "SELECT save FROM saves WHERE user = ? ORDER BY id DESC LIMIT 1";

// Deletes up to ten outdated rows of each table before a new one is added. A separate transaction, so that they are
// deleted even if the new row doesn't fit.
void deleteOldRecords(Database& records) {
  // Looking only at the ten lowest ids, the oldest rows, keeps each call short. Up to ten go for
  // each one added, so a backlog of 1000 outdated logs is gone after 100 calls. Without new
  // records, nothing is deleted.
  Database::Transaction transaction(records);
  for (const char* sql : {"DELETE FROM logs WHERE id IN (SELECT id FROM logs ORDER BY id LIMIT 10)"
                          " AND time < datetime('now', '-30 days')",
                          "DELETE FROM reports WHERE id IN (SELECT id FROM reports ORDER BY id LIMIT 10)"
                          " AND time < datetime('now', '-30 days')"})
    transaction.run(sql);
  transaction.commit();
}

} // namespace

Store::Store(const std::string& folder, int64_t maxRecordBytes)
    : saves_(folder, "service.db", kSaveSchema), records_(folder, "records.db", kRecordSchema, maxRecordBytes) {}

// Begins a transaction on each database and drops it, so that a problem with the files shows at
// the start and not at the first request.
void Store::open() { const Database::Transaction saves(saves_), records(records_); }

bool Store::authorize(std::string_view user, std::string_view secret) {
  const std::string hash = secret.empty() ? "" : engine::sha256(secret);
  Database::Transaction transaction(saves_);
  // Once a hash is stored, a request without a secret is refused, because its empty hash differs.
  if (const auto storedHash = transaction.run("SELECT secretHash FROM owners WHERE user = ?", {user}))
    return engine::isSameSecret(*storedHash, hash);
  // An empty hash must not be stored: it would lock out every device that sends a real secret
  // later.
  if (hash.empty()) return true;
  transaction.run("INSERT INTO owners VALUES (?, ?)", {user, hash});
  transaction.commit();
  return true;
}

std::optional<std::string> Store::newestSave(std::string_view user) {
  return Database::Transaction(saves_).run(kSelectNewestSave, {user});
}

// Without `knownDigests` the save is added unconditionally. A user's first save is accepted in any
// case.
bool Store::addSave(std::string_view user, std::string_view device, std::string_view text,
                    std::string_view knownDigests) {
  Database::Transaction transaction(saves_);
  if (!knownDigests.empty()) {
    const std::optional<std::string> newest = transaction.run(kSelectNewestSave, {user});
    if (newest == text) return true; // sent again, because the first response was lost
    // Has to follow the check for a repeated save, whose digest the device may not have listed as
    // known.
    if (newest && knownDigests.find(engine::sha256(*newest)) == std::string_view::npos) return false;
  }
  // Inserted before the cleanup, so the new save counts as one of the five: with five stored, the
  // sixth pushes out the oldest.
  transaction.run("INSERT INTO saves (time, user, device, save) VALUES (unixepoch(), ?, ?, ?)", {user, device, text});
  // Keeps the last five saves, so that a player's lost progress can be restored.
  transaction.run("DELETE FROM saves WHERE user = ?1 AND id NOT IN"
                  " (SELECT id FROM saves WHERE user = ?1 ORDER BY id DESC LIMIT 5)",
                  {user});
  transaction.commit();
  return true;
}

void Store::addLog(std::string_view event, std::string_view device, std::string_view version,
                   std::string_view details) {
  deleteOldRecords(records_);
  Database::Transaction transaction(records_);
  transaction.run("INSERT INTO logs (event, device, version, details) VALUES (?, ?, ?, ?)",
                  {event, device, version, details});
  transaction.commit();
}

// Takes the save as it is, since a broken one need not be valid JSON. The caller limits the
// lengths.
void Store::addReport(std::string_view device, std::string_view save) {
  deleteOldRecords(records_);
  Database::Transaction transaction(records_);
  transaction.run("INSERT INTO reports (device, save) VALUES (?, ?)", {device, save});
  transaction.commit();
}
