// One of the five buttons at the foot of the city. The chosen one is wide and lit and shows its name.
#pragma once

#include "engine/scene/tween.h"
#include "game/meta/data/enums.h"
#include "game/ui/model/ui_object.h"

struct UIMainCityBtn : UIObject {
  static constexpr engine::vec2 NormalSize{206, 220}, SelectedSize{256, 220}; // on a screen 1080 wide

  EModule module{};

  void init(EModule module, engine::Handler<EModule> onClick);
  void Place(float x, float width, bool selected); // x: its middle
  void SetRedDot(bool red);
  void SetNewFlag(bool isNew);
  void RefreshLock(); // open to whoever owns the module
  bool Locked() const { return m_locked; }
  engine::vec3 GetIconPosition() const;

  void Bind() override;

private:
  void SetSelect(bool selected, engine::vec2 size);
  void ShowMarks();

  Ref<UIButton> m_btn;
  Ref<UIElement> m_bg, m_bgLight, m_newFlag, m_lock, m_redDot;
  Ref<UIImage> m_icon;
  Ref<UIText> m_lockTxt, m_txt;
  engine::Tween m_tween;
  float m_defaultY = 0;
  bool m_locked = false, m_selected = false, m_bRed = false, m_bNew = false;
};
