/*
 * Fills a Cfg in two layers, first the packaged settings and then the members of the web service's
 * JSON reply, and builds the addresses of that service. The addresses start with URLS::Domain,
 * which must therefore be set before loadCfg runs. A failed request or an unusable reply gives
 * false, and `cfg` keeps what was filled in until then.
 */
#include "game/shell/remote_config.h"

#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "game/shell/app_settings.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/http_tools.h"
#include "game/shell/x_game_setting.h"

using namespace engine;

namespace {

// Reads a switch. A missing switch is off; a value of the wrong type is ignored.
void read(const Json& reply, std::string_view key, bool& value) {
  const Json* member = reply.find(key);
  // The packaged value doesn't survive here: banLog and adDaily are on by default, but a reply
  // without them turns them off.
  if (!member) value = false;
  else guarded(key, [&] { readJson(*member, value, {nullptr, key}); });
}

// Reads a number, which may be in a string. Ignores other values.
void read(const Json& reply, std::string_view key, int& value) {
  const Json* member = reply.find(key);
  if (!member) return;
  const bool isInteger = member->kind == Json::Kind::Integer;
  // An integer is turned into text first, so 201 and "201" take the same path. If parsing fails,
  // the old value stays.
  value = parseInt(isInteger ? toText(member->integer) : member->text).value_or(value);
}

void read(const Json& reply, Cfg& cfg) {
  // Checked before the first member is read, so a reply such as [] changes nothing in `cfg`.
  if (reply.kind != Json::Kind::Object) throw JsonError("the response must be a JSON object");
  read(reply, "banAd", cfg.banAd);
  read(reply, "banLog", cfg.banLog);
  read(reply, "levelplay", cfg.levelPlay);
  read(reply, "commentImm", cfg.commentImm);
  read(reply, "revive", cfg.revive);
  read(reply, "freeReselect", cfg.freeReselect);
  read(reply, "adEasy", cfg.adEasy);
  read(reply, "adHard", cfg.adHard);
  read(reply, "adEvil", cfg.adEvil);
  read(reply, "adEndless", cfg.adEndless);
  read(reply, "adExpedition", cfg.adExpedition);
  read(reply, "adDaily", cfg.adDaily);
  read(reply, "adSlime", cfg.adSlime);
  read(reply, "adFarmGold", cfg.adFarmGold);
  read(reply, "adFarmBook", cfg.adFarmBook);
  // Cleared so that a reply without this member doesn't leave the packaged text. The read below
  // isn't guarded: an error in it skips the rest, including `inited`.
  cfg.backVer.clear();
  if (const Json* version = reply.find("backVer")) readJson(*version, cfg.backVer, {nullptr, "backVer"});
  read(reply, "attLevelPlay", cfg.attLevelPlay);
  // Set last, so that it's reached only after the whole reply was read.
  cfg.inited = true;
}

std::string address(std::string_view path) { return URLS::Domain + "/vantor/" + std::string(path); }

} // namespace

Task<bool> loadCfg(Cfg& cfg) {
  // Replaces the whole of `cfg`, including values from an earlier request. As `cfg` is a reference
  // used again after the co_await, the caller must keep it alive until the task ends.
  cfg = AppSettings::Get().remote;
  HttpForm form{{"ver", device().info.appVersion}};
  const HttpData reply = co_await HttpTools::DoPost(URLS::INFO(), std::move(form), 5);
  if (!reply.success) {
    Dbg::LogError("http init error: no connection");
    co_return false;
  }
  try {
    read(parseJson(reply.text), cfg);
  } catch (const JsonError& error) {
    Dbg::LogWarning(formatText("http init error:{0}", error.what()));
    // Members read before the error keep the service's values.
    co_return false;
  }
  Dbg::Log(formatText("get config success:{0}", toJson(cfg)));
  co_return true;
}

std::string URLS::INFO() { return address(G::ios ? "info_ios.php" : "info_android.php"); }
std::string URLS::TIME() {
  // The version is part of the query here, while loadCfg sends it as a form field.
  return formatText("{0}?ver={1}", address(G::ios ? "time_ios.php" : "time_android.php"), device().info.appVersion);
}
std::string URLS::LOG() { return address("log.php"); }
std::string URLS::SAVE_DATA() { return address("save_data.php"); }
std::string URLS::GET_SAVE() { return address("get_save.php"); }
std::string URLS::ERROR_DATA() { return address("error_data_log.php"); }
std::string URLS::PRIVACY() { return address("privacy.html?lang=" + XGameSetting::LanguageBranch); }
std::string URLS::STORE_ANDROID() { return AppSettings::Get().storeAndroid; }
std::string URLS::STORE_IOS() { return AppSettings::Get().storeIos; }
