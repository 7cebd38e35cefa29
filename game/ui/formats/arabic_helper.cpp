/*
 * Turns text from reading order into drawing order. Reverse splits the text into letters and tags
 * with parse, gets a direction level for each letter from embeddingLevels, and then sorts each
 * line with visualOrder while it writes the tags around the letters again. The levels are computed
 * once for the whole text, so a line break doesn't change the direction of a word. Letters, their
 * tags, offsets and levels share one index. Line lengths include the tags, which is why parse
 * records offsets in the tagged text.
 */
#include "game/ui/formats/arabic_helper.h"

#include "engine/base/codecs.h"
#include "engine/base/text.h"
#include "engine/text/layout.h"
#include "game/shell/dbg.h"

#include <fribidi.h>

#include <algorithm>
#include <array>

using namespace engine;

namespace {

// The last two ranges hold the presentation forms, so a text still counts as Arabic after its
// letters have been replaced by them.
bool isArabic(char32_t c) {
  return (c >= 0x600 && c <= 0x6FF) || (c >= 0x750 && c <= 0x77F) || (c >= 0xFB50 && c <= 0xFDFF) ||
         (c >= 0xFE70 && c <= 0xFEFF);
}
bool isSpace(char32_t c) { return c == ' ' || (c >= '\t' && c <= '\r') || c == 0xA0 || c == 0x3000; }
// invisible characters that only set the direction
bool isDirectionMark(char32_t c) { return c == 0x200E || c == 0x200F || c == 0x61C; }
bool isDigit(char32_t c) { return c >= '0' && c <= '9'; }

void logError(std::string_view text) { Dbg::LogError("[ArabicTool]" + std::string(text)); }

// A text split into characters and rich text tags.
struct ParsedText {
  struct Tag {
    int parent; // index of the enclosing tag in `tags`, -1 if none
    // `start` points into the text given to parse, which must therefore outlive the ParsedText.
    std::string_view start, end;
  };
  std::u32string letters;
  std::vector<int> tagOfLetter;  // for each letter: index of the innermost open tag in `tags`, -1 if none
  std::vector<int> utf16Offsets; // UTF-16 offset of each letter, and the total length as last entry
  std::vector<Tag> tags;
};

// Returns the tag at the beginning of the text and its end tag, or two empty views if there is none.
std::pair<std::string_view, std::string_view> tagAt(std::string_view text) {
  static constexpr std::array<std::pair<std::string_view, std::string_view>, 4> kTagPairs{
      {{"<size=", "</size>"}, {"<color=", "</color>"}, {"<b>", "</b>"}, {"<i>", "</i>"}}};
  for (const auto& [start, end] : kTagPairs) {
    // An end tag is returned twice, which is how parse tells it from a start tag. A start tag
    // without a closing bracket is treated as plain letters.
    if (text.starts_with(end)) return {end, end};
    if (text.starts_with(start) && text.find('>') != text.npos) return {text.substr(0, text.find('>') + 1), end};
  }
  return {};
}

ParsedText parse(std::string_view text) {
  ParsedText result;
  int openTag = -1, utf16Offset = 0;
  for (std::size_t i = 0; i < text.size();) {
    if (const auto [tag, end] = tagAt(text.substr(i)); !tag.empty()) {
      if (tag != end) {
        result.tags.push_back({openTag, tag, end});
        openTag = static_cast<int>(result.tags.size()) - 1;
      } else if (openTag < 0) {
        // A stray or mismatched end tag leaves the open tag as it is. It is still skipped below,
        // so it never reaches the output.
        logError(formatText("The end tag[{0}] do not have start tag.", tag));
      } else if (result.tags[openTag].end == end) {
        openTag = result.tags[openTag].parent;
      } else {
        logError(formatText("The start tag {0} do not match end tag {1}.", result.tags[openTag].start, end));
      }
      // Tags take up space in the offsets without being letters: with a tag of three characters
      // between two letters, the letters are at 0 and 4 and the total is 5.
      utf16Offset += static_cast<int>(toUtf16(tag).size());
      i += tag.size();
      continue;
    }
    const char32_t letter = nextCharacter(text, i);
    result.letters += letter;
    result.tagOfLetter.push_back(openTag);
    result.utf16Offsets.push_back(utf16Offset);
    utf16Offset += letter > 0xFFFF ? 2 : 1;
  }
  result.utf16Offsets.push_back(utf16Offset);
  if (openTag >= 0) logError("unclosed rich text tag");
  return result;
}

// Returns the embedding level of each letter (Unicode bidirectional algorithm): even levels run from left to right, odd
// ones from right to left.
std::vector<FriBidiLevel> embeddingLevels(const std::u32string& letters, bool arabic) {
  const auto length = static_cast<FriBidiStrIndex>(letters.size());
  const auto* text = reinterpret_cast<const FriBidiChar*>(letters.data());
  std::vector<FriBidiCharType> types(letters.size());
  std::vector<FriBidiBracketType> brackets(letters.size());
  std::vector<FriBidiLevel> levels(letters.size());
  fribidi_get_bidi_types(text, length, types.data());
  fribidi_get_bracket_types(text, length, types.data(), brackets.data());
  constexpr std::u32string_view kSigns = U"+-\u2212\u00D7";
  for (std::size_t i = 0; i < letters.size(); ++i) { // keep signs next to their number
    // In right-to-left text, a sign before a number would be treated as neutral and land on its
    // other side, so -5 would appear as 5-. The type of a digit keeps it in the number's run. A
    // sign directly after an Arabic letter keeps its own type.
    const bool isSign = kSigns.find(letters[i]) != kSigns.npos && i + 1 < letters.size() && isDigit(letters[i + 1]) &&
                        (i == 0 || !isArabic(letters[i - 1]));
    const bool isPercentSign = letters[i] == '%' && i > 0 && isDigit(letters[i - 1]);
    if (isSign || isPercentSign) types[i] = FRIBIDI_TYPE_EN;
  }
  FriBidiParType direction = arabic ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
  // With all levels at 0, the letters stay in reading order and none is mirrored.
  if (fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &direction, levels.data()) == 0)
    levels.assign(letters.size(), 0); // out of memory
  return levels;
}

