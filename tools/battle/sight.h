// What a player sees of a battle: who and what hurts, what is worth fetching, and where a closing ring is thin.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"

#include <optional>
#include <vector>

// Hurts whoever comes closer than `reach`.
struct Danger {
  engine::vec2 position{0};
  float radius = 0;
  engine::vec2 velocity{0}; // units a second
  float chaseSpeed = 0;     // of who follows him wherever he goes
};

// A circle, a line or a beam on the ground: nobody should stand on it.
struct DangerZone {
  engine::vec2 from{0}, to{0};
  float radius = 0;
  float depth(engine::vec2 position) const; // above 0 within it
};

struct Sight {
  engine::vec2 heroPosition{0};
  float speed = 0;
  std::vector<Danger> dangers;
  std::vector<DangerZone> dangerZones;
  std::vector<engine::vec2> walls, stars;
  std::optional<engine::vec2> goal; // what he heads for
  float goalWeight = 0;             // how much he wants it
};

// Who has less practice notices marks later and more bullets never.
Sight look(engine::World& battle, float practice);
