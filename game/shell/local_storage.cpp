#include "game/shell/local_storage.h"

#include "engine/async/task.h"
#include "engine/base/codecs.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "game/shell/dbg.h"
#include "game/shell/file_helper.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <future>
#include <system_error>
#include <unordered_map>
#include <utility>
#include <vector>

using namespace engine;

namespace {

constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";

constexpr float kRetrySeconds = 5;

struct PendingWrite {
  std::string key, text;
  WriteOptions options;
  uint64_t sequenceNumber = 0; // higher for newer texts
};

struct State {
  std::string folder;
  // For each key, whether its current file is valid, so that it may replace the backup. Has no entry until the file was
  // read or written.
  std::unordered_map<std::string, bool> canBecomeBackup;
  std::chrono::steady_clock::time_point failureReportedAt{}; // when the player was last warned of a failure
  std::vector<PendingWrite> pending;                         // oldest first, one for each key
  uint64_t lastSequenceNumber = 0;
  // The background write in progress, and its text.
  std::shared_future<FileWrite> runningWrite;
  PendingWrite runningEntry;
  Task<> writer;
};
State& state() {
  static auto& s = *new State;
  return s;
}

Folder folder() {
  if (state().folder.empty()) state().folder = (device().playerFolder / "localstorage").string();
  return Folder(state().folder);
}

PendingWrite* findPending(std::string_view key) {
  const auto found = std::ranges::find(state().pending, key, &PendingWrite::key);
  return found == state().pending.end() ? nullptr : &*found;
}

std::string backupName(std::string_view key) { return std::string(key) + ".bak"; }

StoredText readText(const std::string& name) {
  using Found = StoredText::State;
  const FileRead file = folder().read(name);
  if (file.state == FileRead::State::Missing) return {};
  if (!file) {
    Dbg::LogError(formatText("LocalStorage Read Error: {0}: {1}", name, std::generic_category().message(file.error)));
    return {Found::Unreadable, {}};
  }
  // Stored texts start with a byte-order mark. A zip file whose text has none is damaged.
  std::optional<std::string> text = FileHelper::CopyTo(file.bytes);
  const bool marked = text && text->starts_with(kByteOrderMark);
  if (!text || text->empty() || (!marked && file.bytes.starts_with("PK")) || !isUtf8(*text)) {
    Dbg::LogError(formatText("LocalStorage Read Error: {0} is damaged", name));
    return {Found::Unreadable, {}};
  }
  return {Found::Text, marked ? text->substr(kByteOrderMark.size()) : std::move(*text)};
}

// Returns whether the current file should become the backup. An unreadable file must not replace a valid backup.
bool shouldBackUp(std::string_view key) {
  const std::string name(key);
  if (!state().canBecomeBackup.contains(name)) state().canBecomeBackup[name] = bool(readText(name));
  return state().canBecomeBackup[name];
}

// Both an empty text and "null" mean that there is no record.
bool isNoRecord(std::string_view text) { return text.empty() || text == "null"; }

// Runs on any thread. An empty record deletes the backup first: if the order were reversed, a failure in between would
// restore the old text.
FileWrite write(const Folder& folder, const std::string& key, const std::string& text, bool backUp) {
  const bool backupRemoved = !isNoRecord(text) || folder.remove(backupName(key));
  FileWrite result;
  if (!text.empty())
    result = folder.write(key, FileHelper::CopyFrom(std::string(kByteOrderMark) + text, 4), true,
                          backUp && !isNoRecord(text) ? backupName(key) : "");
  // Deletes the file if the text is empty. If the text "null" (no record) can't be written, deletes the file, too: a
  // missing file also means "no record" and needs no disk space.
  if (text.empty() || (!result && isNoRecord(text)))
    result = folder.remove(key) ? FileWrite{} : FileWrite{FileWrite::State::Failed, errno};
  return backupRemoved ? result : FileWrite{FileWrite::State::Failed, errno};
}

void reportFailure(bool diskFull) {
  const auto now = std::chrono::steady_clock::now();
  if (state().failureReportedAt != decltype(now){} && now - state().failureReportedAt < std::chrono::minutes(1)) return;
  if (LocalStorage::OnWriteFailed && LocalStorage::OnWriteFailed(diskFull)) state().failureReportedAt = now;
}

// Handles the result of each write. Returns whether it succeeded.
bool finish(const PendingWrite& done, const FileWrite& result) {
  if (!result) {
    const bool full = result.state == FileWrite::State::DiskFull;
    Dbg::LogError(formatText("LocalStorage Write Error: {0}: {1}", done.key,
                             full ? "Disk full" : std::generic_category().message(result.error)));
    reportFailure(full);
    return false;
  }
  state().canBecomeBackup[done.key] = !isNoRecord(done.text);
  std::erase_if(state().pending,
                [&](const PendingWrite& entry) { return entry.sequenceNumber == done.sequenceNumber; });
  if (done.options.onWritten) guarded("the callback of a written record", done.options.onWritten);
  return true;
}

// Returns the oldest text that can be written now and isn't in `failed`; null if there is none.
using SequenceNumbers = std::vector<uint64_t>;
const PendingWrite* nextPending(const SequenceNumbers& failed) {
  const auto& all = state().pending;
  const auto found = std::ranges::find_if(all, [&](const PendingWrite& entry) {
    return !findPending(entry.options.after) && std::ranges::count(failed, entry.sequenceNumber) == 0;
  });
  if (found != all.end()) return &*found;
  // Each text waits for another one, in a cycle. Starts with the oldest to break it.
  return failed.empty() && !all.empty() ? &all.front() : nullptr;
}

// Waits for the background write in progress.
void finishRunningWrite() {
  if (!state().runningWrite.valid()) return;
  const FileWrite result = std::exchange(state().runningWrite, {}).get();
  finish(state().runningEntry, result);
}

Task<> writeInBackground() {
  // If no thread can be started, writes within a frame.
  constexpr auto kLaunchPolicy = std::launch::async | std::launch::deferred;
  SequenceNumbers failed;
  while (!state().pending.empty()) {
    const PendingWrite* entry = nextPending(failed);
    if (!entry) {
      co_await waitReal(kRetrySeconds);
      failed.clear();
      continue;
    }
    state().runningEntry = *entry;
    // Counts as failed until it is written, so that this loop tries it again only after kRetrySeconds.
    failed.push_back(entry->sequenceNumber);
    state().runningWrite =
        std::async(kLaunchPolicy, [waiting = *entry, folder = folder(), backUp = shouldBackUp(entry->key)] {
          return write(folder, waiting.key, waiting.text, backUp);
        });
    co_await until([] { // another call may have completed the write
      const auto& running = state().runningWrite;
      return !running.valid() || running.wait_for(std::chrono::seconds(0)) != std::future_status::timeout;
    });
    finishRunningWrite();
  }
}

} // namespace

