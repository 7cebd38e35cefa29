// Glyph cache. Rasterises letters at the size in which the screen shows them, and keeps them in GPU textures.
#pragma once

#include <cstdint>

namespace engine {

struct GlyphPicture {
  int16_t layer = -1; // -1: the glyph is empty, or comes in a later frame
  uint16_t x = 0, y = 0, w = 0, h = 0;
  int16_t left = 0, top = 0; // offset from the pen to the glyph's upper left corner, in pixels, y up
};

struct Glyphs {
  // Returns a glyph of a font file, see FontFiles. `size` and `edge` are in pixels. `edge` widens the glyph on all
  // sides, for outlines.
  static GlyphPicture use(uint16_t file, uint16_t glyph, float size, float edge, bool slanted);
  static void contextLost(); // drops all glyphs, because their textures were lost
  static void upload();      // uploads new glyphs; call it before the frame is drawn
  static void nextFrame();
};

} // namespace engine
