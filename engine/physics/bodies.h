// Collision detection in the x-y plane: overlap, sweep and ray queries, and the separation of crowded bodies.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"

#include <memory>
#include <span>

namespace engine {

// The collision shape of an entity: a circle (`halfSize` 0) or a box (`radius` 0), multiplied by the entity's scale.
// Boxes don't rotate.
struct Body {
  vec2 halfSize{0};
  float radius = 0;
  uint32_t layer = 0; // bit mask, compared with the layers of a query
  uint8_t group = 0;  // 0 to 7, selects the rules of `separate`
};

struct Hit {
  Entity entity;
  vec2 point{0};  // where the body was hit
  vec2 normal{0}; // from the body towards the querying shape
  float distance = 0;
};

// How far a body keeps away from the bodies of another group: its centre stays at least `ownScale` times its own radius
// away from the other shape, which is scaled by `otherScale`. Both 0: it does not give way.
struct SeparationRule {
  float ownScale = 0, otherScale = 0;
};

struct Bodies {
  Bodies();
  ~Bodies();

  // Reads the current positions of all bodies, except of entities marked for destruction. Call it once a frame.
  void rebuild(World& world);
  // Pushes overlapping bodies apart. rules[a][b] says how group a gives way to group b. Call it after `rebuild`.
  void separate(World& world, const SeparationRule (&rules)[8][8]);
  int count() const;
  // Returns where a move to `to` ends: bodies that don't give way block it or make it slide. Call it after `separate`.
  vec2 moveAndSlide(Entity body, vec2 to) const;

  // Query results are valid until the end of the frame. Their order is reproducible.

  // Returns all bodies in `layers` that touch the circle, each with its nearest point and the distance to it.
  std::span<const Hit> overlap(uint32_t layers, vec2 centre, float radius) const;
  // Returns all bodies that a moving circle touches, unsorted. `distance` is how far it moves until then.
  std::span<const Hit> sweep(uint32_t layers, vec2 from, vec2 direction, float radius, float length) const;
  // Finds the nearest body on a ray. Ignores bodies that contain the start, so that nothing gets trapped in a wall.
  bool ray(uint32_t layers, vec2 from, vec2 direction, float length, Hit& nearest) const;

private:
  struct Grid;
  std::unique_ptr<Grid> grid_;
};

} // namespace engine
