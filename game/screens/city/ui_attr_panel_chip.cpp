/*
 * Collects the effects of the chips in one suit when the window opens and creates a label for
 * each.
 */
#include "game/screens/city/ui_attr_panel_chip.h"

#include "game/meta/progression/chip_system.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/widgets/ui_chip_icon.h"

WINDOW(UIAttrPanelChip, "UI/Lobby/UIAttrPanelChip")

void UIAttrPanelChip::Show(int suitId) { G::UIManager->ShowWindow<UIAttrPanelChip>(UILayer::tips, suitId); }

void UIAttrPanelChip::OnAwake(int suitId) {
  std::vector<int> effects;
  // Skips empty slots, whose eid is 0, and entries that the inventory no longer has. The `lv` of a
  // chip holds the id of its effect, not a level.
  for (const auto& slot : ChipSystem::GetSuitData(suitId).chips)
    if (const auto chip = slot->eid > 0 ? ItemsSystem::getItemByEid(slot->eid) : nullptr) effects.push_back(chip->lv);
  const Ref<UIElement> grid = findObject("Bg/Scroll View/Viewport/Grid");
  m_list.Fill(grid, effects, [grid](int effect) { return UIChipLabel::Create(grid->node, effect); });
}
