// The OpenGL side of drawing: shaders, array textures for pictures and glyphs, and the render target. Without a
// graphics context its functions do nothing.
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

// The lights of one frame.
struct LightSet {
  // False: there are no lights, and everything has full brightness.
  bool anyLights = false;
  vec4 global{0}; // sum of the lights that reach everything
  std::vector<PointLight> points;
};

struct Gpu {
  // Width and height of the array textures in texels, and their numbers of layers and mip levels. Pictures need 220 MB.
  static constexpr int kPictureSide = 2048, kPictureLayers = 10, kPictureLevels = 3;
  static constexpr int kGlyphSide = 1024, kGlyphLayers = 8;

  // `start` needs a current OpenGL context. Objects of an earlier context count as lost.
  static std::string start(); // returns an error message, empty on success
  // Number of calls to `start`. When it changes, all pictures and glyphs have to be uploaded again.
  static uint32_t contextGeneration();
  static bool running();
  static bool contextLost(); // the system has destroyed the OpenGL objects
  static void stop();

  // Uploads premultiplied RGBA with all mip levels, one after the other. x, y, w and h are multiples of 4.
  static void uploadPicture(int layer, int x, int y, int w, int h, const uint8_t* mipLevels);
  // Copies a page with all mip levels to another layer. x, y, w and h are multiples of 4.
  static void copyPicture(int fromLayer, int fromX, int fromY, int toLayer, int toX, int toY, int w, int h);
  static void uploadGlyphs(int layer, int y, int rows, const uint8_t* coverage); // whole rows of 8-bit coverage

  // Call `begin`, then `draw` any number of times, then `end`, which scales the image of size `width` x `height` to the
  // window.
  static void begin(int width, int height, vec4 background);
  static void draw(std::span<const Instance> instances, const ViewRect& viewRect, const LightSet& lights);
  static void end(int windowWidth, int windowHeight);
  static std::vector<uint8_t> readPixels(int width, int height); // RGBA, top row first
};

} // namespace engine
