// Analytics: sends records of the players' actions to the web service. They show where the game is too hard or too
// boring.
#pragma once

#include "game/meta/data/enums.h"

#include <string>
#include <string_view>
#include <vector>

namespace Lobby {

struct Logger {
  using Text = std::string_view;
  using Skills = std::vector<int>;

  static void Init();  // call at each login, after the time sync
  static void Flush(); // writes unsent records to disk

  // ---- the player. `act` is the logged action, such as "finish" or "reward"
  static void LoginLog(Text loginType);
  // Logs a new player and his device.
  static void LogReg(Text model, int gpuMemory, Text os, Text gpu, int memory, Text lang);
  static void LogAd(Text scene, Text act, bool isLevelPlay);
  static void LogSign(int day);     // reward of the sign-in calendar
  static void LogComment(Text act); // requests to rate the game
  static void LogDailyTask(Text act, int taskId);
  static void LogAchievement(Text act, int achievementId);
  static void LogLevelUp(int level);
  static void LogDiamond(EReason reason, int change, int total);
  static void LogOpenBox(Text act, int boxId);
  static void LogShop(Text act, int extraId, int costId, int costCount, int rewardId, int rewardCount);
  static void LogGun(Text act, int gunId, int before, int after);
  static void LogHero(Text act, int heroId, int before, int after);
  static void LogTalent(Text act, int talentId, int level, int cost, int totalLevel);

  // ---- fights. `act` is the logged action, such as "enter" or "end"; heroes and guns are item ids
  static void LogMission(Text act, int missionId, int difficult, int sec, bool won, int fps, int heroId, int gunId,
                         const Skills& skills);
  static void LogFirstFight(Text act, int sec, int fps, int heroId, int gunId, const Skills& skills);
  static void LogFarmGold(Text act, int level, int sec, bool won, int fps, int heroId, int gunId, const Skills& skills);
  static void LogFarmBook(Text act, int level, int sec, bool won, int fps, int heroId, int gunId, const Skills& skills);
  static void LogSlime(Text act, int kills, int sec, int fps, int heroId, int gunId, const Skills& skills);
  static void LogExpedition(Text act, int level, int sec, bool won, int fps, int heroId, int gunId, int weakness,
                            const Skills& skills);
  static void LogDailyMission(Text act, int bosses, int sec, int fps, int heroId, int gunId, const Skills& skills);
  static void LogEndless(Text act, int stage, int sec, int fps, int heroId, int gunId, const Skills& skills);
};

} // namespace Lobby
