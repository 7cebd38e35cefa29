// The rules of the tables, by what they are about. Each writes what it finds to `problems`.
#pragma once

#include "tools/check/sheets.h"

#include <filesystem>

namespace check {

// All rules, over the tables that the game has at hand and the content folder's pictures, sounds and templates.
void checkAll(const std::filesystem::path& content, const std::filesystem::path& sources);
void writeReleasedIds(const std::filesystem::path& content);

// ---- numbers: which there have to be, in which order, and how large they may get
void checkIds(const Sheets& sheets);
// Whether its rows are the steps of something that grows.
bool hasSteps(std::string_view table, const Sheet& sheet);
bool hasWaves(const Sheet& sheet); // of monsters
void checkAmounts(const Sheets& sheets);
// What players may own already never goes away: the ids that a release had are noted in a file.
void checkReleasedIds(const Sheets& sheets, const std::filesystem::path& content);

// ---- battle
void checkMaps();
void checkFighters(); // monsters, guns, bullets, buffs, drops
void checkSkills();
void checkMissions();

// ---- lobby
void checkProgress();
void checkShop(const Sheets& sheets);
void checkTasks();
void checkFixedValues(); // values that texts tell or code expects

// ---- what is seen and heard
void checkTexts(const Sheets& sheets, const std::filesystem::path& sources);
void checkSkillTexts(const Sheets& sheets); // that texts of skills tell
void checkAssets(const Sheets& sheets, const std::filesystem::path& sources);

} // namespace check
