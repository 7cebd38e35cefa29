// Text layout: breaks a text into lines and places its glyphs. Works without a window.
#pragma once

#include "engine/base/fields.h"
#include "engine/base/types.h"
#include "engine/text/font.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct Language;

enum class Align : uint8_t { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };

NAMES(Align, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight)

constexpr float kMinReadableSize = 24; // canvas units; smaller letters are hard to read on a phone

struct TextSettings {
  const Font* font = nullptr;
  Language* language = nullptr;   // null: English
  float size = 30;                // font size; reduced if the text doesn't fit the box
  float width = 0, height = 0;    // size of the box; 0: no limit
  bool wrap = true;               // false: lines may be wider than the box
  bool dropsOverflow = false;     // omits lines that exceed the height, instead of reducing the size
  float spacing = 1.2f;           // between baselines, in font sizes; increased if glyphs would touch
  float bestMin = 0, bestMax = 0; // best fit: uses the largest size in this range that fits; bestMax 0: off
  Align align = Align::Center;
  bool rich = true; // interprets the tags <b>, <i>, <size=30>, <color=#02FF00>
  bool operator==(const TextSettings&) const = default;
};

struct TextLine {
  int first = 0, length = 0; // range in the text that was laid out, in UTF-16 units, including tags
  float width = 0;
  float x = 0, baseline = 0; // position from the box's upper left corner, y down
};

struct TextGlyph {
  uint16_t file = 0, id = 0; // index of the font file, and glyph id in this file
  uint8_t flags = 0;         // 1: slanted; 0: upright
  uint32_t color = 0;        // 0xAABBGGRR, from a tag; 0: the text's own colour
  float size = 0;
  vec2 pen{0}; // pen position, from the box's upper left corner, y down
};

struct TextLayout {
  std::vector<TextLine> lines;
  std::vector<TextGlyph> glyphs;
  float width = 0, height = 0; // width of the widest line, and height of all lines together
  float inkHeight = 0;         // height including parts of glyphs outside the lines, such as the tail of a "g"
  float size = 0;              // the font size that was chosen
  bool hasSplitWord = false;   // a word was wider than the box, so it was split
};

// Returns the layout of a text. Layouts are cached: equal texts with equal settings share one.
std::shared_ptr<const TextLayout> layout(std::string_view text, const TextSettings& settings);

// Replaces Arabic letters with the forms that their neighbours require, and some pairs with ligatures. The letters stay
// in the same order.
std::string arabicForms(std::string_view text);

struct TextCounters {
  uint64_t layouts = 0, shaped = 0; // numbers since the program started; layouts from the cache don't count
};
const TextCounters& textCounters();

} // namespace engine
