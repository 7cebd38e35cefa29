/*
 * Builds the settings in layers, from the defaults in the struct through the packaged file to the
 * player's file, and caches the result.
 */
#include "game/shell/app_settings.h"

#include "engine/base/files.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/device/device.h"

#include <optional>

using namespace engine;

namespace {

std::optional<AppSettings> loaded;

// Replaces the settings that the file contains. Ignores a missing or invalid file.
void applyFile(AppSettings& settings, const std::string& path) {
  const FileRead file = readFile(path);
  if (file.state == FileRead::State::Missing) return;
  try {
    if (!file) throw JsonError("the file can't be read");
    // Reading into a copy means that a file failing halfway changes nothing.
    AppSettings changed = settings;
    readJson(parseJson(file.bytes), changed, {});
    settings = std::move(changed);
  } catch (const JsonError& error) {
    log(Log::Error, formatText("Ignoring {0}: {1}", path, error.what()));
  }
}

} // namespace

const AppSettings& AppSettings::Get() {
  if (!loaded) Read();
  return *loaded;
}

void AppSettings::Read() {
  AppSettings settings;
  // The order matters: if both files set platform, the player's value wins because it is applied
  // last.
  for (const auto& folder : {device().contentFolder, device().playerFolder})
    applyFile(settings, (folder / "settings.json").string());
  // References that Get returned earlier show the new values from here on.
  loaded = std::move(settings);
}
