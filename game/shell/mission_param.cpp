/*
 * Copies the kept fields into a fresh MissionParam, so any field not listed here is reset.
 */
#include "game/shell/mission_param.h"

void MissionParam::Clear() {
  MissionParam next;
  next.IsResume = IsResume;
  next.TotalDropGold = TotalDropGold;
  next.Type = Type;
  next.CityLevel = CityLevel;
  next.StartDropExp = StartDropExp;
  next.StartDropGold = StartDropGold;
  *this = std::move(next);
}
