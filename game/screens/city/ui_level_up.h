// The player has reached a level: what it gives is his already, and an ad doubles it.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/ui/model/ui_object.h"

#include <vector>

struct UILevelUp : UIObject {
  static void ShowInQueue(int level, const std::vector<ItemStruct>& rewards);

  void Bind() override;
  void OnAwake(int level, const std::vector<ItemStruct>& rewards, const Source<>& back);
};
