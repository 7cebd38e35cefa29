/*
 * Collects the string literals of all .cpp and .h files below a folder, each with its location and
 * the code that precedes it in its statement. It scans characters instead of parsing C++:
 * literalsIn lists the files, and addLiteralsOf walks through each one, leaving the inside of a
 * literal to readLiteral. Spaces and line breaks are dropped from the statement, so callers can
 * compare its end with text such as "SetSprite(".
 */
#include "tools/check/literals.h"

#include "engine/base/codecs.h"
#include "engine/base/files.h"
#include "engine/base/text.h"

#include <algorithm>

using namespace engine;

namespace check {

bool isChinese(std::string_view text) {
  return std::ranges::any_of(toUtf16(text), [](char16_t c) { return c >= 0x4E00 && c <= 0x9FFF; });
}

namespace {

// Appends the literal to `text` and resolves its escapes. Returns the position of the closing quote.
std::size_t readLiteral(std::string_view code, std::size_t at, std::string& text) {
  for (; at < code.size() && code[at] != '"'; ++at) {
    if (code[at] != '\\') text += code[at];
    else if (const char next = code[++at]; next == 'n') text += '\n';
    else text += next;
  }
  return at;
}

void addLiteralsOf(const std::filesystem::path& path, std::vector<Literal>& literals) {
  const std::string code = readFile(path.string()).bytes;
  std::string statement;
  int line = 1;
  for (std::size_t i = 0; i < code.size(); ++i) {
    const char c = code[i];
    line += c == '\n';
    if (code.compare(i, 2, "//") == 0) {
      // Stops just before the line break, so that the next step of the loop still counts the line.
      i = std::min(code.find('\n', i), code.size()) - 1;
    } else if (code.compare(i, 3, "'\"'") == 0) {
      // Skips a quote in a character constant, which would otherwise open a literal.
      i += 2;
    } else if (c == '"') {
      std::string text;
      i = readLiteral(code, i + 1, text);
      const bool continuesLast = !literals.empty() && statement.ends_with('"'); // adjacent literals form one text
      if (continuesLast) literals.back().text += text;
      else literals.push_back({text, statement, formatText("{0}:{1}", path.generic_string(), line)});
      // Only the quote is kept, not the text. It lets the next literal see that it is adjacent; a
      // comma in between ends that.
      statement += '"';
    } else if (c == ';' || c == '{' || c == '}') {
      statement.clear();
    } else if (c != ' ' && c != '\n') {
      statement += c;
    }
  }
}

} // namespace

std::vector<Literal> literalsIn(const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> files;
  if (std::filesystem::exists(folder))
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
      if (entry.path().extension() == ".cpp" || entry.path().extension() == ".h") files.push_back(entry.path());
  // The order in which directories are listed is unspecified, so sorting keeps the order of the
  // reports stable.
  std::ranges::sort(files);
  std::vector<Literal> literals;
  for (const auto& file : files) addLiteralsOf(file, literals);
  return literals;
}

} // namespace check
