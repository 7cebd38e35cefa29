/*
 * Flips a node horizontally once, when it is created: anchors, pivot, offset and alignment change
 * together, and vertical values stay.
 */
#include "game/ui/model/reading_order.h"

#include "game/shell/x_game_setting.h"
#include "game/ui/model/ui_text.h"

using namespace engine;

SCRIPT(ReadingOrder)

namespace {

Align mirrored(Align align) {
  // Alignments count in rows of three columns, so 3 becomes 5, 5 becomes 3 and 4 stays.
  const int column = static_cast<int>(align) % 3;
  return static_cast<Align>(static_cast<int>(align) + 2 - 2 * column);
}

} // namespace

void ReadingOrder::created() {
  if (XGameSetting::LanguageBranch != "ar_AE") return;
  const vec2 min = node.anchorMin(), max = node.anchorMax(), pivot = node.pivot(), position = node.anchoredPosition();
  // Minimum and maximum swap roles: 0 to 0.3 becomes 0.7 to 1.
  node.setAnchors({1 - max.x, min.y}, {1 - min.x, max.y});
  node.setPivot({1 - pivot.x, pivot.y});
  node.setAnchoredPosition({-position.x, position.y});
  if (const Ref<UIText> text = node.get<UIText>()) text->setAlign(mirrored(text->align()));
  if (const Ref<UIGridLayoutGroup> grid = node.get<UIGridLayoutGroup>()) grid->align = mirrored(grid->align);
}
