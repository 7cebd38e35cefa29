// The archive of memories: every word, those that the player has had with their names.
#pragma once

#include "game/ui/model/list_fill.h"
#include "game/ui/model/ui_object.h"

struct UITabDay;

struct UIChipLibrary : UIObject {
  static void Show();

  void Bind() override;
  void OnAwake();

private:
  void RefreshList(int rarity); // 0: all

  int m_rarity = -1;
  Ref<UIElement> m_grid;
  std::vector<std::shared_ptr<UITabDay>> m_tabs;
  ListFill m_list;
};
