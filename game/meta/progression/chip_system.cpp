/*
 * Manages the chips that a player collects, puts into sets, locks, merges and rerolls. A chip is
 * an item whose lv names its effect, and the effect gives its group and rarity. Sets and locks
 * refer to chips by eid, while the library remembers effects and decides which slots are open.
 * Merging and the red dots work on the free chips, those that are neither locked nor in a set.
 * Functions that change something first update the player's data, then save and send events, so
 * that listeners read the new state.
 */
#include "game/meta/progression/chip_system.h"

#include "engine/base/text.h"
#include "game/meta/data/module.h"
#include "game/meta/data/player.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/random_helper.h"
#include "game/meta/shop/vip_system.h"
#include "game/shell/dbg.h"
#include "game/shell/game_event.h"

#include <algorithm>
#include <limits>
#include <map>
#include <optional>
#include <unordered_set>

using namespace engine;

namespace {

// Returns the effect of a chip, null if unknown. ItemStruct::lv of a chip contains the id of its effect.
const ChipListDeploy* effectOf(const std::shared_ptr<ItemStruct>& chip) {
  // An lv without a matching row is logged and gives null, so callers have to handle chips without
  // an effect.
  return chip ? findRowOrLog<ChipListDeploy>(chip->lv) : nullptr;
}
const ChipListDeploy* effectOf(int chipEid) { return effectOf(ItemsSystem::getItemByEid(chipEid)); }

// Copies the locks into a set, because the merge functions test every chip against them.
std::unordered_set<int> lockedEids() {
  const std::vector<int>& locks = Player::Record().chipLocks;
  return {locks.begin(), locks.end()};
}

void addToLibrary(int effectId) {
  // Each effect is stored once. GetActiveLibCount depends on this, as it simply returns the size
  // of the list.
  if (!ChipSystem::CheckChipInLib(effectId)) ChipSystem::GetData().libs.push_back(effectId);
}

// Effects of the chips in the current set, to find out whether another chip would improve it.
struct EquippedEffects {
  // Lowest rarity of each group of effects; INT_MAX if the slot is locked, because its chip can't be replaced.
  std::map<int, int> lowestRarities;
  std::optional<bool> hasFreeSlot; // whether a chip of a new group fits; computed on first use

  EquippedEffects() {
    // Empty slots, and chips whose item or effect can't be found, are left out.
    for (const auto& slot : ChipSystem::GetSuitData(ChipSystem::GetCurSuitId()).chips)
      if (const ChipListDeploy* effect = slot->eid > 0 ? effectOf(slot->eid) : nullptr) {
        // For example, a chip of rarity 2 in an open slot is improved by one of rarity 4. In a
        // locked slot the value is INT_MAX, which no rarity exceeds.
        const int rarity = ChipSystem::CheckSlotOpen(slot->slotId) ? effect->Rarity : std::numeric_limits<int>::max();
        const auto [known, isNew] = lowestRarities.try_emplace(effect->Group, rarity);
        // If a group occurs more than once, the weakest chip counts, since it is the easiest to
        // improve.
        if (!isNew) known->second = std::min(known->second, rarity);
      }
  }
  bool isUpgrade(const ChipListDeploy& effect) {
    // RpcEquipChip allows one chip per group in a set, so a chip of a known group can only replace
    // that one and must have a higher rarity. An equal rarity is no upgrade.
    if (const auto equipped = lowestRarities.find(effect.Group); equipped != lowestRarities.end())
      return equipped->second < effect.Rarity;
    // Counting the empty slots goes through the whole slot table, so it is done at most once per
    // object. The cached answer is not updated if the set changes afterwards.
    if (!hasFreeSlot) hasFreeSlot = ChipSystem::GetEmptySlotCount(ChipSystem::GetCurSuitId()) > 0;
    return *hasFreeSlot;
  }
};

void refreshRedTip() { GameEventCenter::Send(GameEvent::RefreshRedTip, EModule::Chip); }

// Locking changes which chips are free for merging, so the red dot has to be checked again.
void notifyLockChange(int chipEid) {
  Player::Save(false);
  GameEventCenter::Send(GameEvent::OnChipLockChange, chipEid);
  refreshRedTip();
}

} // namespace

ChipStruct& ChipSystem::GetData() { return Player::Get(&PlayerData::chip); }
Records<ItemStruct> ChipSystem::GetChipList() { return ItemsSystem::GetItemsByCategory(EItemCategory::Chip); }

