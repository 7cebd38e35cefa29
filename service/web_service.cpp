#include "service/web_service.h"

#include "engine/base/codecs.h"
#include "engine/base/files.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "service/form.h"
#include "service/privacy.h"

#include <nlohmann/json.hpp>

using engine::formatText;

namespace {

constexpr std::string_view kPathPrefix = "/vantor/";
constexpr std::size_t kMaxNameLength = 100, kMaxLogLength = 4u << 10, kMaxReportLength = 256u << 10;

HttpResponse statusResponse(std::string_view text) { return {.body = formatText("{\"status\":\"{0}\"}", text)}; }

// Returns whether the text is a saved game: valid JSON that begins with a player. Validates without building a
// document, because anyone can send long texts. Accepts printable ASCII only, because the game escapes all other
// characters. Escaping them here would make the response up to six times as long as the save.
bool isSave(std::string_view text) {
  const auto isPlain = [](char c) { return c >= 32 && c <= 126; };
  return text.starts_with(R"({"player":{)") && std::ranges::all_of(text, isPlain) && nlohmann::json::accept(text);
}

bool isName(std::string_view text) { return !text.empty() && text.size() <= kMaxNameLength; }

} // namespace

// Free revives in the first mission, free rerolls up to the third, no forced ads.
const char* const WebService::DefaultSwitches = R"({"banAd":false,"banLog":false,"revive":1,"freeReselect":3,)"
                                                R"("adEasy":-1,"adHard":-1,"adEvil":-1,"adEndless":-1,)"
                                                R"("adExpedition":-1})";

std::string saveToken(std::string_view key, std::string_view user) {
  return engine::sha256(formatText("{0}:{1}", key, user));
}

WebService::WebService(ServiceSettings settings)
    : settings_(std::move(settings)), store_(settings_.folder, settings_.maxRecordBytes), switches_(DefaultSwitches),
      server_([this](HttpRequest request) { return handle(std::move(request)); }, settings_.workers) {}

std::string WebService::start() {
  if (std::string problem = server_.start(settings_.host, settings_.port); !problem.empty()) return problem;
  try {
    store_.open();
  } catch (const std::exception& error) {
    return formatText("{0}: {1}", settings_.folder, error.what());
  }
  return {};
}

HttpResponse WebService::handle(HttpRequest request) {
  std::string_view page = request.path;
  if (!page.starts_with(kPathPrefix)) return {.status = 404};
  page.remove_prefix(kPathPrefix.size());
  try {
    if (request.method == "POST") return handlePost(page, Form(std::move(request.body)));
    if (request.method != "GET") return {.status = 405};
    if (page == "time_android.php" || page == "time_ios.php")
      return {.body = std::to_string(settings_.clock()), .contentType = "text/plain"};
    if (page == "privacy.html")
      return {.body = privacyPage(Form(std::move(request.query))["lang"]), .contentType = "text/html; charset=utf-8"};
    return {.status = 404};
  } catch (const std::length_error&) {
    return {.status = 400};
  }
}

HttpResponse WebService::handlePost(std::string_view page, const Form& form) {
  if (page == "info_android.php" || page == "info_ios.php") return {.body = switches()};
  if (page == "get_save.php") return sendSave(form);
  if (page == "save_data.php") return storeSave(form);
  if (page == "log.php") return storeLog(form);
  if (page == "error_data_log.php") return storeReport(form);
  return {.status = 404};
}

// Reads the file on each call, because it may change at any time. If it is invalid, the previous switches stay.
std::string WebService::switches() {
  const engine::FileRead file = engine::readFile(settings_.folder + "/switches.json");
  const std::lock_guard lock(mutex_);
  if (file.state == engine::FileRead::State::Missing) {
    switchesFileText_.clear();
    return switches_ = DefaultSwitches;
  }
  if (file.bytes == switchesFileText_) return switches_;
  switchesFileText_ = file.bytes;
  if (nlohmann::json::parse(switchesFileText_, nullptr, false).is_object()) return switches_ = switchesFileText_;
  engine::log(engine::Log::Error, "switches.json is not a JSON object; keeping the previous switches");
  return switches_;
}

// ---- saves

// Returns whether the request may access the user's saves. A phone's sign-in token would be checked here, too.
bool WebService::isAuthorized(const Form& form) {
  const std::string_view user = form["fb_uid"];
  if (!isName(user)) return false;
  if (!settings_.key.empty() && !engine::isSameSecret(form["token"], saveToken(settings_.key, user))) return false;
  return store_.authorize(user, form["secret"]);
}

HttpResponse WebService::sendSave(const Form& form) {
  if (!isAuthorized(form)) return statusResponse("refused");
  const std::optional<std::string> save = store_.newestSave(form["fb_uid"]);
  if (!save) return statusResponse("none");
  HttpResponse response{.body = "{\"status\":\"success\",\"jsonstr\":"};
  engine::writeJson(response.body, *save);
  response.body += '}';
  return response;
}

HttpResponse WebService::storeSave(const Form& form) {
  const std::string_view save = form["save_data"], device = form["devid"].substr(0, kMaxNameLength);
  if (!isSave(save) || !isAuthorized(form)) return statusResponse("refused");
  return statusResponse(store_.addSave(form["fb_uid"], device, save, form["known"]) ? "success" : "changed");
}

// ---- logs and reports, which anyone can send

HttpResponse WebService::storeLog(const Form& form) {
  std::string details = "{";
  for (const auto& [name, value] : form) {
    if (name == "log_type" || name == "devid" || name == "ver") continue;
    if (details.size() + name.size() + value.size() > kMaxLogLength) return statusResponse("refused");
    if (details.size() > 1) details += ',';
    engine::writeJson(details, name);
    details += ':';
    engine::writeJson(details, value);
  }
  details += '}';
  // checked again, because escaping makes a text up to six times as long
  if (details.size() > kMaxLogLength) return statusResponse("refused");
  const std::string_view event = form["log_type"], device = form["devid"], version = form["ver"];
  if (std::max({event.size(), device.size(), version.size()}) > kMaxNameLength) return statusResponse("refused");
  try {
    store_.addLog(event, device, version, details);
  } catch (const DatabaseFull&) {
    return statusResponse("refused");
  }
  return statusResponse("success");
}

HttpResponse WebService::storeReport(const Form& form) {
  const std::string_view save = form["save_data"], device = form["devid"];
  if (save.size() > kMaxReportLength || device.size() > kMaxNameLength) return statusResponse("refused");
  try {
    store_.addReport(device, save);
  } catch (const DatabaseFull&) {
    return statusResponse("refused");
  }
  return statusResponse("success");
}
