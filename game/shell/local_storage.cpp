#include "game/shell/local_storage.h"

#include "engine/base/codecs.h"
#include "engine/base/files.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "game/shell/dbg.h"
#include "game/shell/file_helper.h"

#include <chrono>
#include <filesystem>
#include <future>
#include <system_error>
#include <unordered_map>

using namespace engine;

namespace {

constexpr std::string_view kMark = "\xEF\xBB\xBF";

struct State {
  std::string folder;
  // Whether the file of a key holds a text that is worth keeping as the copy; unknown until it was read or written.
  std::unordered_map<std::string, bool> good;
  std::chrono::steady_clock::time_point toldFull{};
  std::shared_future<FileWrite> soon; // the newest write beside the frames
};
State& state() {
  static auto& s = *new State;
  return s;
}

// Everybody but the writer beside the frames gets here when that has done its work.
Folder folder() {
  if (state().soon.valid()) state().soon.wait();
  if (state().folder.empty()) state().folder = (device().player / "localstorage").string();
  return Folder(state().folder);
}

std::string copyOf(std::string_view key) { return std::string(key) + ".bak"; }

StoredText readText(const std::string& name) {
  using Found = StoredText::State;
  const FileRead file = folder().read(name);
  if (file.state == FileRead::State::None) return {};
  if (!file) {
    Dbg::LogError(compose("LocalStorage Read Error: {0}: {1}", name, std::generic_category().message(file.error)));
    return {Found::Unreadable, {}};
  }
  // A text of ours begins with its mark: a container that was cut or changed doesn't come out as one.
  std::optional<std::string> text = FileHelper::CopyTo(file.bytes);
  const bool marked = text && text->starts_with(kMark);
  if (!text || text->empty() || (!marked && file.bytes.starts_with("PK")) || !isUtf8(*text)) {
    Dbg::LogError(compose("LocalStorage Read Error: {0} is damaged", name));
    return {Found::Unreadable, {}};
  }
  return {Found::Text, marked ? text->substr(kMark.size()) : std::move(*text)};
}

// A file that can't be read any more doesn't take the good copy's place.
bool keepsOld(std::string_view key) {
  const std::string name(key);
  if (!state().good.contains(name)) state().good[name] = bool(readText(name));
  return state().good[name];
}

FileWrite write(const Folder& folder, const std::string& key, std::string_view text, bool keepOld) {
  const std::string bytes = FileHelper::CopyFrom(std::string(kMark).append(text));
  return folder.write(key, bytes, true, keepOld ? copyOf(key) : "");
}

void tellFull() {
  const auto now = std::chrono::steady_clock::now();
  if (state().toldFull != decltype(now){} && now - state().toldFull < std::chrono::minutes(1)) return;
  state().toldFull = now;
  if (LocalStorage::OnDiskFull) LocalStorage::OnDiskFull();
}

bool finish(std::string_view key, const FileWrite& written) {
  if (written) {
    state().good[std::string(key)] = true;
  } else if (written.state == FileWrite::State::Full) {
    Dbg::LogError("LocalStorage Write Error Disk full");
    tellFull();
  } else {
    Dbg::LogError(compose("LocalStorage Write Error: {0}: {1}", key, std::generic_category().message(written.error)));
  }
  return bool(written);
}

} // namespace

void LocalStorage::SetFolder(std::string folder) {
  state() = {};
  state().folder = std::move(folder);
}

StoredText LocalStorage::Read(std::string_view key, const std::function<bool(const std::string&)>& accept) {
  const std::string name(key);
  const StoredText present = readText(name);
  const bool good = present && (!accept || accept(present.text));
  if (present.state != StoredText::State::None) state().good[name] = good;
  if (good) return present;
  StoredText copy = readText(copyOf(key));
  if (copy && (!accept || accept(copy.text))) {
    Dbg::LogWarning(compose("LocalStorage: the copy of {0} is used", key));
    return copy;
  }
  const bool none = present.state == StoredText::State::None && copy.state == StoredText::State::None;
  return {none ? StoredText::State::None : StoredText::State::Unreadable, {}};
}

bool LocalStorage::Write(std::string_view key, std::string_view text) {
  if (text.empty()) {
    Remove(key);
    return !Contains(key);
  }
  return finish(key, write(folder(), std::string(key), text, keepsOld(key)));
}

Task<bool> LocalStorage::WriteSoon(std::string key, std::string text) {
  if (text.empty()) co_return Write(key, text);
  const bool keepOld = keepsOld(key);
  const std::shared_future<FileWrite> written =
      std::async(std::launch::async, [=, folder = folder()] { return write(folder, key, text, keepOld); });
  state().soon = written;
  co_await until([&] { return written.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
  co_return finish(key, written.get());
}

bool LocalStorage::Contains(std::string_view key) { return folder().exists(key) || folder().exists(copyOf(key)); }

bool LocalStorage::Remove(std::string_view key) {
  const bool found = Contains(key);
  // The copy goes first, or a failure in between would bring it back.
  folder().remove(copyOf(key));
  folder().remove(key);
  state().good.erase(std::string(key));
  return found;
}

void LocalStorage::Clear() {
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator(folder().path(), error))
    std::filesystem::remove_all(entry.path(), error);
  state().good.clear();
}
