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
  int64_t lastTime = 0; // of the last record; 0: the time was not known then
  std::string platform;
} base;

PostDataQueue& queue() {
  static auto& records = *new PostDataQueue;
  return records;
}

struct Value {
  std::string text;
  Value(Logger::Text text) : text(text) {}
  Value(int number) : text(toText(number)) {}
  Value(const Logger::Skills& skills) : text(toJson(skills)) {}
};
using Pairs = std::vector<std::pair<const char*, Value>>;

// What the records of all fights say.
struct FightFacts {
  int sec = 0;
  std::optional<bool> won; // where there is something to win
  int fps = 0, heroId = 0, gunId = 0;
  const Logger::Skills& skills;
};
Pairs operator+(Pairs pairs, const FightFacts& fight) {
  pairs.emplace_back("sec", fight.sec);
  if (fight.won) pairs.emplace_back("iswin", int{*fight.won});
  pairs.emplace_back("fps", fight.fps);
  pairs.emplace_back("skills", fight.skills);
  pairs.emplace_back("hero_id", fight.heroId);
  pairs.emplace_back("gun_id", fight.gunId);
  return pairs;
}

// The time between two records is time of play, whatever the player did in it.
int64_t countPlayTime(PlayerData& player) {
  const int64_t now = TimeUtils::GetTimeStampSec();
  const int64_t last = std::exchange(base.lastTime, now);
  player.playTime = std::max<int64_t>(player.playTime, 0);
  if (last > 0) player.playTime += std::max<int64_t>(now - last, 0);
  return player.playTime;
}

LogRecord recordOf(const char* type, int64_t playTime, const Pairs& pairs) {
  const std::string uid = FirebaseTools::CurrentUid();
  LogRecord record{{"log_type", type},
                   {"playtime", toText(playTime)},
                   {"diamond", toText(ItemsSystem::GetItemCount(EValueType::Diamond))},
                   {"gold", toText(ItemsSystem::GetItemCount(EValueType::Gold))},
                   {"devid", XPlatform::GetDeviceId()},
                   {"plat", base.platform},
                   {"sdkid", uid.empty() ? std::nullopt : std::optional(uid)},
                   {"ver", device().info.version}};
  for (const auto& [key, value] : pairs) record.push_back({key, value.text});
  return record;
}

// False when the record is lost by a fault. One that nobody wants, or that has no time, is none.
bool record(const char* type, const Pairs& pairs) {
  if (!TimeUtils::HAS_SERVER_SYNC) return true;
  try {
    if (Player::CheckEmpty()) throw std::runtime_error("there is no player");
    const int64_t playTime = countPlayTime(*Player::data());
    if (G::Cfg.banLog) return true;
    queue().Enqueue(recordOf(type, playTime, pairs));
    queue().SendQueue();
    return true;
  } catch (const std::exception& error) {
    Dbg::LogError(formatText("The record {0} is lost: {1}", type, error.what()));
    return false;
  }
}

template<class... Values> void event(Logger::Text name, const Values&... values) {
  FirebaseTools::Log(formatText(name, values...));
}

} // namespace

void Logger::Init() {
  base.lastTime = TimeUtils::HAS_SERVER_SYNC ? TimeUtils::GetTimeStampSec() : 0;
  base.platform = enumName(Sdk::Platform());
}

void Logger::Flush() { queue().Save(); }

// ---- the player

void Logger::LoginLog(Text loginType) {
  if (record("log_login", {{"act", loginType}})) event("login");
}

void Logger::LogReg(Text model, int gpuMemory, Text os, Text gpu, int memory, Text lang) {
  const bool made = record("log_reg", {{"model", model},
                                       {"os", os},
                                       {"cpu", Text()},
                                       {"memory", memory},
                                       {"gpu", gpu},
                                       {"gpu_memory", gpuMemory},
                                       {"lang", lang}});
  if (made) event("register");
}

void Logger::LogAd(Text scene, Text act, bool isLevelPlay) {
  record("log_ad", {{"scene", scene}, {"act", act}, {"levelplay", int{isLevelPlay}}});
  if (act != "Reward") return;
  event("ad_reward_{0}", scene);
  event("ad_reward");
}

void Logger::LogSign(int day) {
  record("log_sign", {{"day", day}});
  event("sign_{0}", day);
}

void Logger::LogComment(Text act) {
  record("log_comment", {{"act", act}});
  event("comment_{0}", act);
}

void Logger::LogDailyTask(Text act, int taskId) { record("log_dailytask", {{"act", act}, {"taskId", taskId}}); }

void Logger::LogAchievement(Text act, int achievementId) {
  record("log_achievement", {{"act", act}, {"achievement_id", achievementId}});
  if (act == "reward") event("achievement_reward{0}", achievementId);
}

void Logger::LogLevelUp(int level) {
  record("log_levelup", {{"level", level}});
  if (level <= 15) event("levelup_{0}", level);
  if (level == 5 || level == 10) MetaSdk::LogEvent(formatText("levelup_{0}", level));
}

