#include "game/meta/progression/level_system.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/data/player.h"
#include "game/shell/game_event.h"

#include <algorithm>

int LevelSystem::currLevel() { return std::max(1, GetLevel(ItemsSystem::GetItemCount(EValueType::Exp))); }

// The last row but one leads straight to the highest level.
int LevelSystem::GetLevel(int experience) {
  const int highest = RoleLevelDeploy::getMaxLevel();
  for (int level = 1, needed = 0; level < highest; ++level) {
    const RoleLevelDeploy* row = RoleLevelDeploy::GetDeploy(level);
    needed += row ? row->costCount1 : 0;
    if (experience < needed) return level - 1;
  }
  return highest;
}

int LevelSystem::GetLevelExp(int level) {
  int needed = 0;
  for (int i = 1; i <= level; ++i)
    if (const RoleLevelDeploy* row = RoleLevelDeploy::GetDeploy(i)) needed += row->costCount1;
  return needed;
}

void LevelSystem::OnItemChange(const ItemChangeData& data) {
  if (data.item->itemId != ItemId(EValueType::Exp)) return;
  const int reached = GetLevel(data.item->ct);
  for (int level = GetLevel(data.item->ct - data.change) + 1; level <= reached; ++level) {
    if (const RoleLevelDeploy* row = RoleLevelDeploy::GetDeploy(level))
      for (const ItemStruct& reward : row->GetRewards())
        ItemsSystem::AddItem(EReason::LevelUp, reward.itemId, reward.ct);
    GameEventCenter::Send(GameEvent::OnLevelUp, level);
    Player::Save(false);
  }
}
