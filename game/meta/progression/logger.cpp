/*
 * Turns game actions into text records for a persistent queue and, for selected actions, into
 * named Firebase or MetaSdk events. Each Log method passes its own fields to sendRecord, which
 * updates the play time, adds the common fields and starts sending the queue. Events take a
 * separate path through logEvent, so most of them go out even if the record is skipped or lost.
 * Init must run before the first record, because it sets the platform and the start of the play
 * time in the shared session.
 */
#include "game/meta/progression/logger.h"

#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/device/device.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"
#include "game/meta/progression/sdk.h"
#include "game/services/firebase_tools.h"
#include "game/services/meta_sdk.h"
#include "game/services/post_data_queue.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/shell/time_utils.h"
#include "game/shell/x_platform.h"

#include <algorithm>

using namespace engine;

namespace Lobby {

namespace {

struct {
  int64_t lastTime = 0; // time of the last record; 0: unknown
  std::string platform;
} session;

// The queue is created at first use and never destroyed, so it stays usable while other static
// objects are being destroyed at exit.
PostDataQueue& queue() {
  static auto& records = *new PostDataQueue;
  return records;
}

// The value of a field, converted to text.
struct Value {
  // The text is a copy, so a field stays valid after the argument it was made from is gone. The
  // implicit constructors let one braced list mix texts, numbers and skill lists.
  std::string text;
  Value(Logger::Text text) : text(text) {}
  Value(int number) : text(toText(number)) {}
  Value(const Logger::Skills& skills) : text(toJson(skills)) {}
};
using LogFields = std::vector<std::pair<const char*, Value>>;

// The fields that all records about fights have.
struct FightFields {
  // The callers fill this struct by position, and most members are plain ints, so a new order here
  // would swap values without a compile error. The skills are only referenced: use the struct
  // within the expression that creates it.
  int sec = 0;
  std::optional<bool> won; // only for fights that can be won
  int fps = 0, heroId = 0, gunId = 0;
  const Logger::Skills& skills;
};
LogFields operator+(LogFields pairs, const FightFields& fight) {
  pairs.emplace_back("sec", fight.sec);
  // Fights without a result pass {} for won, and their records then have no "iswin" field at all,
  // which differs from a lost fight with 0.
  if (fight.won) pairs.emplace_back("iswin", int{*fight.won});
  pairs.emplace_back("fps", fight.fps);
  pairs.emplace_back("skills", fight.skills);
  pairs.emplace_back("hero_id", fight.heroId);
  pairs.emplace_back("gun_id", fight.gunId);
  return pairs;
}

// Adds the time since the last record to the player's play time, and returns the sum.
int64_t countPlayTime(PlayerData& player) {
  const int64_t now = TimeUtils::GetTimeStampSec();
  // Each call starts the next interval, so no second is counted twice. With the last record at
  // 1000 and now at 1060, 60 seconds are added.
  const int64_t last = std::exchange(session.lastTime, now);
  // A negative stored total restarts at 0, and a clock that went backwards adds nothing. After a
  // login without a known time, the first record only sets the starting point.
  player.playTime = std::max<int64_t>(player.playTime, 0);
  if (last > 0) player.playTime += std::max<int64_t>(now - last, 0);
  return player.playTime;
}

// The gold and diamond counts are those at the moment of the call, so log after changing the
// inventory if the record should show the new balance. Without a signed-in user, "sdkid" has no
// value instead of an empty text.
LogRecord makeRecord(const char* type, int64_t playTime, const LogFields& pairs) {
  const std::string uid = FirebaseTools::CurrentUid();
  LogRecord record{{"log_type", type},
                   {"playtime", toText(playTime)},
                   {"diamond", toText(ItemsSystem::GetItemCount(EValueType::Diamond))},
                   {"gold", toText(ItemsSystem::GetItemCount(EValueType::Gold))},
                   {"devid", XPlatform::GetDeviceId()},
                   {"plat", session.platform},
                   {"sdkid", uid.empty() ? std::nullopt : std::optional(uid)},
                   {"ver", device().info.appVersion}};
  for (const auto& [key, value] : pairs) record.push_back({key, value.text});
  return record;
}

// Returns false only if an error lost the record, not if it is skipped because analytics are disabled or the time is
// unknown.
bool sendRecord(const char* type, const LogFields& pairs) {
  if (!TimeUtils::HAS_SERVER_SYNC) return true;
  try {
    // The exception is caught below, so a missing player is reported like other errors and callers
    // only see false.
    if (Player::CheckEmpty()) throw std::runtime_error("no player record is loaded");
    // This comes before the check of banLog, so the play time keeps growing while analytics are
    // disabled. It changes the player data in memory only; saving is left to others.
    const int64_t playTime = countPlayTime(*Player::data());
    if (G::Cfg.banLog) return true;
    queue().Enqueue(makeRecord(type, playTime, pairs));
    queue().SendQueue();
    return true;
  } catch (const std::exception& error) {
    Dbg::LogError(formatText("Log record {0} is lost: {1}", type, error.what()));
    return false;
  }
}

// Fills the placeholders to build the event name, so each combination of values is an event of its
// own. Neither banLog nor the time sync is checked here.
template<class... Values> void logEvent(Logger::Text name, const Values&... values) {
  FirebaseTools::Log(formatText(name, values...));
}

} // namespace

void Logger::Init() {
  // Starting from now keeps the time before this login out of the play time.
  session.lastTime = TimeUtils::HAS_SERVER_SYNC ? TimeUtils::GetTimeStampSec() : 0;
  session.platform = enumName(Sdk::Platform());
}

void Logger::Flush() { queue().Save(); }

// ---- the player

void Logger::LoginLog(Text loginType) {
  // A skipped record counts as success here, so the event is missing only after an error.
  if (sendRecord("log_login", {{"act", loginType}})) logEvent("login");
}

void Logger::LogReg(Text model, int gpuMemory, Text os, Text gpu, int memory, Text lang) {
  // The new player must already be loaded, as in ReadLocalSaveData, because sendRecord fails
  // without one.
  const bool recorded = sendRecord("log_reg", {{"model", model},
                                               {"os", os},
                                               {"cpu", Text()},
                                               {"memory", memory},
                                               {"gpu", gpu},
                                               {"gpu_memory", gpuMemory},
                                               {"lang", lang}});
  if (recorded) logEvent("register");
}

void Logger::LogAd(Text scene, Text act, bool isLevelPlay) {
  sendRecord("log_ad", {{"scene", scene}, {"act", act}, {"levelplay", int{isLevelPlay}}});
  // The comparison is case-sensitive: ads use "Reward", while achievements use "reward". A reward
  // is counted twice, once for its scene and once in total.
  if (act != "Reward") return;
  logEvent("ad_reward_{0}", scene);
  logEvent("ad_reward");
}

void Logger::LogSign(int day) {
  sendRecord("log_sign", {{"day", day}});
  logEvent("sign_{0}", day);
}

void Logger::LogComment(Text act) {
  sendRecord("log_comment", {{"act", act}});
  logEvent("comment_{0}", act);
}

void Logger::LogDailyTask(Text act, int taskId) { sendRecord("log_dailytask", {{"act", act}, {"taskId", taskId}}); }

void Logger::LogAchievement(Text act, int achievementId) {
  sendRecord("log_achievement", {{"act", act}, {"achievement_id", achievementId}});
  if (act == "reward") logEvent("achievement_reward{0}", achievementId);
}

void Logger::LogLevelUp(int level) {
  sendRecord("log_levelup", {{"level", level}});
  // OnItemChange calls this for each level gained, so a jump from 9 to 11 still reports 10 to both
  // services. From 16 on, only the record is sent.
  if (level <= 15) logEvent("levelup_{0}", level);
  if (level == 5 || level == 10) MetaSdk::LogEvent(formatText("levelup_{0}", level));
}

// ---- items. `act` is the logged action, such as "buy_gold"

void Logger::LogDiamond(EReason reason, int change, int total) {
  // Calls that leave the amount unchanged are dropped.
  if (change != 0) sendRecord("log_diamond", {{"reason", enumName(reason)}, {"change", change}, {"total", total}});
}

void Logger::LogOpenBox(Text act, int boxId) {
  sendRecord("log_box", {{"act", act}, {"boxId", boxId}});
  logEvent("open_box_{0}_{1}", act, boxId);
}

void Logger::LogShop(Text act, int extraId, int costId, int costCount, int rewardId, int rewardCount) {
  sendRecord("log_shop", {{"act", act},
                          {"extra_id", extraId},
                          {"cost_id", costId},
                          {"cost_count", costCount},
                          {"reward_id", rewardId},
                          {"reward_count", rewardCount}});
  // Other shop actions leave only the record.
  if (act == "buy_daily") logEvent("daily_shop_buy");
  if (act == "buy_gold") logEvent("buy_gold");
}

// ---- upgrades. `act` is the logged action, such as "levelup"

void Logger::LogGun(Text act, int gunId, int before, int after) {
  sendRecord("log_gun", {{"act", act}, {"gun_id", gunId}, {"before", before}, {"after", after}});
  // Raising gun 3 from level 4 to 5 sends "gun_levelTo_5" for all guns together and
  // "gun_3_levelTo_5" for this one.
  if (act != "levelup") return;
  logEvent("gun_levelTo_{0}", after);
  logEvent("gun_{0}_levelTo_{1}", gunId, after);
}

void Logger::LogHero(Text act, int heroId, int before, int after) {
  sendRecord("log_hero", {{"act", act}, {"hero_id", heroId}, {"before", before}, {"after", after}});
  if (act == "resetlv") return;
  // Any action except "starup" and "resetlv" counts as a level change, so a new kind of action
  // needs its own case here. Hero 7 reaching 3 stars sends "hero_starTo_3" and "hero_7_starTo_3".
  const Text stat = act == "starup" ? "star" : "level";
  logEvent("hero_{0}To_{1}", stat, after);
  logEvent("hero_{0}_{1}To_{2}", heroId, stat, after);
}

void Logger::LogTalent(Text act, int talentId, int level, int cost, int totalLevel) {
  sendRecord("log_talent", {{"act", act}, {"talent_id", talentId}, {"level", level}, {"cost", cost}});
  // The total is used only for the event, not in the record. Learning up to a total of 10 sends
  // "talent_lv_10"; 11 sends nothing.
  if (act == "learn" && totalLevel % 5 == 0) logEvent("talent_lv_{0}", totalLevel);
}

// ---- fights. `act` is the logged action, such as "enter" or "end"

void Logger::LogMission(Text act, int missionId, int difficult, int sec, bool won, int fps, int heroId, int gunId,
                        const Skills& skills) {
  sendRecord("log_mission", LogFields{{"act", act}, {"mission_id", missionId}, {"difficult", difficult}} +
                                FightFields{sec, won, fps, heroId, gunId, skills});
  // The record always carries won, but it counts as a pass only together with "end".
  if (act != "end" || !won) return;
  logEvent("mission_pass_{0}_{1}", missionId, difficult);
  if (missionId == 5 && difficult == 1) MetaSdk::LogEvent("mission_pass_5_1");
}

void Logger::LogFirstFight(Text act, int sec, int fps, int heroId, int gunId, const Skills& skills) {
  sendRecord("log_first_fight", LogFields{{"act", act}} + FightFields{sec, {}, fps, heroId, gunId, skills});
}

void Logger::LogFarmGold(Text act, int level, int sec, bool won, int fps, int heroId, int gunId, const Skills& skills) {
  sendRecord("log_farm_gold",
             LogFields{{"act", act}, {"difficult", level}} + FightFields{sec, won, fps, heroId, gunId, skills});
  // The level is recorded as "difficult", but the event name contains it directly, as in
  // "farm_gold_pass_3".
  if (act == "end" && won) logEvent("farm_gold_pass_{0}", level);
}

void Logger::LogFarmBook(Text act, int level, int sec, bool won, int fps, int heroId, int gunId, const Skills& skills) {
  sendRecord("log_farm_book",
             LogFields{{"act", act}, {"difficult", level}} + FightFields{sec, won, fps, heroId, gunId, skills});
  if (act == "end" && won) logEvent("farm_book_pass_{0}", level);
}

void Logger::LogSlime(Text act, int kills, int sec, int fps, int heroId, int gunId, const Skills& skills) {
  sendRecord("log_slime",
             LogFields{{"act", act}, {"killcount", kills}} + FightFields{sec, {}, fps, heroId, gunId, skills});
  // There is no victory to check, so every finished fight sends the event.
  if (act == "end") logEvent("slime_farm_end");
}

void Logger::LogExpedition(Text act, int level, int sec, bool won, int fps, int heroId, int gunId, int weakness,
                           const Skills& skills) {
  LogFields pairs = LogFields{{"act", act}, {"difficult", level}} + FightFields{sec, won, fps, heroId, gunId, skills};
  // Added separately because it belongs to expeditions only; it therefore follows the common fight
  // fields.
  pairs.emplace_back("weakness", weakness);
  sendRecord("log_expedition", pairs);
  if (act == "end" && won) logEvent("expedition_pass_{0}", level);
}

void Logger::LogDailyMission(Text act, int bosses, int sec, int fps, int heroId, int gunId, const Skills& skills) {
  sendRecord("log_daily_mission",
             LogFields{{"act", act}, {"killboss", bosses}} + FightFields{sec, {}, fps, heroId, gunId, skills});
  if (act == "end") logEvent("daily_mission_end");
}

void Logger::LogEndless(Text act, int stage, int sec, int fps, int heroId, int gunId, const Skills& skills) {
  sendRecord("log_endless",
             LogFields{{"act", act}, {"curr", stage}} + FightFields{sec, {}, fps, heroId, gunId, skills});
  // Going on from a stage is what counts as passing it: "continue" at stage 3 sends
  // "endless_pass_3", while other actions leave only the record.
  if (act == "continue") logEvent("endless_pass_{0}", stage);
}

} // namespace Lobby
