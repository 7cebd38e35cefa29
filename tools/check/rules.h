// All checks of the content, by subject. They append the faults to `problems`.
#pragma once

#include "tools/check/sheets.h"

#include <filesystem>

namespace check {

// Runs all checks. The tables must be loaded. `sources` is the folder of the game's code, whose string literals are
// checked as well.
void checkAll(const std::filesystem::path& content, const std::filesystem::path& sources);
// Saves the ids of all rows that players can own from this release on, for checkReleasedIds.
void writeReleasedIds(const std::filesystem::path& content);

// ---- ids and amounts
void checkIds(const Sheets& sheets);
// Returns whether the rows are successive levels or steps, so that their values must grow from row to row.
bool hasSteps(std::string_view table, const Sheet& sheet);
bool hasWaves(const Sheet& sheet); // whether the rows are waves of monsters
void checkAmounts(const Sheets& sheets);
// Reports rows of earlier releases that are missing, because players may own them.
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
void checkFixedValues(); // values in tables that must match numbers written in texts or code

// ---- texts, pictures and sounds
void checkTexts(const Sheets& sheets, const std::filesystem::path& sources);
void checkSkillTexts(const Sheets& sheets); // percentages and damage in the descriptions of skills
void checkAssets(const Sheets& sheets, const std::filesystem::path& sources);

} // namespace check
