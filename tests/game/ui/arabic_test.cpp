/*
 * Checks that ArabicHelper::Reverse turns text in reading order into the order in which it is
 * drawn from left to right. Expected strings are built from words that Convert has already joined,
 * with toDrawingOrder reversing each of them. Reverse takes the lengths of the wrapped lines in
 * UTF-16 units, which utf16Length supplies. The first test passes one line at a time, and the
 * later ones add line breaks, tags that cross lines and a length that is too big.
 */
#include "engine/base/codecs.h"
#include "engine/base/log.h"
#include "game/ui/formats/arabic_helper.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// Two Arabic words in reading order. Their letters are already converted to the joined forms.
const std::string kHello = ArabicHelper::Convert("سلام"), kHouse = ArabicHelper::Convert("بيت");
// Returns a word in the order in which its letters are drawn.
std::string toDrawingOrder(const std::string& word) {
  std::u16string units = engine::toUtf16(word);
  // Each UTF-16 unit moves separately, so a word with a surrogate pair would come out broken.
  std::ranges::reverse(units);
  return engine::toUtf8(units);
}
int utf16Length(const std::string& text) { return static_cast<int>(engine::toUtf16(text).size()); }

TEST(ArabicHelper, ReordersLinesForDrawing) {
  const std::string hello = toDrawingOrder(kHello), house = toDrawingOrder(kHouse);
  const struct {
    std::string read, drawn;
  } cases[] = {
      {kHello + " " + kHouse, house + " " + hello},
      {kHello + " 2024", "2024 " + hello},
      {kHello + " OK.", ".OK " + hello},
      {"<color=#FF0000>" + kHello + "</color> OK", "OK <color=#FF0000>" + hello + "</color>"},
      {"<b>" + kHello + "</b> 3 <i>" + kHouse + "</i>", "<i>" + house + "</i> 3 <b>" + hello + "</b>"},
      {kHello + " (" + kHouse + ")", "(" + house + ") " + hello},
      {kHello + " (" + kHouse + ": 4)", "(4 :" + house + ") " + hello},
      {"5. " + kHello, hello + " .5"},
      {"(3/20)", "(3/20)"},
      {kHello + ": +15%", "+15% :" + hello},
      {kHello + " (3/20).", ".(3/20) " + hello},
      {"Lite: " + kHello, hello + " :Lite"},
      {"", ""},
  };
  for (const auto& line : cases)
    EXPECT_EQ(ArabicHelper::Reverse(line.read, {utf16Length(line.read)}), line.drawn) << line.read;
}

TEST(ArabicHelper, ReordersLatinLinesInArabicTexts) {
  // The space at the wrap is part of the first length but isn't drawn. Reverse puts the line break
  // in its place.
  const std::string first = kHello + " ", second = "Vantor Lite.";
  EXPECT_EQ(ArabicHelper::Reverse(first + second, {utf16Length(first), utf16Length(second)}),
            toDrawingOrder(kHello) + "\n.Vantor Lite");
}

TEST(ArabicHelper, ClosesAndReopensTagsOnEachLine) {
  const std::string first = "<b>" + kHello + "\n", second = kHouse + "</b>";
  EXPECT_EQ(ArabicHelper::Reverse(first + second, {utf16Length(first), utf16Length(second)}),
            "<b>" + toDrawingOrder(kHello) + "</b>\n<b>" + toDrawingOrder(kHouse) + "</b>");

  std::vector<std::string> lines;
  const int sink = engine::addLogSink([&](engine::Log, std::string_view line) { lines.emplace_back(line); });
  EXPECT_EQ(ArabicHelper::Reverse(kHello + "</i>", {utf16Length(kHello) + 4}), toDrawingOrder(kHello))
      << "an end tag without a start tag is dropped";
  // The second line claims 100 units while only 8 - 5 = 3 are left, so it takes those 3 and the
  // mismatch is logged.
  EXPECT_EQ(ArabicHelper::Reverse("abcdefgh", {5, 100}), "abcde\nfgh");
  engine::removeLogSink(sink);
  ASSERT_FALSE(lines.empty());
  EXPECT_EQ(lines.back(), "[ArabicTool]length is big:100 text.Length:3 text total: 8");
}

} // namespace
