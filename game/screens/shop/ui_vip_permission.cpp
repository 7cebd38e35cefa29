/*
 * OnAwake fills the children named Icon and Text with a sprite and a description; Create passes
 * the parent node and the same two strings to the UI manager.
 */
#include "game/screens/shop/ui_vip_permission.h"

#include "game/shell/g.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"

WINDOW(UIVipPermission, "UI/Comps/UIVipPermission")

std::shared_ptr<UIVipPermission> UIVipPermission::Create(Node parent, std::string_view icon, std::string_view desc) {
  return G::UIManager->ShowWidget<UIVipPermission>(parent, icon, desc);
}

void UIVipPermission::OnAwake(std::string_view icon, std::string_view desc) {
  findImage("Icon")->SetSprite(icon);
  findText("Text")->setText(desc);
}
