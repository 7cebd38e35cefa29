// One record for everything that is drawn: pictures, glyphs, panels and ribbons are quads that differ in it alone. The
// Brush collects them.
#pragma once

#include "engine/base/types.h"
#include "engine/scene/node.h"

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>

namespace engine {

struct Instance {
  enum Kind : uint8_t { Picture, Glyph, Panel, Ribbon };
  enum Flag : uint8_t {
    Lit = 1 << 2,   // by the lights
    Add = 1 << 3,   // adds its light to what lies below
    Clamp = 1 << 4, // transparent outside of the picture
    Wrap = 1 << 5,  // the picture repeats
    Round = 1 << 6, // `fill` goes clockwise from the top, not from the left
    Up = 1 << 7,    // or from below
  };

  vec2 origin, right, up; // lower left corner and sides
  vec2 extra;             // panels: size of the box in its own units; ribbons: how far the fourth corner lies off
  vec4 params;      // pictures: tiling and offset; panels: radius, border, blur, margin of the quad around the box
  float fill;       // the part that is shown; 1 or more: all
  float outline;    // pictures: width of the outline in texels
  uint16_t cell[4]; // x, y, w, h in texels of the page
  int16_t clip[4];  // left, bottom, right, top in pixels
  uint32_t color, color2, color3; // pictures: colour, outline, blend; panels: top, foot, border; ribbons: end, start
  uint8_t page, kind, gray, alpha;

  static constexpr uint8_t NotLoaded = 255; // a page that is still being read: nothing is drawn
};
static_assert(sizeof(Instance) == 88);

inline uint8_t toByte(float value) {
  return value >= 1 ? 255 : value > 0 ? static_cast<uint8_t>(value * 255.0f + 0.5f) : 0; // not a number counts as 0
}
inline uint32_t packed(vec4 color) {
  return static_cast<uint32_t>(toByte(color.x)) | static_cast<uint32_t>(toByte(color.y)) << 8 |
         static_cast<uint32_t>(toByte(color.z)) << 16 | static_cast<uint32_t>(toByte(color.w)) << 24;
}

// The rectangle of the world or the canvas that the screen shows.
struct ViewRect {
  vec2 centre{0}, half{1}; // in units
  vec2 screen{1};          // in pixels

  float pixelsPerUnit() const { return screen.y / (2 * half.y); } // of one unit
  vec2 toScreen(vec2 p) const { return (p - centre) / (2.0f * half) * screen + screen * 0.5f; }
  vec2 toUnits(vec2 p) const { return (p - screen * 0.5f) / screen * (2.0f * half) + centre; }
};

struct ClipBox { // pixels
  int16_t left = -32768, bottom = -32768, right = 32767, top = 32767;
  bool empty() const { return left >= right || bottom >= top; }
};

struct DrawList {
  ViewRect viewRect;
  double time = 0, realTime = 0; // of the game and of the player
  float step = 0, realStep = 0;  // since the last frame

  // Of the drawable whose turn it is
  const Transform* transform = nullptr;
  bool hasRect = false;
  vec2 size{0}, pivot{0.5f}; // of its rectangle
  float opacity = 1;
  ClipBox clip;

  // The next record, valid until the call after it: as it is, or with what all kinds share.
  Instance& append() {
    if (count == capacity) reserve(1);
    return instances[count++];
  }
  Instance& add(uint8_t kind) {
    Instance& instance = append();
    std::memcpy(instance.clip, &clip, sizeof instance.clip);
    instance.kind = kind;
    instance.gray = 0;
    instance.alpha = toByte(opacity);
    instance.fill = 1;
    instance.outline = 0;
    return instance;
  }
  // Places the record's quad at a rectangle of the node's space.
  void placeQuad(Instance& instance, vec2 min, vec2 max) const {
    const vec2 x = transform->x, y = transform->y;
    instance.origin = vec2(transform->origin) + x * min.x + y * min.y;
    instance.right = x * (max.x - min.x);
    instance.up = y * (max.y - min.y);
  }

  std::unique_ptr<Instance[]> instances;
  std::size_t count = 0, capacity = 0;
  void reserve(std::size_t more);
};

} // namespace engine
