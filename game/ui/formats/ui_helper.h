// What all screens need: short numbers, where things are unlocked, icons and figures.
#pragma once

#include "engine/scene/behaviour.h"
#include "game/meta/progression/unlocks.h"
#include "game/shell/numbers.h"

#include <string>
#include <string_view>

struct ItemsDeploy;
struct UIButton;
struct UIElement;
struct UIImage;
enum class UILayer : int;

struct UIHelper : Numbers, Unlocks {
  // Where a popup of that size goes that belongs to a place on the screen (pixels): as a world position within the
  // layer.
  static engine::vec3 touchPos2CanvasPos(engine::vec2 touchPos, engine::vec2 size, UILayer layer);

  // ---- looks
  static engine::Node CreateHeroModel(int itemId, engine::Node parent); // nothing for an unknown one
  static void SetItemIcon(engine::Ref<UIImage> image, const ItemsDeploy* dp);
  // An item in its frame, or its pieces on a card: then it is true. Guns are turned, so that they fill the place.
  struct ItemIconParts {
    engine::Ref<UIImage> icon;
    engine::Ref<UIElement> card;
    engine::Ref<UIImage> cardIcon;
    float gunScale = 1.2f; // in the frame
  };
  static bool ShowItem(const ItemIconParts& parts, const ItemsDeploy& item);
  // What a button costs (UI/Parts/Price), in red when the player has less; true when he has enough.
  static bool SetPrice(engine::Ref<UIButton> button, int itemId, int count);
  static void SetAdsIcon(engine::Ref<UIImage> image);
};
