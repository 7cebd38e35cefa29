/*
 * Draws a menu button from a BtnModuleData that must outlive it. A click opens the target screen
 * and then informs the owner, and Refresh reports the red dot so that the owner can combine
 * several buttons.
 */
#include "game/screens/city/ui_btn_other.h"

#include "game/meta/data/items_tables.h"
#include "game/screens/city/btn_module_data.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

WINDOW(UIBtnOther, "UI/Comps/UIBtnOther")

std::shared_ptr<UIBtnOther> UIBtnOther::Show(Node parent, const BtnModuleData& data, engine::Handler<> onOpened) {
  return G::UIManager->ShowWidget<UIBtnOther>(parent, data, onOpened);
}

void UIBtnOther::Bind() {
  m_btn = findButton("");
  m_icon = findImage("Icon");
  m_text = findText("Text");
  m_line = findObject("Line");
  m_red = findObject("Red");
}

void UIBtnOther::OnAwake(const BtnModuleData& data, const engine::Handler<>& onOpened) {
  m_args = &data;
  m_text->setText(data.Label());
  UIHelper::SetItemIcon(m_icon, ItemsDeploy::GetDeploy(static_cast<int>(data.module)));
  // Copies `onOpened`, since the parameter is only a reference. It is not called if Open returns
  // false.
  m_btn->clicks.set([=, this] {
    if (m_args->Open()) onOpened();
  });
}

bool UIBtnOther::Refresh() {
  // A hidden button never counts as having a red dot, and Red isn't even called for it.
  const bool shown = m_args->IsShown(), showRedDot = shown && m_args->Red();
  root->SetActive(shown);
  m_red->SetActive(showRedDot);
  return showRedDot;
}
