// Shows the attributes of a gun as rows of a list.
#pragma once

#include "game/screens/battle/ui_attr_label.h"
#include "game/screens/city/gun_stats.h"
#include "game/ui/model/list_fill.h"

struct GunStatRows {
  static void Fill(ListFill& list, const engine::Ref<UIElement>& grid, const std::vector<GunStats::Row>& rows) {
    list.Fill(grid, rows, [grid](const GunStats::Row& row) -> std::shared_ptr<UIObject> {
      if (row.value.empty()) return UIAttrLabelDesc::Create(grid->node, row.name);
      return UIAttrLabel::Create(grid->node, row.name, row.value, {}, EAttrLabelStyle::Gun);
    });
  }
};
