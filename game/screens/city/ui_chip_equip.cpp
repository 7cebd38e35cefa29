/*
 * Shows one inventory chip and lets the player equip, remove, lock or refine it, always with
 * regard to the current suit. Every action calls a ChipSystem RPC and then redraws the parts it
 * can have changed from the system's state. The window keeps only the entry id and the effect it
 * last drew; OnUpdate compares that effect with the inventory, so changes made elsewhere show up
 * too.
 */
#include "game/screens/city/ui_chip_equip.h"

#include "engine/base/text.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/chip_system.h"
#include "game/shell/busy_guard.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_chip_icon.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_tips.h"

#include <algorithm>

using namespace engine;

WINDOW(UIChipEquip, "UI/Lobby/UIChipEquip")

namespace {

// Returns the effect of a chip. `eid` is the id of the chip's entry in the inventory.
const ChipListDeploy* effectOf(int eid) {
  // The `lv` of a chip is the id of its row in ChipListDeploy. The result is null if the entry is
  // gone or the row doesn't exist.
  const auto chip = ItemsSystem::getItemByEid(eid);
  return chip ? ChipListDeploy::GetDeploy(chip->lv) : nullptr;
}

} // namespace

void UIChipEquip::Show(int eid) {
  if (effectOf(eid)) G::UIManager->ShowWindow<UIChipEquip>(UILayer::view, eid);
}

void UIChipEquip::Bind() {
  PopupWindow::Bind();
  m_btnLock = findButton("Bg/BtnLock");
  m_btnUnlock = findButton("Bg/BtnUnlock");
  m_btnUnEquip = findButton("Bg/BtnUnEquip");
  m_btnReset = findButton("Bg/BtnReset");
  m_btnLock->clicks.add([this] {
    ChipSystem::RpcLockChip(m_eid);
    // Reads the lock state again and doesn't assume that the call succeeded.
    RefreshButtons();
  });
  m_btnUnlock->clicks.add([this] {
    ChipSystem::RpcUnlockChip(m_eid);
    RefreshButtons();
  });
  m_btnUnEquip->clicks.add([this] { UnEquip(); });
  m_btnReset->clicks.add([this] { Refine(); });
}

void UIChipEquip::OnAwake(int eid) {
  m_eid = eid;
  m_btnLock->setText(G::R("锁定"));
  m_btnUnlock->setText(G::R("解锁"));
  m_btnUnEquip->setText(G::R("卸下"));
  findText("Bg/Desc2")->setText(G::R("选择想要装备的位置:"));
  // The icons must exist before Refresh, which looks for the slot to mark among them. Each is
  // stored with its slot id for that search.
  for (const ChipSlotDeploy* slot : ChipSlotDeploy::GetDeployList())
    m_slotIcons.emplace_back(slot->id,
                             UIChipIcon::CreateSlot(findRect("Bg/Top/Grid"), slot->id, [this](int id) { Equip(id); }));
  Refresh();
}

// Updates the window if the chip has a new effect, and closes it if newly loaded player data no longer contains the
// chip.
void UIChipEquip::OnUpdate(float) {
  if (effectOf(m_eid) != m_effect) Refresh();
}

void UIChipEquip::Refresh() {
  const ChipListDeploy* effect = effectOf(m_eid);
  if (!effect) return close();
  // Set before the three calls below, because they dereference it.
  m_effect = effect;
  RefreshInfo();
  RefreshButtons();
  RefreshSlotRed();
}

void UIChipEquip::RefreshInfo() {
  // The old icon has to go first, or each new effect would add another one in the same place.
  if (m_icon) m_icon->close();
  // Dereferenced without a check: Refresh, the only caller, has just found this entry through
  // effectOf.
  m_icon = UIChipIcon::CreateBag(findRect("Bg/UIChipIcon"), *ItemsSystem::getItemByEid(m_eid), {}, false);
  findText("Bg/Desc")->setText(m_effect->GetDesc());
}

