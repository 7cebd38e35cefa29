/*
 * Gives a frame the panel that belongs to its rarity. The panels are read from the styles once, at
 * the first SetRarity, and then shared by all instances, so a later change only assigns a panel to
 * the node's Image.
 */
#include "game/ui/widgets/ui_rarity_bg.h"

#include "engine/base/text.h"
#include "engine/scene/markup.h"
#include "game/shell/dbg.h"
#include "game/ui/model/ui_image.h"

#include <array>

using namespace engine;

SCRIPT(UIRarityBg)

namespace {

constexpr int kRarityCount = 7;

// Applies the style's attributes to a temporary Image and keeps only its panel. Without the style,
// that is the default panel.
Panel panelOf(int rarity) {
  Image frame;
  if (const auto* style = styleOf(formatText("rarity{0}", rarity)))
    for (const Element::Attribute& value : *style) frame.attribute(value.name, value.value);
  return frame.panel;
}

} // namespace

void UIRarityBg::SetRarity(int wanted) {
  // An unknown rarity is logged and shown as 1, which keeps the index below within 0 to 6.
  if (wanted < 1 || wanted > kRarityCount) {
    Dbg::LogError(formatText("UIRarityBg error, rarity:{0}", wanted));
    wanted = 1;
  }
  static const auto panels = [] {
    std::array<Panel, kRarityCount> panels;
    for (int i = 0; i < kRarityCount; ++i) panels[static_cast<std::size_t>(i)] = panelOf(i + 1);
    return panels;
  }();
  rarity = wanted;
  if (const Ref<Image> frame = node.get<Image>()) frame->panel = panels[static_cast<std::size_t>(rarity - 1)];
}
