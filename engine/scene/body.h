// <body>: a collision shape in a template. Code that creates an entity for the node reads the shape with body().
#pragma once

#include "engine/physics/bodies.h"
#include "engine/scene/behaviour.h"

namespace engine {

struct BodyShape : Component {
  // Half the size of a box, or the radius of a circle.
  vec2 half{0};
  float round = 0;
  int layer = 0, group = 0;
  FIELDS(BodyShape, half, round, layer, group)

  Body body() const { return {half, round, static_cast<uint32_t>(layer), static_cast<uint8_t>(group & 7)}; }
};

} // namespace engine
