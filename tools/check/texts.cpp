// Checks texts: each text id has a row, with translations to all offered languages, and the fonts have all characters.
#include "engine/base/codecs.h"
#include "engine/base/text.h"
#include "engine/scene/template.h"
#include "engine/text/font_files.h"
#include "engine/text/label.h"
#include "game/shell/battle_tables.h"
#include "game/ui/model/ui_text.h"
#include "tools/check/literals.h"
#include "tools/check/meanings.h"
#include "tools/check/problems.h"
#include "tools/check/rules.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <functional>
#include <map>
#include <set>

using namespace engine;

namespace check {

namespace {

// Returns the placeholders and tags of a text, sorted: "{0}", "<color=#02FF00>", "</color>".
std::vector<std::string> markupOf(std::string_view text) {
  // Marks are compared as whole strings, so a tag with another color counts as different.
  std::vector<std::string> markup;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char end = text[i] == '{' ? '}' : text[i] == '<' ? '>' : '\0';
    // A bracket that is never closed is plain text. The loop goes on right after the opening
    // bracket, so a placeholder inside a tag is also found: "<size={0}>" gives both "<size={0}>"
    // and "{0}".
    if (const std::size_t last = end ? text.find(end, i) : std::string_view::npos; last != std::string_view::npos)
      markup.emplace_back(text.substr(i, last - i + 1));
  }
  // Translations may need another word order. Sorting makes "{0} of {1}" equal to "{1}: {0}",
  // while a mark that is missing or repeated still differs.
  std::ranges::sort(markup);
  return markup;
}

void checkRow(const LanguageDeploy& row, const std::set<std::string_view>& offeredLanguages) {
  forEachField(row, [&](std::string_view language, const std::string& text) {
    // LocID is the text id and not a language. It serves below as the model for the markup of each
    // translation.
    if (language == "LocID") return;
    // Only offered languages need a text. The markup check below also covers texts in other
    // languages, if they have one.
    if (offeredLanguages.contains(language)) require(!text.empty(), row, language, "the text is missing");
    if (!text.empty())
      require(markupOf(text) == markupOf(row.LocID), row, language,
              "its placeholders and tags differ from the text id");
  });
}

void checkGlyphs(const LanguageTypeDeploy& language) {
  const Font* textFont = findFont(language.font);
  if (!textFont) return addProblem(language, "font", "there is no such font");
  // Collects the characters already reported for this language, so each appears once, with the
  // first row that uses it.
  std::set<char16_t> missingCharacters;
  for (const LanguageDeploy& row : LanguageDeploy::GetTable())
    forEachField(row, [&](std::string_view branch, const std::string& text) {
      // A row has one field per language, and only the field of this language is drawn with this
      // font.
      if (branch != language.branch) return;
      for (const char16_t letter : toUtf16(text))
        if (letter > ' ' && FontFiles::fileFor(*textFont, letter) == FontFiles::kBox &&
            missingCharacters.insert(letter).second) {
          // Holds "U+" with four hex digits and the final zero, seven bytes in all. A char16_t
          // never needs more digits.
          char code[8];
          std::snprintf(code, sizeof code, "U+%04X", static_cast<unsigned>(letter));
          addProblem(row, branch, formatText("no font has the letter {0}", std::string_view(code)));
        }
    });
}

// Returns the code up to the innermost open parenthesis. The result ends with the name of the function that is called.
std::string_view callAround(std::string_view code) {
  // Counts the parentheses that were closed to the right of the current position. For
  // "SetTips(name(id), " the scan meets ")" and then its "(", which cancel out, and stops at the
  // next "(", returning "SetTips".
  int inner = 0;
  for (std::size_t i = code.size(); i-- > 0;)
    if (code[i] == ')') ++inner;
    else if (code[i] == '(' && inner-- == 0) return code.substr(0, i);
  // No parenthesis is open, so the code is not inside a call.
  return {};
}

// Returns whether players see the literal that follows `code`, directly or as a format string.
bool isShown(std::string_view code) {
  // These are endings of names, so that calls through an object or a namespace match too.
  constexpr std::array displayFunctions{
      "etText", "SetTips", "Tips::Show", "Dialog::Show", "PlayerPrompts::Ask", "PlayerPrompts::ShowMessage"};
  // Steps out of formatText to the function that receives its result: "label->SetText(formatText("
  // first gives "label->SetText(formatText", then "label->SetText", which ends with "etText".
  std::string_view call = callAround(code);
  while (call.ends_with("formatText")) call = callAround(call);
  return std::ranges::any_of(displayFunctions, [&](std::string_view name) { return call.ends_with(name); });
}

// Returns whether the text needs a translation. Numbers, placeholders, tags and amounts such as "x3" don't.
bool hasWords(std::string text) {
  // Tag names such as "color" contain letters, so marks have to go before the search for words.
  for (const std::string& mark : markupOf(text)) text = replaced(text, mark, "");
  const std::string latin = toLowerAscii(text);
  // "X10" and "x{0}", which is just "x" by now, are amounts. "xp" contains another letter and
  // counts as a word.
  const bool isMultiplier = latin.starts_with('x') && latin.find_first_not_of("x0123456789") == latin.npos;
  const auto isLetter = [](char c) { return c >= 'a' && c <= 'z'; };
  return isChinese(text) || (!isMultiplier && std::ranges::any_of(latin, isLetter));
}

// Windows for developers are in English only.
bool isForDevelopers(std::string_view location) {
  // The entries cover both names of source files and names of templates, because callers pass
  // either as the location.
  constexpr std::array developerFiles{"ui_gm", "ui_debug_skills", "ui_gallery", "debug_gui",
                                      "UIGm",  "UIDebug",         "UIGallery"};
  return std::ranges::any_of(developerFiles, [&](const char* tool) { return location.find(tool) != location.npos; });
}

// Visits all labels of a template. Their texts are text ids.
void eachLabel(Node node, const std::function<void(const Label&)>& visit) {
  if (const Ref<Label> label = node.get<Label>()) visit(*label);
  for (Node child = node.firstChild(); child; child = child.next()) eachLabel(child, visit);
}

} // namespace

