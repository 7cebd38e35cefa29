// The frame behind an item's icon. Its colours come from the styles "rarity1" to "rarity7".
#pragma once

#include "engine/scene/behaviour.h"

struct UIRarityBg : engine::Behaviour {
  int rarity = 1;
  FIELDS(UIRarityBg, rarity)

  void SetRarity(int rarity);
  void SetActive(bool active) { node.setActive(active); }

  void attached() override { SetRarity(rarity); }
};
