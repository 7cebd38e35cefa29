// Chip panel of the power-up page: selects one of four suits (sets of chips), and shows the suit's slots and all chips
// in the bag.
#pragma once

#include "game/screens/city/ui_panel_base.h"
#include "game/ui/model/list_fill.h"

enum class EModule : int;
struct UIBtnPage;
struct UIChipIcon;

struct UIChipPanel : UIPanelBase {
  EModule Module() const override;
  void OnSwitchOn() override;
  void OnSwitchOff() override {}
  bool NeedRedTip() override;
  void RefreshRedTips() override;

  void Bind() override;
  void OnAwake();

private:
  void ShowSuit();
  void RefreshBagItems();
  Task<> MergeChips();

  Ref<UIElement> m_gridUsing, m_gridBag; // for the suit's slots, and for the chips in the bag
  Ref<UIButton> m_btnAutoMerge;
  std::vector<std::shared_ptr<UIBtnPage>> m_pages; // buttons to select a suit
  std::vector<std::shared_ptr<UIChipIcon>> m_slotIcons;
  ListFill m_bag;
};
