/*
 * Derives the player's level from the experience in the inventory by adding up the costs in the
 * RoleLevelDeploy table; no level is stored here. When the experience changes, OnItemChange
 * compares the levels before and after, grants the rewards between them, and then shows, reports
 * and saves each level. rpcGetRewards looks the rewards up again for the popup.
 */
#include "game/meta/progression/level_system.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/data/player.h"
#include "game/meta/progression/logger.h"
#include "game/shell/game_event.h"

#include <algorithm>

namespace {

// Placeholder for the id of an inventory entry. With 0, the popup would show the reward as a duplicate.
constexpr int kGrantedEid = 99999;

} // namespace

int LevelSystem::currLevel() { return std::max(1, GetLevel(ItemsSystem::GetItemCount(EValueType::Exp))); }

// Never returns the second highest level: the highest one needs no additional experience, so both are reached together.
int LevelSystem::GetLevel(int experience) {
  // A row holds the cost of reaching its level from the one before. With costs 0, 100, 200 and 0
  // for levels 1 to 4, 150 experience gives level 2, and 300 gives level 4.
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

float LevelSystem::GetLevelPercent() {
  const int level = currLevel(), levelStart = GetLevelExp(level);
  const RoleLevelDeploy* next = RoleLevelDeploy::GetDeploy(level + 1);
  const int needed = next ? next->costCount1 : levelStart;
  const int collected = ItemsSystem::GetItemCount(EValueType::Exp) - levelStart;
  return needed > 0 ? static_cast<float>(collected) / static_cast<float>(needed) : 0;
}

void LevelSystem::OnItemChange(const ItemChangeData& data) {
  if (data.item->itemId != ItemId(EValueType::Exp)) return;
  const int reached = GetLevel(data.item->ct);
  // The count already includes the change, so subtracting it gives the old level. A jump from 2 to
  // 4 handles 3 and 4; a loss of experience handles none.
  for (int level = GetLevel(data.item->ct - data.change) + 1; level <= reached; ++level) {
    const RoleLevelDeploy* row = RoleLevelDeploy::GetDeploy(level);
    const std::vector<ItemStruct> rewards = row ? row->GetRewards() : std::vector<ItemStruct>();
    for (const ItemStruct& reward : rewards) ItemsSystem::AddItem(EReason::LevelUp, reward.itemId, reward.ct);
    if (ShowLevelUp) ShowLevelUp(level, rewards);
    GameEventCenter::Send(GameEvent::OnLevelUp, level);
    Lobby::Logger::LogLevelUp(level);
    Player::Save(false);
  }
}

std::vector<ItemStruct> LevelSystem::rpcGetRewards(int level, bool adDouble) {
  const RoleLevelDeploy* row = RoleLevelDeploy::GetDeploy(level);
  std::vector<ItemStruct> rewards = row ? row->GetRewards() : std::vector<ItemStruct>();
  for (ItemStruct& reward : rewards) reward.eid = kGrantedEid;
  // OnItemChange has granted the first portion, so only the second is added here. The loop needs a
  // copy because merge receives the list itself.
  if (adDouble)
    for (const ItemStruct& reward : std::vector<ItemStruct>(rewards)) {
      const ItemsDeploy* item = ItemsDeploy::GetDeploy(reward.itemId);
      if (item && !UniqueCategory::IsUniqueCategory(item->category) && !UniqueCategory::IsSingleStack(item->category))
        ItemsSystem::merge(rewards, ItemsSystem::AddItem(EReason::LevelUp, reward.itemId, reward.ct));
    }
  Player::Save(false);
  return rewards;
}
