// Collision detection in the x-y plane: overlap, sweep and ray queries, and the separation of crowded bodies.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"

#include <memory>
#include <span>

namespace engine {

// The collision shape of an entity, before it is multiplied by the entity's scale: a circle (`halfSize` is 0) or a box
// that doesn't rotate (`radius` is 0).
struct Body {
  vec2 halfSize{0};
  float radius = 0;
  uint32_t layer = 0; // bit mask, compared with the layers of a query
  uint8_t group = 0;  // 0 to 7, index into the rules of separate()
};

struct Hit {
  Entity entity;
  vec2 point{0};      // where the body was hit
  vec2 normal{0};     // from the body towards the querying shape
  float distance = 0; // from the querying shape to `point`; in a sweep: how far the circle moves before contact
};

// How far a body stays away from the bodies of a given group.
//
// From a circle: the centres are at least ownScale * own radius + otherScale * other radius apart.
//
// From a box: the body's centre is at least ownScale * own radius away from the box, whose size is multiplied by
// `otherScale`.
//
// If both scales are 0, the body doesn't give way to that group.
struct SeparationRule {
  float ownScale = 0, otherScale = 0;
};

struct Bodies {
  Bodies();
  ~Bodies();

  // Reads the current positions of all bodies, except of entities marked for destruction. Call it once a frame.
  void rebuild(World& world);
  // Pushes overlapping bodies apart. rules[a][b] sets the distance that bodies of group a keep from bodies of group b.
  // Call it after `rebuild`.
  void separate(World& world, const SeparationRule (&rules)[8][8]);
  int count() const;
  // Returns where a move to `to` ends: bodies that don't give way block it or make it slide. Call it after `separate`.
  vec2 moveAndSlide(Entity body, vec2 to) const;

  // Query results are valid until the end of the frame. Their order is reproducible.

  // Returns all bodies in `layers` that touch the circle, each with its nearest point and the distance to it.
  std::span<const Hit> overlap(uint32_t layers, vec2 centre, float radius) const;
  // Returns all bodies that a moving circle touches, unsorted. Hit::distance is how far the circle moves before it
  // touches the body.
  std::span<const Hit> sweep(uint32_t layers, vec2 from, vec2 direction, float radius, float length) const;
  // Finds the nearest body on a ray. Ignores bodies that contain the start of the ray, so that a ray can leave a wall.
  bool ray(uint32_t layers, vec2 from, vec2 direction, float length, Hit& nearest) const;

private:
  struct Grid;
  std::unique_ptr<Grid> grid_;
};

} // namespace engine