void ChipSystem::GmAddChipAll() {
  for (const ChipListDeploy& effect : ChipListDeploy::GetTable())
    ItemsSystem::AddItem(EReason::GM, EValueType::Chip, 1, effect.id, effect.Rarity);
}

// ---- library

void ChipSystem::OnItemChange(const ItemChangeData& data) {
  // Items that aren't chips and chips with an unknown effect are ignored. A reroll changes lv
  // directly on the item, so RpcRandomChipWord adds its effect to the library itself.
  if (data.item->itemId == ItemId(EValueType::Chip) && ChipListDeploy::GetDeploy(data.item->lv))
    addToLibrary(data.item->lv);
}

bool ChipSystem::CheckChipInLib(int effectId) { return std::ranges::count(GetData().libs, effectId) > 0; }
int ChipSystem::GetActiveLibCount() { return static_cast<int>(GetData().libs.size()); }

bool ChipSystem::CheckLibHasRarity(int rarity) {
  // Looks at the collected effects, not at the owned chips, so a slot opened by a rarity doesn't
  // depend on keeping such a chip.
  return std::ranges::any_of(GetData().libs, [&](int id) {
    const ChipListDeploy* effect = findRowOrLog<ChipListDeploy>(id);
    return effect && effect->Rarity == rarity;
  });
}

// ---- chip sets

bool ChipSystem::CheckSlotOpen(int slotId) {
  // Unknown slots count as closed, and so do conditions that the switch doesn't know.
  const ChipSlotDeploy* slot = ChipSlotDeploy::GetDeploy(slotId);
  if (!slot) return false;
  switch (slot->openCond) {
  case EChipSlotOpen::None: return true;
  case EChipSlotOpen::ChipLibCount: return GetActiveLibCount() >= slot->param1;
  case EChipSlotOpen::ChipGold: return CheckLibHasRarity(4);
  case EChipSlotOpen::ChipRed: return CheckLibHasRarity(5);
  case EChipSlotOpen::Vip: return VipSystem::CheckHasPermission(EVipPermission::ChipSlot);
  }
  return false;
}

// A set that doesn't exist yet is created empty, so even a read can add a record; this alone
// doesn't save. The sets are held by shared pointers, so the reference stays valid when more are
// added.
ChipSuitStruct& ChipSystem::GetSuitData(int suitId) {
  Records<ChipSuitStruct>& suits = GetData().suits;
  const auto found = std::ranges::find(suits, suitId, [](const auto& suit) { return suit->suitId; });
  if (found != suits.end()) return **found;
  return *suits.emplace_back(std::make_shared<ChipSuitStruct>(ChipSuitStruct{suitId, {}}));
}

// Slots get a record when a chip is first put into them. Null therefore means a slot that was
// never used, while a slot that was emptied has a record with eid 0.
std::shared_ptr<ChipSlotStruct> ChipSystem::GetCurSuitSlotData(int slotId) {
  for (const auto& slot : GetSuitData(GetCurSuitId()).chips)
    if (slot->slotId == slotId) return slot;
  return nullptr;
}

int ChipSystem::GetEmptySlotCount(int suitId) {
  const ChipSuitStruct& suit = GetSuitData(suitId);
  // Counts over the slot table and not over the set, because unused slots have no record there.
  // With 4 open slots, of which 2 hold chips, 1 has eid 0 and 1 has no record, the result is 2.
  return static_cast<int>(std::ranges::count_if(ChipSlotDeploy::GetTable(), [&](const ChipSlotDeploy& row) {
    const auto slot = std::ranges::find(suit.chips, row.id, [](const auto& chip) { return chip->slotId; });
    return CheckSlotOpen(row.id) && (slot == suit.chips.end() || (*slot)->eid == 0);
  }));
}

// Returns effect ids, not eids. Empty slots and chips that are no longer owned are skipped, so the
// list can be shorter than the set.
std::vector<int> ChipSystem::GetCurrSuitChipIds() {
  std::vector<int> effectIds;
  for (const auto& slot : GetSuitData(GetCurSuitId()).chips)
    if (const auto chip = slot->eid > 0 ? ItemsSystem::getItemByEid(slot->eid) : nullptr) effectIds.push_back(chip->lv);
  return effectIds;
}

// Returns the ids of all chip sets that contain the chip.
std::vector<int> ChipSystem::GetEquippingSuitId(int chipEid) {
  std::vector<int> ids;
  for (const auto& suit : GetData().suits)
    if (std::ranges::any_of(suit->chips, [&](const auto& slot) { return slot->eid == chipEid; }))
      ids.push_back(suit->suitId);
  return ids;
}

