// A tab that opens one of the game's features (EModule). Locked until the player has unlocked the feature.
#pragma once

#include "game/ui/model/ui_object.h"

enum class EModule : int;
struct ItemChangeData;

struct UITabBtn : UIObject {
  void Refresh(EModule module, engine::Handler<> onClick);
  void SetRedTips(bool on) { m_red->SetActive(on); } // shows the red dot
  void SetSelected(bool selected);

  void Bind() override;

private:
  void Show();
  void OnItemChange(const ItemChangeData& data);

  Ref<UIButton> m_btn;
  Ref<UIElement> m_focus, m_normal, m_red, m_iconLock; // m_focus: background of the selected tab
  Ref<UIText> m_txtName, m_txtLock;
  Ref<UIImage> m_icon;
  EModule m_module{};
  engine::Handler<> m_onClick;
};
