/*
 * Creates rows through the UI manager and fills them with texts and a click handler. Bind looks up
 * the parts that OnAwake writes to, so it has to run first.
 */
#include "game/screens/battle/ui_attr_label.h"

#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

WINDOW(UIAttrLabel, "UI/Battle/UIAttrLabel")
WINDOW(UIAttrLabel2, "UI/Battle/UIAttrLabel2")
WINDOW(UIAttrLabelDesc, "UI/Battle/UIAttrLabelDesc")

std::shared_ptr<UIAttrLabel> UIAttrLabel::Create(Node parent, std::string_view title, std::string_view desc,
                                                 Handler<> onClick, EAttrLabelStyle style) {
  // UIAttrLabel2 inherits Bind and OnAwake unchanged, so its template needs the same children:
  // Name, Desc and Btn. Any style other than Gun gets the normal row.
  if (style == EAttrLabelStyle::Gun) return G::UIManager->ShowWidget<UIAttrLabel2>(parent, title, desc, onClick);
  return G::UIManager->ShowWidget<UIAttrLabel>(parent, title, desc, onClick);
}

void UIAttrLabel::Bind() {
  m_name = findText("Name");
  m_desc = findText("Desc");
  m_btn = findButton("Btn");
}
void UIAttrLabel::OnAwake(std::string_view title, std::string_view desc, const Handler<>& onClick) {
  m_name->setText(title);
  m_desc->setText(desc);
  m_btn->clicks.set(onClick);
}

std::shared_ptr<UIAttrLabelDesc> UIAttrLabelDesc::Create(Node parent, std::string_view desc, Handler<> onClick) {
  return G::UIManager->ShowWidget<UIAttrLabelDesc>(parent, desc, onClick);
}

void UIAttrLabelDesc::Bind() {
  m_name = findText("Name");
  m_btn = findButton("Btn");
}
void UIAttrLabelDesc::OnAwake(std::string_view desc, const Handler<>& onClick) {
  // The sentence goes into the child called Name; this class looks up no Desc.
  m_name->setText(desc);
  m_btn->clicks.set(onClick);
}
