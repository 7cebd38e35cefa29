#include "engine/base/codecs.h"
#include "engine/base/log.h"
#include "game/ui/formats/arabic_helper.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// Two words with their final letter forms, in reading order.
const std::string kA = ArabicHelper::Convert("سلام"), kB = ArabicHelper::Convert("بيت");
// Returns a word in drawing order.
std::string drawn(const std::string& word) {
  std::u16string units = engine::toUtf16(word);
  std::ranges::reverse(units);
  return engine::toUtf8(units);
}
int units(const std::string& text) { return static_cast<int>(engine::toUtf16(text).size()); }

TEST(ArabicHelper, ReordersLinesForDrawing) {
  const std::string a = drawn(kA), b = drawn(kB);
  const struct {
    std::string read, drawn;
  } cases[] = {
      {kA + " " + kB, b + " " + a},
      {kA + " 2024", "2024 " + a},
      {kA + " OK.", ".OK " + a},
      {"<color=#FF0000>" + kA + "</color> OK", "OK <color=#FF0000>" + a + "</color>"},
      {"<b>" + kA + "</b> 3 <i>" + kB + "</i>", "<i>" + b + "</i> 3 <b>" + a + "</b>"},
      {kA + " (" + kB + ")", "(" + b + ") " + a},
      {kA + " (" + kB + ": 4)", "(4 :" + b + ") " + a},
      {"5. " + kA, a + " .5"},
      {"(3/20)", "(3/20)"},
      {kA + ": +15%", "+15% :" + a},
      {kA + " (3/20).", ".(3/20) " + a},
      {"Lite: " + kA, a + " :Lite"},
      {"", ""},
  };
  for (const auto& line : cases)
    EXPECT_EQ(ArabicHelper::Reverse(line.read, {units(line.read)}), line.drawn) << line.read;
}

TEST(ArabicHelper, ReordersLatinLinesInArabicTexts) {
  const std::string first = kA + " ", second = "Vantor Lite.";
  EXPECT_EQ(ArabicHelper::Reverse(first + second, {units(first), units(second)}), drawn(kA) + "\n.Vantor Lite");
}

TEST(ArabicHelper, ClosesAndReopensTagsOnEachLine) {
  const std::string first = "<b>" + kA + "\n", second = kB + "</b>";
  EXPECT_EQ(ArabicHelper::Reverse(first + second, {units(first), units(second)}),
            "<b>" + drawn(kA) + "</b>\n<b>" + drawn(kB) + "</b>");

  std::vector<std::string> lines;
  const int sink = engine::addLogSink([&](engine::Log, std::string_view line) { lines.emplace_back(line); });
  EXPECT_EQ(ArabicHelper::Reverse(kA + "</i>", {units(kA) + 4}), drawn(kA))
      << "an end tag without a start tag is dropped";
  EXPECT_EQ(ArabicHelper::Reverse("abcdefgh", {5, 100}), "abcde\nfgh");
  engine::removeLogSink(sink);
  ASSERT_FALSE(lines.empty());
  EXPECT_EQ(lines.back(), "[ArabicTool]length is big:100 text.Length:3 text total: 8");
}

} // namespace
