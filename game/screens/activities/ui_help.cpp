#include "game/screens/activities/ui_help.h"

#include "game/shell/g.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

WINDOW(UIHelp, "UI/Lobby/UIHelp")

void UIHelp::Show(std::string_view text) { G::UIManager->ShowWindow<UIHelp>(UILayer::viewTop, text); }

void UIHelp::OnAwake(std::string_view text) {
  findText("Bg/Top/Text")->setText(G::R("玩法说明"));
  findText("Bg/Desc")->setText(text);
}
