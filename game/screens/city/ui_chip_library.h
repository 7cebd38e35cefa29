// Collection of all chip effects. Effects that the player has never had are hidden.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/ui_object.h"

struct UITabDay;

struct UIChipLibrary : UIObject {
  static void Show();

  void Bind() override;
  void OnAwake();

private:
  void RefreshList(int rarity); // 0 lists all rarities

  int m_rarity = -1; // rarity on display, 0 for all
  Ref<UIElement> m_grid;
  std::vector<std::shared_ptr<UITabDay>> m_tabs;
  ListFill m_list;
};
