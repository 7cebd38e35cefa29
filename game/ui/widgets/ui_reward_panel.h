// What was just won. One popup after the other; new heroes and guns are told of before. In the end everything flies to
// its place in the main city.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

#include <vector>

struct UIRewardPanel : PopupWindow {
  // Ends when it has closed. Lines without an entry of the inventory are not listed: they stand for what became
  // something else. The next popup unless told otherwise.
  static Task<> Show(std::vector<ItemStruct> rewards, bool isFirst = true, bool banHero = false);

  void Bind() override;
  void OnAwake(const std::vector<ItemStruct>& rewards, const CompletionSource<>& back);
  void OnDispose() override;

private:
  EUISound OpenSound() const override;

  Ref<UIElement> m_grid, m_effectSlot;
  Ref<UIText> m_txtTitle;
  Ref<UIButton> m_btnClose;
  CompletionSource<> m_back;
  std::vector<ItemStruct> m_rewards;
  ListFill m_list;
};
