// <image> and <raw>: pictures found by their name in the game's atlases.
#pragma once

#include "engine/draw/sprite.h"
#include "game/ui/model/ui_element.h"

#include <string_view>

enum class EAtlas { Icon, IconPixel, Battle, Public };
NAMES(EAtlas, Icon, IconPixel, Battle, Public)

struct UIImage : UIPart<engine::Image> {
  // Shows a picture; an empty name hides the image. A picture whose name appears only in code must be listed in
  // content/art/art.xml, or it isn't packed.
  void SetSprite(std::string_view sprite, EAtlas atlas = EAtlas::Icon, bool nativeSize = false);
  void SetSprite(const engine::Picture* picture); // also makes the image opaque
  float Alpha() const { return color.w; }
  void SetAlpha(float alpha) { color.w = alpha; }
  void SetGray(bool on) { gray = on; }
};

struct UIRawImage : UIPart<engine::Image> {};
