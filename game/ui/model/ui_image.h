// <image> and <raw>: pictures by name from the game's atlases.
#pragma once

#include "engine/draw/sprite.h"
#include "game/ui/model/ui_element.h"

#include <string_view>

enum class EAtlas { Icon, IconPixel, Battle, Public };
NAMES(EAtlas, Icon, IconPixel, Battle, Public)

struct UIImage : UIPart<engine::Image> {
  // Without a name it is hidden. A picture that no table and no template names is packed when content/art/art.xml does.
  void SetSprite(std::string_view sprite, EAtlas atlas = EAtlas::Icon, bool nativeSize = false);
  void SetSprite(const engine::Picture* picture); // opaque from now on
  float Alpha() const { return color.w; }
  void SetAlpha(float alpha) { color.w = alpha; }
  void SetGray(bool on) { gray = on; }
};

struct UIRawImage : UIPart<engine::Image> {};
