#include "game/shell/pause_helper.h"

#include "game/shell/battle_event_center.h"
#include "game/shell/dbg.h"

#include <algorithm>

void PauseHelper::Pause(std::string_view from) {
  if (!isPausing()) BattleEventCenter::Pause();
  if (!inPause(from)) pauseData.emplace_back(from);
}

void PauseHelper::UnPause(std::string_view from) {
  std::erase(pauseData, from);
  Dbg::Log("unpause from:" + std::string(from));
  if (!isPausing()) BattleEventCenter::UnPause();
}

void PauseHelper::ResetPause() {
  pauseData.clear();
  BattleEventCenter::UnPause();
}

bool PauseHelper::inPause(std::string_view from) { return std::ranges::find(pauseData, from) != pauseData.end(); }
