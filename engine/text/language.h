// What the language of a text decides about it: the shapes of letters that several languages share, and where its lines
// may break.
//
// Breaks follow the language's rules and dictionary. Words that the dictionary doesn't know are named beside the fonts,
// in fonts/words.txt: a line for each language, first its name, then the words.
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

// Languages live as long as the program. English for an empty name.
Language& language(std::string_view name);

enum class Break : uint8_t { None, Allowed, Forced };
// What may happen before each unit of the text, and at its end.
void findBreaks(Language& language, std::u16string_view text, std::vector<Break>& breaks);

} // namespace engine
