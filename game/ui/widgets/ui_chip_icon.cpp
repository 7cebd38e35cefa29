/*
 * Creates the chip widgets through the UI manager; the main one is an icon for a chip in the bag,
 * a slot or a library entry. Its Create functions describe the kind in Args, which OnAwake keeps,
 * draws with Refresh and then follows up by subscribing to the chip events. Refresh clears the
 * shared marks and branches by kind. The event handlers compare kind and id first, then redraw the
 * whole icon or just the marks that the event touches.
 */
#include "game/ui/widgets/ui_chip_icon.h"

#include "engine/base/text.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/chip_system.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_floating_tips.h"

using namespace engine;

WINDOW(UIChipIcon, "UI/Comps/UIChipIcon")
WINDOW(UIChipIconSuit, "UI/Comps/UIChipIconSuit")
WINDOW(UIChipLabel, "UI/Battle/UIChipLabel")

// ---- suit numbers and effect rows

std::shared_ptr<UIChipIconSuit> UIChipIconSuit::Create(Node parent, int suitNumber) {
  return G::UIManager->ShowWidget<UIChipIconSuit>(parent, suitNumber);
}
void UIChipIconSuit::OnAwake(int suitNumber) { m_txtName->setText(toText(suitNumber)); }

std::shared_ptr<UIChipLabel> UIChipLabel::Create(Node parent, int effectId) {
  return G::UIManager->ShowWidget<UIChipLabel>(parent, effectId);
}
void UIChipLabel::Bind() {
  m_txtName = findText("Desc");
  m_icon = findImage("IconRoot/Icon/Icon");
  m_rarity = findImage("IconRoot/Rarity");
}
void UIChipLabel::OnAwake(int effectId) {
  const ChipListDeploy* effect = ChipListDeploy::GetDeploy(effectId);
  // An unknown effect leaves the row as the template has it.
  if (!effect) return;
  m_txtName->setText(effect->GetDesc());
  UIColorHelper::SetChipRarity(m_rarity, effect->Rarity);
  m_icon->SetSprite(effect->Icon);
}

// ---- the icon

std::shared_ptr<UIChipIcon> UIChipIcon::CreateBag(Node parent, const ItemStruct& chipData, Click onClick,
                                                  bool showRedDot) {
  return G::UIManager->ShowWidget<UIChipIcon>(
      parent, Args{.from = EChipIconType::Bag, .data = chipData, .bRed = showRedDot, .onClick = std::move(onClick)});
}
std::shared_ptr<UIChipIcon> UIChipIcon::CreateSlot(Node parent, int slotId, Click onClick) {
  return G::UIManager->ShowWidget<UIChipIcon>(
      parent, Args{.from = EChipIconType::Slot, .slotId = slotId, .onClick = std::move(onClick)});
}
std::shared_ptr<UIChipIcon> UIChipIcon::CreateLib(Node parent, int effectId) {
  return G::UIManager->ShowWidget<UIChipIcon>(parent, Args{.from = EChipIconType::Library, .dpId = effectId});
}

void UIChipIcon::Bind() {
  m_btn = findButton("");
  m_icon = findImage("Icon/Icon");
  m_iconRarity = findImage("Rarity");
  m_txtName = findText("Name");
  m_red = findObject("RedPoint");
  m_suitGrid = findObject("SuitGird");
  m_lockCenter = findObject("Lock");
  m_lockUp = findObject("Lock2");
}

void UIChipIcon::OnAwake(const Args& args) {
  // Kept as a copy, because later events refresh from it and RefreshBag updates the item inside.
  m_args = args;
  Refresh();
  GameEventCenter::Add(GameEvent::OnChipLockChange, this, &UIChipIcon::OnLockChange);
  GameEventCenter::Add(GameEvent::OnChipEquippingChange, this, &UIChipIcon::OnEquippingChange);
  GameEventCenter::Add(GameEvent::OnChipSlotChange, this, &UIChipIcon::OnSlotChange);
  GameEventCenter::Add(GameEvent::OnChipReset, this, &UIChipIcon::OnReset);
}

void UIChipIcon::Refresh() {
  // The branches only turn on the marks that they use, so marks from an earlier state must be
  // cleared here.
  SetRed(false);
  m_lockCenter->SetActive(false);
  m_lockUp->SetActive(false);
  switch (m_args.from) {
  case EChipIconType::Bag: return RefreshBag();
  case EChipIconType::Slot: return RefreshSlot();
  case EChipIconType::Library: return RefreshLibraryEntry();
  }
}

void UIChipIcon::ShowEffect(const ChipListDeploy* effect) {
  m_icon->SetActive(effect);
  m_iconRarity->SetActive(effect);
  m_txtName->setText(effect ? effect->GetName() : "");
  if (!effect) return;
  m_icon->SetSprite(effect->Icon);
  UIColorHelper::SetChipRarity(m_iconRarity, effect->Rarity);
}

