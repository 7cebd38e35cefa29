// The driver's side of drawing: the one program, the array textures of pictures and glyphs, the target. There is none
// with the null back end.
#pragma once

#include "engine/draw/brush.h"

#include <span>
#include <string>
#include <vector>

namespace engine {

struct LightSpot {
  vec4 place; // x, y, inner and outer radius
  vec4 color;
};

struct LightSet {
  bool any = false;
  vec4 global{0};
  std::vector<LightSpot> spots;
};

struct Gpu {
  static constexpr int kPictureSide = 2048, kPictureLevels = 3, kGlyphSide = 1024, kGlyphLayers = 8;
  // Pictures lie in two array textures of 110 MB each. Most of the time one is enough.
  static constexpr int kPictureTextures = 2, kTextureLayers = 5;

  // Both need a current context. What was made before counts as lost.
  static std::string start(); // an empty text, or what went wrong
  static uint32_t starts();   // how often so far: with each one all pictures and glyphs are gone
  static bool running();
  static bool lost(); // the driver has forgotten what was made
  static void stop();

  static void pictureTexture(int which, bool there); // made or freed; a new one holds nothing
  // Premultiplied RGBA with all smaller copies behind it. x, y, w and h are multiples of 4. Layers are counted through
  // both textures.
  static void putPicture(int layer, int x, int y, int w, int h, const uint8_t* levels);
  static void putGlyphs(int layer, int y, int rows, const uint8_t* coverage); // whole rows

  // A frame: begin, some draws, end. The target has the given size and is shown on a window of the other.
  static void begin(int width, int height, vec4 background);
  static void draw(std::span<const Instance> instances, const Sight& sight, const LightSet& lights);
  static void end(int windowWidth, int windowHeight);
  static std::vector<uint8_t> read(int width, int height); // RGBA, top row first
};

} // namespace engine
