/*
 * Shows a mission's rule as a text with two images, all three tinted in one colour that depends on
 * `isGood`. Create hands its arguments to ShowWidget, and OnAwake applies them to the parts that
 * Bind has found.
 */
#include "game/screens/city/ui_mission_word.h"

#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

WINDOW(UIMissionWord, "UI/Comps/UIMissionWord")

std::shared_ptr<UIMissionWord> UIMissionWord::Create(Node parent, bool isGood, std::string_view text) {
  return G::UIManager->ShowWidget<UIMissionWord>(parent, isGood, text);
}

void UIMissionWord::Bind() {
  m_left = findImage("Left");
  m_right = findImage("Right");
  m_desc = findText("Desc");
}

void UIMissionWord::OnAwake(bool isGood, std::string_view text) {
  const engine::vec4 color = UIColorHelper::ColorByName(isGood ? "bonus" : "burden");
  m_left->color = m_right->color = m_desc->color = color;
  m_desc->setText(text);
}
