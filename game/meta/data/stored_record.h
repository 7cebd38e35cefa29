// Reads and parses stored records, and reports unreadable ones.
#pragma once

#include "engine/base/json.h"
#include "game/shell/local_storage.h"

#include <string>
#include <string_view>

namespace StoredRecord {

// Logs an unreadable record and sends its text to the web service, once per key and run.
void Report(std::string_view key, const std::string& text, const char* error);

// Returns the newest text under the key that `reader` accepts. The reader returns false for an empty record, and throws
// JsonError for an unreadable one, which is then reported.
template<class Reader> StoredText Read(std::string_view key, Reader&& reader) {
  return LocalStorage::Read(key, [&](const std::string& text) {
    try {
      return reader(text);
    } catch (const engine::JsonError& error) {
      Report(key, text, error.what());
      return false;
    }
  });
}

} // namespace StoredRecord
