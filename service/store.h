// What the web service keeps: each player's saves, and what the games of all players report. Whatever is not possible
// throws std::runtime_error.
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
  // They belong to whoever first brings a secret for them; until then to everybody who knows the user.
  bool isOwner(std::string_view user, std::string_view secret);
  // With a list of digests it takes the place of these saves alone: false when the user's newest is another one.
  bool addSave(std::string_view user, std::string_view device, std::string_view text,
               std::string_view knownDigests = {});
  std::optional<std::string> save(std::string_view user);

  // ---- records, for thirty days; NoRoom when there are too many
  void addLog(std::string_view event, std::string_view device, std::string_view version, std::string_view details);
  void addReport(std::string_view device, std::string_view save); // of one that can't be read

private:
  Database saves_, records_;
};
