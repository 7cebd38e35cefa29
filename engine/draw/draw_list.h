// The quads of one frame. Pictures, glyphs, panels and ribbons share one record, `Instance`, so that one draw call
// draws any mix of them. Drawables add them to a `DrawList`.
#pragma once

#include "engine/base/types.h"
#include "engine/scene/node.h"

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>

namespace engine {

// One quad, as the shaders read it.
struct Instance {
  enum Kind : uint8_t { Picture, Glyph, Panel, Ribbon };
  enum Flag : uint8_t {
    Lit = 1 << 2,   // affected by the lights; other quads have full brightness
    Add = 1 << 3,   // additive blending
    Clamp = 1 << 4, // transparent where the texture coordinates are outside the picture
    Wrap = 1 << 5,  // repeats the picture where the texture coordinates are outside it
    Round = 1 << 6, // `fill` runs clockwise from the top instead of from the left
    Up = 1 << 7,    // `fill` runs from the bottom
  };

  vec2 origin, right, up; // lower left corner, and the vectors along the lower and the left side
  // Panels: size of the box, without the margin. Ribbons: the fourth corner is at origin + right + up + extra.
  vec2 extra;
  vec4 params;      // pictures: tiling and offset; panels: radius, border, blur, margin of the quad around the box
  float fill;       // fraction that is shown; 1 or more: all of it
  float outline;    // pictures: width of the outline in texels
  uint16_t cell[4]; // x, y, w, h in texels of the texture layer
  int16_t clip[4];  // left, bottom, right, top in pixels
  // What the three colours are for. Pictures: tint, outline, blend colour. Panels: top, bottom, border. Ribbons: end,
  // start.
  uint32_t color, color2, color3;
  // `page` is a layer of the texture. `kind` combines a Kind with Flags. `gray` and `alpha`: 0 to 255.
  uint8_t page, kind, gray, alpha;

  static constexpr uint8_t NotLoaded = 255; // value of `page` while its texture is still loading: the quad is skipped
};
static_assert(sizeof(Instance) == 88);

inline uint8_t toByte(float value) {
  return value >= 1 ? 255 : value > 0 ? static_cast<uint8_t>(value * 255.0f + 0.5f) : 0; // NaN gives 0
}
inline uint32_t packColor(vec4 color) {
  return static_cast<uint32_t>(toByte(color.x)) | static_cast<uint32_t>(toByte(color.y)) << 8 |
         static_cast<uint32_t>(toByte(color.z)) << 16 | static_cast<uint32_t>(toByte(color.w)) << 24;
}

// The rectangle of the world or the canvas that the screen shows.
struct ViewRect {
  vec2 centre{0}, half{1}; // in units
  vec2 screen{1};          // in pixels

  float pixelsPerUnit() const { return screen.y / (2 * half.y); }
  vec2 toScreen(vec2 p) const { return (p - centre) / (2.0f * half) * screen + screen * 0.5f; }
  vec2 toUnits(vec2 p) const { return (p - screen * 0.5f) / screen * (2.0f * half) + centre; }
};

struct ClipBox { // In pixels.
  int16_t left = -32768, bottom = -32768, right = 32767, top = 32767;
  bool empty() const { return left >= right || bottom >= top; }
};

// Collects the quads of a frame. The renderer fills in the state of each drawable before it calls `draw`.
struct DrawList {
  ViewRect viewRect;
  double time = 0, realTime = 0;          // seconds of game time and of real time
  float frameTime = 0, realFrameTime = 0; // seconds since the last frame

  // State of the drawable that is being drawn.
  const Transform* transform = nullptr;
  bool hasRect = false;
  vec2 size{0}, pivot{0.5f}; // the node's rectangle: size in the node's own units, and pivot from 0 to 1
  float opacity = 1;
  ClipBox clip;

  // Appends a quad. The reference is valid until the next quad is appended. `append` leaves all values undefined; `add`
  // sets those that every kind of quad needs.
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
  // Places the quad at a rectangle in the node's space.
  void placeQuad(Instance& instance, vec2 min, vec2 max) const {
    const vec2 x = transform->x, y = transform->y;
    instance.origin = vec2(transform->origin) + x * min.x + y * min.y;
    instance.right = x * (max.x - min.x);
    instance.up = y * (max.y - min.y);
  }

  std::unique_ptr<Instance[]> instances;
  std::size_t count = 0, capacity = 0;
  void reserve(std::size_t more); // makes room for `more` additional quads
};

} // namespace engine
