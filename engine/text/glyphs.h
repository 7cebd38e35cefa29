// Letters as pictures, drawn in the very size in which they are shown and kept in the driver's glyph pages.
#pragma once

#include <cstdint>

namespace engine {

struct GlyphPicture {
  int16_t layer = -1; // none: nothing to see, or no room in this frame
  uint16_t x = 0, y = 0, w = 0, h = 0;
  int16_t left = 0, top = 0; // from the pen to the upper left corner, in pixels, y up
};

struct Glyphs {
  // `edge` widens the letter all around, for outlines; both in pixels.
  static GlyphPicture use(uint16_t file, uint16_t glyph, float size, float edge, bool slanted);
  static void contextLost(); // the driver forgot everything
  static void upload();      // hands over what was drawn, before the frame is
  static void nextFrame();
};

} // namespace engine
