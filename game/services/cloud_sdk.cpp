#include "game/services/cloud_sdk.h"

#include "engine/base/json.h"
#include "engine/net/http.h"
#include "game/services/firebase_tools.h"
#include "game/services/ports.h"
#include "game/shell/app_settings.h"
#include "game/shell/dbg.h"
#include "game/shell/http_tools.h"
#include "game/shell/remote_config.h"
#include "service/web_service.h"

using namespace engine;

namespace {

constexpr int kDownloadTimeout = 20, kUploadTimeout = 5; // seconds; uploadTimeout adds more for large saves
constexpr std::size_t kBytesPerSecond = 32 * 1024;       // assumed speed of a slow connection

struct SaveReply {
  std::string status;
  std::optional<std::string> jsonstr;
  FIELDS(SaveReply, status, jsonstr)
};

// Returns nullopt if the service was not reached or its reply is invalid.
std::optional<SaveReply> parseReply(const HttpData& reply) {
  if (!reply.success) return std::nullopt;
  try {
    if (SaveReply answer = fromJson<SaveReply>(reply.text); !answer.status.empty()) return answer;
    Dbg::LogError("The reply to a save request has no status");
  } catch (const JsonError& error) {
    Dbg::LogError("The reply to a save request is invalid: " + std::string(error.what()));
  }
  return std::nullopt;
}

Task<std::optional<SaveReply>> postSaveRequest(std::string url, HttpForm form, int seconds) {
  using enum CloudSdk::Answer;
  CloudSdk::LastAnswer = None; // stays None if the caller's time-out ends before the reply
  std::optional<SaveReply> reply = parseReply(co_await HttpTools::DoPost(std::move(url), std::move(form), seconds));
  if (reply) CloudSdk::LastAnswer = reply->status == "refused" ? Refusal : Other;
  co_return reply;
}

int uploadTimeout(const std::string& save) { return kUploadTimeout + static_cast<int>(save.size() / kBytesPerSecond); }

// Converts the reply to an upload to the result of SaveCloudDataAsync.
int uploadResult(const std::optional<SaveReply>& reply) {
  if (reply && reply->status == "changed") return 2;
  return reply && reply->status == "success";
}

// Adds the token that identifies the game and the secret that identifies the player.
HttpForm makeAccountForm(std::string uid, HttpForm form = {}) {
  const std::string& key = AppSettings::Get().serviceKey;
  if (!key.empty()) form.emplace_back("token", saveToken(key, uid));
  if (std::string secret = Ports::Accounts ? Ports::Accounts->token() : ""; !secret.empty())
    form.emplace_back("secret", std::move(secret));
  form.emplace(form.begin(), "fb_uid", std::move(uid));
  return form;
}

// Returns whether saves that can't be read may be reported. They contain personal data and are sent without asking the
// player, so they are only sent over HTTPS or to this machine.
bool mayReport() {
  return AppSettings::Get().reportSaves && (URLS::Domain.starts_with("https://") || isLocal(URLS::Domain));
}

} // namespace

bool CloudSdk::IsCloudActive() { return FirebaseTools::IsLinked() && !FirebaseTools::CurrentUid().empty(); }

Task<CloudResult> CloudSdk::LoadCloud(std::string uid) {
  if (FirebaseTools::CurrentUid().empty()) co_return CloudResult{};
  if (uid.empty()) uid = FirebaseTools::CurrentUid();
  const std::optional<SaveReply> reply =
      co_await postSaveRequest(URLS::GET_SAVE(), makeAccountForm(std::move(uid)), kDownloadTimeout);
  if (!reply) co_return CloudResult{};
  if (reply->status != "success") co_return CloudResult{.Answered = reply->status != "refused"};
  if (!reply->jsonstr) co_return CloudResult{};
  co_return CloudResult{true, *reply->jsonstr, true};
}

Task<int> CloudSdk::SaveCloudDataAsync(std::string save, std::string deviceId, std::string known) {
  if (!IsCloudActive()) co_return -1;
  const int seconds = uploadTimeout(save);
  HttpForm form =
      makeAccountForm(FirebaseTools::CurrentUid(), {{"save_data", std::move(save)}, {"devid", std::move(deviceId)}});
  if (!known.empty()) form.emplace_back("known", std::move(known));
  co_return uploadResult(co_await postSaveRequest(URLS::SAVE_DATA(), std::move(form), seconds));
}

Task<int> CloudSdk::ReportErrorSaves(std::string text, std::string deviceId) {
  if (!mayReport()) co_return 0;
  const int seconds = uploadTimeout(text);
  HttpForm form{{"save_data", std::move(text)}, {"devid", std::move(deviceId)}};
  co_return uploadResult(parseReply(co_await HttpTools::DoPost(URLS::ERROR_DATA(), std::move(form), seconds)));
}
