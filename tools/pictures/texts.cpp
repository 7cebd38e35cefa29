#include "tools/pictures/texts.h"

#include "engine/base/text.h"
#include "engine/text/label.h"

#include <algorithm>
#include <cstdio>

namespace pictures {

using namespace engine;

namespace {

constexpr float kHair = 3;        // over the edge, which nobody sees
constexpr float kSmallest = 0.6f; // of the size with room enough

std::string faultOf(Label& label) {
  const TextLayout& text = label.layout();
  const vec2 over = vec2(text.width, text.ink) - label.node.size();
  if (std::max(over.x, over.y) > kHair)
    return compose("takes {0} x {1} more", toInt(std::max(over.x, 0.0f)), toInt(std::max(over.y, 0.0f)));
  if (text.torn) return "breaks within a word";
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
