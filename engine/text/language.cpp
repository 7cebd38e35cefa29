#include "engine/text/language.h"

#include "engine/base/codecs.h"
#include "engine/base/files.h"
#include "engine/base/text.h"
#include "engine/device/device.h"

#include <hb.h>
#include <unicode/ubrk.h>
#include <unicode/uchar.h>

#include <algorithm>
#include <memory>

namespace engine {

namespace {

bool isSpace(char16_t letter) { return letter == ' ' || letter == 0x3000 || letter == '\t'; }
bool isWordCharacter(char16_t letter) { return u_isalnum(letter) || u_getCombiningClass(letter) > 0; }
bool isMark(char16_t letter) { return (U_GET_GC_MASK(letter) & U_GC_M_MASK) != 0; }

std::vector<std::u16string> readCustomWords(std::string_view language) {
  std::vector<std::u16string> result;
  const FileRead read = readFile((device().contentFolder / "fonts" / "words.txt").string());
  for (const std::string_view line : split(read.bytes, '\n')) {
    const std::vector<std::string_view> parts = words(line);
    if (parts.empty() || parts[0] != language) continue;
    for (std::size_t i = 1; i < parts.size(); ++i) result.push_back(toUtf16(parts[i]));
  }
  // Sorted by length, longest first, because a word may contain a shorter one.
  std::ranges::sort(result, std::greater(), &std::u16string::size);
  return result;
}

// Calls found(position, length) for each custom word in the text.
template<class Found> void forEachCustomWord(const Language& language, std::u16string_view text, Found found) {
  for (std::size_t i = 0; i < text.size();) {
    std::size_t length = 0;
    if (text[i] > 0x7F)
      for (const std::u16string& word : language.words)
        if (text.substr(i).starts_with(word) && (i + word.size() == text.size() || !isMark(text[i + word.size()]))) {
          length = word.size();
          break;
        }
    if (length > 0) found(i, length);
    i += std::max<std::size_t>(length, 1);
  }
}

// For Japanese. The dictionary cuts off single letters, such as the counter behind a number or the polite prefix of a
// noun. Removes the breaks on both sides of such a letter. If the letter begins a word, as a prefix does, removes only
// the break behind it.
void joinSingleLetters(std::u16string_view text, std::vector<Break>& breaks) {
  constexpr std::u16string_view kPolitePrefixes = u"おご";
  const auto isHiragana = [](char16_t c) { return c >= 0x3041 && c <= 0x309F; };
  const auto beginsWord = [&](std::size_t at) {
    return kPolitePrefixes.find(text[at]) != kPolitePrefixes.npos ||
           (at > 0 && isHiragana(text[at - 1]) && !isHiragana(text[at]));
  };
  static std::vector<std::size_t> joined;
  joined.clear();
  for (std::size_t begin = 0, end = 1; end <= text.size(); ++end) {
    if (end < text.size() && breaks[end] == Break::None) continue;
    const std::u16string_view piece = text.substr(begin, end - begin);
    if (std::ranges::count_if(piece, [](char16_t c) { return u_isalpha(c) != 0; }) == 1) {
      if (!beginsWord(begin)) joined.push_back(begin);
      joined.push_back(end);
    }
    begin = end;
  }
  for (const std::size_t at : joined)
    if (at > 0 && at < text.size() && isWordCharacter(text[at - 1]) && isWordCharacter(text[at]))
      breaks[at] = Break::None;
}

// Keeps short suffixes on the line: no break before the "in" of "Check-in".
void keepShortSuffixes(std::u16string_view text, std::vector<Break>& breaks) {
  constexpr std::size_t kShort = 3;
  for (std::size_t at = 2; at < text.size(); ++at) {
    if (text[at - 1] != '-' || !isWordCharacter(text[at - 2])) continue;
    std::size_t end = at;
    while (end < text.size() && isWordCharacter(text[end])) ++end;
    if (end - at <= kShort) breaks[at] = Break::None;
  }
}

// Keeps at least two letters on the last line of a paragraph.
void keepLastLetters(std::u16string_view text, std::vector<Break>& breaks) {
  for (std::size_t end = text.size(), begin; end > 0; end = begin > 0 ? begin - 1 : 0) {
    const std::size_t before = text.substr(0, end).rfind(u'\n');
    begin = before == text.npos ? 0 : before + 1;
    std::size_t letters = 0;
    for (std::size_t at = end; at-- > begin && letters < 2;) {
      letters += isWordCharacter(text[at]) ? 1 : 0;
      if (letters < 2 && end - begin > 3) breaks[at] = Break::None;
    }
  }
}

} // namespace

Language& language(std::string_view name) {
  static auto& languages = *new std::vector<std::unique_ptr<Language>>;
  if (name.empty()) name = "en_US";
  for (const auto& known : languages)
    if (known->name == name) return *known;
  languages.push_back(std::make_unique<Language>());
  Language& created = *languages.back();
  created.name = name;
  created.hbLanguage = hb_language_from_string(created.name.data(), static_cast<int>(name.size()));
  created.words = readCustomWords(name);
  return created;
}

void findBreaks(Language& language, std::u16string_view text, std::vector<Break>& breaks) {
  breaks.assign(text.size() + 1, Break::None);
  const std::string_view languageCode = std::string_view(language.name).substr(0, 2);
  UErrorCode error = U_ZERO_ERROR;
  if (!language.lineBreaker) {
    const std::string rules = languageCode == "ja" ? "ja@lw=phrase" : language.name;
    language.lineBreaker = ubrk_open(UBRK_LINE, rules.c_str(), nullptr, 0, &error);
  }
  // Replaces custom words with katakana letters. The dictionary treats these as one foreign word, so it finds the right
  // words around them.
  static std::u16string masked;
  masked = text;
  if (!language.words.empty())
    forEachCustomWord(language, text,
                      [&](std::size_t at, std::size_t length) { masked.replace(at, length, length, u'ア'); });
  ubrk_setText(language.lineBreaker, masked.data(), static_cast<int32_t>(masked.size()), &error);
  if (U_FAILURE(error)) return;
  for (int32_t at = ubrk_next(language.lineBreaker); at != UBRK_DONE; at = ubrk_next(language.lineBreaker))
    breaks[at] = Break::Allowed;
  if (!language.words.empty())
    forEachCustomWord(language, text, [&, last = std::size_t{0}](std::size_t at, std::size_t length) mutable {
      if (at > 0 && at == last) breaks[at] = Break::Allowed; // two custom words in a row
      last = at + length;
      std::fill_n(breaks.begin() + static_cast<std::ptrdiff_t>(at) + 1, length - 1, Break::None);
    });

  if (languageCode == "ko")
    for (std::size_t at = 1; at < text.size(); ++at)
      if (!isSpace(text[at - 1])) breaks[at] = Break::None;
  keepShortSuffixes(text, breaks);
  if (languageCode == "ja") joinSingleLetters(text, breaks);
  if (languageCode == "ja" || languageCode == "zh") keepLastLetters(text, breaks);
  for (std::size_t i = 0; i < text.size(); ++i)
    if (text[i] == '\n') breaks[i + 1] = Break::Forced;
}

} // namespace engine
