#include "game/meta/data/stored_record.h"

#include "engine/base/codecs.h"
#include "engine/base/text.h"
#include "game/services/cloud_sdk.h"
#include "game/shell/dbg.h"
#include "game/shell/x_platform.h"

#include <set>

using namespace engine;

// Logs only the size and hash of the text, because it contains personal data.
void StoredRecord::Report(std::string_view key, const std::string& text, const char* error) {
  static std::set<std::string, std::less<>> reported;
  if (!reported.emplace(key).second) return;
  Dbg::LogError(formatText("The record \"{0}\" can't be read: {1} ({2} bytes, {3})", key, error, text.size(),
                           sha256(text).substr(0, 16)));
  Scope::process().start([&] { return CloudSdk::ReportErrorSaves(text, XPlatform::GetDeviceId()); });
}
