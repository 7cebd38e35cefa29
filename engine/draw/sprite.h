// Components that draw: sprites in the world, images and panels in the UI.
#pragma once

#include "engine/draw/atlas.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/material.h"
#include "engine/scene/behaviour.h"

namespace engine {

// Base of all components that draw. `setEnabled(false)` hides it without hiding its node.
struct Drawable : Component {
  // Adds quads to the frame. Called only if the node is shown and `bounds` may be on the screen.
  virtual void draw(DrawList& list) = 0;
  // Rectangle in the node's space that encloses all it draws. If it is empty, `draw` is always called.
  virtual Rect bounds() const { return {}; }
};

// Makes the quad show one cell of the picture's sheet, and loads the picture's page if necessary.
void showCell(Instance& quad, const Picture& picture, int cell);
// Brightness of disabled controls. They are gray and darker, because gray alone could be the style of an enabled one.
inline constexpr float kGrayedBrightness = 0.62f;

// How the material property _FillRate limits what a sprite shows. Bar: the left part of the picture, (0.5 + _FillRate)
// of its width. Pips: the first _FillRate cells of the sheet, side by side.
enum class Meter : uint8_t { None, Bar, Pips };
NAMES(Meter, None, Bar, Pips)

// <sheet>: a picture or an animated sheet in the world. Attributes that start with an underscore set material
// properties.
struct Sprite : Drawable {
  Material material;
  const Picture* picture = nullptr; // change it only with setPicture()
  // Set the following fields before the sprite is first drawn.
  bool lit = false;   // affected by the lights; other sprites have full brightness
  bool clamp = false; // transparent outside the picture when _Offset moves it; else the picture repeats
  bool add = false;   // additive blending
  // Whether the material property _FillRate limits the visible part, as in a health bar.
  Meter meter = Meter::None;
  FIELDS(Sprite, lit, clamp, add, meter)

  void setPicture(const Picture* picture);
  void setPicture(std::string_view path) { setPicture(engine::findPicture(path)); }

  void copied(const Component& from) override { *this = static_cast<const Sprite&>(from); }
  bool attribute(std::string_view name, std::string_view value) override;
  void draw(DrawList& list) override;
  Rect bounds() const override;

  // The quad without the node's transform. It is cached until the sprite changes.
  struct CachedQuad {
    Instance instance{};
    vec2 min{0}, size{0}; // of the quad, in the node's space
    float alpha = 1;
    double validUntil = -1; // game time at which the quad has to be updated
  };
  // Returns null for Meter::Pips and for missing pictures; draw() then draws the sprite.
  const CachedQuad* cachedQuad(double time) {
    if (!(time < cachedQuad_.validUntil) || materialChanges_ != material.changes() || pageChanges_ != pageChanges)
      refresh(time);
    return isSingleQuad_ ? &cachedQuad_ : nullptr;
  }

private:
  void refresh(double time);

  uint32_t materialChanges_ = 0, pageChanges_ = 0;
  bool isSingleQuad_ = false;
  CachedQuad cachedQuad_;
};

// The box behind an image's picture, as styles describe it. Lengths are in canvas units. Transparent parts are not
// drawn.
struct Panel {
  vec4 fill{0}, fillBottom{0}; // vertical gradient from `fill` at the top to `fillBottom`
  vec4 borderColor{0};
  float border = 0; // width, inside the rectangle
  float radius = 0; // corner radius; at least half the height gives a pill
  vec2 shadow{0};   // offset of the shadow, y down; it is drawn if `shadowColor` is not transparent
  // Width of the shadow's soft edge.
  float blur = 0;
  vec4 shadowColor{0};
};

// Which part of an image is shown: all of it, or `amount` of it from the left, from the bottom, or clockwise from the
// top.
enum class Filled : uint8_t { All, Left, Up, Round };
NAMES(Filled, All, Left, Up, Round)

// <image> and <raw>: a panel, a picture on top of it, or both. Also the visible part of buttons and other controls.
struct Image : Drawable {
  Panel panel;
  const Picture* picture = nullptr;
  vec4 color{1}; // tints picture and panel
  bool gray = false;
  bool slice = true; // nine-slice: the picture's borders keep their size
  bool tile = false; // repeats the picture instead of stretching it
  bool keep = false; // keeps the aspect ratio of the picture
  Filled part = Filled::All;
  float amount = 1;    // fraction of the image that is shown, 0 to 1; ignored for Filled::All
  vec4 uv{0, 0, 1, 1}; // left, bottom, width, height of the shown part of the picture; it repeats outside 0 to 1
  float ends = 0;      // width of the strips at both ends that are repeated, mirrored, to fill a wider screen; 0: off
  FIELDS(Image, gray, slice, tile, keep, part, amount, uv, ends)

  void setPicture(const Picture* picture);
  void setPicture(std::string_view path); // an empty path removes the picture

  void copied(const Component& from) override { *this = static_cast<const Image&>(from); }
  bool attribute(std::string_view name, std::string_view value) override;
  void draw(DrawList& list) override;
  Rect bounds() const override;
  std::optional<vec2> preferredSize(float width) override;

private:
  Rect filledPart(Rect rect) const;
  void applyAmount(Instance& piece, const Rect& rect, const Rect& wholeRect) const;
  void drawPicture(DrawList& list, Rect rect, uint32_t tint);
  void drawMirroredEnds(DrawList& list, const Rect& rect, Instance strip) const;

  bool pictureMissing_ = false;
};

} // namespace engine
