/*
 * Reports the contents of a gift and whether it has been claimed; the claimed flag is read from
 * the player's activity data and is not changed here.
 */
#include "game/meta/progression/ios_reward_system.h"

#include "game/meta/data/player.h"
#include "game/meta/progression/items_system.h"

// Returns whether the player has claimed the gift.
bool IosRewardSystem::CheckIsGet() { return Player::Get(&PlayerData::activity).bGetIos; }

std::vector<ItemStruct> IosRewardSystem::GetDrops() {
  return {ItemsSystem::newStruct(EValueType::Diamond, 1000), ItemsSystem::newStruct(EValueType::Book1, 200),
          ItemsSystem::newStruct(801, 20), ItemsSystem::newStruct(803, 20)};
}

// Both results carry an empty item list.
RpcResult IosRewardSystem::RpcGetReward() { return {CheckIsGet() ? -1 : -2, {}}; }
