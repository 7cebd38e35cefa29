/*
 * Shows a tab for a feature and keeps it in step with the player's items. Refresh stores the
 * module and the handler, draws the tab and subscribes to item changes; when the module's own item
 * changes, Show runs again and can unlock the tab while it is visible.
 */
#include "game/ui/widgets/ui_tab_btn.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/items_system.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_tips.h"

WINDOW(UITabBtn, "UI/Parts/ModuleTab")

void UITabBtn::Bind() {
  m_btn = findButton("");
  m_focus = findObject("Focus");
  m_normal = findObject("Normal");
  m_txtName = findText("name");
  m_red = findObject("Red");
  m_iconLock = findObject("IconLock");
  m_icon = findImage("Icon");
  m_txtLock = findText("LockTxt");
}

void UITabBtn::Refresh(EModule module, engine::Handler<> onClick) {
  m_module = module;
  // Kept as a member because a locked tab doesn't use it yet; Show installs it once the feature is
  // open.
  m_onClick = std::move(onClick);
  Show();
  GameEventCenter::Add(GameEvent::OnItemChange, this, &UITabBtn::OnItemChange);
}

void UITabBtn::Show() {
  // The value of an EModule is also the id of the item that unlocks it.
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(static_cast<int>(m_module));
  const bool locked = !ItemsSystem::hasEnoughItem(m_module, 1);
  m_txtName->setText(item ? item->GetName() : "");
  // Every redraw clears the red dot, so set it after Refresh, and again after a change of the
  // item.
  SetRedTips(false);
  m_iconLock->SetActive(locked);
  m_icon->SetActive(!locked);
  if (!locked) {
    m_txtLock->setText("");
    UIHelper::SetItemIcon(m_icon, item);
    m_btn->clicks.set(m_onClick);
    return;
  }
  // A tab that is drawn as locked loses its selection; an unlocked one keeps it.
  SetSelected(false);
  const std::string howToOpen = UIHelper::GetModuleUnlockDesc(m_module);
  m_txtLock->setText(howToOpen);
  // Replaces the click handler, so a tap explains how to unlock the feature. The text is captured
  // by value because the handler outlives this call.
  m_btn->clicks.set([=] { UITips::Show(howToOpen); });
}

void UITabBtn::SetSelected(bool selected) {
  m_focus->SetActive(selected);
  m_normal->SetActive(!selected);
  m_txtName->color = UIColorHelper::ColorByName(selected ? "night" : "cream");
}

void UITabBtn::OnItemChange(const ItemChangeData& data) {
  if (data.item->itemId == static_cast<int>(m_module)) Show();
}
