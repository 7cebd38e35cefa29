// A small tab, for example for a day or a rarity.
#pragma once

#include "game/ui/model/ui_object.h"

struct IconHintAni;

struct UITabDay : UIObject {
  void Refresh(std::string_view name, engine::Handler<> onClick);
  void SetSelected(bool on) { m_selectedBg->SetActive(on); }
  void SetRed(bool on);  // shows or hides the red dot
  void SetLock(bool on); // a locked tab ignores taps

  void Bind() override;
  void OnAwake();

private:
  Ref<UIButton> m_btn;
  Ref<UIElement> m_selectedBg, m_red, m_lock;
  Ref<UIText> m_text;
  Ref<IconHintAni> m_redHint;
};
