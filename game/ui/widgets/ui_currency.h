// Counters of owned items at the top of a screen.
#pragma once

#include "engine/scene/tween.h"
#include "game/ui/model/ui_object.h"

#include <optional>
#include <vector>

struct ItemChangeData;

struct UICurrencyItem : UIObject {
  // Without `onClickAdd` the plus button is hidden.
  static std::shared_ptr<UICurrencyItem> create(Node parent, int itemId, engine::Handler<> onClickAdd);

  int itemId() const { return m_itemId; }
  engine::vec3 getPos() const; // world position of the icon
  static std::optional<engine::vec3>
  PositionOfNewestCounter(int itemId); // position of the open counter that was created last

  void Bind() override;
  void OnAwake(int itemId, const engine::Handler<>& onClickAdd);

private:
  void Show(int count);
  void OnItemChange(const ItemChangeData& data); // animates the number to the new count

  Ref<UIImage> m_icon;
  Ref<UIButton> m_btnAdd;
  Ref<UIText> m_text;
  Ref<UIElement> m_fx; // glow of valuable items
  int m_itemId = 0, m_shownCount = 0;
  engine::Tween m_countTween;
};

// A row of counters. Windows create it with bindWidget.
struct UICurrency : UIObject {
  struct CurrencyInfo {
    int ItemId = 0;
    engine::Handler<> onClickAdd = {};
  };
  void refresh(const std::vector<CurrencyInfo>& infoList);
  std::optional<engine::vec3> tryGetPos(int itemId) const;

  void Bind() override {}

private:
  std::vector<std::shared_ptr<UICurrencyItem>> m_items;
};
