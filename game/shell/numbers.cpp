/*
 * Turns numbers into text for the player's language, with decimal separators, percent position and
 * unit names taken from ICU. Digits are first written with a plain '.', then trailing zeros are
 * cut, and only then is the '.' replaced by the local separator. This order matters, because the
 * earlier steps look for '.'. CurrentSymbols supplies the symbols and loads them once for each
 * language.
 */
#include "game/shell/numbers.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "game/shell/time_utils.h"
#include "game/shell/x_game_setting.h"

#include <unicode/dcfmtsym.h>
#include <unicode/numberformatter.h>

#include <cmath>
#include <map>

using namespace engine;

namespace {

constexpr float kTenThousand = 1e4f;

std::string toUtf8(const icu::UnicodeString& text) {
  std::string bytes;
  text.toUTF8String(bytes);
  return bytes;
}

// Returns the units for abbreviated numbers. Languages that write 10,000 as "1万" use powers of ten thousand; all
// others use T, B, M and K.
std::vector<Numbers::Symbols::Unit> unitsOf(const icu::number::LocalizedNumberFormatter& formatter) {
  const auto brief = formatter.notation(icu::number::Notation::compactShort());
  std::vector<Numbers::Symbols::Unit> units;
  // Formats 1 of each size and takes what follows the "1" as the unit. In Chinese, 10,000 gives
  // "1万", whose second character is above 0x3000, so "万" is kept. In English, the first probe
  // gives "1T" and already selects the T, B, M, K list. A failed format gives a text that is too
  // short and ends there too.
  for (const float size : {1e12f, 1e8f, kTenThousand}) {
    UErrorCode error = U_ZERO_ERROR;
    const icu::UnicodeString text = brief.formatDouble(size, error).toString(error);
    if (text.length() < 2 || text[0] != '1' || text[1] < 0x3000)
      return {{1e12f, "T"}, {1e9f, "B"}, {1e6f, "M"}, {1e3f, "K"}};
    units.push_back({size, toUtf8(text.tempSubString(1))});
  }
  return units;
}

Numbers::Symbols loadSymbols(const std::string& language) {
  // Forces the digits 0 to 9. With a language's own digits, the comparison with '1' in unitsOf
  // would fail, and the separator might not suit the digits that toFixed writes.
  const icu::Locale locale((language + "@numbers=latn").c_str());
  UErrorCode error = U_ZERO_ERROR;
  const icu::DecimalFormatSymbols symbols(locale, error);
  const auto formatter = icu::number::NumberFormatter::withLocale(locale);
  // Formats 1% only to see on which side the sign lands: "%1" in Turkish, "1%" in English.
  const icu::UnicodeString percent = formatter.unit(icu::NoUnit::percent()).formatInt(1, error).toString(error);
  return {.point = toUtf8(symbols.getConstSymbol(icu::DecimalFormatSymbols::kDecimalSeparatorSymbol)),
          .percentFirst = percent.startsWith("%") != 0,
          .units = unitsOf(formatter)};
}

std::string withoutTrailingZeros(std::string text) {
  // Without this check, "100" would shrink to "1". With a point, "12.50" becomes "12.5", and
  // "3.00" becomes "3." and then "3".
  if (text.find('.') == text.npos) return text;
  while (text.ends_with('0')) text.pop_back();
  if (text.ends_with('.')) text.pop_back();
  return text;
}

std::string withLocalPoint(std::string text) {
  const std::size_t point = text.find('.');
  return point == text.npos ? text : text.replace(point, 1, Numbers::CurrentSymbols().point);
}

} // namespace

// Caches the symbols of each language, because texts change in each frame of a battle.
const Numbers::Symbols& Numbers::CurrentSymbols() {
  static std::map<std::string, Symbols> cache;
  // The entry used last, so the map is searched only after the language has changed. Map entries
  // don't move when others are added, and none are erased, which keeps this pointer and the
  // returned references valid.
  static const std::pair<const std::string, Symbols>* last = nullptr;
  if (!last || last->first != XGameSetting::LanguageBranch) {
    auto it = cache.find(XGameSetting::LanguageBranch);
    if (it == cache.end())
      it = cache.emplace(XGameSetting::LanguageBranch, loadSymbols(XGameSetting::LanguageBranch)).first;
    last = &*it;
  }
  return last->second;
}

std::string Numbers::formatTime(int64_t seconds) { return TimeUtils::FormatTime(seconds, "mm:ss"); }

std::string Numbers::withPercentSign(std::string number) {
  if (!CurrentSymbols().percentFirst) return number + "%";
  // The percent sign goes between the plus or minus and the digits: "+25" becomes "+%25".
  const std::size_t digits = number.find_first_not_of("+-");
  return number.insert(digits == number.npos ? 0 : digits, "%");
}

std::string Numbers::toPercent(float fraction, bool addPlusMark) {
  // Halves go to the even neighbour, so 0.125 gives 12%. Zero also gets the plus mark.
  return withPercentSign((addPlusMark && fraction >= 0 ? "+" : "") + toText(toInt(roundEven(fraction * 100))));
}

std::string Numbers::formatFloat(float num) { return withLocalPoint(withoutTrailingZeros(engine::toFixed(num, 2))); }
std::string Numbers::toFixed(double num, int digits) { return withLocalPoint(engine::toFixed(num, digits)); }

// Abbreviates numbers from 10,000 on, with two decimals below a hundred units and one above: 12.35K, 123.5K.
std::string Numbers::doTransNumTo_K_M(float num) {
  // Smaller numbers stay in full although K starts at 1,000. The first unit that fits is the
  // largest: 250,000 is 250K, with one decimal since it's at least 100 units, but 25万 in Chinese.
  if (num >= kTenThousand)
    for (const auto& [size, name] : CurrentSymbols().units)
      if (num >= size)
        return withLocalPoint(withoutTrailingZeros(engine::toFixed(num / size, num >= size * 100 ? 1 : 2))) + name;
  // Rounds down, also below zero: 9999.9 gives 9999, and -0.5 gives -1.
  return toText(toInt(std::floor(num)));
}
