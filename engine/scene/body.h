// <body>: a collision shape in a template. Code that creates an entity for the node reads the shape with body().
#pragma once

#include "engine/physics/bodies.h"
#include "engine/scene/behaviour.h"

namespace engine {

struct BodyShape : Component {
  vec2 half{0};             // half the size of a box; 0 for a circle
  float round = 0;          // radius of a circle; 0 for a box
  int layer = 0, group = 0; // bit mask of collision layers; group 0 to 7, see Body
  FIELDS(BodyShape, half, round, layer, group)

  Body body() const { return {half, round, static_cast<uint32_t>(layer), static_cast<uint8_t>(group & 7)}; }
};

} // namespace engine
