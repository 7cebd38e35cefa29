// What the battle bot sees: dangers, drops, and the position that it wants to reach.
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

// An area on the ground that hurts the hero: all points within `radius` of the line from `from` to `to`. For a circle,
// both are its centre.
struct DangerZone {
  engine::vec2 from{0}, to{0};
  float radius = 0;
  float depth(engine::vec2 position) const; // distance to the edge, positive inside the area
};

struct Sight {
  engine::vec2 heroPosition{0};
  // Speed of the hero, in units per second.
  float heroSpeed = 0;
  std::vector<Danger> dangers;
  std::vector<DangerZone> dangerZones;
  // Positions of walls, and of stars, which are drops that a magnet attracts.
  std::vector<engine::vec2> walls, stars;
  std::optional<engine::vec2> goal; // position that the bot wants to reach
  float goalWeight = 0;             // how important the goal is
};

// Returns what the bot sees. With less `practice`, it notices warnings later and overlooks more bullets.
Sight look(engine::World& battle, float practice);
