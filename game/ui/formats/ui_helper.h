// Helpers for all screens: short numbers, unlock texts, item icons, hero pictures and prices.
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
  // Returns the world position at which a popup of this size appears next to `touchPos` (pixels) without leaving the
  // screen.
  static engine::vec3 touchPos2CanvasPos(engine::vec2 touchPos, engine::vec2 size, UILayer layer);

  // ---- icons and pictures
  static engine::Node CreateHeroModel(int itemId, engine::Node parent); // invalid node if the item has no picture
  static void SetItemIcon(engine::Ref<UIImage> image, const ItemsDeploy* item);
  // The parts of a template that show an item: an icon in a frame, or for hero and gun pieces an icon on a card.
  struct ItemIconParts {
    engine::Ref<UIImage> icon;
    engine::Ref<UIElement> card;
    engine::Ref<UIImage> cardIcon;
    float gunScale = 1.2f; // size of guns in the frame, relative to other icons
  };
  // Returns whether the card was used. Guns are rotated to fill their icon.
  static bool ShowItem(const ItemIconParts& parts, const ItemsDeploy& item);
  // Writes a price on a button made from UI/Parts/Price, in red if the player can't afford it. Returns whether he can.
  static bool SetPrice(engine::Ref<UIButton> button, int itemId, int count);
  static void SetAdsIcon(engine::Ref<UIImage> image); // shows whether the player has to watch an ad
};
