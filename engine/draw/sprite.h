// What can be seen on a node: sprites and effects in the world, images and panels in windows.
#pragma once

#include "engine/draw/atlas.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/material.h"
#include "engine/scene/behaviour.h"

namespace engine {

// Everything that is drawn. Switched off by setEnabled, beside its node's own activity.
struct Drawable : Component {
  // Adds its pieces to the frame; called for what is shown and may be on the screen.
  virtual void draw(DrawList& list) = 0;
  // The rectangle in the node's space that holds all it draws; an empty one can't be culled.
  virtual Rect bounds() const { return {}; }
};

// Lets the record show that cell of the picture.
void showCell(Instance& record, const Picture& picture, int cell);
// What is grayed out is darker, too, or it would look like a button that is gray by style.
inline constexpr float kGrayedBrightness = 0.62f;

// What a sheet shows of itself by its _FillRate: all, what lies left of 0.5 + value, or the first `value` cells.
enum class Meter : uint8_t { None, Bar, Pips };
NAMES(Meter, None, Bar, Pips)

// <sheet>: a picture or a sheet of pictures in a view. An attribute with an underscore is a property of its look.
struct Sprite : Drawable {
  Material material;
  const Picture* picture = nullptr; // changed by setPicture
  // Settled before it is first drawn.
  bool lit = false;   // darkened where no light falls
  bool clamp = false; // transparent outside of the picture when its offset moves it away
  bool add = false;   // adds its light to what lies below
  Meter meter = Meter::None;
  FIELDS(Sprite, lit, clamp, add, meter)

  void setPicture(const Picture* picture);
  void setPicture(std::string_view path) { setPicture(engine::picture(path)); }

  void copied(const Component& from) override { *this = static_cast<const Sprite&>(from); }
  bool attribute(std::string_view name, std::string_view value) override;
  void draw(DrawList& list) override;
  Rect bounds() const override;

  // Its record but for the place, made anew only when something about it has changed. Null for what is more than one
  // quad.
  struct Record {
    Instance instance{};
    vec2 min{0}, size{0}; // the quad in the node's space
    float alpha = 1;
    double validUntil = -1; // game time at which it has to be made anew
  };
  const Record* record(double time) {
    if (!(time < record_.validUntil) || materialChanges_ != material.changes() || pageChanges_ != pageChanges)
      refresh(time);
    return isSingleQuad_ ? &record_ : nullptr;
  }

private:
  void refresh(double time);

  uint32_t materialChanges_ = 0, pageChanges_ = 0;
  bool isSingleQuad_ = false;
  Record record_;
};

// The panel below an image's picture, as styles describe it; nothing of it is drawn where it is transparent.
struct Panel {
  vec4 fill{0}, fillBottom{0}; // gradient from top to foot
  vec4 borderColor{0};
  float border = 0; // inside the rectangle
  float radius = 0; // more than half the height makes a pill
  vec2 shadow{0};   // offset, y down
  float blur = 0;
  vec4 shadowColor{0};
};

// How much of an image is shown: all, from the left, from below, or clockwise from the top.
enum class Filled : uint8_t { All, Left, Up, Round };
NAMES(Filled, All, Left, Up, Round)

// <image> and <raw>: a panel, a picture upon it, or both. Buttons and the like are images, too.
struct Image : Drawable {
  Panel panel;
  const Picture* picture = nullptr;
  vec4 color{1}; // multiplied, panel included
  bool gray = false;
  bool slice = true; // the borders that the picture has keep their size
  bool tile = false; // repeated instead of stretched
  bool keep = false; // the picture keeps its proportions
  Filled part = Filled::All;
  float amount = 1;    // 0 to 1, of the part
  vec4 uv{0, 0, 1, 1}; // left, bottom, width, height of what is shown of the picture; repeats outside
  float ends = 0;      // a wider screen sees so much of both ends go on to its sides, back and forth
  FIELDS(Image, gray, slice, tile, keep, part, amount, uv, ends)

  void setPicture(const Picture* picture);
  void setPicture(std::string_view path); // an empty one takes it away

  void copied(const Component& from) override { *this = static_cast<const Image&>(from); }
  bool attribute(std::string_view name, std::string_view value) override;
  void draw(DrawList& list) override;
  Rect bounds() const override;
  std::optional<vec2> preferredSize(float width) override;

private:
  Rect filledPart(Rect rect) const;
  void applyAmount(Instance& piece, const Rect& rect, const Rect& whole) const;
  void drawPicture(DrawList& list, Rect rect, uint32_t tint);
  void drawMirroredEnds(DrawList& list, const Rect& rect, Instance strip) const;

  bool missing_ = false;
};

} // namespace engine