void ChipSystem::RpcSwitchSuit(int suitId) {
  // Selecting the current set again does nothing, which avoids a needless save and events.
  if (GetCurSuitId() == suitId) return;
  GetData().suit = suitId;
  Player::Save(false);
  GameEventCenter::Send(GameEvent::OnSwitchChipSuit, suitId);
  refreshRedTip();
}

// Puts a chip into a slot and returns 1, or -1: no such chip, -2: slot closed, -4: another slot
// has a chip of the same group, -11: the chip couldn't be taken out of its old slot. If the chip
// is already in this set, the two slots swap: with chip 7 in slot 1 and chip 9 in slot 3, moving 7
// to slot 3 puts 9 into slot 1.
int ChipSystem::RpcEquipChip(int suitId, int chipEid, int slotId) {
  const auto chip = ItemsSystem::getItemByEid(chipEid);
  if (!chip || chip->ct <= 0) {
    Dbg::LogError(formatText("RpcEquipChip error, -1, no such chipEid:{0}", chipEid));
    return -1;
  }
  if (!CheckSlotOpen(slotId)) return -2;

  ChipSuitStruct& suit = GetSuitData(suitId);
  const ChipListDeploy* effect = effectOf(chip);
  std::shared_ptr<ChipSlotStruct> oldSlot; // the slot that the chip comes from
  // Runs over a copy of the list, because RpcUnEquipChip sends events whose listeners could change
  // the original. The copied pointers still lead to the real slots, so oldSlot can be written
  // later.
  for (const auto& slot : Records<ChipSlotStruct>(suit.chips)) {
    // The target slot is skipped since its chip is about to be replaced. A chip of the same group
    // is therefore allowed there.
    if (slot->eid <= 0 || slot->slotId == slotId) continue;
    if (slot->eid == chipEid) {
      if (RpcUnEquipChip(suitId, chipEid) != 1) return -11;
      oldSlot = slot;
      // The search can stop here: the chip was already in this set, so moving it brings in no new
      // group.
      break;
    }
    const ChipListDeploy* otherEffect = effectOf(slot->eid);
    if (effect && otherEffect && otherEffect->Group == effect->Group) return -4;
  }

  // Searched only after the loop, since the events sent there could make an earlier iterator
  // invalid.
  auto found = std::ranges::find(suit.chips, slotId, [](const auto& slot) { return slot->slotId; });
  if (found == suit.chips.end())
    found = suit.chips.insert(found, std::make_shared<ChipSlotStruct>(ChipSlotStruct{slotId, 0}));
  const std::shared_ptr<ChipSlotStruct> target = *found;
  // Must be read before the slot is overwritten. It is 0 if the slot was empty, and then the old
  // slot simply becomes empty.
  const int replacedEid = target->eid;
  if (oldSlot) oldSlot->eid = replacedEid;
  target->eid = chipEid;

  Player::Save(false);
  refreshRedTip();
  GameEventCenter::Send(GameEvent::OnChipEquippingChange, chipEid);
  // Both chips and both slots are reported, so that the UI can update whatever changed in a swap.
  if (replacedEid > 0) GameEventCenter::Send(GameEvent::OnChipEquippingChange, replacedEid);
  GameEventCenter::Send(GameEvent::OnChipSlotChange, slotId);
  if (oldSlot) GameEventCenter::Send(GameEvent::OnChipSlotChange, oldSlot->slotId);
  return 1;
}

// Empties the slot that holds the chip, or returns -3 if the set doesn't contain it. The slot
// keeps its record with eid 0, which GetEmptySlotCount treats as empty.
int ChipSystem::RpcUnEquipChip(int suitId, int chipEid) {
  const ChipSuitStruct& suit = GetSuitData(suitId);
  const auto found = std::ranges::find(suit.chips, chipEid, [](const auto& slot) { return slot->eid; });
  if (found == suit.chips.end()) {
    Dbg::LogError("RpcUnEquipChip error, -3");
    return -3;
  }
  // The slot id is copied first, because the iterator may no longer be valid once listeners have
  // run.
  const int slotId = (*found)->slotId;
  (*found)->eid = 0;
  Player::Save(false);
  refreshRedTip();
  GameEventCenter::Send(GameEvent::OnChipEquippingChange, chipEid);
  GameEventCenter::Send(GameEvent::OnChipSlotChange, slotId);
  return 1;
}

