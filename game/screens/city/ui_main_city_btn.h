// One of the five tabs at the bottom of the main city. The selected tab is wider and shows its name. A locked tab shows
// how to unlock it.
#pragma once

#include "engine/scene/tween.h"
#include "game/meta/data/enums.h"
#include "game/ui/model/ui_object.h"

enum class EModule : int;

struct UIMainCityBtn : UIObject {
  static constexpr engine::vec2 NormalSize{206, 220}, SelectedSize{256, 220}; // on a screen 1080 units wide

  void init(EModule module, engine::Handler<EModule> onClick);
  void SetSelect(bool selected, float left, float width);
  void SetRedDot(bool red);
  void SetNewFlag(bool isNew);
  void RefreshLock(); // unlocked if the player owns the module
  bool IsLocked() const { return m_locked; }
  engine::vec3 GetIconPosition() const;

  void Bind() override;

private:
  struct IconLayout {
    float iconY = 0;
    engine::vec2 iconSize{0};
  };
  void ShowMarks() const;

  Ref<UIButton> m_btn;
  Ref<UIElement> m_bg, m_bgLight, m_newFlag, m_lock, m_redDot;
  Ref<UIImage> m_icon;
  Ref<UIText> m_lockTxt, m_txt; // how to unlock the tab, and its name
  EModule m_module{};
  IconLayout m_normal;  // layout while the tab is not selected
  float m_defaultY = 0; // y of the tab while it is not selected
  engine::Tween m_widthTween, m_iconTween, m_iconSizeTween;
  bool m_locked = false, m_selected = false, m_bRed = false, m_bNew = false; // m_bRed: red dot, m_bNew: flag "new"
};
