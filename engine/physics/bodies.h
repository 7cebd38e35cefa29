// The bodies of a battle in the x-y plane: who touches whom, what lies on a way, and the step that keeps a crowd apart.
#pragma once

#include "engine/base/types.h"
#include "engine/ecs/world.h"

#include <memory>
#include <span>

namespace engine {

// A component. A circle has `half` 0, a box `round` 0; both count times the entity's scale. Bodies are not turned.
struct Body {
  vec2 halfSize{0};
  float radius = 0;
  uint32_t layer = 0; // bits
  uint8_t group = 0;  // 0 to 7, for keeping apart
};

struct Hit {
  Entity entity;
  vec2 point{0};  // of the body
  vec2 normal{0}; // from the body to what touches it
  float distance = 0;
};

// How a body of one group gives way to one of another: its centre is kept outside the other's shape, which is scaled by
// `other` and widened by `own` times its own radius. Both 0: it does not give way.
struct SeparationRule {
  float own = 0, other = 0;
};

struct Bodies {
  Bodies();
  ~Bodies();

  // Once a frame, from the places that the entities have now. Without those that are doomed.
  void rebuild(World& world);
  // After `rebuild`. rules[a][b] says how a body of group a gives way to one of group b.
  void separate(World& world, const SeparationRule (&rules)[8][8]);
  int count() const;
  // Where a body gets that goes there after `separate`: what does not give way to it stops it, or lets it slide along.
  vec2 moveAndSlide(Entity body, vec2 to) const;

  // The hits are valid until the end of the frame. Equal histories give an equal order.

  // Every body of these layers that the circle touches: its point nearest to the centre, and the distance to it.
  std::span<const Hit> overlap(uint32_t layers, vec2 centre, float radius) const;
  // Every body that the circle touches on its way, not sorted; `distance` is the way until then.
  std::span<const Hit> sweep(uint32_t layers, vec2 from, vec2 direction, float radius, float length) const;
  // The nearest hit. A body that contains the start is passed over, so nobody is locked into a wall.
  bool ray(uint32_t layers, vec2 from, vec2 direction, float length, Hit& nearest) const;

private:
  struct Grid;
  std::unique_ptr<Grid> grid_;
};

} // namespace engine
