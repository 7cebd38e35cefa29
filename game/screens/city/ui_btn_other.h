// A menu button that opens another screen.
#pragma once

#include "game/ui/model/ui_object.h"

struct BtnModuleData;

struct UIBtnOther : UIObject {
  static std::shared_ptr<UIBtnOther> Show(Node parent, const BtnModuleData& data, engine::Handler<> onOpened);
  bool Refresh();                                        // returns whether the red dot is shown
  void SetLineActive(bool on) { m_line->SetActive(on); } // shows the chains from which the next button hangs

  void Bind() override;
  void OnAwake(const BtnModuleData& data, const engine::Handler<>& onOpened);

private:
  const BtnModuleData* m_args = nullptr; // describes the button
  Ref<UIButton> m_btn;
  Ref<UIImage> m_icon;
  Ref<UIText> m_text;
  Ref<UIElement> m_line, m_red;
};
