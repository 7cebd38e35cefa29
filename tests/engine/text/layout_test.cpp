// Tests line breaks, tags and sizes of texts in several scripts.
#include "engine/text/layout.h"

#include "engine/base/log.h"
#include "engine/device/device.h"
#include "engine/scene/loop.h"
#include "engine/text/label.h"
#include "engine/text/language.h"
#include "testkit/temp_folder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

using namespace engine;

namespace {

// Opens the game's fonts from the system's font folder.
void openFonts() {
  // Both statics are set up by the first call and shared by later tests. Making the links again
  // would throw, because create_symlink fails if the name exists.
  static const TempFolder temporary("vantor-text");
  static const std::filesystem::path folder = [] {
    const std::filesystem::path& folder = temporary.path;
    const std::filesystem::path noto = "/usr/share/fonts/truetype/noto";
    std::filesystem::create_directories(folder / "fonts");
    // The Latin file has no script in its name: Latin links to NotoSans-Bold.ttf, Arabic to
    // NotoSansArabic-Bold.ttf.
    for (const char* name : {"Latin", "Arabic", "Thai"})
      std::filesystem::create_symlink(noto / (std::string("NotoSans") + (*name == 'L' ? "" : name) + "-Bold.ttf"),
                                      folder / "fonts" / (std::string(name) + ".ttf"));
    std::filesystem::create_symlink("/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc",
                                    folder / "fonts" / "Han.otf");
    // Stands first in the "Noto text" entry below, so texts can only be laid out if an unreadable
    // font is passed over.
    std::ofstream(folder / "fonts" / "Damaged.ttf") << "no font";
    // Each line holds a family, a face and then its font files. Arabic and Han belong to another
    // family than the text font, which makes the layout look beyond its own entry for them.
    std::ofstream(folder / "fonts" / "fonts.txt")
        << "Noto text Damaged Latin Thai\nNoto title Latin\nOther text Arabic Han\n";
    // Words for the line breaker to keep whole; the tests by language expect both of them
    // unbroken.
    std::ofstream(folder / "fonts" / "words.txt") << "th_TH ดาเมจ\nja_JP ください\n";
    return folder;
  }();
  DeviceSettings settings;
  // Nothing is drawn here, so the tests need no graphics device.
  settings.backEnd = BackEnd::Null;
  settings.contentFolder = folder;
  device().open(settings);
}

// Opens the device before it looks up the font, because the font list comes from the content
// folder. The settings are a member and thus start afresh in each test, so tests may change them
// freely.
struct TextLayoutTest : testing::Test {
  TextLayoutTest() {
    openFonts();
    settings.font = findFont("text");
    settings.size = 20;
  }
  // Returns the text with "|" between its lines and "$" for newlines.
  std::string lines(std::u16string_view text, float width) {
    settings.width = width;
    // The layout takes UTF-8, but its line ranges are applied to the UTF-16 text here, so first
    // and length count UTF-16 units. A newline belongs to the line that it ends.
    std::string utf8, result;
    for (const char16_t c : text) utf8 += encoded(c);
    for (const TextLine& line : layout(utf8, settings)->lines) {
      result += result.empty() ? "" : "|";
      for (const char16_t c : text.substr(line.first, line.length)) result += c == '\n' ? "$" : encoded(c);
    }
    return result;
  }
  // Encodes one UTF-16 unit as one to three bytes, so it suits characters up to U+FFFF that need
  // no surrogates. For example, U+0E01 becomes E0 B8 81.
  static std::string encoded(char16_t c) {
    if (c < 0x80) return {static_cast<char>(c)};
    if (c < 0x800) return {static_cast<char>(0xC0 | c >> 6), static_cast<char>(0x80 | (c & 63))};
    return {static_cast<char>(0xE0 | c >> 12), static_cast<char>(0x80 | (c >> 6 & 63)),
            static_cast<char>(0x80 | (c & 63))};
  }

