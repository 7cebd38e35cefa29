/*
 * Keeps a list of distinct pause reasons and tells BattleEventCenter to pause when the first one
 * arrives.
 */
#include "game/shell/pause_helper.h"

#include "game/shell/battle_event_center.h"
#include "game/shell/dbg.h"

#include <algorithm>

void PauseHelper::Pause(std::string_view reason) {
  if (!isPausing()) BattleEventCenter::Pause();
  if (!inPause(reason)) pauseData.emplace_back(reason);
}

void PauseHelper::UnPause(std::string_view reason) {
  std::erase(pauseData, reason);
  Dbg::Log("unpause from:" + std::string(reason));
  // Also sent if the reason wasn't active, as long as none is left.
  if (!isPausing()) BattleEventCenter::UnPause();
}

void PauseHelper::ResetPause() {
  pauseData.clear();
  BattleEventCenter::UnPause();
}

bool PauseHelper::inPause(std::string_view reason) { return std::ranges::find(pauseData, reason) != pauseData.end(); }
