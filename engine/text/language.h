// Rules that depend on the language of a text: the glyphs of letters that several languages share, and where lines may
// break.
//
// Line breaks follow the rules and dictionaries of the ICU library. fonts/words.txt in the content folder adds words
// that these dictionaries lack: one line per language, first its name, then the words.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct hb_language_impl_t;
struct UBreakIterator;

namespace engine {

struct Language {
  std::string name; // "zh_TW"
  const hb_language_impl_t* hbLanguage = nullptr;
  UBreakIterator* lineBreaker = nullptr; // opened on first use
  std::vector<std::u16string> words;
};

// Returns a language by its name, English for an empty name. Languages are never destroyed.
Language& language(std::string_view name);

enum class Break : uint8_t { None, Allowed, Forced };
// Returns in `breaks` whether a line may or must break before each UTF-16 unit, and at the end of the text.
void findBreaks(Language& language, std::u16string_view text, std::vector<Break>& breaks);

} // namespace engine
