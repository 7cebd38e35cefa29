#include "game/ui/model/ui_image.h"

#include <string>

using namespace engine;

KIND("image", UIImage)
KIND("raw", UIRawImage)

void UIImage::SetSprite(std::string_view sprite, EAtlas atlas, bool nativeSize) {
  if (sprite.empty()) {
    setPicture(nullptr);
    return SetActiveByGroup(false);
  }
  const std::string_view now = enumName(atlas);
  if (!picture || picture->name != sprite || picture->atlas->name != now)
    setPicture(std::string(now).append("/").append(sprite));
  if (nativeSize && picture) node.setSize(picture->size());
  SetActiveByGroup(true);
}

void UIImage::SetSprite(const Picture* shown) {
  setPicture(shown);
  SetAlpha(1);
}
