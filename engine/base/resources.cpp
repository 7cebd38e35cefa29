/*
 * Maps content paths to files below one folder and caches what it reads, sharing the bytes with
 * callers. A request goes to the cache first, then to the record of failed files, and reaches the
 * disk only when neither knows the path. The folder has to be set before the first request,
 * because setting it discards both records.
 */
#include "engine/base/resources.h"

#include "engine/base/files.h"
#include "engine/base/log.h"

#include <filesystem>
#include <unordered_map>
#include <unordered_set>

namespace engine {

namespace {

struct State {
  std::string folder;
  std::unordered_map<std::string, Resources::Bytes> loaded; // by file path
  std::unordered_set<std::string> missing;
};
State& state() {
  // Allocated once and not deleted, so it stays usable while other static objects are destroyed at
  // exit.
  static auto& s = *new State;
  return s;
}

// Returns the file's path, or an empty string if it would leave the content folder.
std::string fileOf(std::string_view path, std::string_view extension) {
  if (path.empty() || path.front() == '/' || path.find("..") != std::string_view::npos) return {};
  return state().folder + "/" + std::string(Resources::withoutExtension(path)) + std::string(extension);
}

} // namespace

void Resources::setFolder(std::string folder) {
  state() = {};
  state().folder = std::move(folder);
}
const std::string& Resources::folder() { return state().folder; }

Resources::Bytes Resources::bytes(std::string_view path, std::string_view extension) {
  const std::string file = fileOf(path, extension);
  const auto loaded = state().loaded.find(file);
  if (loaded != state().loaded.end()) return loaded->second;
  // A failed file is not tried again until setFolder() is called.
  if (state().missing.contains(file)) return nullptr;
  FileRead read = file.empty() ? FileRead{} : readFile(file);
  if (!read) {
    log(Log::Error, "LoadResource error, resource is null, :" + std::string(path) + std::string(extension));
    state().missing.insert(file);
    return nullptr;
  }
  return state().loaded[file] = std::make_shared<const std::string>(std::move(read.bytes));
}

bool Resources::exists(std::string_view path, std::string_view extension) {
  const std::string file = fileOf(path, extension);
  std::error_code error;
  return !file.empty() && std::filesystem::is_regular_file(file, error);
}

void Resources::unloadUnused() {
  // A count of 1 means that the cache holds the last reference.
  std::erase_if(state().loaded, [](const auto& entry) { return entry.second.use_count() == 1; });
}

std::string_view Resources::withoutExtension(std::string_view path) {
  const std::size_t dot = path.rfind('.');
  const std::size_t slash = path.rfind('/');
  // A dot counts only after the last slash: "a/b.xml" becomes "a/b", while "a.b/c" stays whole.
  const bool inName = dot != std::string_view::npos && (slash == std::string_view::npos || dot > slash);
  return inName ? path.substr(0, dot) : path;
}

} // namespace engine
