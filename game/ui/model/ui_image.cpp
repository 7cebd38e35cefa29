/*
 * Selects the picture of an image by name or directly, and makes the image visible with it.
 */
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
  if (!picture || picture->name != sprite || picture->atlas->name != enumName(atlas)) {
    // Falls back to the Icon atlas, which contains all pictures that tables refer to.
    const Atlas* chosenAtlas = engine::findAtlas(enumName(atlas));
    // If Battle lacks "gem", "Icon/gem" is set instead.
    if (!chosenAtlas || !chosenAtlas->find(sprite)) atlas = EAtlas::Icon;
    setPicture(std::string(enumName(atlas)).append("/").append(sprite));
  }
  // Also applies when the picture was already shown, since only the lookup is skipped then.
  if (nativeSize && picture) node.setSize(picture->size());
  SetActiveByGroup(true);
}

void UIImage::SetSprite(const Picture* shown) {
  setPicture(shown);
  SetAlpha(1);
}
