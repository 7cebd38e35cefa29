// Position, scale and rotation of entities. The game changes the local transform; the world transform is computed from
// it once a frame.
#pragma once

#include "engine/base/types.h"

namespace engine {

struct World;

// Relative to the parent. A rotation of four zeros counts as no rotation.
struct LocalTransform {
  vec3 position{0};
  float scale = 1;
  quat rotation{1, 0, 0, 0};
};

// Added and removed with the LocalTransform. Read only: updateTransforms() computes it once a frame.
struct WorldTransform {
  vec3 position{0};
  float scale = 1;
  quat rotation{1, 0, 0, 0};
};

WorldTransform compose(const WorldTransform& parent, const LocalTransform& local);

// Recomputes all world transforms. Called once a frame, before the simulation.
void updateTransforms(World& world);

} // namespace engine
