// The archive of tables that comes with the game.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

struct XResource {
  // Entry name ("Tables_MonsterSpawn_Pool.tab") to the bytes of the table.
  static inline std::unordered_map<std::string, std::string> ZipTextCache;

  // Opens the packaged archive, whole or not at all; false, after a log line, when that is not possible.
  static bool CacheTableZip(std::string_view password);
  static bool ZipFromBytes(std::string_view bytes, std::string_view password);
  // The tables as they are written, from a folder of .tab files; for tests and tools.
  static bool CacheTableFolder(const std::string& folder);

  // A table's text in UTF-8, or nothing after a log line.
  static std::string LoadTableText(std::string_view name);
};

// Tables come in UTF-8 or UTF-16 with a byte-order mark, or without one in GBK. Nothing when they are damaged.
std::string DecodeText(std::string_view bytes);
