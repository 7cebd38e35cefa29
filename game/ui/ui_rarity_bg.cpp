/*
 * Turns on the one frame that matches the rarity, counting the list from 1, and turns off the
 * others.
 */
#include "game/ui/ui_rarity_bg.h"

#include "engine/base/text.h"
#include "game/shell/dbg.h"

SCRIPT(UIRarityBg)

void UIRarityBg::SetRarity(int rarity) {
  if (rarity < 1 || rarity > 7) {
    Dbg::LogError(engine::compose("UIRarityBg error, rarity:{0}", rarity));
    rarity = 1;
  }
  for (std::size_t i = 0; i < rarityList.size(); ++i) rarityList[i].setActive(static_cast<int>(i) + 1 == rarity);
}
