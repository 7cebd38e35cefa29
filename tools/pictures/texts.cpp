#include "tools/pictures/texts.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/text/label.h"

#include <algorithm>
#include <cstdio>
#include <vector>

namespace pictures {

using namespace engine;

namespace {

constexpr float kTolerance = 3;        // canvas units by which a text may exceed its box without a visible fault
constexpr float kOverhang = 0.125f;    // share of the font size by which descenders and accents may exceed the box
constexpr float kMinShrink = 0.6f;     // smallest font size, as a share of the full size
constexpr float kCapitalHeight = 0.7f; // height of capitals, relative to the font size
constexpr float kMinGap = 0.1f;        // relative to the font size; texts with a smaller gap read as one word

// Returns whether a word is split between two lines. The layout reports this, except for right-to-left texts, which
// already contain their line breaks. In those, a line that fills the width and has no space is part of a split word.
bool hasSplitWord(Label& label) {
  const TextLayout& text = label.layout();
  if (text.hasSplitWord || label.wraps() || label.text().find('\n') == std::string::npos) return text.hasSplitWord;
  TextSettings settings = label.settings();
  settings.width = settings.height = settings.bestMin = settings.bestMax = 0;
  settings.size = text.size;
  const float availableWidth = label.node.width();
  return std::ranges::any_of(split(label.text(), '\n'), [&](std::string_view line) {
    return line.find(' ') == line.npos && layout(line, settings)->width > availableWidth - text.size / 2;
  });
}

// Returns why the text doesn't fit; empty if it does.
std::string faultOf(Label& label) {
  const TextLayout& text = label.layout();
  const vec2 overflow = vec2(text.width, text.inkHeight) - label.node.size();
  if (overflow.x > kTolerance || overflow.y > std::max(kTolerance, kOverhang * text.size))
    return formatText("is {0} x {1} larger than its box", toInt(std::max(overflow.x, 0.0f)),
                      toInt(std::max(overflow.y, 0.0f)));
  if (hasSplitWord(label)) return formatText("breaks within a word at size {0}", text.size);
  if (text.size < kMinShrink * label.fullSize() - 0.5f)
    return formatText("shrinks to size {0} of {1}", text.size, label.fullSize());
  return "";
}

// A line of text and its position.
struct Line {
  Label* label;
  Node container; // the scroll area or window that contains the line; only lines of the same container are compared
  Rect rect;
  float size;
};

Node containerOf(Node node) {
  const auto layer = [](Node window) { return window.parent().parent().parent(); };
  while (!node.clips() && layer(node) && layer(node) != ui) node = node.parent();
  return node;
}

void addLines(Label& label, std::vector<Line>& lines) {
  const Node node = label.node;
  const Node container = containerOf(node);
  const TextLayout& text = label.layout();
  const Rect labelRect = node.rect();
  for (const TextLine& line : text.lines) {
    const vec2 begin = vec2(labelRect.min.x, labelRect.max.y) + vec2(line.x, -line.baseline);
    const vec2 from = node.toWorld(vec3(begin, 0));
    const vec2 to = node.toWorld(vec3(begin + vec2(line.width, kCapitalHeight * text.size), 0));
    if (line.width > 0) lines.push_back({&label, container, {from, to}, (to.y - from.y) / kCapitalHeight});
  }
}

// Returns whether the gap between two texts side by side is too small. Texts that overlap do so on purpose.
bool areTouching(const Line& a, const Line& b) {
  const vec2 gap = glm::max(a.rect.min, b.rect.min) - glm::min(a.rect.max, b.rect.max);
  const float size = std::min(a.size, b.size);
  return a.label != b.label && a.container == b.container && gap.y < -kCapitalHeight / 2 * size &&
         gap.x < kMinGap * size && gap.x > -size;
}

} // namespace

bool textsFit(const std::string& picture) {
  bool fit = true;
  const auto report = [&](const Label& label, const std::string& fault) {
    if (fault.empty()) return;
    fit = false;
    std::printf("%s: %s: \"%s\" %s\n", picture.c_str(), label.node.path().c_str(), label.text().c_str(), fault.c_str());
  };
  std::vector<Line> lines;
  for (const Ref<Label>& label : ui.findAll<Label>(false)) {
    if (label->text().empty()) continue;
    report(*label, faultOf(*label));
    if (label->node.shownOpacity() > 0) addLines(*label, lines);
  }
  for (std::size_t i = 0; i < lines.size(); ++i)
    for (std::size_t k = 0; k < i; ++k)
      if (areTouching(lines[k], lines[i]))
        report(*lines[k].label, formatText("touches \"{0}\"", lines[i].label->text()));
  return fit;
}

} // namespace pictures
