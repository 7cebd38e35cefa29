// The frame behind an item's picture: one of seven, by rarity.
#pragma once

#include "engine/scene/behaviour.h"

#include <vector>

struct UIRarityBg : engine::Behaviour {
  std::vector<engine::Node> rarityList; // 1 to 7
  FIELDS(UIRarityBg, rarityList)

  void SetRarity(int rarity);
  void SetActive(bool active) { node.setActive(active); }
};
