// Where an entity is: its own place, which the game moves, and the place in the world that follows from it once a
// frame.
#pragma once

#include "engine/base/types.h"

namespace engine {

struct World;

// Relative to the parent. A rotation of four zeros counts as none.
struct LocalTransform {
  vec3 position{0};
  float scale = 1;
  quat rotation{1, 0, 0, 0};
};

// Comes and goes with the local one and is not written by hand. After a movement it is one step old.
struct WorldTransform {
  vec3 position{0};
  float scale = 1;
  quat rotation{1, 0, 0, 0};
};

WorldTransform compose(const WorldTransform& parent, const LocalTransform& local);

// Once a frame, before the simulation groups.
void updateTransforms(World& world);

} // namespace engine
