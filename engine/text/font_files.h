// Opened font files, for text layout and for rasterising glyphs.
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
  hb_font_t* hbFont = nullptr; // its measures are in font units
  FT_FaceRec_* ftFace = nullptr;
  float unitsPerEm = 1000;             // font units per em, which is one font size
  float capitalHeight = 0.7f;          // height of a capital letter, in font sizes
  bool opened = false, loaded = false; // `loaded` stays false if the file is missing or damaged

  FontFile() = default;
  FontFile(const FontFile&) = delete;
  ~FontFile();
  uint32_t glyph(char32_t letter) const; // glyph id; 0 if the font has no glyph for the letter
  // How far a glyph extends below and above the baseline, in font sizes.
  struct GlyphExtents {
    float below = 0, above = 0;
  };
  GlyphExtents extents(uint16_t glyph) const;

private:
  mutable std::vector<GlyphExtents> extents_; // by glyph id; `above` is -1 until computed
};

struct FontFiles {
  static constexpr uint16_t kBox = 0xFFFF; // returned for letters that no font has: a box is drawn instead

  static const FontFile& at(uint16_t file); // opens the file on first use
  // Returns the index of the first file with that letter. The files of the font come first, then all others.
  static uint16_t fileFor(const Font& font, char32_t letter);
  // Returns the file with the font's Latin letters, which determine the line height; kBox if there is none.
  static uint16_t latinFile(const Font& font);
  // Returns the family's "title" face, used for bold text, or the font itself if there is none.
  static const Font* bolder(const Font& font);
};

} // namespace engine
