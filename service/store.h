// The web service's databases: the players' saves, and the logs and reports that games send. Failures throw
// std::runtime_error.
#pragma once

#include "service/database.h"

#include <optional>
#include <string>
#include <string_view>

class Store {
public:
  explicit Store(const std::string& folder, int64_t maxRecordBytes = 0);
  void open();

  // ---- saves
  // Returns whether `secret` gives access to the user's saves. The first secret sent for a user is stored and required
  // from then on; before that, anyone who knows the user id has access.
  bool authorize(std::string_view user, std::string_view secret);
  // Adds a save. With `knownDigests` (SHA-256 of saves) it returns false if the user's newest save is not among them,
  // so that a device never replaces a save that it hasn't seen.
  bool addSave(std::string_view user, std::string_view device, std::string_view text,
               std::string_view knownDigests = {});
  std::optional<std::string> newestSave(std::string_view user);

  // ---- logs and reports. Kept for 30 days. The functions throw DatabaseFull if there is no space
  void addLog(std::string_view event, std::string_view device, std::string_view version, std::string_view details);
  void addReport(std::string_view device, std::string_view save); // a save that the game couldn't read

private:
  Database saves_, records_;
};
