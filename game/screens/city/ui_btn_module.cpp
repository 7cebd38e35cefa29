/*
 * Draws a button from a BtnModuleData, which supplies the label, the visibility, the red dot, the
 * countdown and the action on a click. Bind looks up the parts, Init connects them to the data,
 * and Refresh then updates what can change. Between calls of Refresh, OnUpdate keeps only the
 * countdown current.
 */
#include "game/screens/city/ui_btn_module.h"

#include "game/meta/data/items_tables.h"
#include "game/screens/city/btn_module_data.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/motion/icon_hint_ani.h"

using namespace engine;

WINDOW(UIBtnModule, "UI/Comps/UIBtnModule")

namespace {
constexpr float kTimerInterval = 0.5f; // seconds between updates of the countdown
constexpr float kIconYWithTimer = -6;
} // namespace

std::shared_ptr<UIBtnModule> UIBtnModule::Show(Node parent, const BtnModuleData& data) {
  return G::UIManager->ShowWidget<UIBtnModule>(parent, data);
}

void UIBtnModule::Bind() {
  m_btn = findButton("");
  m_icon = findImage("Icon");
  m_text = findText("Text");
  m_time = findText("Time");
  m_red = findObject("Red");
  m_bg2 = findObject("Bg2");
  m_hintAni = root->node.getOrAdd<IconHintAni>();
  // Has to be read before RefreshTimer moves the icon for the first time, or the original height
  // is lost.
  m_iconY = m_icon->node.anchoredPosition().y;
}

void UIBtnModule::Init(const BtnModuleData& data) {
  // Clicks, Refresh and the countdown read it later, so `data` must outlive the button.
  m_args = &data;
  m_btn->clicks.set([this] { m_args->Open(); });
  m_text->setText(data.Label());
  m_bg2->SetActive(data.UseBg2);
  // The module's number is also the id of the item that lends its icon.
  if (!data.ManualIcon) UIHelper::SetItemIcon(m_icon, ItemsDeploy::GetDeploy(static_cast<int>(data.module)));
}

void UIBtnModule::Refresh() {
  const bool shown = m_args->IsShown();
  root->SetActive(shown);
  if (!shown) return;
  const bool showRedDot = m_args->Red();
  m_red->SetActive(showRedDot);
  m_hintAni->EnableHint(showRedDot);
  RefreshTimer();
}

void UIBtnModule::SetIcon(std::string_view sprite) { m_icon->SetSprite(sprite); }

void UIBtnModule::OnUpdate(float deltaTime) {
  m_updateTimer += deltaTime;
  if (m_updateTimer < kTimerInterval) return;
  // Starts again from 0 and drops the excess: with frames of 0.2 s the update comes at 0.6 s, not
  // 0.5 s.
  m_updateTimer = 0;
  if (root->node.active()) RefreshTimer();
}

void UIBtnModule::RefreshTimer() {
  const std::string left = m_args->onTimer ? m_args->onTimer() : "";
  m_time->setText(left);
  // An empty text means no countdown, and puts the icon back at m_iconY.
  m_icon->node.setAnchoredPosition({m_icon->node.anchoredPosition().x, left.empty() ? m_iconY : kIconYWithTimer});
}
