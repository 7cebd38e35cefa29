// A numbered button of a page selector.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIBtnPage : UIObject {
  // Shows `pageIdx` + 1, or `pageIdx` itself with `dontPlusOne`.
  static std::shared_ptr<UIBtnPage> Create(Node parent, int pageIdx, engine::Handler<int> onClick,
                                           bool dontPlusOne = false);
  void SetSelect(bool selected) { m_select->SetActive(selected); }

  void Bind() override;
  void OnAwake(int pageIdx, const engine::Handler<int>& onClick, bool dontPlusOne);

private:
  Ref<UIButton> m_btn;
  Ref<UIText> m_txt;
  Ref<UIElement> m_select; // mark of the selected page
};
