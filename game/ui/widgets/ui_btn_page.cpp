/*
 * Creates a page button whose label may be one higher than its index, while the tap handler gets
 * the plain index either way: with the default, index 0 reads "1" and reports 0.
 */
#include "game/ui/widgets/ui_btn_page.h"

#include "engine/base/text.h"
#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

WINDOW(UIBtnPage, "UI/Comps/UIBtnPage")

std::shared_ptr<UIBtnPage> UIBtnPage::Create(Node parent, int pageIdx, Handler<int> onClick, bool dontPlusOne) {
  return G::UIManager->ShowWidget<UIBtnPage>(parent, pageIdx, onClick, dontPlusOne);
}

void UIBtnPage::Bind() {
  m_btn = findButton("");
  m_txt = findText("Text");
  m_select = findObject("On");
}

void UIBtnPage::OnAwake(int pageIdx, const Handler<int>& onClick, bool dontPlusOne) {
  m_txt->setText(toText(dontPlusOne ? pageIdx : pageIdx + 1));
  m_btn->clicks.set([=] { onClick(pageIdx); });
}
