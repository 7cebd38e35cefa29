/*
 * Keeps one running kill total per monster id in the player's record and compares it with the
 * `needCount` of the monster's card. OnMissionEnd feeds the totals, and the remaining methods read
 * them. Claimed ids go into a second list, `rewards`, so a card can be claimed while its total
 * suffices and its id isn't in that list. The red dot checks and the claim both use unclaimedCard,
 * so they judge a card by the same rule.
 */
#include "game/meta/progression/monster_library_system.h"

#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/stage_tables.h"
#include "game/meta/progression/items_system.h"
#include "game/shell/battle_tables.h"
#include "game/shell/game_event.h"

#include <algorithm>

namespace {

// The card is looked up by the monster's libType, not by its id: monsters with the same libType
// share a card row, but are counted and claimed separately. A libType of 0 or less means that the
// monster has no card.
const MonsterCardRewardDeploy* cardOf(int monsterId) {
  const MonsterDeploy* monster = findRowOrLog<MonsterDeploy>(monsterId);
  return monster && monster->libType > 0 ? findRowOrLog<MonsterCardRewardDeploy>(monster->libType) : nullptr;
}

// Returns the monster's card if its reward can be claimed, else null.
const MonsterCardRewardDeploy* unclaimedCard(const ValueKV& killed) {
  const MonsterCardRewardDeploy* card = MonsterLibrarySystem::HasGetReward(killed.id) ? nullptr : cardOf(killed.id);
  return card && killed.v >= card->needCount ? card : nullptr;
}

} // namespace

MonsterLibStruct& MonsterLibrarySystem::GetData() { return Player::Get(&PlayerData::monsterLib); }

void MonsterLibrarySystem::OnMissionEnd(const std::vector<ValueKV>& kills) {
  std::vector<ValueKV>& totals = GetData().killed;
  for (const ValueKV& killed : kills) {
    // Searches again for each entry, so an id that occurs twice in `kills` is added to the total
    // that its first occurrence created. With a total of 5, 3 more kills give 8.
    const auto found = std::ranges::find(totals, killed.id, &ValueKV::id);
    if (found == totals.end()) totals.push_back(killed);
    else found->v = saturatedSum(found->v, killed.v);
  }
}

int MonsterLibrarySystem::GetMonsterKillCount(int monsterId) {
  const std::vector<ValueKV>& totals = GetData().killed;
  const auto found = std::ranges::find(totals, monsterId, &ValueKV::id);
  return found == totals.end() ? 0 : found->v;
}

bool MonsterLibrarySystem::CheckMonsterCardUnlock(int monsterId) {
  const MonsterCardRewardDeploy* card = cardOf(monsterId);
  return card && GetMonsterKillCount(monsterId) >= card->needCount;
}

bool MonsterLibrarySystem::HasGetReward(int monsterId) { return std::ranges::count(GetData().rewards, monsterId) > 0; }

// Returns how many monster cards are unlocked.
int MonsterLibrarySystem::GetMonsterActiveCount() {
  // Counts claimed cards too, unlike the red dot checks. Monsters without a card are skipped.
  return static_cast<int>(std::ranges::count_if(GetData().killed, [](const ValueKV& killed) {
    const MonsterCardRewardDeploy* card = cardOf(killed.id);
    return card && killed.v >= card->needCount;
  }));
}

bool MonsterLibrarySystem::NeedRedTips() {
  return ItemsSystem::hasEnoughItem(EModule::MonsterLibrary, 1) && std::ranges::any_of(GetData().killed, unclaimedCard);
}

bool MonsterLibrarySystem::CheckMonsterCardRedDot(const std::vector<int>& monsterIds) {
  return ItemsSystem::hasEnoughItem(EModule::MonsterLibrary, 1) &&
         std::ranges::any_of(GetData().killed, [&](const ValueKV& killed) {
           return std::ranges::count(monsterIds, killed.id) > 0 && unclaimedCard(killed);
         });
}

RpcResult MonsterLibrarySystem::RpcGetAllMonsterCardReward() {
  int diamonds = 0;
  bool found = false;
  for (const ValueKV& killed : GetData().killed)
    if (const MonsterCardRewardDeploy* card = unclaimedCard(killed)) {
      found = true;
      diamonds = saturatedSum(diamonds, card->diamond);
      // Appending here leaves the loop's iterators valid, because the loop runs over `killed`, a
      // different list.
      GetData().rewards.push_back(killed.id);
    }
  // `found` decides, not the sum: a card worth 0 diamonds still counts as claimed. Two cards worth
  // 20 and 30 are paid as one item of 50.
  if (!found) return {-1, {}};
  RpcResult result{1,
                   ItemsSystem::addItems(EReason::MonsterLib, {ItemsSystem::newStruct(EValueType::Diamond, diamonds)})};
  GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::MonsterLibrary);
  Player::Save(false);
  return result;
}
