// Breaks texts into lines and measures them, at once and without a window.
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

constexpr float kMinReadableSize = 24; // smaller letters can't be read at arm's length

struct TextSettings {
  const Font* font = nullptr;
  Language* language = nullptr;   // English without one
  float size = 30;                // smaller where its box has no room for that many lines
  float width = 0, height = 0;    // of the box; 0: no limit
  bool wrap = true;               // else lines run over the box
  bool dropsOverflow = false;     // lines that don't fit the height are left out
  float spacing = 1.2f;           // from line to line, in font sizes; more where letters would touch
  float bestMin = 0, bestMax = 0; // the largest size between them with which the text fits
  Align align = Align::Center;
  bool rich = true; // reads <b>, <i>, <size=30>, <color=#02FF00>
  bool operator==(const TextSettings&) const = default;
};

struct TextLine {
  int first = 0, length = 0; // in UTF-16 units of the given text, tags included
  float width = 0;
  float x = 0, baseline = 0; // from the box's upper left corner, y down
};

struct TextGlyph {
  uint16_t file = 0, id = 0; // of the font files
  uint8_t flags = 0;         // 1: slanted
  uint32_t color = 0;        // 0xAABBGGRR from a tag; 0: the text's own
  float size = 0;
  vec2 pen{0}; // the pen, from the box's upper left corner, y down
};

struct TextLayout {
  std::vector<TextLine> lines;
  std::vector<TextGlyph> glyphs;
  float width = 0, height = 0; // of the text itself
  float inkHeight = 0;         // the height of the box that holds all of it, what hangs over its lines included
  float size = 0;              // the one chosen
  bool hasSplitWord = false;   // a word is wider than the box
};

// Equal texts and settings share one layout; it stays as long as it is held or often asked for.
std::shared_ptr<const TextLayout> layout(std::string_view text, const TextSettings& settings);

// The letters of an Arabic text in the shapes that their neighbours give them; order and length as given.
std::string arabicForms(std::string_view text);

struct TextCounters {
  uint64_t layouts = 0, shaped = 0; // made since the start, not taken from what is kept
};
const TextCounters& textCounters();

} // namespace engine
