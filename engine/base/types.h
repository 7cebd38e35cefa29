// Vectors and rotations as every folder uses them.
#pragma once

#include <glm/gtc/quaternion.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

#include <cmath>

namespace engine {

using glm::quat; // quat(w, x, y, z)
using glm::vec2;
using glm::vec3;
using glm::vec4;

// The direction of v; the zero vector when v is too short to have one.
template<class V> V normalizeOrZero(const V& v) {
  const float squared = glm::dot(v, v);
  return squared > 0x1p-126f ? v / std::sqrt(squared) : V(0.0f);
}

} // namespace engine
