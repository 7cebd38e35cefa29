/*
 * Keeps one of the page's panels open and marks the tabs of the others with red dots. Tab clicks
 * and onSwitch both lead to SelectPanel, which switches the panels on or off. The selection
 * survives leaving the page, so the player returns to the same panel. Events only set
 * m_redDotsStale, which OnUpdate handles.
 */
#include "game/screens/city/ui_power_up.h"

#include "game/meta/data/module.h"
#include "game/meta/progression/items_system.h"
#include "game/screens/city/city_modules.h"
#include "game/screens/city/ui_chip_panel.h"
#include "game/screens/city/ui_talent_panel.h"
#include "game/ui/widgets/ui_tab_btn.h"

#include <algorithm>

WINDOW(UIPowerUp, "UI/Lobby/Maincity/UIPowerUp")
CITY_PAGE(PowerUp, UIPowerUp)

bool UIPowerUp::PanelInfo::IsUnlocked() const { return ItemsSystem::hasEnoughItem(Panel->Module(), 1); }
// A locked panel is not even asked.
bool UIPowerUp::PanelInfo::Red() const { return IsUnlocked() && Panel->NeedRedTip(); }

void UIPowerUp::Bind() {
  m_panels.push_back({bindWidget<UITabBtn>("Tabs/Tab1"), bindWidget<UITalentPanel>("PanelTalent")});
  m_panels.push_back({bindWidget<UITabBtn>("Tabs/Tab2"), bindWidget<UIChipPanel>("PanelTech")});
}

void UIPowerUp::OnAwake() {
  for (const PanelInfo& each : m_panels)
    each.Tab->Refresh(each.Panel->Module(), [this, module = each.Panel->Module()] { SelectPanel(module, false); });
  GameEventCenter::Add(GameEvent::RefreshRedTip, this, &UIPowerUp::MarkStale);
  GameEventCenter::Add(GameEvent::OnItemChange, this, &UIPowerUp::MarkStale);
}

bool UIPowerUp::NeedRedTip() { return std::ranges::any_of(m_panels, &PanelInfo::Red); }

void UIPowerUp::onSwitch(bool isOn, const std::any&) {
  if (!isOn) return;
  const auto first = std::ranges::find_if(m_panels, &PanelInfo::IsUnlocked);
  // Chooses a panel only if none was chosen before. While all are locked, the selection stays None
  // and the next visit tries again.
  if (m_curSelectTab == EModule::None && first != m_panels.end()) m_curSelectTab = first->Panel->Module();
  // Forced, because the module is usually unchanged on return, but the panel must still get
  // OnSwitchOn.
  SelectPanel(m_curSelectTab, true);
}

void UIPowerUp::SelectPanel(EModule module, bool force) {
  if (module == m_curSelectTab && !force) return;
  m_curSelectTab = module;
  for (const PanelInfo& each : m_panels) {
    const bool selected = each.Panel->Module() == module;
    each.Tab->SetSelected(selected);
    each.Panel->root->SetActive(selected);
    if (selected) each.Panel->OnSwitchOn();
    else each.Panel->OnSwitchOff();
  }
  RefreshRedDots();
}

// Updates at most once per frame, because merging hundreds of chips sends many events.
void UIPowerUp::OnUpdate(float deltaTime) {
  UIMainCityTab::OnUpdate(deltaTime);
  // While the page is invisible the mark stays set, so the update follows once it is visible
  // again.
  if (!m_redDotsStale || root->node.opacity() <= 0) return;
  m_redDotsStale = false;
  RefreshRedDots();
  for (const PanelInfo& each : m_panels)
    if (each.Panel->Module() == m_curSelectTab) each.Panel->RefreshRedTips();
}

// The tab of the open panel has no red dot.
void UIPowerUp::RefreshRedDots() {
  for (const PanelInfo& each : m_panels) each.Tab->SetRedTips(each.Panel->Module() != m_curSelectTab && each.Red());
}
