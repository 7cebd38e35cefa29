#include "game/ui/formats/arabic_helper.h"

#include "engine/base/codecs.h"
#include "engine/base/text.h"
#include "engine/text/layout.h"
#include "game/shell/dbg.h"

#include <algorithm>
#include <array>
#include <optional>

using namespace engine;

namespace {

using Text = std::u16string;
using View = std::u16string_view;

bool isArabic(char16_t c) {
  return (c >= 0x600 && c <= 0x6FF) || (c >= 0x750 && c <= 0x77F) || (c >= 0xFB50 && c <= 0xFDFF) ||
         (c >= 0xFE70 && c <= 0xFEFF);
}
bool hasArabic(View text) { return std::ranges::any_of(text, isArabic); }
bool isBlank(char16_t c) { return c == ' ' || (c >= '\t' && c <= '\r') || c == 0xA0 || c == 0x3000; }
bool isDigit(char16_t c) { return c >= '0' && c <= '9'; }

// ---- tags

struct Tag {
  std::size_t at = 0, length = 0;
  View end; // what closes it
  bool closes = false;
};

std::optional<Tag> nextTag(View text, std::size_t from) {
  struct Pair {
    View start, end;
  };
  static constexpr std::array<Pair, 4> kPairs{
      {{u"<size=", u"</size>"}, {u"<color=", u"</color>"}, {u"<b>", u"</b>"}, {u"<i>", u"</i>"}}};
  for (std::size_t at = text.find(u'<', from); at != View::npos; at = text.find(u'<', at + 1)) {
    const std::size_t end = text.find(u'>', at);
    if (end == View::npos) break;
    for (const Pair& pair : kPairs)
      for (const bool closes : {false, true})
        if (text.substr(at).starts_with(closes ? pair.end : pair.start)) return Tag{at, end + 1 - at, pair.end, closes};
  }
  return std::nullopt;
}
// Is the text nothing but a tag?
std::optional<Tag> wholeTag(View text) {
  const std::optional<Tag> tag = text.starts_with(u'<') ? nextTag(text, 0) : std::nullopt;
  return tag && tag->at == 0 && tag->length == text.size() ? tag : std::nullopt;
}

void complain(std::string_view text) { Dbg::LogError("[ArabicTool]" + std::string(text)); }

// Each string closes the tags that are still open at its end, and the next one opens them again.
void balanceTags(std::vector<Text>& strings) {
  struct Open {
    Text start, end;
  };
  std::vector<Open> open;
  for (Text& string : strings) {
    Text whole;
    for (const Open& tag : open) whole += tag.start;
    for (auto tag = nextTag(string, 0); tag; tag = nextTag(string, tag->at + tag->length)) {
      const Text found = string.substr(tag->at, tag->length);
      if (!tag->closes) open.push_back({found, Text(tag->end)});
      else if (open.empty()) complain(compose("The end tag[{0}] do not have start tag.", toUtf8(found)));
      else if (open.back().end == found) open.pop_back();
      else complain(compose("The start tag {0} do not match end tag {1}.", toUtf8(open.back().start), toUtf8(found)));
    }
    whole += string;
    for (auto tag = open.rbegin(); tag != open.rend(); ++tag) whole += tag->end;
    string = std::move(whole);
  }
  if (!open.empty()) complain(compose("There have {0} tag not match.", open.size()));
}

// The tags, and what stands between them.
std::vector<Text> sectionsOf(View text) {
  std::vector<Text> sections;
  std::size_t at = 0;
  for (auto tag = nextTag(text, 0); tag; tag = nextTag(text, at)) {
    if (tag->at > at) sections.emplace_back(text.substr(at, tag->at - at));
    sections.emplace_back(text.substr(tag->at, tag->length));
    at = tag->at + tag->length;
  }
  if (at < text.size()) sections.emplace_back(text.substr(at));
  return sections;
}

// What is read backwards begins with the tag that was the last.
void swapTags(std::vector<Text>& sections) {
  std::vector<std::size_t> open;
  for (std::size_t i = 0; i < sections.size(); ++i) {
    const std::optional<Tag> tag = wholeTag(sections[i]);
    if (!tag) continue;
    if (!tag->closes) {
      open.push_back(i);
    } else if (!open.empty() && nextTag(sections[open.back()], 0)->end == tag->end) {
      std::swap(sections[open.back()], sections[i]);
      open.pop_back();
    }
  }
}

// ---- runs of Arabic and of other letters

enum Marks { Apart, Linked, Mirrored }; // brackets and quotes around Arabic belong to it, and look the other way

std::vector<Text> blocksOf(View text, Marks marks) {
  constexpr View kOpening = u"\"'([{", kClosing = u"\"'):]}", kMirrored = u"()[]{}", kMirror = u")(][}{";
  const auto arabicFollows = [&](std::size_t i) {
    while (i < text.size() && text[i] == ' ') ++i;
    return i < text.size() && isArabic(text[i]);
  };
  std::vector<Text> blocks;
  bool inArabic = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    char16_t c = text[i];
    bool arabic = isArabic(c) || (c == ' ' && arabicFollows(i + 1));
    const bool links = (inArabic && kClosing.find(c) != View::npos) ||
                       (kOpening.find(c) != View::npos && i + 1 < text.size() && isArabic(text[i + 1]));
    if (marks != Apart && links) {
      arabic = true;
      const std::size_t place = kMirrored.find(c);
      if (marks == Mirrored && place != View::npos) c = kMirror[place];
    }
    if (blocks.empty() || arabic != inArabic) blocks.emplace_back();
    blocks.back() += c;
    inArabic = arabic;
  }
  return blocks;
}