// ---- goods

void Logger::LogDiamond(EReason reason, int change, int total) {
  if (change != 0) record("log_diamond", {{"reason", enumName(reason)}, {"change", change}, {"total", total}});
}

void Logger::LogOpenBox(Text act, int boxId) {
  record("log_box", {{"act", act}, {"boxId", boxId}});
  event("open_box_{0}_{1}", act, boxId);
}

void Logger::LogShop(Text act, int extraId, int costId, int costCount, int rewardId, int rewardCount) {
  record("log_shop", {{"act", act},
                      {"extra_id", extraId},
                      {"cost_id", costId},
                      {"cost_count", costCount},
                      {"reward_id", rewardId},
                      {"reward_count", rewardCount}});
  if (act == "buy_daily") event("daily_shop_buy");
  if (act == "buy_gold") event("buy_gold");
}

// ---- growth

void Logger::LogGun(Text act, int gunId, int before, int after) {
  record("log_gun", {{"act", act}, {"gun_id", gunId}, {"before", before}, {"after", after}});
  if (act != "levelup") return;
  event("gun_levelTo_{0}", after);
  event("gun_{0}_levelTo_{1}", gunId, after);
}

void Logger::LogHero(Text act, int heroId, int before, int after) {
  record("log_hero", {{"act", act}, {"hero_id", heroId}, {"before", before}, {"after", after}});
  if (act == "resetlv") return;
  const Text what = act == "starup" ? "star" : "level";
  event("hero_{0}To_{1}", what, after);
  event("hero_{0}_{1}To_{2}", heroId, what, after);
}

void Logger::LogTalent(Text act, int talentId, int level, int cost, int totalLevel) {
  record("log_talent", {{"act", act}, {"talent_id", talentId}, {"level", level}, {"cost", cost}});
  if (act == "learn" && totalLevel % 5 == 0) event("talent_lv_{0}", totalLevel);
}

// ---- fights

void Logger::LogMission(Text act, int missionId, int difficult, int sec, bool won, int fps, int heroId, int gunId,
                        const Skills& skills) {
  record("log_mission", Pairs{{"act", act}, {"mission_id", missionId}, {"difficult", difficult}} +
                            FightFacts{sec, won, fps, heroId, gunId, skills});
  if (act != "end" || !won) return;
  event("mission_pass_{0}_{1}", missionId, difficult);
  if (missionId == 5 && difficult == 1) MetaSdk::LogEvent("mission_pass_5_1");
}

void Logger::LogFirstFight(Text act, int sec, int fps, int heroId, int gunId, const Skills& skills) {
  record("log_first_fight", Pairs{{"act", act}} + FightFacts{sec, {}, fps, heroId, gunId, skills});
}

void Logger::LogFarmGold(Text act, int level, int sec, bool won, int fps, int heroId, int gunId, const Skills& skills) {
  record("log_farm_gold", Pairs{{"act", act}, {"difficult", level}} + FightFacts{sec, won, fps, heroId, gunId, skills});
  if (act == "end" && won) event("farm_gold_pass_{0}", level);
}

void Logger::LogFarmBook(Text act, int level, int sec, bool won, int fps, int heroId, int gunId, const Skills& skills) {
  record("log_farm_book", Pairs{{"act", act}, {"difficult", level}} + FightFacts{sec, won, fps, heroId, gunId, skills});
  if (act == "end" && won) event("farm_book_pass_{0}", level);
}

void Logger::LogSlime(Text act, int kills, int sec, int fps, int heroId, int gunId, const Skills& skills) {
  record("log_slime", Pairs{{"act", act}, {"killcount", kills}} + FightFacts{sec, {}, fps, heroId, gunId, skills});
  if (act == "end") event("slime_farm_end");
}

void Logger::LogExpedition(Text act, int level, int sec, bool won, int fps, int heroId, int gunId, int weakness,
                           const Skills& skills) {
  Pairs pairs = Pairs{{"act", act}, {"difficult", level}} + FightFacts{sec, won, fps, heroId, gunId, skills};
  pairs.emplace_back("weakness", weakness);
  record("log_expedition", pairs);
  if (act == "end" && won) event("expedition_pass_{0}", level);
}

void Logger::LogDailyMission(Text act, int bosses, int sec, int fps, int heroId, int gunId, const Skills& skills) {
  record("log_daily_mission",
         Pairs{{"act", act}, {"killboss", bosses}} + FightFacts{sec, {}, fps, heroId, gunId, skills});
  if (act == "end") event("daily_mission_end");
}

void Logger::LogEndless(Text act, int stage, int sec, int fps, int heroId, int gunId, const Skills& skills) {
  record("log_endless", Pairs{{"act", act}, {"curr", stage}} + FightFacts{sec, {}, fps, heroId, gunId, skills});
  if (act == "continue") event("endless_pass_{0}", stage);
}

} // namespace Lobby
