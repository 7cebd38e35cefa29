/*
 * Fills an offer's panel from the item and gun tables, looking up its parts by path below the
 * given node.
 */
#include "game/screens/shop/gun_offer.h"

#include "engine/base/text.h"
#include "game/meta/data/hero_tables.h"
#include "game/meta/data/items_tables.h"
#include "game/meta/progression/ui_attr_helper.h"
#include "game/shell/g.h"
#include "game/ui/formats/ui_color_helper.h"
#include "game/ui/formats/ui_helper.h"
#include "game/ui/model/ui_image.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

void GunOffer::Show(Node panel, int gunItemId, bool isNew) {
  const ItemsDeploy* item = ItemsDeploy::GetDeploy(gunItemId);
  const GunListDeploy* gun = item ? item->GetGunListDeploy() : nullptr;
  // An unknown id, or an item that is no gun, leaves the panel as it was, including its earlier
  // picture and texts.
  if (!gun) return;
  panel.find<UIImage>("Icon")->setPicture(formatText("gun-{0}/large", item->id));
  panel.find<UIText>("TopAttr/Title")->setText(item->GetName());
  // The bonus texts below are written in either case; for a gun that isn't new, their parent stays
  // hidden.
  panel.find("Unlock").setActive(isNew);
  panel.find<UIText>("Unlock/Label")->setText(G::R("解锁奖励"));
  panel.find<UIText>("Unlock/Text")
      ->setText(formatText(G::R("{0}+{1}"), UIAttrHelper::GetAttrName(gun->unlockType),
                           UIColorHelper::AddGreenLabel(UIHelper::toPercent(gun->unlockValue))));
}
