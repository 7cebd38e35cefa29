// Vector and quaternion types used throughout the project.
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

// Returns v with length 1, or the zero vector if v is too short.
template<class V> V normalizeOrZero(const V& v) {
  const float squared = glm::dot(v, v);
  return squared > 0x1p-126f ? v / std::sqrt(squared) : V(0.0f);
}

} // namespace engine
