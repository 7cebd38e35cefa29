/*
 * Opens a popup on the top view layer and puts the text passed by the caller into its description
 * field.
 */
#include "game/screens/activities/ui_help.h"

#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

WINDOW(UIHelp, "UI/Lobby/UIHelp")

void UIHelp::Show(std::string_view text) { G::UIManager->ShowWindow<UIHelp>(UILayer::viewTop, text); }

void UIHelp::Bind() {
  PopupWindow::Bind();
  m_desc = findText("Bg/Desc");
}

void UIHelp::OnAwake(std::string_view text) { m_desc->setText(text); }
