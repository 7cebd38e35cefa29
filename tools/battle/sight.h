// What the simple player sees of a battle: dangers, drops, and the position that he wants to reach.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"

#include <optional>
#include <vector>

// A monster or bullet that hurts the hero within `radius`.
struct Danger {
  engine::vec2 position{0};
  float radius = 0;
  engine::vec2 velocity{0}; // units per second
  float chaseSpeed = 0;     // speed towards the hero, in units per second; 0 if it doesn't follow him
};

// An area on the ground that hurts: all points within `radius` of the line from `from` to `to`. In a circle, both are
// the centre.
struct DangerZone {
  engine::vec2 from{0}, to{0};
  float radius = 0;
  float depth(engine::vec2 position) const; // distance to the edge, positive inside the area
};

struct Sight {
  engine::vec2 heroPosition{0};
  float speed = 0;
  std::vector<Danger> dangers;
  std::vector<DangerZone> dangerZones;
  // `stars` are drops that a magnet attracts.
  std::vector<engine::vec2> walls, stars;
  std::optional<engine::vec2> goal; // position that the player wants to reach
  float goalWeight = 0;             // how important the goal is
};

// With less practice, the player notices warnings later and overlooks more bullets.
Sight look(engine::World& battle, float practice);
