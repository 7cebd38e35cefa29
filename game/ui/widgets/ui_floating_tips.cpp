/*
 * Opens small bubbles near the finger, one kind with a text and one with item icons. Show closes
 * the open bubble of its own class, opens the new one on the layer `tips` and remembers it in
 * Inst. OnAwake fills the bubble, and OnShown then calls OpenAtFinger, which needs the content in
 * place to measure it.
 */
#include "game/ui/widgets/ui_floating_tips.h"

#include "game/shell/g.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/model/ui_touch_manager.h"
#include "game/ui/motion/ui_ani_helper.h"
#include "game/ui/widgets/ui_reward_icon.h"

using namespace engine;

WINDOW(UIFloatingTips, "UI/Lobby/UIFloatingTips")
WINDOW(UIFloatingTipsRewards, "UI/Lobby/UIFloatingTipsRewards")

void UIFloatingTips::OpenAtFinger(Node bubble) {
  constexpr vec2 kAboveFinger{0, 40}; // pixels
  layoutNow(bubble);                  // its size depends on its text
  // The offset is added in touch pixels, before the conversion to canvas coordinates, which also
  // takes the bubble's size.
  const vec2 touched = UITouchManager::StartTouchPos + kAboveFinger;
  bubble.setWorldPosition(UIHelper::touchPos2CanvasPos(touched, bubble.size(), UILayer::tips));
  UIAniHelper::DoScaleOpen(bubble);
}

std::shared_ptr<UIFloatingTips> UIFloatingTips::Show(std::string_view text) {
  // Inst is a weak pointer: it doesn't keep a closed bubble alive, and lock gives null once that
  // bubble is gone.
  if (const auto last = Inst.lock()) last->close();
  const auto opened = G::UIManager->ShowWindow<UIFloatingTips>(UILayer::tips, text);
  Inst = opened;
  return opened;
}

void UIFloatingTips::Bind() {
  PopupWindow::Bind();
  m_text = findText("Text");
}

void UIFloatingTips::OnAwake(std::string_view text) { m_text->setText(text); }

// ---- contents of a box

std::shared_ptr<UIFloatingTipsRewards> UIFloatingTipsRewards::Show(const std::vector<ItemStruct>& drops) {
  if (const auto last = Inst.lock()) last->close();
  const auto opened = G::UIManager->ShowWindow<UIFloatingTipsRewards>(UILayer::tips, drops);
  Inst = opened;
  return opened;
}

void UIFloatingTipsRewards::Bind() {
  PopupWindow::Bind();
  m_grid = findObject("Grid");
}

void UIFloatingTipsRewards::OnAwake(const std::vector<ItemStruct>& drops) {
  m_list.Fill(m_grid, drops, [this](const ItemStruct& drop) { return UIRewardIcon::Create(m_grid->node, drop); });
}