void UIChipIcon::SetClick(int clickArgument) {
  // An icon created without a handler gets a disabled button. The click below holds its own copy
  // of the handler.
  m_btn->setEnabled(static_cast<bool>(m_args.onClick));
  m_btn->clicks.set([click = m_args.onClick, clickArgument] { click(clickArgument); });
}

void UIChipIcon::RefreshBag() {
  const int eid = m_args.data.eid;
  // If the bag no longer has the chip, the last known data is drawn.
  if (const auto chip = ItemsSystem::getItemByEid(eid)) m_args.data = *chip; // the chip may have got another effect
  // For a chip, `lv` is the row of its effect in ChipListDeploy, not a level.
  ShowEffect(ChipListDeploy::GetDeploy(m_args.data.lv));
  ShowSuits();
  m_lockUp->SetActive(ChipSystem::IsChipLocking(eid));
  // The dot needs both: the creator asked for it, and the chip passes the check.
  SetRed(m_args.bRed && ChipSystem::CheckEquipRedTips(eid));
  SetClick(eid);
}

void UIChipIcon::ShowSuits() {
  // Without closing the old marks, each refresh would add another set to the grid.
  for (const auto& mark : m_suitIcons) mark->close();
  m_suitIcons.clear();
  // Suits count from 0 in the data and from 1 on screen, so suit 0 reads "1".
  for (const int suit : ChipSystem::GetEquippingSuitId(m_args.data.eid))
    if (auto mark = UIChipIconSuit::Create(m_suitGrid->node, suit + 1)) m_suitIcons.push_back(std::move(mark));
}

void UIChipIcon::RefreshSlot() {
  const auto slot = ChipSystem::GetCurSuitSlotData(m_args.slotId);
  // A slot without data or with an eid of 0 is empty; `chip` is then null and ShowEffect clears
  // the picture and the name.
  const auto chip = slot && slot->eid > 0 ? ItemsSystem::getItemByEid(slot->eid) : nullptr;
  ShowEffect(chip ? ChipListDeploy::GetDeploy(chip->lv) : nullptr);
  const bool locked = !ChipSystem::CheckSlotOpen(m_args.slotId); // a slot may be locked again with a chip still in it
  m_lockCenter->SetActive(locked);
  if (!locked) return SetClick(m_args.slotId);
  const ChipSlotDeploy* row = ChipSlotDeploy::GetDeploy(m_args.slotId);
  // A locked slot explains itself instead of calling the owner's handler. The button is therefore
  // enabled even if the icon was created without one.
  m_btn->setEnabled(true);
  m_btn->clicks.set([text = row ? row->GetDesc() : ""] { UIFloatingTips::Show(text); });
}

void UIChipIcon::RefreshLibraryEntry() {
  const ChipListDeploy* effect = ChipListDeploy::GetDeploy(m_args.dpId);
  ShowEffect(effect);
  if (!effect) return;
  // Has to follow ShowEffect, since both branches replace the name that it set. For a chip not yet
  // in the library the picture is replaced as well, but the frame still shows the real rarity.
  if (ChipSystem::CheckChipInLib(m_args.dpId)) {
    m_txtName->setText(G::R(effect->Name));
    m_btn->clicks.set([effect] { UIFloatingTips::Show(effect->GetDesc()); });
  } else {
    m_txtName->setText("???");
    m_icon->SetSprite("chip_icon_rand");
  }
}

// ---- events

void UIChipIcon::OnLockChange(int eid) {
  if (m_args.from == EChipIconType::Bag && eid == m_args.data.eid) m_lockUp->SetActive(ChipSystem::IsChipLocking(eid));
}

void UIChipIcon::OnEquippingChange(int eid) {
  if (m_args.from != EChipIconType::Bag || eid != m_args.data.eid) return;
  ShowSuits();
  SetRed(ChipSystem::CheckEquipRedTips(eid));
}

void UIChipIcon::OnSlotChange(int slotId) {
  if (m_args.from == EChipIconType::Slot && slotId == m_args.slotId) Refresh();
  // Whether a chip passes the check can depend on what the slots hold, so a bag icon with a dot
  // checks again whichever slot has changed.
  if (m_args.from == EChipIconType::Bag && m_args.bRed) SetRed(ChipSystem::CheckEquipRedTips(m_args.data.eid));
}

void UIChipIcon::OnReset(int eid) {
  const auto slot = m_args.from == EChipIconType::Slot ? ChipSystem::GetCurSuitSlotData(m_args.slotId) : nullptr;
  // A bag icon compares its own eid, a slot icon that of the chip it holds. For a library icon
  // `slot` is null, so it ignores the event. Bag icons of other chips only check their dot again.
  if (m_args.from == EChipIconType::Bag ? eid == m_args.data.eid : slot && slot->eid == eid) Refresh();
  else if (m_args.from == EChipIconType::Bag && m_args.bRed) SetRed(ChipSystem::CheckEquipRedTips(m_args.data.eid));
}