  TextSettings settings;
};

TEST_F(TextLayoutTest, BreaksLinesByScriptRules) {
  // Centred lines are balanced, which would move the breaks. Left alignment fills each line as far
  // as it goes.
  settings.align = Align::Left;
  EXPECT_EQ(lines(u"wake up, sleepy town", 100), "wake up, |sleepy |town");
  // Width 0 sets no limit, so only newlines break. The last one opens an empty fourth line.
  EXPECT_EQ(lines(u"one\n\ntwo\n", 0), "one$|$|two$|");
  EXPECT_EQ(lines(u"Donaudampfschiff", 70), "Donau|dampf|schiff") << "a word wider than the box breaks anywhere";
  EXPECT_EQ(lines(u"要离开战斗吗?捡到的金币都归你。", 100), "要离开战斗|吗?捡到的|金币都归|你。")
      << "a mark never begins a line";
  EXPECT_EQ(lines(u"คุณต้องการออกจากการต่อสู้", 110), "คุณต้องการ|ออกจากการ|ต่อสู้")
      << "breaks between words, although Thai has no spaces";
  EXPECT_EQ(lines(u"a check-in", 95), "a |check-in") << "no break before a short suffix";
  EXPECT_EQ(lines(u"", 100), "");
  settings.wrap = false;
  EXPECT_EQ(lines(u"wake up, sleepy town", 100), "wake up, sleepy town");
}

TEST_F(TextLayoutTest, BreaksLinesByLanguageRules) {
  settings.align = Align::Left;
  const struct {
    const char* language;
    std::u16string_view text;
    float width;
    const char* lines;
  } cases[] = {
      {"zh_CN", u"要离开战斗吗?捡到的金币都归你。", 100,
       "要离开战斗|吗?捡到的|金币都|归你。"}, // no line has a single letter
      {"ko_KR", u"탄창이 비면 종이 울린다", 90, "탄창이 |비면 종이 |울린다"},
      {"ja_JP", u"端末の空き容量を増やしてください。", 125, "端末の空き|容量を|増やして|ください。"},
      {"th_TH", u"เพิ่มดาเมจกระสุน", 75, "เพิ่ม|ดาเมจ|กระสุน"},
  };
  for (const auto& one : cases) {
    // The settings keep a pointer, so the language must outlive the layout call.
    settings.language = &language(one.language);
    EXPECT_EQ(lines(one.text, one.width), one.lines) << one.language;
  }
}

TEST_F(TextLayoutTest, UsesGlyphVariantsOfTheLanguage) {
  // Both languages use the same character and font file; only the glyph chosen for it differs. An
  // empty layout would throw at at(0) instead of reading past the end.
  const auto glyphOf = [&](const char* name) {
    settings.language = &language(name);
    return layout("骨", settings)->glyphs.at(0).id;
  };
  EXPECT_NE(glyphOf("zh_CN"), glyphOf("zh_TW"));
  EXPECT_NE(glyphOf("zh_CN"), glyphOf("ja_JP"));
}

TEST_F(TextLayoutTest, ShrinksTextToFitHeight) {
  settings.size = 40;
  settings.width = 200;
  settings.height = 100;
  const auto text = layout("wake up, sleepy little town", settings);
  EXPECT_LT(text->size, 40);
  EXPECT_LE(text->height, 100.1f);
  // A text that fits keeps its full size.
  EXPECT_EQ(layout("wake up", settings)->size, 40);
  const auto word = layout("Donaudampfschifffahrtsgesellschaft", settings);
  // Shrinking stops here although the word is still too wide, so it has to be split.
  EXPECT_EQ(word->size, 24) << "never unreadable";
  EXPECT_TRUE(word->hasSplitWord);
}

TEST_F(TextLayoutTest, LinesNeverOverlap) {
  settings.spacing = 0.5f;
  const auto text = layout("Åg\nÅg", settings);
  // With half the spacing the rings of the second line would run into the first. The layout keeps
  // the baselines further apart than the font size of 20 instead.
  EXPECT_GT(text->lines[1].baseline - text->lines[0].baseline, settings.size);
}

TEST_F(TextLayoutTest, BalancesCentredLines) {
  // Filling the first line would leave "Go on?" alone on the second, as the left-aligned case
  // below shows.
  EXPECT_EQ(lines(u"You were in the middle of a fight. Go on?", 360), "You were in the middle |of a fight. Go on?");
  settings.align = Align::Left;
  EXPECT_EQ(lines(u"You were in the middle of a fight. Go on?", 360), "You were in the middle of a fight. |Go on?");
}

TEST_F(TextLayoutTest, TagsChangeStyleAndCountInIndices) {
  const auto plain = layout("hit", settings);
  const auto tagged = layout("<color=#02FF00>h</color><size=40>i</size><b>t</b>", settings);
  ASSERT_EQ(tagged->glyphs.size(), 3u);
  // The tag gives red, green and blue; the stored value has alpha on top, then blue, green and
  // red: 02, FF, 00 becomes FF 00 FF 02. A color of 0 marks a glyph without its own color.
  EXPECT_EQ(tagged->glyphs[0].color, 0xFF00FF02u);
  EXPECT_EQ(tagged->glyphs[1].color, 0u);
  EXPECT_EQ(tagged->glyphs[1].size, 40);
  // Tags take no width, but they count in the line ranges, so the cut-out lines still contain
  // them.
  EXPECT_EQ(lines(u"<b>wake</b> <i>up</i>", 60), "<b>wake</b> |<i>up</i>");
  EXPECT_GT(tagged->width, plain->width);
  // Spaces make no glyphs: 1 for the a, 4 for <b2>, and one each for &, 1, < and 2.
  EXPECT_EQ(layout("a <b2> & 1 < 2", settings)->glyphs.size(), 9u) << "anything else is plain text";
  settings.rich = false;
  EXPECT_EQ(layout("<b>", settings)->glyphs.size(), 3u);
}

TEST_F(TextLayoutTest, BestFitChoosesLargestFittingSize) {
  settings.bestMin = 10;
  settings.bestMax = 40;
  settings.width = 200;
  settings.height = 60;
  const std::string text = "Möchtest du den Kampf wirklich verlassen?";
  const auto best = layout(text, settings);
  EXPECT_GT(best->size, 10);
  EXPECT_LT(best->size, 40);
  EXPECT_LE(best->height, 60.1f);
  EXPECT_LE(best->width, 200.1f);
  // Equal limits force a single size. One above the best must overflow the box, which proves that
  // the search didn't stop too early.
  settings.bestMin = settings.bestMax = best->size + 1;
  EXPECT_GT(layout(text, settings)->inkHeight, 60.1f);
  EXPECT_EQ(layout(text + text + text + text + text, settings)->size, best->size + 1) << "never below the least size";
}

TEST_F(TextLayoutTest, MissingGlyphsComeFromOtherFonts) {
  const auto mixed = layout("a要ก\U0001F9FF", settings);
  ASSERT_EQ(mixed->glyphs.size(), 4u);
  EXPECT_NE(mixed->glyphs[1].file, mixed->glyphs[0].file);
  EXPECT_NE(mixed->glyphs[2].file, mixed->glyphs[1].file);
  EXPECT_EQ(mixed->glyphs[3].file, 0xFFFF) << "no font has the character, so a box is drawn";
  EXPECT_EQ(inFamily(findFont("title"), "Other")->face, "text") << "the first face of a family without a \"title\"";
}

TEST_F(TextLayoutTest, JoinsArabicLettersInGivenOrder) {
  // Four letters become three characters, still in reading order.
  EXPECT_EQ(arabicForms("سلام"), "ﺳﻼﻡ") << "joined, with the ligature for lam and alef";
  EXPECT_EQ(arabicForms("LV. 5"), "LV. 5");
  // ArabicHelper puts letters into visual order, so the mark comes before its letter.
  const auto marked = layout("ﺎًﻘﺣ", settings);
  ASSERT_EQ(marked->glyphs.size(), 4u);
  // The pen moves right through the glyphs as given; reversing text that is already in visual
  // order would spoil it.
  EXPECT_LT(marked->glyphs[0].pen.x, marked->glyphs[3].pen.x);
  const auto bare = layout("ﺎﻘﺣ", settings);
  EXPECT_FLOAT_EQ(marked->width, bare->width) << "marks have no width";
}

TEST_F(TextLayoutTest, LabelsLayOutAgainOnlyAfterChanges) {
  // Counts how often the label lays out its text, while textCounters() counts the layouts really
  // computed. The two differ when a result comes from the cache.
  struct Counting : Label {
    int layoutCount = 0;
    void beforeLayout() override { ++layoutCount; }
  };
  const Node node = makeNode("label", ui);
  node.addRect();
  node.setSize({300, 100});
  const Ref<Counting> label = node.add<Counting>();
  label->setFont(settings.font);
  label->setText("steady");
  Loop::step(0.01f);
  const TextCounters before = textCounters();
  for (int i = 0; i < 3; ++i) Loop::step(0.01f);
  EXPECT_EQ(textCounters().layouts, before.layouts);
  EXPECT_EQ(label->layoutCount, 1);
  node.setSize({200, 100});
  // Lays out at once instead of waiting for the next frame.
  label->layout();
  EXPECT_EQ(label->layoutCount, 2);
  label->setText("steady"); // unchanged text
  label->layout();
  EXPECT_EQ(label->layoutCount, 2);
  const uint64_t made = textCounters().layouts;
  node.setSize({300, 100});
  label->layout();
  EXPECT_EQ(textCounters().layouts, made) << "the earlier layout is cached";
  node.destroy();
  Loop::step(0);
}

} // namespace
