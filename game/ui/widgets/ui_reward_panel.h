// Lists rewards in a popup. New heroes and guns are presented before it. When it closes, the icons fly to their places
// in the main city.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/ui/model/list_fill.h"
#include "game/ui/model/popup_window.h"

#include <vector>

struct UIRewardPanel : PopupWindow {
  // The task ends when the panel has closed. An entry of `rewards` whose `eid` is 0 is a duplicate; the next entry is
  // what the player got instead. The panel lists duplicate heroes and guns, but no other duplicates.
  //
  // `isFirst` puts the panel at the front of the popup queue. `banHero` skips the presentation of heroes and guns.
  static Task<> Show(std::vector<ItemStruct> rewards, bool isFirst = true, bool banHero = false);

  void Bind() override;
  void OnAwake(const std::vector<ItemStruct>& rewards, const CompletionSource<>& closed);
  void OnDispose() override;
  bool isReward() const override { return true; }

private:
  EUISound OpenSound() const override;

  Ref<UIElement> m_grid, m_effectSlot;
  Ref<UIText> m_txtTitle;
  Ref<UIButton> m_btnClose;
  CompletionSource<> m_closed;
  std::vector<ItemStruct> m_rewards;
  ListFill m_list;
};