// ---- locks

bool ChipSystem::IsChipLocking(int chipEid) { return std::ranges::count(Player::Record().chipLocks, chipEid) > 0; }

int ChipSystem::RpcLockChip(int chipEid) {
  if (!ItemsSystem::getItemByEid(chipEid)) return -1;
  Player::Record().chipLocks.push_back(chipEid);
  notifyLockChange(chipEid);
  return 1;
}

int ChipSystem::RpcUnlockChip(int chipEid) {
  // Unlike locking, this doesn't require that the chip still exists, so a leftover lock can be
  // removed too.
  std::vector<int>& locks = Player::Record().chipLocks;
  const auto found = std::ranges::find(locks, chipEid);
  if (found == locks.end()) return -1;
  locks.erase(found);
  notifyLockChange(chipEid);
  return 1;
}

// ---- merging

Records<ItemStruct> ChipSystem::GetFreeChips() {
  // Collects the eids to keep: the locked chips, and the chips in any set, not just in the current
  // one.
  std::unordered_set<int> usedEids = lockedEids();
  for (const auto& suit : GetData().suits)
    for (const auto& slot : suit->chips) usedEids.insert(slot->eid);
  Records<ItemStruct> chips = GetChipList();
  std::erase_if(chips, [&](const auto& chip) { return usedEids.contains(chip->eid); });
  return chips;
}

// Plans the merges without changing anything, so it also serves the red dot. If 3 chips of rarity
// 2 are needed, 7 of them give two chips of rarity 3: 6 go to delList and 1 is left over. The
// planned chips don't take part in further merges of the same plan.
ChipSystem::PrepareMergeChipInfo ChipSystem::PrepareMergeData(const Records<ItemStruct>& freeChips) {
  struct Bucket {
    int chipsNeeded = 0; // how many chips of this rarity are merged into one; 0: they can't be merged
    Records<ItemStruct> chips;
  };
  // GetFreeChips already leaves out locked chips; testing again here protects them whatever list
  // the caller passes.
  const std::unordered_set<int> locked = lockedEids();
  std::map<int, Bucket> buckets;
  PrepareMergeChipInfo plan;
  for (const auto& chip : freeChips) {
    const ChipListDeploy* effect = locked.contains(chip->eid) ? nullptr : effectOf(chip);
    if (!effect) continue;
    // The number of chips needed is looked up only when a rarity first appears. It stays 0 without
    // a next rarity or a merge row, and chips of that rarity are then skipped.
    const auto [found, isNew] = buckets.try_emplace(effect->Rarity);
    Bucket& bucket = found->second;
    // Chips can't be merged if there are no effects of the next rarity.
    if (isNew && !ChipListDeploy::GetDeployList(effect->Rarity + 1).empty())
      if (const ChipMergeDeploy* row = ChipMergeDeploy::GetDeploy(effect->Rarity)) bucket.chipsNeeded = row->mergeNeed;
    if (bucket.chipsNeeded <= 0) continue;
    bucket.chips.push_back(chip);
    // Chips enter the plan only in complete groups, so an incomplete one at the end is not
    // consumed.
    if (static_cast<int>(bucket.chips.size()) < bucket.chipsNeeded) continue;
    plan.delList.insert(plan.delList.end(), bucket.chips.begin(), bucket.chips.end());
    plan.addList.push_back({effect->Rarity + 1});
    // Emptying the bucket starts the next group of the same rarity.
    bucket.chips.clear();
  }
  return plan;
}

bool ChipSystem::CheckCanAutoMerge() { return !PrepareMergeData(GetFreeChips()).addList.empty(); }

RpcResult ChipSystem::RpcAutoMergeChips() {
  // The plan is made anew from the current chips, so it doesn't depend on an earlier
  // CheckCanAutoMerge.
  const PrepareMergeChipInfo plan = PrepareMergeData(GetFreeChips());
  for (auto chip = plan.delList.rbegin(); chip != plan.delList.rend(); ++chip)
    if (!ItemsSystem::costItemById(EReason::ChipMerge, (*chip)->eid, 1)) {
      Dbg::LogError(formatText("merge chip cost item error, eid:{0}", (*chip)->eid));
      return {-1, {}};
    }
  // New chips are added only after all planned ones have been removed.
  RpcResult result{1, {}};
  for (const PrepareMergeAddInfo& added : plan.addList) {
    const RpcResult chip = RpcAddChip(added.rarity, EReason::ChipMerge);
    result.Rewards.insert(result.Rewards.end(), chip.Rewards.begin(), chip.Rewards.end());
  }
  refreshRedTip();
  return result;
}

