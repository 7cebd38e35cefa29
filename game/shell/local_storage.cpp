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

constexpr std::string_view kMark = "\xEF\xBB\xBF";

constexpr float kAgain = 5; // seconds until another try

struct Waiting {
  std::string key, text;
  StoreWay way;
  uint64_t number = 0; // grows with each text
};

struct State {
  std::string folder;
  // Whether the file of a key holds a text that is worth keeping as the copy; unknown until it was read or written.
  std::unordered_map<std::string, bool> good;
  std::chrono::steady_clock::time_point told{}; // of a failure
  std::vector<Waiting> waiting;                 // oldest first, one for each key
  uint64_t number = 0;
  // The one that is being written beside the frames.
  std::shared_future<FileWrite> running;
  Waiting written;
  Task<> work;
};
State& state() {
  static auto& s = *new State;
  return s;
}

Folder folder() {
  if (state().folder.empty()) state().folder = (device().player / "localstorage").string();
  return Folder(state().folder);
}

Waiting* waitingUnder(std::string_view key) {
  const auto found = std::ranges::find(state().waiting, key, &Waiting::key);
  return found == state().waiting.end() ? nullptr : &*found;
}

std::string copyOf(std::string_view key) { return std::string(key) + ".bak"; }

StoredText readText(const std::string& name) {
  using Found = StoredText::State;
  const FileRead file = folder().read(name);
  if (file.state == FileRead::State::None) return {};
  if (!file) {
    Dbg::LogError(formatText("LocalStorage Read Error: {0}: {1}", name, std::generic_category().message(file.error)));
    return {Found::Unreadable, {}};
  }
  // A text of ours begins with its mark: a container that was cut or changed doesn't come out as one.
  std::optional<std::string> text = FileHelper::CopyTo(file.bytes);
  const bool marked = text && text->starts_with(kMark);
  if (!text || text->empty() || (!marked && file.bytes.starts_with("PK")) || !isUtf8(*text)) {
    Dbg::LogError(formatText("LocalStorage Read Error: {0} is damaged", name));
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

bool saysNothing(std::string_view text) { return text.empty() || text == "null"; }

// On any thread. The copy goes first, or a failure in between would bring it back.
FileWrite write(const Folder& folder, const std::string& key, const std::string& text, bool keepOld) {
  const bool copyGone = !saysNothing(text) || folder.remove(copyOf(key));
  FileWrite result;
  if (!text.empty())
    result = folder.write(key, FileHelper::CopyFrom(std::string(kMark) + text, 4), true,
                          keepOld && !saysNothing(text) ? copyOf(key) : "");
  // No file says the same as "null", and it needs no room.
  if (text.empty() || (!result && saysNothing(text)))
    result = folder.remove(key) ? FileWrite{} : FileWrite{FileWrite::State::Failed, errno};
  return copyGone ? result : FileWrite{FileWrite::State::Failed, errno};
}

void tellFailure(bool diskFull) {
  const auto now = std::chrono::steady_clock::now();
  if (state().told != decltype(now){} && now - state().told < std::chrono::minutes(1)) return;
  if (LocalStorage::OnFailed && LocalStorage::OnFailed(diskFull)) state().told = now;
}

// Every write ends here.
bool finish(const Waiting& done, const FileWrite& result) {
  if (!result) {
    const bool full = result.state == FileWrite::State::DiskFull;
    Dbg::LogError(formatText("LocalStorage Write Error: {0}: {1}", done.key,
                             full ? "Disk full" : std::generic_category().message(result.error)));
    tellFailure(full);
    return false;
  }
  state().good[done.key] = !saysNothing(done.text);
  std::erase_if(state().waiting, [&](const Waiting& each) { return each.number == done.number; });
  if (done.way.written) guarded("a written record", done.way.written);
  return true;
}

// The oldest that may be written now, but for those that have just failed.
using Numbers = std::vector<uint64_t>;
const Waiting* next(const Numbers& failed) {
  const auto& all = state().waiting;
  const auto found = std::ranges::find_if(all, [&](const Waiting& each) {
    return !waitingUnder(each.way.after) && std::ranges::count(failed, each.number) == 0;
  });
  if (found != all.end()) return &*found;
  return failed.empty() && !all.empty() ? &all.front() : nullptr; // each waits for the other
}

// The running write's answer, now.
void awaitRunning() {
  if (!state().running.valid()) return;
  const FileWrite result = std::exchange(state().running, {}).get();
  finish(state().written, result);
}

Task<> work() {
  constexpr auto kAnyway = std::launch::async | std::launch::deferred; // without a thread, in the frame
  Numbers failed;
  while (!state().waiting.empty()) {
    const Waiting* one = next(failed);
    if (!one) {
      co_await waitReal(kAgain);
      failed.clear();
      continue;
    }
    state().written = *one;
    failed.push_back(one->number); // until it is done
    state().running = std::async(kAnyway, [waiting = *one, folder = folder(), keep = keepsOld(one->key)] {
      return write(folder, waiting.key, waiting.text, keep);
    });
    co_await until([] { // somebody may have waited for it meanwhile
      const auto& running = state().running;
      return !running.valid() || running.wait_for(std::chrono::seconds(0)) != std::future_status::timeout;
    });
    awaitRunning();
  }
}

} // namespace

void LocalStorage::SetFolder(std::string folder) {
  awaitRunning();
  state() = {.folder = std::move(folder), .work = state().work};
}

StoredText LocalStorage::Read(std::string_view key, const std::function<bool(const std::string&)>& accept) {
  const std::string name(key);
  awaitRunning();
  if (const Waiting* newest = waitingUnder(key); newest && (!accept || accept(newest->text)))
    return {newest->text.empty() ? StoredText::State::None : StoredText::State::Text, newest->text};
  const StoredText present = readText(name);
  const bool good = present && (!accept || accept(present.text));
  if (present.state != StoredText::State::None) state().good[name] = good;
  if (good) return present;
  StoredText copy = readText(copyOf(key));
  if (copy && (!accept || accept(copy.text))) {
    Dbg::LogWarning(formatText("LocalStorage: the copy of {0} is used", key));
    return copy;
  }
  const bool none = present.state == StoredText::State::None && copy.state == StoredText::State::None;
  return {none ? StoredText::State::None : StoredText::State::Unreadable, {}};
}

void LocalStorage::Put(std::string_view key, std::string text, StoreWay way) {
  const uint64_t number = ++state().number;
  if (Waiting* old = waitingUnder(key)) { // what had to be there before it still has to
    if (way.after.empty()) way.after = std::move(old->way.after);
    *old = {std::string(key), std::move(text), std::move(way), number};
  } else {
    state().waiting.push_back({std::string(key), std::move(text), std::move(way), number});
  }
  if (state().work.done() || state().work.abandoned()) state().work = Scope::process().start(work);
}

bool LocalStorage::Flush() {
  awaitRunning();
  Numbers failed;
  while (const Waiting* one = next(failed)) {
    const Waiting now = *one;
    if (!finish(now, write(folder(), now.key, now.text, keepsOld(now.key)))) failed.push_back(now.number);
  }
  return state().waiting.empty();
}

bool LocalStorage::Write(std::string_view key, std::string text, StoreWay way) {
  Put(key, std::move(text), std::move(way));
  return Flush() || !waitingUnder(key);
}

bool LocalStorage::Contains(std::string_view key) {
  awaitRunning();
  if (const Waiting* newest = waitingUnder(key)) return !newest->text.empty();
  return folder().exists(key) || folder().exists(copyOf(key));
}

bool LocalStorage::Remove(std::string_view key) {
  const bool found = Contains(key);
  if (found) Put(key, "");
  return found;
}

void LocalStorage::SetAside(std::string_view key) {
  const std::filesystem::path from = std::filesystem::path(folder().path()) / key;
  std::error_code error;
  std::filesystem::rename(from, from.string() + ".damaged", error);
  state().good.erase(std::string(key));
}

void LocalStorage::Clear() {
  awaitRunning();
  state().waiting.clear();
  state().good.clear();
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator(folder().path(), error))
    std::filesystem::remove_all(entry.path(), error);
}
