/*
 * Holds log records in a list until the web service takes them, with a copy on disk for the next
 * run. SendQueue starts senders that share the list, each claiming a record through its sending
 * flag. Failed deliveries and removed records lead to a delayed save, which bundles several
 * changes into one write.
 */
#include "game/services/post_data_queue.h"

#include "engine/base/json.h"
#include "engine/base/text.h"
#include "game/shell/dbg.h"
#include "game/shell/http_tools.h"
#include "game/shell/local_storage.h"
#include "game/shell/remote_config.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr std::string_view kStorageKey = "log_cache";
constexpr std::size_t kMaxRecords = 2000; // enough for some days without a network
// Maximum number of SendAll tasks. A single one would be too slow: opening all boxes creates hundreds of records.
constexpr int kMaxParallelSends = 4;
// The service will never accept a record that it has refused this many times, so the record is dropped.
constexpr int kMaxRefusals = 5;
constexpr float kSendInterval = 0.1f, kSaveDelay = 5; // seconds

} // namespace

PostDataQueue::PostDataQueue() {
  const StoredText stored = LocalStorage::Read(kStorageKey);
  if (!stored) return;
  try {
    for (LogRecord& record : fromJson<std::vector<LogRecord>>(stored.text))
      if (!record.empty()) _data.push_back({.record = std::move(record), .stored = true});
  } catch (const JsonError& error) {
    Dbg::LogError(formatText("The waiting log records can't be read: {0}", error.what()));
    LocalStorage::RenameDamagedFile(kStorageKey);
  }
}

void PostDataQueue::Enqueue(LogRecord record) {
  _data.push_back({.record = std::move(record)});
  // Drops the first record that is not being sent. One in transit must stay, because its sender
  // still holds an iterator to it.
  if (_data.size() > kMaxRecords) _data.erase(std::ranges::find(_data, false, &QueuedRecord::sending));
}

// ---- sending

void PostDataQueue::SendQueue() {
  if (activeSenders_ < kMaxParallelSends) Scope::process().start([this] { return SendAll(); });
}

Task<> PostDataQueue::SendAll() {
  ++activeSenders_;
  while (co_await SendNext()) co_await waitReal(kSendInterval);
  --activeSenders_;
}

Task<bool> PostDataQueue::SendNext() {
  const auto next = std::ranges::find(_data, false, &QueuedRecord::sending);
  if (next == _data.end()) co_return false;
  // Claimed before the wait, so that parallel senders skip this record. Changes elsewhere in a
  // std::list leave the iterator valid.
  next->sending = true;
  const bool delivered = co_await Post(*next);
  next->sending = false;
  if (delivered || next->refusals >= kMaxRefusals) {
    // A record that was never saved can go without touching the file.
    if (next->stored) SaveSoon();
    _data.erase(next);
    co_return true;
  }
  // Moved to the end, so the next attempt starts with another record if there is one.
  _data.splice(_data.end(), _data, next);
  Dbg::LogWarning(formatText("{0} log records wait for the service", _data.size()));
  SaveSoon();
  co_return false;
}

Task<bool> PostDataQueue::Post(QueuedRecord& queued) {
  HttpForm form;
  for (const auto& [key, value] : queued.record) form.emplace_back(key, value);
  try {
    const HttpData reply = co_await HttpTools::DoPost(URLS::LOG(), std::move(form), 5);
    // Only a 4xx status counts as a refusal. After a 503 or an exception the record can be retried
    // without limit.
    if (reply.status >= 400 && reply.status < 500) ++queued.refusals;
    co_return reply.success;
  } catch (...) {
    Dbg::LogException(std::current_exception());
    co_return false;
  }
}

// ---- on the disk

Task<> PostDataQueue::SaveSoon() {
  fileOutdated_ = true;
  // The first call starts the wait; calls during it only mark the file as outdated.
  if (std::exchange(saving_, true)) co_return;
  co_await waitReal(kSaveDelay);
  saving_ = false;
  Save();
}

void PostDataQueue::Save() {
  const bool anyNew = !std::ranges::all_of(_data, &QueuedRecord::stored);
  // The exchange stands first so that the flag is cleared even when new records alone force the
  // write.
  if (!std::exchange(fileOutdated_, false) && !anyNew) return;
  std::string text;
  for (QueuedRecord& queued : _data) {
    text += text.empty() ? '[' : ',';
    writeJson(text, queued.record);
    queued.stored = true;
  }
  // An empty queue is written as "[]", which replaces records delivered since the last save.
  LocalStorage::Put(kStorageKey, text.empty() ? "[]" : text + "]");
}
