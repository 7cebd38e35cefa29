// An item's icon that can't be tapped. PlayItemFly copies it and flies the copies to the main city.
#pragma once

#include "game/meta/data/item_struct.h"
#include "game/ui/model/ui_object.h"

struct UIFlyIcon : UIObject {
  // `showBg`: shows the frame in the colour of the item's rarity.
  static std::shared_ptr<UIFlyIcon> ShowIcon(const ItemStruct& data, bool showBg);

  void Bind() override;
  void OnAwake(const ItemStruct& data, bool showBg);

private:
  Ref<UIRarityBg> m_bgNormal;
  Ref<UIElement> m_bgCard, m_chipRoot;
  Ref<UIImage> m_iconNormal, m_iconCard, m_chipIcon, m_chipRarity;
};
