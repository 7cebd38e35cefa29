// Rows of figures that come into a window's list one after another.
#pragma once

#include "game/screens/battle/ui_attr_label.h"
#include "game/screens/city/gun_figures.h"
#include "game/ui/model/list_fill.h"

struct GunRows {
  static void Fill(ListFill& list, const engine::Ref<UIElement>& grid, const std::vector<GunFigures::Row>& rows) {
    list.Fill(grid, rows, [grid](const GunFigures::Row& row) -> std::shared_ptr<UIObject> {
      if (row.value.empty()) return UIAttrLabelDesc::Create(grid->node, row.name);
      return UIAttrLabel::Create(grid->node, row.name, row.value, {}, EAttrLabelStyle::Gun);
    });
  }
};
