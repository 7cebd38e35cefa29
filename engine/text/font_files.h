// The font files behind the faces, for layout and for drawing letters.
#pragma once

#include "engine/text/font.h"

#include <memory>
#include <string>
#include <vector>

struct hb_font_t;
struct hb_face_t;
struct FT_FaceRec_;

namespace engine {

struct FontFile {
  std::string name, bytes;
  hb_font_t* hbFont = nullptr; // in units of the font
  FT_FaceRec_* ftFace = nullptr;
  float unitsPerEm = 1000;             // units of one font size
  float capitalHeight = 0.7f;          // height of a capital letter, in font sizes
  bool opened = false, loaded = false; // else missing or damaged

  FontFile() = default;
  FontFile(const FontFile&) = delete;
  ~FontFile();
  uint32_t glyph(char32_t letter) const; // 0: it has none
  // How far a glyph's ink reaches below and above the baseline, in font sizes.
  struct GlyphExtents {
    float below = 0, above = 0;
  };
  GlyphExtents extents(uint16_t glyph) const;

private:
  mutable std::vector<GlyphExtents> extents_; // as far as they were asked for; `above` is -1 before
};

struct FontFiles {
  static constexpr uint16_t kBox = 0xFFFF; // no file has the letter: a box is drawn

  static const FontFile& at(uint16_t file); // read on first use
  // The file that draws a letter for that face, and its glyph there.
  static uint16_t fileFor(const Font& font, char32_t letter);
  static uint16_t first(const Font& font); // the one that gives the lines their height; kBox without any
  static const Font* bolder(const Font& font);
};

} // namespace engine
