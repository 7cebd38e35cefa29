// The driver's side of drawing: the one program, the array textures of pictures and glyphs, the target. There is none
// with the null back end.
#pragma once

#include "engine/draw/draw_list.h"

#include <span>
#include <string>
#include <vector>

namespace engine {

struct PointLight {
  vec4 area; // x, y, inner and outer radius
  vec4 color;
};

struct LightSet {
  bool any = false;
  vec4 global{0};
  std::vector<PointLight> points;
};

struct Gpu {
  static constexpr int kPictureSide = 2048, kPictureLevels = 3, kGlyphSide = 1024, kGlyphLayers = 8;
  // Pictures lie in two array textures of 110 MB each. Most of the time one is enough.
  static constexpr int kPictureTextures = 2, kTextureLayers = 5;

  // Both need a current context. What was made before counts as lost.
  static std::string start();     // an empty text, or what went wrong
  static uint32_t contextCount(); // how often so far: with each one all pictures and glyphs are gone
  static bool running();
  static bool contextLost(); // the driver has forgotten what was made
  static void stop();

  static void setPictureTexture(int index, bool allocated); // made or freed; a new one holds nothing
  // Premultiplied RGBA with all smaller copies behind it. x, y, w and h are multiples of 4. Layers are counted through
  // both textures.
  static void uploadPicture(int layer, int x, int y, int w, int h, const uint8_t* mipLevels);
  static void uploadGlyphs(int layer, int y, int rows, const uint8_t* coverage); // whole rows

  // A frame: begin, some draws, end. The target has the given size and is shown on a window of the other.
  static void begin(int width, int height, vec4 background);
  static void draw(std::span<const Instance> instances, const ViewRect& viewRect, const LightSet& lights);
  static void end(int windowWidth, int windowHeight);
  static std::vector<uint8_t> readPixels(int width, int height); // RGBA, top row first
};

} // namespace engine