void LocalStorage::SetFolder(std::string folder) {
  finishRunningWrite();
  state() = {.folder = std::move(folder), .writer = state().writer};
}

StoredText LocalStorage::Read(std::string_view key, const std::function<bool(const std::string&)>& accept) {
  const std::string name(key);
  finishRunningWrite();
  if (const PendingWrite* newest = findPending(key); newest && (!accept || accept(newest->text)))
    return {newest->text.empty() ? StoredText::State::None : StoredText::State::Text, newest->text};
  const StoredText current = readText(name);
  const bool isValid = current && (!accept || accept(current.text));
  if (current.state != StoredText::State::None) state().canBecomeBackup[name] = isValid;
  if (isValid) return current;
  StoredText backup = readText(backupName(key));
  if (backup && (!accept || accept(backup.text))) {
    Dbg::LogWarning(formatText("LocalStorage: using the backup of {0}", key));
    return backup;
  }
  const bool noRecord = current.state == StoredText::State::None && backup.state == StoredText::State::None;
  return {noRecord ? StoredText::State::None : StoredText::State::Unreadable, {}};
}

void LocalStorage::Put(std::string_view key, std::string text, WriteOptions options) {
  const uint64_t sequenceNumber = ++state().lastSequenceNumber;
  if (PendingWrite* replaced = findPending(key)) { // keeps the dependency of the replaced text
    if (options.after.empty()) options.after = std::move(replaced->options.after);
    *replaced = {std::string(key), std::move(text), std::move(options), sequenceNumber};
  } else {
    state().pending.push_back({std::string(key), std::move(text), std::move(options), sequenceNumber});
  }
  if (state().writer.done() || state().writer.abandoned()) state().writer = Scope::process().start(writeInBackground);
}

bool LocalStorage::Flush() {
  finishRunningWrite();
  SequenceNumbers failed;
  while (const PendingWrite* entry = nextPending(failed)) {
    const PendingWrite current = *entry;
    if (!finish(current, write(folder(), current.key, current.text, shouldBackUp(current.key))))
      failed.push_back(current.sequenceNumber);
  }
  return state().pending.empty();
}

bool LocalStorage::Write(std::string_view key, std::string text, WriteOptions options) {
  Put(key, std::move(text), std::move(options));
  return Flush() || !findPending(key);
}

bool LocalStorage::Contains(std::string_view key) {
  finishRunningWrite();
  if (const PendingWrite* newest = findPending(key)) return !newest->text.empty();
  return folder().exists(key) || folder().exists(backupName(key));
}

bool LocalStorage::Remove(std::string_view key) {
  const bool found = Contains(key);
  if (found) Put(key, "");
  return found;
}

void LocalStorage::RenameDamagedFile(std::string_view key) {
  const std::filesystem::path from = std::filesystem::path(folder().path()) / key;
  std::error_code error;
  std::filesystem::rename(from, from.string() + ".damaged", error);
  state().canBecomeBackup.erase(std::string(key));
}

void LocalStorage::Clear() {
  finishRunningWrite();
  state().pending.clear();
  state().canBecomeBackup.clear();
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator(folder().path(), error))
    std::filesystem::remove_all(entry.path(), error);
}
