// A numbered button of a row of pages.
#pragma once

#include "game/ui/model/ui_object.h"

struct UIBtnPage : UIObject {
  // Pages count from 0, their captions from 1, unless told otherwise.
  static std::shared_ptr<UIBtnPage> Create(Node parent, int pageIdx, engine::Handler<int> onClick,
                                           bool dontPlusOne = false);
  void SetSelect(bool selected) { m_select->SetActive(selected); }

  void Bind() override;
  void OnAwake(int pageIdx, const engine::Handler<int>& onClick, bool dontPlusOne);

private:
  Ref<UIButton> m_btn;
  Ref<UIText> m_txt;
  Ref<UIElement> m_select;
};
