// What this device knows about the saves of the player's accounts. A save that came from here, or was taken here, may
// be replaced by what has become of it; any other holds progress that is nowhere else, and the player is asked.
#pragma once

#include "engine/base/fields.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct PlayerData;

struct CloudLink {
  int64_t createTime = 0;         // of the record that the account has in common with this device
  std::string id;                 // the same player's
  std::vector<std::string> known; // digests of its saves: the last that surely was there, then those sent since
  bool apart = false;             // he wants neither to take the account's save here nor to replace it: only by hand
  FIELDS(CloudLink, createTime, id, known, apart)

  bool BelongsTo(const PlayerData& record) const;
  bool IsKnownSave(std::string_view save) const;
  std::string KnownDigests() const; // for the service, which checks it again

  // Kept for each account by its user id.
  static CloudLink Read(const std::string& uid);
  // The account belongs to this record, and its save may be replaced; without one, only if there is none.
  static void Bind(const std::string& uid, const PlayerData& record, std::string_view save = {});
  static void DisableAutoSync(const std::string& uid, const PlayerData& record);
  static void AddUpload(const std::string& uid, std::string_view save); // whether it arrives or not
  static void ConfirmUpload(const std::string& uid, std::string_view save);
};