void checkTexts(const Sheets& sheets, const std::filesystem::path& sources) {
  // These two are required even if LanguageTypeDeploy has no row for them. The set holds views of
  // the branch names, so the table must not change while it is in use.
  std::set<std::string_view> offeredLanguages{"zh_CN", "en_US"};
  for (const LanguageTypeDeploy& row : LanguageTypeDeploy::GetTable()) {
    // A lookup by branch finds a single row. If two rows share a branch, the one that isn't found
    // is reported.
    require(LanguageTypeDeploy::GetDeployByBranch(row.branch) == &row, row, "branch", "duplicate value");
    offeredLanguages.insert(row.branch);
  }
  for (const LanguageDeploy& row : LanguageDeploy::GetTable()) checkRow(row, offeredLanguages);

  const auto textExists = [](std::string_view id) { return LanguageDeploy::GetDeploy(id) != nullptr; };
  eachMeaning(sheets, [&](std::string_view table, const Line& line, const Cell& cell, const CellMeaning& meaning) {
    if (meaning.kind == MeaningKind::Text && !cell.text.empty() && !textExists(cell.text))
      addProblem(table, line.key, cell.column, "Language.tab has no row for " + std::string(cell.text));
  });
  for (const Literal& literal : literalsIn(sources)) {
    // Log messages may be Chinese without being text ids. The words are searched in the whole
    // statement, not just in the name of the called function.
    const bool isForLog = std::ranges::any_of(std::array{"Log", "log(", "Report(", "problems."}, [&](const char* word) {
      return literal.statement.find(word) != std::string::npos;
    });
    if (isChinese(literal.text) && !isForLog && !textExists(literal.text))
      problems.push_back(formatText("{0}: Language.tab has no row for {1}", literal.location, literal.text));
    // Such a literal goes straight to the screen, so a row in the table wouldn't help. This is why
    // textExists isn't asked here.
    if (isShown(literal.statement) && hasWords(literal.text) && !isForDevelopers(literal.location))
      problems.push_back(formatText("{0}: {1} is not translated", literal.location, literal.text));
  }
  for (const std::string& path : Templates::list())
    if (path.starts_with("UI/"))
      eachLabel(Templates::prototype(path), [&](const Label& label) {
        if (hasWords(label.text()) && !textExists(label.text()) && !isForDevelopers(path))
          problems.push_back(formatText("{0}.xml: Language.tab has no row for {1}", path, label.text()));
        // With banTrans, words are a problem even if the table has a row for them. Labels of other
        // types give null and skip this check.
        const auto* text = dynamic_cast<const UIText*>(&label);
        if (text && text->banTrans && hasWords(label.text()) && !isForDevelopers(path))
          problems.push_back(formatText("{0}.xml: {1} is not translated", path, label.text()));
        // With best fit the text can shrink down to bestMin, so that is the size to compare. Other
        // labels keep their fixed size.
        if (const float minSize = label.hasBestFit() ? label.bestMin() : label.size(); minSize < kMinReadableSize)
          problems.push_back(formatText("{0}.xml, {1}: its text can become as small as {2}, the minimum is {3}", path,
                                        label.node.name(), minSize, kMinReadableSize));
      });
  for (const LanguageTypeDeploy& row : LanguageTypeDeploy::GetTable()) checkGlyphs(row);
}

} // namespace check