void UIChipEquip::RefreshButtons() {
  const bool locked = ChipSystem::IsChipLocking(m_eid);
  m_btnLock->SetActive(!locked);
  m_btnUnlock->SetActive(locked);
  // A chip can belong to several suits, but the button removes it from the current one only, so
  // being used in another suit doesn't show it.
  m_btnUnEquip->SetActive(std::ranges::count(ChipSystem::GetEquippingSuitId(m_eid), ChipSystem::GetCurSuitId()) > 0);
  m_btnReset->SetActive(ItemsSystem::hasEnoughItem(EModule::ChipReset, 1) &&
                        m_effect->Rarity >= ChipSystem::MIN_REFINE_RARITY);
  const int toolCount = ItemsSystem::GetItemCount(EValueType::ChipRefiningItem);
  // With 5 tools this reads "5/1", with none "0/1", in the other color.
  m_btnReset->setText(UIColorHelper::AddGreenRedLabel(UIHelper::doTransNumTo_K_M(toolCount), toolCount > 0) + "/1");
}

// Marks the slot where the chip would improve the suit: the slot of a weaker chip of the same group, or the first empty
// slot if the suit has no chip of that group.
void UIChipEquip::RefreshSlotRed() {
  UIChipIcon *emptySlot = nullptr, *weakerSlot = nullptr;
  bool hasEqualOrBetterChip = false;
  for (const auto& [slot, icon] : m_slotIcons) {
    icon->Refresh(); // some slots unlock when the player collects new chip effects
    const bool unlocked = ChipSystem::CheckSlotOpen(slot);
    const auto slotData = ChipSystem::GetCurSuitSlotData(slot);
    const ChipListDeploy* slotEffect = slotData && slotData->eid > 0 ? effectOf(slotData->eid) : nullptr;
    // Only the first unlocked slot without an effect is remembered.
    if (unlocked && !slotEffect && !emptySlot) emptySlot = icon.get();
    if (!slotEffect || slotEffect->Group != m_effect->Group) continue;
    // The chip itself counts here if it is equipped: its rarity equals its own, so no empty slot
    // is suggested for it. A chip of the group in a locked slot also ends up in the else branch,
    // as it can't be replaced.
    if (unlocked && slotEffect->Rarity < m_effect->Rarity) weakerSlot = icon.get();
    else hasEqualOrBetterChip = true;
  }
  // For a chip of rarity 3, with slot 1 empty: a rarity 2 chip of its group in slot 2 marks slot
  // 2, a rarity 3 chip there marks nothing, and without a chip of the group slot 1 is marked.
  if (UIChipIcon* slotToImprove = weakerSlot ? weakerSlot : hasEqualOrBetterChip ? nullptr : emptySlot)
    slotToImprove->SetRed(true);
}

// ---- actions

void UIChipEquip::Equip(int slotId) {
  const int result = ChipSystem::RpcEquipChip(ChipSystem::GetCurSuitId(), m_eid, slotId);
  // -4 is the one refusal explained to the player, because a chip of the same type is already
  // there. Other failures are logged.
  if (result == -4) return UITips::Show(G::R("已经存在同类型芯片"));
  if (result != 1) return Dbg::LogError(formatText("ChipSystem.RpcEquipChip error, ret:{0}", result));
  // Equipping leaves the effect as it is, so RefreshInfo isn't needed.
  RefreshSlotRed();
  RefreshButtons();
}

void UIChipEquip::UnEquip() {
  if (const int result = ChipSystem::RpcUnEquipChip(ChipSystem::GetCurSuitId(), m_eid); result != 1)
    return Dbg::LogError(formatText("ChipSystem.RpcUnEquipChip error, ret:{0}", result));
  RefreshSlotRed();
  RefreshButtons();
}

Task<> UIChipEquip::Refine() {
  constexpr int kTool = static_cast<int>(EValueType::ChipRefiningItem);
  const BusyGuard guard(m_busy);
  if (!guard) co_return;
  // Checked before the dialog, so the player isn't asked to confirm something he can't pay for.
  if (ItemsSystem::GetItemCount(kTool) <= 0)
    co_return UITips::Show(formatText(G::R("{0}不足"), ItemsDeploy::GetDeploy(kTool)->GetName()));
  if (!co_await UIDialog::Show(G::R("将消耗校准工具重新随机芯片属性, 是否继续?"))) co_return;
  if (const int result = ChipSystem::RpcRandomChipWord(m_eid); result != 1)
    co_return Dbg::LogError(formatText("ChipSystem.RpcRandomChipWord, ret:{0}", result));
  // OnUpdate would notice a new effect, but not a roll that gives the same effect again. The tool
  // count on the button has to be redrawn in that case too.
  if (!disposed) Refresh();
}
