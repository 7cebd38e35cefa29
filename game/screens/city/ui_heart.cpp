/*
 * Creates a heart and sets its look once: black if empty, the "heart_extra" sprite if extra, and
 * otherwise unchanged.
 */
#include "game/screens/city/ui_heart.h"

#include "game/shell/g.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_manager.h"

WINDOW(UIHeart, "UI/Comps/UIHeart")

std::shared_ptr<UIHeart> UIHeart::Create(Node parent, bool isEmpty, bool isExtra) {
  return G::UIManager->ShowWidget<UIHeart>(parent, isEmpty, isExtra);
}

void UIHeart::OnAwake(bool isEmpty, bool isExtra) {
  if (isEmpty) m_image->color = {0, 0, 0, 1};
  else if (isExtra) m_image->SetSprite("heart_extra");
}
