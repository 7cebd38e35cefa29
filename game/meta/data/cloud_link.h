// Links the record on this device to the saves of the player's accounts. Saves that this device has uploaded or loaded
// are known and may be overwritten. An unknown save may hold progress that exists nowhere else, so the player is asked
// first.
#pragma once

#include "engine/base/fields.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct PlayerData;

struct CloudLink {
  int64_t createTime = 0;         // creation time of the linked record
  std::string id;                 // player id of the linked record
  std::vector<std::string> known; // SHA-256 digests of the last confirmed save and of later uploads
  bool apart = false;             // no automatic uploads: the player chose to keep both saves
  FIELDS(CloudLink, createTime, id, known, apart)

  bool BelongsTo(const PlayerData& record) const;
  bool IsKnownSave(std::string_view save) const;
  // Returns the known digests for an upload, so that the service can refuse to overwrite an unknown save.
  std::string KnownDigests() const;

  // Returns the link of an account, given by its user id. It is empty if the account was never linked.
  static CloudLink Read(const std::string& uid);
  // Links the account to `record`. `save` is the account's current save, which uploads may then overwrite; empty if the
  // account has none.
  static void Bind(const std::string& uid, const PlayerData& record, std::string_view save = {});
  // Links the account to `record`, but without automatic uploads.
  static void DisableAutoSync(const std::string& uid, const PlayerData& record);
  // Call AddUpload before an upload, because the response may get lost, and ConfirmUpload after a successful one.
  static void AddUpload(const std::string& uid, std::string_view save);
  static void ConfirmUpload(const std::string& uid, std::string_view save);
};
