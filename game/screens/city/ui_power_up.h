// Power-up page with two panels: talents and chips.
#pragma once

#include "game/meta/data/enums.h"
#include "game/screens/city/ui_main_city_tab.h"

#include <vector>

enum class EModule : int;
struct UIPanelBase;
struct UITabBtn;

struct UIPowerUp : UIMainCityTab {
  bool NeedRedTip() override;
  void onSwitch(bool isOn, const std::any& param) override;
  void OnUpdate(float deltaTime) override;

  void Bind() override;
  void OnAwake();

private:
  struct PanelInfo {
    std::shared_ptr<UITabBtn> Tab;
    std::shared_ptr<UIPanelBase> Panel;

    bool IsUnlocked() const;
    bool Red() const; // whether the tab shows a red dot
  };
  // `force` repeats the switch even if the panel is already selected.
  void SelectPanel(EModule module, bool force);
  void RefreshRedDots();
  void MarkStale() { m_redDotsStale = true; }

  // The order matters: the first unlocked panel is the one opened on the first visit.
  std::vector<PanelInfo> m_panels;
  // None until a panel is selected; kept while another page is open.
  EModule m_curSelectTab{};
  bool m_redDotsStale = false;
};