// Returns the indices from `first` up to `end` in the order in which they are drawn, from left to right.
std::vector<std::size_t> visualOrder(const std::vector<FriBidiLevel>& levels, std::size_t first, std::size_t end) {
  std::vector<std::size_t> order;
  for (std::size_t i = first; i < end; ++i) order.push_back(i);
  const int deepest = first < end ? *std::max_element(levels.begin() + first, levels.begin() + end) : 0;
  // Reverses each run of letters at or above the level, from the deepest level down to 1. Levels 1
  // 1 2 2 1 turn the order 0 1 2 3 4 into 0 1 3 2 4 and then into 4 2 3 1 0, so a number at 2 and
  // 3 still reads from left to right.
  for (int level = deepest; level > 0; --level)
    for (std::size_t i = 0; i < order.size(); ++i) {
      const std::size_t from = i;
      while (i < order.size() && levels[order[i]] >= level) ++i;
      std::reverse(order.begin() + from, order.begin() + i);
    }
  return order;
}

// Walks from the innermost tag outwards, while openTags recurses to the outermost tag first, so
// the tags nest correctly.
void closeTags(const ParsedText& text, int tag, std::string& line) {
  for (; tag >= 0; tag = text.tags[tag].parent) line += text.tags[tag].end;
}
void openTags(const ParsedText& text, int tag, std::string& line) {
  if (tag < 0) return;
  openTags(text, text.tags[tag].parent, line);
  line += text.tags[tag].start;
}

} // namespace

// Testing UTF-16 units is enough, because the Arabic ranges lie below 0x10000 and contain no
// surrogates.
bool ArabicHelper::HasArabicChar(std::string_view text) { return std::ranges::any_of(toUtf16(text), isArabic); }

std::string ArabicHelper::Convert(std::string_view text) { return arabicForms(text); }

std::string ArabicHelper::Reverse(std::string_view text, const std::vector<int>& lineLengths) {
  const ParsedText parsed = parse(text);
  const std::vector<FriBidiLevel> levels = embeddingLevels(parsed.letters, HasArabicChar(text));
  std::string result;
  int utf16Offset = 0;
  std::size_t first = 0;
  for (std::size_t line = 0; line < lineLengths.size(); ++line) {
    const int length = lineLengths[line];
    // A length that is too big is only logged; the line then takes all remaining letters. Letters
    // beyond the sum of the lengths are left out.
    if (length > parsed.utf16Offsets.back() - utf16Offset)
      logError(formatText("length is big:{0} text.Length:{1} text total: {2}", length,
                          parsed.utf16Offsets.back() - utf16Offset, parsed.utf16Offsets.back()));
    utf16Offset += std::max(0, length);
    std::size_t end = first;
    while (end < parsed.letters.size() && parsed.utf16Offsets[end] < utf16Offset) ++end;
    if (line > 0) result += '\n';
    // Spaces at the end of the line are dropped before sorting, because in a right-to-left line
    // they would move to the left edge.
    std::size_t last = end;
    while (last > first && isSpace(parsed.letters[last - 1])) --last;
    // Sorting can tear the letters of a tag apart, so tags are closed and reopened wherever the
    // tag changes, and each line closes its own.
    int openTag = -1;
    for (const std::size_t i : visualOrder(levels, first, last)) {
      if (parsed.tagOfLetter[i] != openTag) {
        closeTags(parsed, openTag, result);
        openTags(parsed, openTag = parsed.tagOfLetter[i], result);
      }
      // The marks have already had their effect on the levels and must not be drawn.
      if (isDirectionMark(parsed.letters[i])) continue;
      FriBidiChar letter = parsed.letters[i];
      // On odd levels an opening bracket must be drawn as a closing one, and the reverse.
      if (levels[i] % 2 == 1) fribidi_get_mirror_char(letter, &letter);
      appendCharacter(result, letter);
    }
    closeTags(parsed, openTag, result);
    first = end;
  }
  return result;
}
