// Reading what stands under a key of the storage as a record.
#pragma once

#include "engine/base/json.h"
#include "game/shell/local_storage.h"

#include <string>
#include <string_view>

namespace StoredRecord {

// A line for the log, and the text for the service that collects such faults, once in a run for each key.
void Report(std::string_view key, const std::string& text, const char* error);

// The newest text under the key that the reader takes. It answers false for one that holds nothing, and throws a
// JsonError for one that it can't read: that is reported.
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
