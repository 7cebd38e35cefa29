/*
 * Gives the lobby's log calls empty bodies, so the game can call them everywhere while their
 * arguments are discarded.
 */
#include "game/services/logger.h"

// Nothing takes the records yet.
namespace Lobby {

// The parameters have no names because nothing reads them. Callers still evaluate their arguments.
void Logger::LoginLog(Text) {}
void Logger::LogReg(Text, int, Text, Text, int, Text) {}
void Logger::LogSign(int) {}
void Logger::LogComment(Text) {}
void Logger::LogDailyTask(Text, int) {}
void Logger::LogAchievement(Text, int) {}
// For example, LogLevelUp(7) returns at once, with nothing stored or sent.
void Logger::LogLevelUp(int) {}
void Logger::LogDiamond(EReason, int, int) {}
void Logger::LogOpenBox(Text, int) {}
void Logger::LogShop(Text, int, int, int, int, int) {}
void Logger::LogGun(Text, int, int, int) {}
void Logger::LogHero(Text, int, int, int) {}
void Logger::LogTalent(Text, int, int, int, int) {}
// The skills arrive by reference, so even this call doesn't copy the caller's list.
void Logger::LogMission(Text, int, int, int, bool, int, int, int, const Skills&) {}
void Logger::LogFirstFight(Text, int, int, int, int, const Skills&) {}
void Logger::LogFarmGold(Text, int, int, bool, int, int, int, const Skills&) {}
void Logger::LogFarmBook(Text, int, int, bool, int, int, int, const Skills&) {}
void Logger::LogSlime(Text, int, int, int, int, int, const Skills&) {}
void Logger::LogExpedition(Text, int, int, bool, int, int, int, int, const Skills&) {}
void Logger::LogDailyMission(Text, int, int, int, int, int, const Skills&) {}
void Logger::LogEndless(Text, int, int, int, int, int, const Skills&) {}

} // namespace Lobby
