#include "engine/ui/even_texts.h"

#include "engine/scene/tree.h"
#include "engine/text/label.h"

#include <algorithm>
#include <map>
#include <utility>

namespace engine {

SCRIPT(EvenTexts)

namespace {
using Role = std::pair<int, std::string_view>;

Role roleOf(Node text, Node group) {
  int depth = 0;
  for (Node above = text; above != group; above = above.parent()) ++depth;
  return {depth, text.name()};
}
} // namespace

void EvenTexts::lateUpdate(float) {
  if (seenUiChanges_ == tree.uiChanges && seenLabelChanges_ == Label::changes) return;
  const std::vector<Ref<Label>> texts = node.all<Label>(false);
  std::map<Role, float> sizes;
  for (const Ref<Label>& text : texts) {
    if (!text->hasBestFit()) continue;
    const float own = text->bestSize();
    float& shared = sizes.try_emplace(roleOf(text->node, node), own).first->second;
    shared = std::min(shared, own);
  }
  for (const Ref<Label>& text : texts)
    if (text->hasBestFit()) text->setMaxSize(sizes[roleOf(text->node, node)]);
  seenUiChanges_ = tree.uiChanges;
  seenLabelChanges_ = Label::changes;
}

} // namespace engine
