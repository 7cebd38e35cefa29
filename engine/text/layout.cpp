// The steps of a text layout: tags, fonts, shaping, line breaks, positions.
#include "engine/text/layout.h"

#include "engine/base/codecs.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/draw/draw_list.h"
#include "engine/scene/behaviour.h"
#include "engine/text/font_files.h"
#include "engine/text/language.h"

#include <fribidi.h>
#include <hb.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <unordered_map>

namespace engine {

namespace {

TextCounters counters;

struct Style {
  const Font* font = nullptr;
  float size = 0; // from a tag; 0: the size of the text
  uint32_t color = 0;
  bool slanted = false;
  bool operator==(const Style&) const = default;
};

struct ShapedGlyph {
  uint16_t file = 0, id = 0;
  uint16_t style = 0;
  uint32_t unit = 0;                 // index in `plainText` of the first character that the glyph represents
  float advance = 0, dx = 0, dy = 0; // in font sizes
  float scale = 1;
};

// Working memory of a layout. It is reused, so that most layouts don't allocate any.
struct LayoutBuffers {
  std::u16string plainText;    // the text without tags, in UTF-16
  std::vector<int32_t> source; // for each unit of `plainText` and for its end: the position in the original text
  std::vector<uint16_t> style; // for each unit of `plainText`: index in `styles`
  std::vector<Style> styles;
  std::vector<Break> breaks; // whether a line can break before each unit of `plainText`
  std::vector<ShapedGlyph> glyphs;
  std::vector<uint16_t> openStyles; // indices of the styles that closing tags restore, innermost last
  Language* language = nullptr;
  float size = 0;             // largest font size that the text can get
  float above = 0, below = 0; // how far glyphs extend from the baseline, in font sizes
  hb_buffer_t* buffer = hb_buffer_create();
};
LayoutBuffers& layoutBuffers() {
  static auto& work = *new LayoutBuffers;
  return work;
}

// --- Tags ---------------------------------------------------------------------------------------------------------

bool parseColor(std::string_view name, uint32_t& color) {
  static constexpr std::pair<std::string_view, uint32_t> kNames[] = {
      {"white", 0xFFFFFFFF}, {"black", 0xFF000000},  {"red", 0xFF0000FF},    {"green", 0xFF008000},
      {"lime", 0xFF00FF00},  {"blue", 0xFFFF0000},   {"cyan", 0xFFFFFF00},   {"yellow", 0xFF00FFFF},
      {"gray", 0xFF808080},  {"orange", 0xFF00A5FF}, {"magenta", 0xFFFF00FF}};
  for (const auto& [known, value] : kNames)
    if (equalIgnoringCase(known, name)) return color = value, true;
  vec4 parts(0);
  if (!fromText(name, parts)) return false;
  color = packColor(parts);
  return true;
}

// Applies a tag, given without "<" and ">". Returns false if the tag is unknown, because it is then shown as plain
// text.
bool readTag(std::string_view tag, LayoutBuffers& work) {
  const bool isClosing = !tag.empty() && tag[0] == '/';
  if (isClosing) {
    const std::string_view name = tag.substr(1);
    if (name != "b" && name != "i" && name != "size" && name != "color") return false;
    if (work.openStyles.size() > 1) work.openStyles.pop_back();
    return true;
  }
  Style style = work.styles[work.openStyles.back()];
  if (tag == "b") {
    if (style.font) style.font = FontFiles::bolder(*style.font);
  } else if (tag == "i") {
    style.slanted = true;
  } else if (tag.starts_with("size=")) {
    const std::optional<float> size = parseFloat(tag.substr(5));
    if (!size || !(*size > 0)) return false;
    style.size = std::min(*size, 1000.0f);
  } else if (tag.starts_with("color=")) {
    std::string_view name = tag.substr(6);
    if (name.size() > 1 && name.front() == '"' && name.back() == '"') name = name.substr(1, name.size() - 2);
    if (!parseColor(name, style.color)) return false;
  } else {
    return false;
  }
  const auto it = std::find(work.styles.begin(), work.styles.end(), style);
  work.openStyles.push_back(static_cast<uint16_t>(it - work.styles.begin()));
  if (it == work.styles.end()) work.styles.push_back(style);
  return true;
}

void parseTags(std::string_view text, const TextSettings& settings, LayoutBuffers& work) {
  work.plainText.clear();
  work.source.clear();
  work.style.clear();
  work.styles.assign(1, Style{settings.font});
  work.openStyles.assign(1, 0);
  int32_t sourcePosition = 0;
  for (std::size_t i = 0; i < text.size();) {
    if (text[i] == '<' && settings.rich) {
      const std::size_t end = text.find('>', i);
      if (end != std::string_view::npos && readTag(text.substr(i + 1, end - i - 1), work)) {
        while (i <= end) sourcePosition += nextCharacter(text, i) > 0xFFFF ? 2 : 1;
        continue;
      }
    }
    const char32_t letter = nextCharacter(text, i);
    const int units = letter > 0xFFFF ? 2 : 1;
    if (units == 1) {
      work.plainText += static_cast<char16_t>(letter);
    } else {
      work.plainText += static_cast<char16_t>(0xD7C0 + (letter >> 10));
      work.plainText += static_cast<char16_t>(0xDC00 + (letter & 0x3FF));
    }
    for (int k = 0; k < units; ++k) {
      work.source.push_back(sourcePosition++);
      work.style.push_back(work.openStyles.back());
    }
  }
  work.source.push_back(sourcePosition);
}

// --- Shaping: from characters to glyphs ---------------------------------------------------------------------------

bool isArabic(char32_t letter) {
  return (letter >= 0x600 && letter < 0x780) || (letter >= 0xFB50 && letter < 0xFE00) ||
         (letter >= 0xFE70 && letter < 0xFEFF);
}

char32_t letterAt(const std::u16string& text, std::size_t i, int& units) {
  const char16_t first = text[i];
  units = 1;
  if (first < 0xD800 || first >= 0xDC00 || i + 1 >= text.size()) return first;
  units = 2;
  return 0x10000 + ((first - 0xD800) << 10) + (text[i + 1] - 0xDC00);
}

// Characters with the same font file, style and script, which are shaped together.
struct Run {
  uint32_t begin, end;
  uint16_t file, style;
  hb_script_t script;
  float scale = 1;
};

float capitalHeightOf(const Font* font) {
  const uint16_t first = font ? FontFiles::latinFile(*font) : FontFiles::kBox;
  return first == FontFiles::kBox ? 0.7f : FontFiles::at(first).capitalHeight;
}

// Returns the scale for letters that the font lacks and that come from another font file. Some fonts for digits have
// small glyphs; the letters from the other file are shrunk to match them.
float fallbackScale(const Font* font, uint16_t file) {
  // Letters that would hardly shrink keep their size.
  constexpr float kMaxNoticeableScale = 0.9f;
  const uint16_t first = font ? FontFiles::latinFile(*font) : FontFiles::kBox;
  if (file == first || file == FontFiles::kBox || first == FontFiles::kBox) return 1;
  const auto heightOfDigits = [](const FontFile& file) {
    const uint32_t zero = file.glyph('0');
    return zero ? file.extents(static_cast<uint16_t>(zero)).above : file.capitalHeight;
  };
  const float scale = heightOfDigits(FontFiles::at(first)) / heightOfDigits(FontFiles::at(file));
  return scale < kMaxNoticeableScale ? scale : 1;
}

void addBoxes(LayoutBuffers& work, const Run& run) {
  for (uint32_t i = run.begin; i < run.end;) {
    int units = 1;
    letterAt(work.plainText, i, units);
    work.glyphs.push_back({FontFiles::kBox, 0, run.style, i, 0.6f, 0, 0});
    i += units;
  }
}

void shape(LayoutBuffers& work, const Run& run) {
  if (run.file == FontFiles::kBox) return addBoxes(work, run);
  const FontFile& file = FontFiles::at(run.file);
  hb_buffer_t* buffer = work.buffer;
  hb_buffer_clear_contents(buffer);
  hb_buffer_set_cluster_level(buffer, HB_BUFFER_CLUSTER_LEVEL_MONOTONE_GRAPHEMES);
  const bool arabic = run.script == HB_SCRIPT_ARABIC;
  if (!arabic) {
    hb_buffer_add_utf16(buffer, reinterpret_cast<const uint16_t*>(work.plainText.data()),
                        static_cast<int>(work.plainText.size()), run.begin, static_cast<int>(run.end - run.begin));
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
  } else {
    // Arabic letters come in visual order and in their joined forms. Adding them from right to left restores the
    // logical order, so that marks are attached to the right letter.
    for (uint32_t i = run.end; i-- > run.begin;) hb_buffer_add(buffer, work.plainText[i], run.begin + run.end - 1 - i);
    hb_buffer_set_content_type(buffer, HB_BUFFER_CONTENT_TYPE_UNICODE);
    hb_buffer_set_direction(buffer, HB_DIRECTION_RTL);
  }
  hb_buffer_set_script(buffer, run.script);
  hb_buffer_set_language(buffer, work.language->hbLanguage);
  static constexpr hb_feature_t kNoArabicForms[] = {
      {HB_TAG('i', 'n', 'i', 't'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END},
      {HB_TAG('m', 'e', 'd', 'i'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END},
      {HB_TAG('f', 'i', 'n', 'a'), 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END}};
  hb_shape(file.hbFont, buffer, kNoArabicForms, arabic ? 3 : 0);

  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
  const float size = run.scale / file.unitsPerEm;
  const float tagSize = work.styles[run.style].size, relativeSize = tagSize > 0 ? tagSize / work.size : 1;
  for (unsigned i = 0; i < count; ++i) {
    const uint32_t unit = arabic ? run.begin + run.end - 1 - infos[i].cluster : infos[i].cluster;
    work.glyphs.push_back({run.file, static_cast<uint16_t>(infos[i].codepoint), run.style, unit,
                           static_cast<float>(positions[i].x_advance) * size,
                           static_cast<float>(positions[i].x_offset) * size,
                           static_cast<float>(positions[i].y_offset) * size, run.scale});
    const FontFile::GlyphExtents extents = file.extents(work.glyphs.back().id);
    work.above = std::max(work.above, (extents.above * run.scale + work.glyphs.back().dy) * relativeSize);
    work.below = std::max(work.below, (extents.below * run.scale - work.glyphs.back().dy) * relativeSize);
  }
}

void shapeAll(LayoutBuffers& work, const Font* font) {
  ++counters.shaped;
  work.glyphs.clear();
  work.above = work.below = 0;
  Run run{0, 0, 0, 0, HB_SCRIPT_COMMON};
  const auto finish = [&](uint32_t end) {
    run.end = end;
    if (run.end > run.begin) shape(work, run);
    run.begin = end;
  };
  const auto size = static_cast<uint32_t>(work.plainText.size());
  for (uint32_t i = 0; i < size;) {
    int units = 1;
    const char32_t letter = letterAt(work.plainText, i, units);
    if (letter < ' ') { // line breaks and other control characters have no glyph
      finish(i);
      run.begin = i + units;
      i += units;
      continue;
    }
    const uint16_t style = work.style[i];
    const Font* face = work.styles[style].font ? work.styles[style].font : font;
    UErrorCode error = U_ZERO_ERROR;
    hb_script_t script =
        letter < 0x250 ? (letter < 'A' ? HB_SCRIPT_COMMON : HB_SCRIPT_LATIN) : hb_script_from_iso15924_tag(HB_TAG_NONE);
    if (letter >= 0x250) {
      const UScriptCode code = uscript_getScript(static_cast<UChar32>(letter), &error);
      script = isArabic(letter)            ? HB_SCRIPT_ARABIC
               : code <= USCRIPT_INHERITED ? HB_SCRIPT_COMMON
                                           : hb_script_from_string(uscript_getShortName(code), -1);
    }
    // Spaces, punctuation and marks use the font of the text before them if possible, so that a sentence is shaped as
    // one run.
    const bool runOpen = run.begin < i && style == run.style;
    uint16_t file = FontFiles::kBox;
    const bool hasNoScript = script == HB_SCRIPT_COMMON;
    if (runOpen && hasNoScript && run.file != FontFiles::kBox && FontFiles::at(run.file).glyph(letter)) file = run.file;
    else if (face) file = FontFiles::fileFor(*face, letter);
    if (hasNoScript && runOpen && file == run.file) script = run.script;
    const bool continuesRun = runOpen && file == run.file && (script == run.script || run.script == HB_SCRIPT_COMMON);
    if (!continuesRun) finish(i);
    if (!continuesRun) run.scale = fallbackScale(face, file);
    run.file = file;
    run.style = style;
    run.script = script;
    i += units;
  }
  finish(size);
}

// --- Lines --------------------------------------------------------------------------------------------------------

struct Line {
  std::size_t firstGlyph = 0, glyphCount = 0; // index of the first glyph, and their number
  uint32_t first = 0, end = 0;                // range of `plainText`
  float width = 0;                            // width without the spaces at the end of the line
};

// Breaks the shaped text into lines for one font size. Sets `wordsFit` to false if a word had to be split. Returns the
// width of the widest line.
float breakLines(const LayoutBuffers& work, const TextSettings& settings, float size, std::vector<Line>& lines,
                 bool& wordsFit) {
  wordsFit = true;
  lines.clear();
  const float maxWidth = settings.wrap && settings.width > 0 ? settings.width + 0.01f : INFINITY;
  const std::vector<ShapedGlyph>& glyphs = work.glyphs;
  const auto end = static_cast<uint32_t>(work.plainText.size());
  Line line;
  float x = 0, widest = 0;
  struct {
    std::size_t glyph = 0;
    uint32_t unit = 0;
    float width = 0;
  } lastBreak; // the last position where the line may break
  const auto finish = [&](std::size_t endGlyph, uint32_t endUnit, float width) {
    line.glyphCount = endGlyph - line.firstGlyph;
    line.end = endUnit;
    line.width = width;
    widest = std::max(widest, width);
    lines.push_back(line);
    line = {endGlyph, 0, endUnit, endUnit, 0};
  };

  uint32_t passed = 0; // line breaks up to this position are handled
  float inkWidth = 0;  // width without spaces at the end
  for (std::size_t i = 0; i <= glyphs.size(); ++i) {
    const uint32_t unit = i < glyphs.size() ? glyphs[i].unit : end;
    for (uint32_t at = passed; at <= unit; ++at) {
      if (at > passed || at == 0) {
        if (work.breaks[at] == Break::Forced) {
          finish(i, at, inkWidth);
          x = inkWidth = 0;
          lastBreak = {};
        } else if (work.breaks[at] == Break::Allowed && at > line.first) {
          lastBreak = {i, at, inkWidth};
        }
      }
    }
    passed = unit;
    if (i == glyphs.size()) break;
    const float tagSize = work.styles[glyphs[i].style].size;
    const float glyphWidth = glyphs[i].advance * (tagSize > 0 ? tagSize : size);
    const char16_t letter = work.plainText[unit];
    const bool isSpace = letter == ' ' || letter == 0x3000 || letter == '\t';
    if (!isSpace && x + glyphWidth > maxWidth && i > line.firstGlyph) {
      // A word that is wider than the box is split where the box ends.
      const bool inWord = lastBreak.unit <= line.first;
      if (!inWord) {
        const std::size_t from = lastBreak.glyph;
        finish(lastBreak.glyph, lastBreak.unit, lastBreak.width);
        x = inkWidth = 0;
        for (std::size_t k = from; k < i; ++k) {
          const float tagFontSize = work.styles[glyphs[k].style].size;
          x += glyphs[k].advance * (tagFontSize > 0 ? tagFontSize : size);
        }
        inkWidth = x;
      }
      if (inWord || x + glyphWidth > maxWidth) {
        if (glyphs[i].unit > line.first) {
          wordsFit = false;
          finish(i, glyphs[i].unit, inkWidth);
          x = inkWidth = 0;
        }
      }
      lastBreak = {};
    }
    x += glyphWidth;
    if (!isSpace) inkWidth = x;
  }
  if (line.first < end || lines.empty() || (end > 0 && work.plainText.back() == '\n'))
    finish(glyphs.size(), end, inkWidth);
  return widest;
}

// Gives the lines of a centred text similar widths, so that no single word is left on the last one. Returns the width
// of the widest line.
float balanceLines(const LayoutBuffers& work, TextSettings settings, float size, std::vector<Line>& lines) {
  const std::size_t count = lines.size();
  float total = 0;
  for (const Line& line : lines) total += line.width;
  float low = std::max(settings.width / 2, total / static_cast<float>(count)), high = settings.width;
  bool wordsFit = true;
  while (high - low > size / 4) {
    settings.width = (low + high) / 2;
    breakLines(work, settings, size, lines, wordsFit);
    (wordsFit && lines.size() == count ? high : low) = settings.width;
  }
  settings.width = high;
  return breakLines(work, settings, size, lines, wordsFit);
}

float heightOf(std::size_t lineCount, float size, float spacing) {
  return lineCount == 0 ? 0 : size * (1 + static_cast<float>(lineCount - 1) * spacing);
}

constexpr float kMinLineGap = 0.04f; // smallest gap between glyphs of two lines, in font sizes
constexpr float kMinShrink = 0.6f;   // smallest fraction to which the font size is reduced if a text doesn't fit

std::shared_ptr<const TextLayout> layOut(std::string_view text, const TextSettings& settings) {
  ++counters.layouts;
  LayoutBuffers& work = layoutBuffers();
  work.language = settings.language ? settings.language : &language("");
  work.size = settings.bestMax > 0 ? settings.bestMax : settings.size;
  parseTags(text, settings, work);
  shapeAll(work, settings.font);
  findBreaks(*work.language, work.plainText, work.breaks);

  static std::vector<Line> lines;
  float size = 0, widest = 0; // width of the widest line
  bool wordsFit = true;
  const int alignColumn = static_cast<int>(settings.align) % 3, alignRow = static_cast<int>(settings.align) / 3;
  const float capitalHeight = capitalHeightOf(settings.font);
  const bool bestFit = settings.bestMax > 0;
  const float spacing = std::max(settings.spacing, work.above + work.below + kMinLineGap);
  // Capitals are centred in the height of a line. Other glyphs extend beyond it: a "g" below, an "Å" above.
  const float capitalMargin = 0.5f * (1 - capitalHeight);
  const float inkAbove = std::max(work.above - capitalHeight - capitalMargin, 0.0f),
              inkBelow = std::max(work.below - capitalMargin, 0.0f);
  const auto inkHeightAt = [&](float size) {
    // In text that is aligned to the top, the ring of an "Å" may extend above the box. It does so at any font size, so
    // it must not make the font smaller. The same applies to the lower part of a "g" in text at the bottom.
    const float extra = alignRow == 0 ? inkBelow : alignRow == 1 ? 2 * std::max(inkAbove, inkBelow) : inkAbove;
    return lines.empty() ? 0 : heightOf(lines.size(), size, spacing) + extra * size;
  };
  const auto fits = [&](float candidate) {
    size = candidate;
    widest = breakLines(work, settings, size, lines, wordsFit);
    if (!wordsFit || (settings.width > 0 && widest > settings.width + 0.1f)) return false;
    if (settings.height <= 0) return true;
    // A box may be lower than one line of text, unless best fit chooses the size.
    if (bestFit) return inkHeightAt(size) <= settings.height + 0.1f;
    return heightOf(lines.size(), size, spacing) <= std::max(settings.height, settings.size) + 0.1f;
  };
  if (!fits(work.size) && (bestFit || !settings.dropsOverflow)) {
    const float minSize =
        bestFit ? settings.bestMin : std::max(work.size * kMinShrink, std::min(work.size, kMinReadableSize));
    int low = std::max(1, toInt(minSize)), high = std::max(low, toInt(work.size - 1));
    while (low < high) {
      const int middle = (low + high + 1) / 2;
      if (fits(static_cast<float>(middle))) low = middle;
      else high = middle - 1;
    }
    if (size != static_cast<float>(low)) fits(static_cast<float>(low));
  }
  if (alignColumn == 1 && settings.wrap && settings.width > 0 && wordsFit && lines.size() >= 2 && lines.size() <= 4)
    widest = balanceLines(work, settings, size, lines);
  if (settings.dropsOverflow && settings.height > 0)
    while (lines.size() > 1 && heightOf(lines.size(), size, spacing) > settings.height + 0.1f) lines.pop_back();

  auto result = std::make_shared<TextLayout>();
  result->size = size;
  result->width = widest;
  result->hasSplitWord = !wordsFit;
  result->height = heightOf(lines.size(), size, spacing);
  result->inkHeight = inkHeightAt(size);
  result->lines.reserve(lines.size());
  result->glyphs.reserve(work.glyphs.size());
  const float boxWidth = settings.width > 0 ? settings.width : widest;
  const float boxHeight = settings.height > 0 ? settings.height : result->height;
  const float top = (boxHeight - result->height) * 0.5f * static_cast<float>(alignRow);
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const Line& line = lines[i];
    TextLine placed;
    // Tags between two lines belong to the later one.
    const auto begin = [&](uint32_t unit) { return unit > 0 ? work.source[unit - 1] + 1 : 0; };
    placed.first = begin(line.first);
    placed.length = (i + 1 < lines.size() ? begin(line.end) : work.source.back()) - placed.first;
    placed.width = line.width;
    placed.x = (boxWidth - line.width) * 0.5f * static_cast<float>(alignColumn);
    // Centres the capitals in the height of the line.
    placed.baseline = top + size * 0.5f * (1 + capitalHeight) + static_cast<float>(i) * size * spacing;
    result->lines.push_back(placed);
    float x = placed.x;
    for (std::size_t k = line.firstGlyph; k < line.firstGlyph + line.glyphCount; ++k) {
      const ShapedGlyph& glyph = work.glyphs[k];
      const Style& style = work.styles[glyph.style];
      const float glyphSize = style.size > 0 ? style.size : size;
      const char16_t letter = work.plainText[glyph.unit];
      if (letter != ' ' && letter != 0x3000)
        result->glyphs.push_back({glyph.file,
                                  glyph.id,
                                  style.slanted,
                                  style.color,
                                  glyphSize * glyph.scale,
                                  {x + glyph.dx * glyphSize, placed.baseline - glyph.dy * glyphSize}});
      x += glyph.advance * glyphSize;
    }
  }
  return result;
}

// --- Cache --------------------------------------------------------------------------------------------------------

struct LayoutKey {
  std::string text;
  TextSettings settings;
};
struct LayoutKeyView {
  std::string_view text;
  const TextSettings& settings;
};
struct LayoutKeyHash {
  using is_transparent = void;
  static std::size_t of(std::string_view text, const TextSettings& s) {
    std::size_t hash = std::hash<std::string_view>()(text);
    for (const float part : {s.size, s.width, s.height, s.bestMax}) hash = hash * 1000003 + std::hash<float>()(part);
    return hash * 31 + (s.font ? s.font->index : 0);
  }
  std::size_t operator()(const LayoutKey& key) const { return of(key.text, key.settings); }
  std::size_t operator()(const LayoutKeyView& key) const { return of(key.text, key.settings); }
};
struct LayoutKeyEqual {
  using is_transparent = void;
  template<class A, class B> bool operator()(const A& a, const B& b) const {
    return a.text == b.text && a.settings == b.settings;
  }
};
using LayoutMap = std::unordered_map<LayoutKey, std::shared_ptr<const TextLayout>, LayoutKeyHash, LayoutKeyEqual>;

// Two-generation cache: when `young` is full, it replaces `old`.
struct LayoutCache {
  static constexpr std::size_t kMaxEntries = 1000;
  LayoutMap young, old;
};
LayoutCache& layoutCache() {
  static auto& cache = *new LayoutCache;
  return cache;
}

} // namespace

std::shared_ptr<const TextLayout> layout(std::string_view text, const TextSettings& settings) {
  LayoutCache& cache = layoutCache();
  const LayoutKeyView key{text, settings};
  if (const auto it = cache.young.find(key); it != cache.young.end()) return it->second;
  std::shared_ptr<const TextLayout> result;
  if (const auto it = cache.old.find(key); it != cache.old.end()) result = it->second;
  else result = layOut(text, settings);
  if (cache.young.size() >= LayoutCache::kMaxEntries) {
    cache.old = std::move(cache.young);
    cache.young.clear();
  }
  cache.young.emplace(LayoutKey{std::string(text), settings}, result);
  return result;
}

const TextCounters& textCounters() { return counters; }

std::string arabicForms(std::string_view text) {
  std::vector<FriBidiChar> letters;
  for (std::size_t i = 0; i < text.size();) letters.push_back(nextCharacter(text, i));
  const auto length = static_cast<FriBidiStrIndex>(letters.size());
  std::vector<FriBidiArabicProp> joins(letters.size());
  const std::vector<FriBidiLevel> levels(letters.size(), 1);
  std::vector<FriBidiCharType> types(letters.size());
  fribidi_get_bidi_types(letters.data(), length, types.data());
  fribidi_get_joining_types(letters.data(), length, joins.data());
  fribidi_join_arabic(types.data(), length, levels.data(), joins.data());
  fribidi_shape_arabic(FRIBIDI_FLAGS_ARABIC, levels.data(), length, joins.data(), letters.data());
  std::string result;
  for (const FriBidiChar letter : letters)
    if (letter != FRIBIDI_CHAR_FILL) appendCharacter(result, letter); // filler: second letter of a ligature
  return result;
}

} // namespace engine
