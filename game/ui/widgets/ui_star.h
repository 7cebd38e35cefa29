// A row of stars, so many of them lit.
#pragma once

#include "engine/scene/behaviour.h"

#include <vector>

struct UIStar : engine::Behaviour {
  std::vector<engine::Node> stars;
  FIELDS(UIStar, stars)

  void SetStar(int count);
  void SetActive(bool active) { node.setActive(active); }
};
