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

constexpr std::string_view kKey = "log_cache";
constexpr std::size_t kMost = 2000;              // some days without a network
constexpr int kMostPasses = 4;                   // opening all boxes makes hundreds of records at once
constexpr int kMostRefusals = 5;                 // what the service won't have, it won't have tomorrow
constexpr float kBetween = 0.1f, kSaveAfter = 5; // seconds

} // namespace

PostDataQueue::PostDataQueue() {
  const StoredText stored = LocalStorage::Read(kKey);
  if (!stored) return;
  try {
    for (LogRecord& record : fromJson<std::vector<LogRecord>>(stored.text))
      if (!record.empty()) _data.push_back({.record = std::move(record), .stored = true});
  } catch (const JsonError& error) {
    Dbg::LogError(formatText("The waiting log records can't be read: {0}", error.what()));
    LocalStorage::SetAside(kKey);
  }
}

void PostDataQueue::Enqueue(LogRecord record) {
  _data.push_back({.record = std::move(record)});
  if (_data.size() > kMost) _data.erase(std::ranges::find(_data, false, &Waiting::sending));
}

// ---- sending

void PostDataQueue::SendQueue() {
  if (passes_ < kMostPasses) Scope::process().start([this] { return Pass(); });
}

Task<> PostDataQueue::Pass() {
  ++passes_;
  while (co_await SendNext()) co_await waitReal(kBetween);
  --passes_;
}

Task<bool> PostDataQueue::SendNext() {
  const auto next = std::ranges::find(_data, false, &Waiting::sending);
  if (next == _data.end()) co_return false;
  next->sending = true;
  const bool delivered = co_await Post(*next);
  next->sending = false;
  if (delivered || next->refusals >= kMostRefusals) {
    if (next->stored) SaveSoon();
    _data.erase(next);
    co_return true;
  }
  _data.splice(_data.end(), _data, next);
  Dbg::LogWarning(formatText("{0} log records wait for the service", _data.size()));
  SaveSoon();
  co_return false;
}

Task<bool> PostDataQueue::Post(Waiting& waiting) {
  HttpForm form;
  for (const auto& [key, value] : waiting.record) form.emplace_back(key, value);
  try {
    const HttpData reply = co_await HttpTools::DoPost(URLS::LOG(), std::move(form), 5);
    if (reply.status >= 400 && reply.status < 500) ++waiting.refusals;
    co_return reply.success;
  } catch (...) {
    Dbg::LogException(std::current_exception());
    co_return false;
  }
}

// ---- on the disk

Task<> PostDataQueue::SaveSoon() {
  outdated_ = true;
  if (std::exchange(saving_, true)) co_return;
  co_await waitReal(kSaveAfter);
  saving_ = false;
  Save();
}

void PostDataQueue::Save() {
  const bool anyNew = !std::ranges::all_of(_data, &Waiting::stored);
  if (!std::exchange(outdated_, false) && !anyNew) return;
  std::string text;
  for (Waiting& waiting : _data) {
    text += text.empty() ? '[' : ',';
    writeJson(text, waiting.record);
    waiting.stored = true;
  }
  LocalStorage::Put(kKey, text.empty() ? "[]" : text + "]");
}
