// Chip window: shows a chip's effect, puts the chip into a slot, locks it, or replaces its effect by a random one.
#pragma once

#include "game/ui/model/popup_window.h"

struct ChipListDeploy;
struct UIChipIcon;

struct UIChipEquip : PopupWindow {
  static void Show(int eid); // `eid`: inventory entry of the chip

  void Bind() override;
  void OnAwake(int eid);
  void OnUpdate(float) override;

private:
  void Refresh();
  void RefreshInfo();
  void RefreshButtons();
  void RefreshSlotRed(); // marks the slot that the chip would improve
  void Equip(int slotId);
  void UnEquip();
  Task<> Refine(); // replaces the chip's effect by a random one

  int m_eid = 0;                            // inventory entry of the chip
  const ChipListDeploy* m_effect = nullptr; // the effect currently shown
  bool m_busy = false;
  Ref<UIButton> m_btnLock, m_btnUnlock, m_btnUnEquip, m_btnReset;
  std::shared_ptr<UIChipIcon> m_icon;
  std::vector<std::pair<int, std::shared_ptr<UIChipIcon>>> m_slotIcons; // slot ids and their icons
};
