/*
 * Computes directions, headings and positions without keeping any state. The heading functions
 * swap the usual arguments of the arc tangent, x before y, so that zero points along +y; the
 * quaternion functions build on GetHeading and use half angles.
 */
#include "game/shell/math_helper.h"

#include "engine/base/log.h"
#include "engine/base/maths.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace MathHelper {
using namespace engine;

bool floatNotEqual(float a, float b) {
  const float scale = std::max(std::abs(a), std::abs(b));
  // The tolerance grows with the numbers: 1000000 and 1000000.5 count as equal, as it is about 1
  // there. The lower bound makes 0 equal to 0, and the negated comparison makes NaN differ from
  // everything.
  return !(std::abs(b - a) < std::max(0.000001f * scale, 8 * std::numeric_limits<float>::min()));
}

vec3 RotateAngle(vec3 direction, float angle) {
  const float s = sine(angle * kToRadians), c = cosine(angle * kToRadians);
  return {direction.x * c - direction.y * s, direction.x * s + direction.y * c, direction.z};
}

vec3 RotateForward(vec3 direction, float angle) { return normalizeOrZero(RotateAngle(direction, angle)); }

float AngleSigned(vec3 from, vec3 to, vec3 axis) {
  const vec3 a = normalizeOrZero(from), b = normalizeOrZero(to);
  const float side = glm::dot(axis, glm::cross(a, b));
  // From +x to +y along +z, the cross product gives side 1 and the result is 90; swapping the
  // directions gives -90.
  const float sign = side > 0 ? 1.0f : side < 0 ? -1.0f : 0.0f;
  return arcCosine(glm::dot(a, b)) * kToDegrees * sign;
}

vec3 GetForwardByAngle(float angle) { return {sine(angle * kToRadians), cosine(angle * kToRadians), 0}; }

float Forward2Angle(vec3 forward) {
  const float angle = arcTangent(forward.x, forward.y) * kToDegrees;
  // The arc tangent ranges from -180 to 180: the direction (-1, 0) yields -90 and becomes 270.
  return angle < 0 ? angle + 360 : angle;
}

// Takes the reverse direction and adds pi, which moves the range to 0 to 2 pi without a branch. A
// target straight along +x gives -pi/2 + pi = pi/2.
float GetHeading(vec3 self, vec3 target) { return arcTangent(self.x - target.x, self.y - target.y) + kPi; }

quat HeadingToTarget(vec3 self, vec3 target) {
  // Negative because headings grow from +y toward +x, against the positive rotation about z.
  const float half = -0.5f * GetHeading(self, target);
  return {cosine(half), 0, 0, sine(half)};
}

quat GetQuaternionByForward(vec3 forward) { return HeadingToTarget(vec3(0), forward); }

quat RotateQuaternion(quat rotation, float angle) {
  const float half = 0.5f * angle * kToRadians;
  return rotation * quat(cosine(half), 0, 0, sine(half));
}

vec3 MoveTowards(vec3 current, vec3 target, float maxDistance) {
  const vec3 offset = target - current;
  const double squaredDistance =
      double(offset.x) * offset.x + double(offset.y) * offset.y + double(offset.z) * offset.z;
  // The sign is tested before squaring, or -2 would count as a reach of 2. Equal positions return
  // early, which also avoids dividing by zero below.
  if (squaredDistance == 0 || (maxDistance >= 0 && double(maxDistance) * maxDistance >= squaredDistance)) return target;
  return current + offset * (maxDistance / static_cast<float>(std::sqrt(squaredDistance)));
}

float SpeedToCircleAngle(float speed, float deltaTime, float radius) {
  if (radius <= 0) {
    log(Log::Error, "speedToCircleAngle error, radius <= 0");
    radius = 1;
  }
  return speed * deltaTime / radius * kToDegrees;
}

vec3 GetOvalPosition(vec3 centre, float width, float height, float angle) {
  return {centre.x + width * cosine(angle * kToRadians), centre.y + height * sine(angle * kToRadians), 0};
}

bool CheckPosInOval(vec3 centre, vec3 target, float maxRadius) {
  const float x = (target.x - centre.x) / (0.6f * maxRadius), y = (target.y - centre.y) / maxRadius;
  return x * x + y * y <= 1;
}

bool CheckOutScreen(vec3 pos, float radius, vec4 screenBound, vec3& normal) {
  // A circle in a corner crosses two edges; the first match in this order sets the normal.
  if (screenBound.x > pos.x - radius) normal = {-1, 0, 0};
  else if (screenBound.y > pos.y - radius) normal = {0, 1, 0};
  else if (screenBound.z < pos.x + radius) normal = {1, 0, 0};
  else if (screenBound.w < pos.y + radius) normal = {0, -1, 0};
  else normal = vec3(0);
  return !MathHelper::IsZero(normal);
}

} // namespace MathHelper
