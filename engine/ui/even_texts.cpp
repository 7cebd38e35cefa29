#include "engine/ui/even_texts.h"

#include "engine/scene/tree.h"
#include "engine/text/label.h"

#include <algorithm>
#include <map>
#include <utility>

namespace engine {

SCRIPT(EvenTexts)

namespace {
// Depth of a text below the node of the script, and name of the text. Texts for which both are equal share a size.
using DepthAndName = std::pair<int, std::string_view>;

DepthAndName depthAndNameOf(Node text, Node group) {
  int depth = 0;
  for (Node ancestor = text; ancestor != group; ancestor = ancestor.parent()) ++depth;
  return {depth, text.name()};
}
} // namespace

void EvenTexts::lateUpdate(float) {
  if (seenUiChanges_ == tree.uiChanges && seenLabelChanges_ == Label::changes) return;
  const std::vector<Ref<Label>> texts = node.findAll<Label>(false);
  std::map<DepthAndName, float> sizes;
  for (const Ref<Label>& text : texts) {
    if (!text->hasBestFit()) continue;
    const float bestSize = text->bestSize();
    float& shared = sizes.try_emplace(depthAndNameOf(text->node, node), bestSize).first->second;
    shared = std::min(shared, bestSize);
  }
  for (const Ref<Label>& text : texts)
    if (text->hasBestFit()) text->setMaxSize(sizes[depthAndNameOf(text->node, node)]);
  seenUiChanges_ = tree.uiChanges;
  seenLabelChanges_ = Label::changes;
}

} // namespace engine
