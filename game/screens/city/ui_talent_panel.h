// Talent panel of the power-up page: lists all talents, offers random ones for gold, and resets them.
#pragma once

#include "game/screens/city/ui_panel_base.h"
#include "game/ui/model/list_fill.h"

enum class EModule : int;
enum class ETalentId : int;

struct UITalentPanel : UIPanelBase {
  EModule Module() const override;
  void OnSwitchOn() override;
  void OnSwitchOff() override {}
  bool NeedRedTip() override;
  void RefreshRedTips() override { RefreshCostBtn(); }

  void Bind() override;

private:
  void Refresh();
  void RefreshCostBtn();
  void RefreshReset();
  Task<> OnClickLearn();
  Task<> OnClickReset();
  void OnSelect(ETalentId learned);

  bool m_busy = false;
  Ref<UIButton> m_btnOk, m_btnReset;
  Ref<UIElement> m_btnRed, m_grid; // m_btnRed marks m_btnOk if the player can afford a talent
  ListFill m_list;
};
