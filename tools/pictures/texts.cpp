#include "tools/pictures/texts.h"

#include "engine/base/maths.h"
#include "engine/base/text.h"
#include "engine/text/label.h"

#include <algorithm>
#include <cstdio>

namespace pictures {

using namespace engine;

namespace {

constexpr float kHair = 3;        // over the edge, which nobody sees
constexpr float kTails = 0.125f;  // of its size, by which tails and marks may hang over its place
constexpr float kSmallest = 0.6f; // of the size with room enough

// Lines that run from right to left come with their breaks. A word that was torn for them fills its line.
bool hasTornWord(Label& label) {
  const TextLayout& text = label.layout();
  if (text.torn || label.wrap() || label.text().find('\n') == std::string::npos) return text.torn;
  TextSettings settings = label.settings();
  settings.width = settings.height = settings.bestMin = settings.bestMax = 0;
  settings.size = text.size;
  const float room = label.node.width();
  return std::ranges::any_of(split(label.text(), '\n'), [&](std::string_view line) {
    return line.find(' ') == line.npos && layout(line, settings)->width > room - text.size / 2;
  });
}

std::string faultOf(Label& label) {
  const TextLayout& text = label.layout();
  const vec2 over = vec2(text.width, text.ink) - label.node.size();
  if (over.x > kHair || over.y > std::max(kHair, kTails * text.size))
    return compose("takes {0} x {1} more", toInt(std::max(over.x, 0.0f)), toInt(std::max(over.y, 0.0f)));
  if (hasTornWord(label)) return compose("breaks within a word, at {0}", text.size);
  if (text.size < kSmallest * label.fullSize() - 0.5f) return compose("has {0} of {1}", text.size, label.fullSize());
  return "";
}

} // namespace

bool textsFit(const std::string& picture) {
  bool fit = true;
  for (const Ref<Label>& label : ui.all<Label>(false)) {
    if (label->text().empty()) continue;
    const std::string fault = faultOf(*label);
    if (fault.empty()) continue;
    fit = false;
    std::printf("%s: %s: \"%s\" %s\n", picture.c_str(), label->node.path().c_str(), label->text().c_str(),
                fault.c_str());
  }
  return fit;
}

} // namespace pictures
