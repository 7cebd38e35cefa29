/*
 * Shows ChipSystem's data in three parts: suit buttons, slot icons and the bag list. Bind must run
 * before OnAwake, which uses the nodes found there and creates the suit buttons and slot icons
 * once. Later calls of ShowSuit and RefreshRedTips refresh these icons in place, while
 * RefreshBagItems sorts the chips and fills the list anew.
 */
#include "game/screens/city/ui_chip_panel.h"

#include "engine/base/text.h"
#include "game/meta/data/module.h"
#include "game/meta/data/powerup_tables.h"
#include "game/meta/progression/chip_system.h"
#include "game/screens/city/ui_attr_panel_chip.h"
#include "game/screens/city/ui_chip_equip.h"
#include "game/screens/city/ui_chip_library.h"
#include "game/shell/dbg.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_btn_page.h"
#include "game/ui/widgets/ui_chip_icon.h"
#include "game/ui/widgets/ui_reward_panel.h"

#include <map>
#include <ranges>
#include <tuple>

using namespace engine;

namespace {

constexpr int kSuits = 4;

// Returns the sort key of a chip. The rarest chips come first.
auto sortKeyOf(const ItemStruct& chip) {
  // The rarity is negated because the keys are sorted in ascending order: rarity 5 becomes -5 and
  // comes before rarity 3 with -3. A chip without a table row gets 0 and so follows chips of
  // positive rarity. `chip.lv` is the id of the effect, so equal effects end up side by side.
  const ChipListDeploy* effect = ChipListDeploy::GetDeploy(chip.lv);
  return std::tuple(effect ? -effect->Rarity : 0, chip.lv);
}

} // namespace

EModule UIChipPanel::Module() const { return EModule::Chip; }
bool UIChipPanel::NeedRedTip() { return ChipSystem::NeedRedTips(); }

void UIChipPanel::Bind() {
  m_gridUsing = findObject("Top/Grid");
  m_gridBag = findObject("Bg/List/Viewport/Content");
  m_btnAutoMerge = findButton("Bg/BtnOk");
  m_btnAutoMerge->clicks.add([this] { MergeChips(); });
  findButton("Top/BtnInfo")->clicks.add([] { UIAttrPanelChip::Show(ChipSystem::GetCurSuitId()); });
  findButton("Bg/BtnLib")->clicks.add([] { UIChipLibrary::Show(); });
}

void UIChipPanel::OnAwake() {
  findButton("Bg/BtnLib")->setText(G::R("图鉴"));
  findText("Top/Title")->setText(G::R("使用中的芯片:"));
  findText("Bg/Title")->setText(G::R("芯片背包:"));
  findText("Bg/EmptyTxt")->setText(G::R("你的背包空空如也"));
  m_btnAutoMerge->setText(G::R("一键合成"));
  // A press only calls RpcSwitchSuit. The button is marked as selected when OnSwitchChipSuit
  // arrives and ShowSuit runs.
  for (int suit = 0; suit < kSuits; ++suit)
    m_pages.push_back(UIBtnPage::Create(findRect("Top/Suits"), suit, ChipSystem::RpcSwitchSuit));
  for (const ChipSlotDeploy* slot : ChipSlotDeploy::GetDeployList())
    m_slotIcons.push_back(UIChipIcon::CreateSlot(m_gridUsing->node, slot->id, [](int id) {
      // The slot icons are kept when the suit changes, so the slot's content is looked up at the
      // click. An empty slot ignores it.
      const auto slotData = ChipSystem::GetCurSuitSlotData(id);
      if (slotData && slotData->eid > 0) UIChipEquip::Show(slotData->eid);
    }));
  GameEventCenter::Add(GameEvent::OnSwitchChipSuit, this, &UIChipPanel::ShowSuit);
}

void UIChipPanel::OnSwitchOn() {
  ShowSuit();
  RefreshBagItems();
  RefreshRedTips();
}

void UIChipPanel::ShowSuit() {
  for (int suit = 0; suit < kSuits; ++suit)
    m_pages[static_cast<std::size_t>(suit)]->SetSelect(suit == ChipSystem::GetCurSuitId());
  for (const auto& slot : m_slotIcons) slot->Refresh();
  for (const auto& chip : m_bag.Entries<UIChipIcon>()) chip->Refresh(); // their red dots depend on the current suit
}

void UIChipPanel::RefreshBagItems() {
  // Chips with the same effect have equal keys, so this must be a multimap: a map would keep just
  // one of them.
  std::multimap<std::tuple<int, int>, ItemStruct> sorted;
  for (const auto& chip : ChipSystem::GetChipList()) sorted.emplace(sortKeyOf(*chip), *chip);
  const auto inOrder = sorted | std::views::values;
  const std::vector<ItemStruct> chips(inOrder.begin(), inOrder.end());
  findObject("Bg/EmptyTxt")->SetActive(chips.empty());
  // `eid` is the id of the chip's entry in the inventory.
  const auto make = [this](const ItemStruct& chip) {
    return UIChipIcon::CreateBag(m_gridBag->node, chip, [](int eid) { UIChipEquip::Show(eid); });
  };
  m_bag.Fill(m_gridBag, chips, make, {.onDemand = true});
}

void UIChipPanel::RefreshRedTips() {
  for (const auto& slot : m_slotIcons) slot->Refresh(); // some slots unlock when the player collects new chip effects
  const bool canMerge = ChipSystem::CheckCanAutoMerge();
  findObject("Bg/BtnOk/RedPoint")->SetActive(canMerge);
  m_btnAutoMerge->SetEnable(canMerge);
}

Task<> UIChipPanel::MergeChips() {
  const RpcResult result = ChipSystem::RpcAutoMergeChips();
  // Any result other than 1 leaves the panel unchanged.
  if (result.Ret != 1) co_return Dbg::LogError(formatText("ChipSystem.RpcAutoMergeChips error, ret:{0}", result.Ret));
  UIRewardPanel::Show(result.Rewards);
  // Runs before the wait, so the merge button is disabled at once if nothing is left to merge.
  RefreshRedTips();
  co_await frames(1); // fills the list in the next frame, because that takes long for a full bag
  // The panel can be closed during the frame of waiting.
  if (!disposed) RefreshBagItems();
}
