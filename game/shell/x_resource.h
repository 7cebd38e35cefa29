// The archive with the game's tables.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

struct XResource {
  // Bytes of each loaded table, by its name in the archive ("Tables_MonsterSpawn_Pool.tab").
  static inline std::unordered_map<std::string, std::string> ZipTextCache;

  // Loads the packaged archive. On failure, logs the reason, loads nothing and returns false.
  static bool CacheTableZip(std::string_view password);
  static bool ZipFromBytes(std::string_view bytes, std::string_view password); // loads an archive from memory
  // Loads the tables from a folder of .tab files, for tests and tools.
  static bool CacheTableFolder(const std::string& folder);

  // Returns a table's text in UTF-8. On failure, logs the reason and returns an empty text.
  static std::string LoadTableText(std::string_view name);
};

// Converts a table to UTF-8. The source is UTF-8 or UTF-16 with a byte-order mark, or GBK without one. Returns an empty
// text if it is damaged.
std::string DecodeText(std::string_view bytes);
