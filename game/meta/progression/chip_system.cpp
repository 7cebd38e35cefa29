#include "game/meta/progression/chip_system.h"

#include "game/meta/data/player.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/shop/vip_system.h"

#include <algorithm>

namespace {

const ChipListDeploy* wordOf(int chipEid) {
  const auto chip = ItemsSystem::getItemByEid(chipEid);
  return chip ? ChipListDeploy::GetDeploy(chip->lv) : nullptr;
}

} // namespace

ChipStruct& ChipSystem::GetData() { return Player::Part(&PlayerData::chip); }

void ChipSystem::OnItemChange(const ItemChangeData& data) {
  if (data.item->itemId != ItemId(EValueType::Chip)) return;
  if (ChipListDeploy::GetDeploy(data.item->lv) && !CheckChipInLib(data.item->lv))
    GetData().libs.push_back(data.item->lv);
}

bool ChipSystem::CheckChipInLib(int wordId) { return std::ranges::count(GetData().libs, wordId) > 0; }
int ChipSystem::GetActiveLibCount() { return static_cast<int>(GetData().libs.size()); }

bool ChipSystem::CheckLibHasRarity(int rarity) {
  return std::ranges::any_of(GetData().libs, [&](int id) {
    const ChipListDeploy* word = ChipListDeploy::GetDeploy(id);
    return word && word->Rarity == rarity;
  });
}

bool ChipSystem::IsChipLocking(int eid) {
  const PlayerData* data = Player::data();
  return data && std::ranges::count(data->chipLocks, eid) > 0;
}

bool ChipSystem::CheckSlotOpen(int slotId) {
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

ChipSuitStruct& ChipSystem::GetSuitData(int suitId) {
  Records<ChipSuitStruct>& suits = GetData().suits;
  const auto found = std::ranges::find(suits, suitId, [](const auto& suit) { return suit->suitId; });
  if (found != suits.end()) return **found;
  return *suits.emplace_back(std::make_shared<ChipSuitStruct>(ChipSuitStruct{suitId, {}}));
}

std::shared_ptr<ChipSlotStruct> ChipSystem::GetCurSuitSlotData(int slotId) {
  for (const auto& slot : GetSuitData(GetData().suit).chips)
    if (slot->slotId == slotId) return slot;
  return nullptr;
}

int ChipSystem::GetEmptySlotCount(int suitId) {
  const ChipSuitStruct& suit = GetSuitData(suitId);
  return static_cast<int>(std::ranges::count_if(ChipSlotDeploy::GetTable(), [&](const ChipSlotDeploy& row) {
    const auto slot = std::ranges::find(suit.chips, row.id, [](const auto& chip) { return chip->slotId; });
    return slot == suit.chips.end() ? CheckSlotOpen(row.id) : (*slot)->eid == 0;
  }));
}

std::vector<int> ChipSystem::GetCurrSuitChipIds() {
  std::vector<int> words;
  for (const auto& slot : GetSuitData(GetData().suit).chips)
    if (const auto chip = slot->eid > 0 ? ItemsSystem::getItemByEid(slot->eid) : nullptr) words.push_back(chip->lv);
  return words;
}

std::vector<int> ChipSystem::GetEquippingSuitId(int chipEid) {
  std::vector<int> ids;
  for (const auto& suit : GetData().suits)
    if (std::ranges::any_of(suit->chips, [&](const auto& slot) { return slot->eid == chipEid; }))
      ids.push_back(suit->suitId);
  return ids;
}

bool ChipSystem::CheckEquipRedTips(int chipEid) {
  const ChipListDeploy* tested = wordOf(chipEid);
  if (!tested) return false;
  const int suitId = GetData().suit;
  for (const auto& slot : GetSuitData(suitId).chips)
    if (const ChipListDeploy* worn = slot->eid > 0 ? wordOf(slot->eid) : nullptr; worn && worn->Group == tested->Group)
      return worn->Rarity < tested->Rarity;
  return GetEmptySlotCount(suitId) > 0;
}
