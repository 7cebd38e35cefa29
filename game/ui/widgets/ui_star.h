// A row of stars; SetStar lights the first `count`.
#pragma once

#include "engine/scene/behaviour.h"

#include <vector>

struct UIStar : engine::Behaviour {
  std::vector<engine::Node> stars;
  FIELDS(UIStar, stars)

  void SetStar(int count);
  void SetActive(bool active) { node.setActive(active); }
};