RpcResult ChipSystem::RpcAddChip(int rarity, EReason reason) {
  // An empty list must be rejected here, because the random pick below needs at least one effect.
  const std::vector<const ChipListDeploy*> effects = ChipListDeploy::GetDeployList(rarity);
  if (effects.empty()) {
    Dbg::LogError(formatText("RpcAddChip error, -2, no words rarity:{0}", rarity));
    return {-2, {}};
  }
  const int effectId = effects[RandomHelper::RandomInt(0, static_cast<int>(effects.size()))]->id;
  // The effect id is passed as the level of the item, which is where effectOf looks for it.
  std::vector<ItemStruct> granted = ItemsSystem::AddItem(reason, EValueType::Chip, 1, effectId, rarity);
  // One chip was requested, so exactly one reward is expected; another number is reported as an
  // error.
  if (granted.size() != 1) {
    Dbg::LogError(formatText("RpcAddChip error, -3, reward length not 1:{0}", granted.size()));
    return {-3, {}};
  }
  Player::Save(false);
  refreshRedTip();
  return {1, std::move(granted)};
}

// Replaces the chip's effect with another one of the same rarity.
int ChipSystem::RpcRandomChipWord(int chipEid) {
  const auto chip = ItemsSystem::getItemByEid(chipEid);
  if (!chip) {
    Dbg::LogError("RpcRandomChipWord error, -1, no such item");
    return -1;
  }
  const ChipListDeploy* effect = effectOf(chip);
  if (!effect) return -10;
  // Chips below the minimum rarity can't be rerolled, and no refining item is used for the
  // attempt.
  if (effect->Rarity < MIN_REFINE_RARITY) return -11;
  if (!ItemsSystem::hasEnoughItem(EValueType::ChipRefiningItem, 1)) return -2;

  // The chip's own group is excluded in every case, so the new effect always belongs to a
  // different group.
  std::vector<int> groups{effect->Group}; // groups that the new effect must not have
  // If the chip is in the current set, the groups of the other chips there are excluded too, which
  // keeps the rule of one chip per group in that set.
  if (std::ranges::count(GetEquippingSuitId(chipEid), GetCurSuitId()) > 0)
    for (const int id : GetCurrSuitChipIds())
      if (const ChipListDeploy* equipped = findRowOrLog<ChipListDeploy>(id)) groups.push_back(equipped->Group);
  std::vector<const ChipListDeploy*> effects = ChipListDeploy::GetDeployList(effect->Rarity);
  std::erase_if(effects, [&](const ChipListDeploy* row) { return std::ranges::count(groups, row->Group) > 0; });
  // This is tested before the payment, so a reroll without a possible result costs nothing.
  if (effects.empty()) {
    Dbg::LogError(formatText("RpcRandomChipWord error, -3, rarity:{0}", effect->Rarity));
    return -3;
  }
  if (!ItemsSystem::costItem(EReason::ChipRefining, EValueType::ChipRefiningItem, 1)) return -2;
  // Changes the owned item in place. The eid stays the same, so slots and locks continue to refer
  // to this chip.
  chip->lv = effects[RandomHelper::RandomInt(0, static_cast<int>(effects.size()))]->id;
  addToLibrary(chip->lv);
  Player::Save(false);
  GameEventCenter::Send(GameEvent::OnChipReset, chipEid);
  return 1;
}

// ---- red dots

bool ChipSystem::CheckEquipRedTips(int chipEid) {
  // Compares with the current set only. A chip without a known effect gives no red dot.
  const ChipListDeploy* effect = effectOf(chipEid);
  return effect && EquippedEffects().isUpgrade(*effect);
}

bool ChipSystem::NeedRedTips() {
  const Records<ItemStruct> chips = GetFreeChips();
  // A possible merge already answers the question, so the current set is examined only if there is
  // none.
  if (!PrepareMergeData(chips).addList.empty()) return true;
  // One object is shared by all chips, so the set is read once and the empty slots are counted at
  // most once.
  EquippedEffects equipped;
  return std::ranges::any_of(chips, [&](const auto& chip) {
    const ChipListDeploy* effect = effectOf(chip);
    return effect && equipped.isUpgrade(*effect);
  });
}
