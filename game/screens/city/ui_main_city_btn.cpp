/*
 * Draws one city tab from four stored states: locked, selected, red dot and new. The owner calls
 * init once, then SetSelect whenever the layout changes. Each setter stores its state and calls
 * ShowMarks, so a mark hidden by selection or a lock reappears when that ends.
 */
#include "game/screens/city/ui_main_city_btn.h"

#include "game/meta/data/items_tables.h"
#include "game/meta/data/module.h"
#include "game/meta/progression/items_system.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/tween_helper.h"

using namespace engine;

WINDOW(UIMainCityBtn, "UI/Parts/CityTab")

namespace {
constexpr float kSelectedOffsetY = 5, kSelectTime = 0.1f;
constexpr float kSelectedIconY = 20;
constexpr vec2 kSelectedIconSize{144};
} // namespace

void UIMainCityBtn::Bind() {
  m_btn = findButton("btn");
  m_bg = findObject("Bg");
  m_bgLight = findObject("BgLight");
  m_icon = findImage("icon");
  m_newFlag = findObject("new");
  m_lock = findObject("lock");
  m_lockTxt = findText("lock/txt");
  m_redDot = findObject("red");
  m_txt = findText("txt");
  // The template's layout is recorded before SetSelect changes it, as deselecting restores these
  // values.
  m_defaultY = root->node.anchoredPosition().y;
  m_normal = {m_icon->node.anchoredPosition().y, m_icon->node.size()};
}

void UIMainCityBtn::init(EModule module, Handler<EModule> onClick) {
  m_module = module;
  if (const ItemsDeploy* item = ItemsDeploy::GetDeploy(static_cast<int>(module))) {
    UIHelper::SetItemIcon(m_icon, item);
    m_txt->setText(item->GetName());
  }
  m_btn->clicks.set([=, this] {
    // The lock is read at the time of the click, so unlocking the tab needs no new handler.
    if (!m_locked) onClick(m_module);
  });
  RefreshLock();
}

void UIMainCityBtn::SetSelect(bool selected, float left, float width) {
  m_selected = selected;
  m_btn->interactive = !selected;
  m_bg->SetActive(!selected);
  m_bgLight->SetActive(selected);
  m_txt->SetActive(selected);
  ShowMarks();

  // A running tween would overwrite the sizes and positions set below, for example if the tab is
  // deselected within 0.1 s.
  for (Tween* running : {&m_widthTween, &m_iconTween, &m_iconSizeTween}) running->kill();
  const Node button = root->node, icon = m_icon->node;
  button.setAnchoredPosition({left, m_defaultY + (selected ? kSelectedOffsetY : 0)});
  // Deselected tabs take their layout at once; only the selected one grows with an animation. Its
  // position is set directly in both cases.
  if (!selected) {
    button.setSize({width, button.height()});
    icon.setAnchoredPosition({0, m_normal.iconY});
    icon.setSize(m_normal.iconSize);
    return;
  }
  m_widthTween = TweenHelper::DoSize(button, {width, button.height()}, kSelectTime);
  m_iconTween = TweenHelper::DoAnchorPos(icon, {0, kSelectedIconY}, kSelectTime);
  m_iconSizeTween = TweenHelper::DoSize(icon, kSelectedIconSize, kSelectTime);
}

void UIMainCityBtn::SetRedDot(bool red) {
  m_bRed = red;
  ShowMarks();
}
void UIMainCityBtn::SetNewFlag(bool isNew) {
  m_bNew = isNew;
  ShowMarks();
}
void UIMainCityBtn::ShowMarks() const { // hidden on selected and locked tabs
  const bool showMarks = !m_selected && !m_locked;
  m_redDot->SetActive(showMarks && m_bRed);
  m_newFlag->SetActive(showMarks && m_bNew);
}

void UIMainCityBtn::RefreshLock() {
  // Owning at least one item with the module's number unlocks the tab, so m_module must be set
  // before this runs.
  m_locked = !ItemsSystem::hasEnoughItem(m_module, 1);
  m_lock->SetActive(m_locked);
  m_icon->SetActive(!m_locked);
  if (m_locked) m_lockTxt->setText(UIHelper::GetModuleUnlockDesc(m_module));
  ShowMarks();
}

vec3 UIMainCityBtn::GetIconPosition() const { return m_icon->node.worldPosition(); }