// An Arabic run with the tags right around it is a sentence, and so is all that stands between two of them.
std::vector<Text> sentencesOf(View line) {
  std::vector<Text> parts;
  for (const Text& section : sectionsOf(line)) {
    if (wholeTag(section)) parts.push_back(section);
    else std::ranges::move(blocksOf(section, Linked), std::back_inserter(parts));
  }
  const auto isTag = [&](std::size_t i, bool closes) {
    const std::optional<Tag> tag = wholeTag(parts[i]);
    return tag && tag->closes == closes;
  };
  std::vector<Text> sentences;
  const auto take = [&](std::size_t from, std::size_t to) {
    if (from == to) return;
    sentences.emplace_back();
    while (from < to) sentences.back() += parts[from++];
  };
  std::size_t taken = 0;
  for (std::size_t i = 0; i < parts.size(); ++i) {
    if (!hasArabic(parts[i])) continue;
    std::size_t from = i, to = i + 1;
    while (from > taken && isTag(from - 1, false)) --from;
    while (to < parts.size() && isTag(to, true)) ++to;
    take(taken, from);
    take(from, to);
    taken = to;
    i = to - 1;
  }
  take(taken, parts.size());
  return sentences;
}

// ---- turning round

Text reversedSection(View section) {
  if (wholeTag(section)) return Text(section);
  Text result;
  for (Text& block : blocksOf(section, Mirrored)) {
    if (hasArabic(block)) std::ranges::reverse(block);
    result.insert(0, block);
  }
  return result;
}

Text reversedSentence(View sentence) {
  std::vector<Text> sections = sectionsOf(sentence);
  swapTags(sections);
  Text result;
  for (const Text& section : sections) result.insert(0, reversedSection(section));
  return result;
}

// A line that ends with an Arabic word, a number and a point: the point stands before the number.
Text withFinalNumber(Text line) {
  std::size_t end = line.size();
  while (end > 0 && isBlank(line[end - 1])) --end;
  if (end < 2 || line[end - 1] != '.') return line;
  std::size_t first = end - 1;
  while (first > 0 && isDigit(line[first - 1])) --first;
  std::size_t before = first;
  if (before > 0 && line[before - 1] == ' ')
    while (before > 0 && (line[before - 1] == ' ' || isDigit(line[before - 1]))) --before;
  if (first == end - 1 || before == 0 || !isArabic(line[before - 1])) return line;
  return line.substr(0, first) + line.substr(end) + u"." + line.substr(first, end - 1 - first);
}

// Latin words and numbers after Arabic ones: their blanks change sides, and the mark that ends them comes first.
Text afterArabic(const Text& sentence) {
  const auto first = std::ranges::find_if_not(sentence, isBlank);
  const auto last = std::find_if_not(sentence.rbegin(), std::make_reverse_iterator(first), isBlank).base();
  Text words(first, last);
  if (words.ends_with(u'.') || words.ends_with(u'!')) std::rotate(words.begin(), words.end() - 1, words.end());
  // Of a bracket that began before them.
  if (words.ends_with(u')') && words.find(u'(') == Text::npos) words = u'(' + words.substr(0, words.size() - 1);
  return Text(last, sentence.end()) + words + Text(sentence.begin(), first);
}

std::vector<Text> linesOf(View text, const std::vector<int>& lengths) {
  std::vector<Text> lines;
  std::size_t at = 0;
  for (const int wanted : lengths) {
    const View rest = text.substr(at);
    const auto length = static_cast<std::size_t>(std::max(0, wanted));
    if (length > rest.size())
      complain(compose("length is big:{0} text.Length:{1} text total: {2}", wanted, rest.size(), text.size()));
    Text line(rest.substr(0, length));
    at += line.size();
    if (line.size() > 1 && line.back() == '\n') line.pop_back();
    lines.push_back(std::move(line));
  }
  return lines;
}

} // namespace

bool ArabicHelper::HasArabicChar(std::string_view text) { return hasArabic(toUtf16(text)); }

std::string ArabicHelper::Convert(std::string_view text) {
  std::string result;
  for (const Text& block : blocksOf(toUtf16(text), Apart))
    result += hasArabic(block) ? arabicForms(toUtf8(block)) : toUtf8(block);
  return result;
}

std::string ArabicHelper::Reverse(std::string_view text, const std::vector<int>& lineinfo) {
  std::vector<Text> lines = linesOf(toUtf16(text), lineinfo);
  balanceTags(lines);
  Text result;
  for (const Text& line : lines) {
    std::vector<Text> sentences = sentencesOf(line);
    balanceTags(sentences);
    Text turned;
    bool follows = false;
    for (const Text& sentence : sentences) {
      const bool arabic = hasArabic(sentence);
      turned.insert(0, arabic ? reversedSentence(sentence) : follows ? afterArabic(sentence) : sentence);
      follows = arabic;
    }
    if (&line != &lines.front()) result += '\n';
    result += withFinalNumber(std::move(turned));
  }
  return toUtf8(result);
}
