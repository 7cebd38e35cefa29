/*
 * Resets the values shared by battle and lobby and computes the experience curve.
 */
#include "game/shell/data_transfer.h"

#include "engine/base/maths.h"

void AttrCache::Clear() {
  Element = Gun = Range = ReloadTime = ShootRate = MoveSpeed = ViewRange = PickRange = 0;
  Summons.clear();
}

void DataTransfer::Clear() {
  InFight = false;
  ToBattleEvents.clear();
  ToLobbyEvents.clear();
  RuntimeEnemies.clear();
  RuntimeSkills.clear();
  RuntimeBuffs.clear();
  DropItemArrows.clear();
  TotalTime = MissionTime = Time = 0;
  KillBoss = EliteCount = BossCount = 0;
  AttrCache.Clear();
}

int DataTransfer::GetLevelExp(int level) {
  // Level 1 gives 100 and level 100 about 39,800. The change of exponent makes a jump: about
  // 97,000 at level 199, about 283,000 at level 200.
  const double exponent = level < 200 ? 1.3f : 1.5f;
  return engine::toInt(static_cast<float>(engine::powerDouble(static_cast<float>(level), exponent)) * 100.0f);
}
