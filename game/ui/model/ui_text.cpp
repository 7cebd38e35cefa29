#include "game/ui/model/ui_text.h"

#include "engine/base/codecs.h"
#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/text/language.h"
#include "game/shell/g.h"
#include "game/shell/game_init.h"
#include "game/shell/x_game_setting.h"
#include "game/ui/formats/arabic_helper.h"

#include <algorithm>

using namespace engine;

KIND("text", UIText)

namespace {

constexpr std::string_view kArabic = "ar_AE", kNumberFont = "Jersey10";

// Returns whether all letters of a language are equally wide. Texts in such a language keep the font size that fits
// their first content, so that the size doesn't jump. Only a longer content may still shrink it.
bool keepsFittedSize(std::string_view languageId) {
  return languageId == "zh_CN" || languageId == "zh_TW" || languageId == "ja_JP" || languageId == "ko_KR";
}

bool hasCjkLetter(std::string_view text) {
  return std::ranges::any_of(toUtf16(text), [](char16_t c) {
    return (c >= 0x4E00 && c <= 0x9FFF) || (c >= 0x3040 && c <= 0x30FF) || (c >= 0xAC00 && c <= 0xD7AF);
  });
}

Align mirrored(Align align, bool arabic) {
  const int column = static_cast<int>(align) % 3, row = static_cast<int>(align) / 3;
  return column == (arabic ? 0 : 2) ? static_cast<Align>(row * 3 + (arabic ? 2 : 0)) : align;
}

} // namespace

// ---- fonts

void UIText::copied(const Component& from) {
  Label::copied(from);
  sourceText_ = labelText_ = text();
  wraps_ = wraps();
}

void UIText::attached() {
  setLanguage(&language(XGameSetting::LanguageBranch));
  if (!GameInit::Inited || banTrans) return; // the tables are not loaded yet, or this text must not be translated
  if (!sourceText_.empty()) setText(G::R(sourceText_));
  if (font() && font()->family == kNumberFont) return;
  useFont(XGameSetting::LanguageBranch);
  if (font() && font()->family == kNumberFont) { // letters of this font are small
    const auto larger = [](float size) { return static_cast<float>(toInt(size * 1.3f)); };
    setSize(larger(size()));
    setBestFit(larger(bestMin()), larger(bestMax()));
    setSpacing(0.75f);
  }
  if (XGameSetting::LanguageBranch == kArabic) SetArabicAlign(true);
}

// Switches to the font family of a language, but keeps the face, for example that of titles. Each family has the same
// faces.
void UIText::useFont(std::string_view languageId) {
  if (const Font* language = GameInit::GetFontByLanguage(languageId))
    setFont(inFamily(font() ? font() : engine::findFont("text"), language->family));
}

void UIText::SetLanguageFont(std::string_view languageId) {
  setLanguage(&language(languageId));
  useFont(languageId);
  useArabic |= languageId == kArabic;
  showSource();
}

void UIText::SetArabicAlign(bool arabic) {
  if (!banArabicAlign) setAlign(mirrored(align(), arabic));
}

// ---- text

void UIText::setText(std::string_view text) {
  adoptLabelText();
  std::string source = replaced(text, "\\n", "\n");
  if (source == sourceText_) return;
  sourceText_ = std::move(source);
  showSource();
}

// Sets the text in reading order. Right-to-left text is reordered later, when the line width is known.
void UIText::showSource() {
  setWrap(wraps_);
  Label::setText(sourceText_);
  labelText_ = sourceText_;
}

// Adopts text that other code has set through the base class Label.
void UIText::adoptLabelText() {
  if (text() != labelText_) sourceText_ = labelText_ = text();
}

bool UIText::isRightToLeft() const {
  return (useArabic || XGameSetting::LanguageBranch == kArabic) && ArabicHelper::HasArabicChar(sourceText_);
}

void UIText::beforeLayout() {
  adoptLabelText();
  if (isRightToLeft()) {
    labelText_ = reorderedLines(settings());
    setWrap(false); // the lines are already broken
    Label::setText(labelText_);
  } else if (hasBestFit() && node.height() > 100 && (banTrans || keepsFittedSize(XGameSetting::LanguageBranch)) &&
             hasCjkLetter(text())) {
    if (templateMaxSize_ > 0) return;
    templateMaxSize_ = bestMax();
    setBestFit(bestMin(), engine::layout(text(), settings())->size);
  }
}

std::string UIText::reorderedLines(TextSettings layoutSettings) const {
  layoutSettings.wrap = wraps_;
  layoutSettings.size = engine::layout(ArabicHelper::Convert(sourceText_), layoutSettings)->size;
  layoutSettings.height = layoutSettings.bestMin = layoutSettings.bestMax = 0;
  std::string lines;
  for (const std::string_view piece : split(sourceText_, '\n')) {
    if (piece.data() != sourceText_.data()) lines += '\n';
    if (ArabicHelper::HasArabicChar(piece)) {
      const std::string shaped = ArabicHelper::Convert(piece);
      std::vector<int> lengths;
      for (const TextLine& line : engine::layout(shaped, layoutSettings)->lines) lengths.push_back(line.length);
      lines += ArabicHelper::Reverse(shaped, lengths);
    } else {
      lines += piece;
    }
  }
  return lines;
}

void UIText::attributesSet() {
  if (size() < kMinReadableSize || (hasBestFit() && bestMin() < kMinReadableSize))
    templateError("text size below 24 is unreadable, use 24 or more");
}

std::optional<vec2> UIText::preferredSize(float width) {
  adoptLabelText();
  if (!isRightToLeft()) return Label::preferredSize(width);
  TextSettings layoutSettings = settings();
  layoutSettings.width = width;
  layoutSettings.height = 0;
  const std::string lines = reorderedLines(layoutSettings);
  layoutSettings.wrap = false;
  return measure(lines, layoutSettings, width);
}
