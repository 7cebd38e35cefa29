// Geometry in the battle's plane, which is x-y. Angles are in degrees. Headings are measured from +y toward +x; a
// positive rotation about z turns +x toward +y.
#pragma once

#include "engine/base/types.h"

namespace MathHelper {
using engine::quat;
using engine::vec3;
using engine::vec4;

inline bool IsZero(vec3 v) { return v.x == 0 && v.y == 0 && v.z == 0; }
// Returns whether the numbers differ by more than rounding errors.
bool floatNotEqual(float a, float b);

// ---- directions
// Returns the unit vector from `self` to `target` in the plane; zero if their positions are equal.
inline vec3 GetForward(vec3 target, vec3 self) {
  return engine::normalizeOrZero(vec3(target.x - self.x, target.y - self.y, 0));
}
vec3 RotateAngle(vec3 direction, float angle);
vec3 RotateForward(vec3 direction, float angle); // like RotateAngle, but returns a unit vector
// Returns the angle between two directions, 0 to 180, with the sign of their cross product along `axis`.
float AngleSigned(vec3 from, vec3 to, vec3 axis);

// ---- headings
vec3 GetForwardByAngle(float angle);
float Forward2Angle(vec3 forward);            // 0 to 360
float GetHeading(vec3 self, vec3 target);     // radians, 0 to 2 pi
quat HeadingToTarget(vec3 self, vec3 target); // turns +y toward the target
quat GetQuaternionByForward(vec3 forward);    // turns +y along the direction
quat RotateQuaternion(quat rotation, float angle);

// ---- positions
vec3 MoveTowards(vec3 current, vec3 target, float maxDistance); // a negative distance moves away from the target
inline vec3 GetCirclePos(float angle, float radius) { return radius * GetForwardByAngle(angle); }
// Returns the angle by which a point with this speed moves on the circle in `deltaTime`.
float SpeedToCircleAngle(float speed, float deltaTime, float radius);
vec3 GetOvalPosition(vec3 centre, float width, float height, float angle); // angle measured from +x toward +y
// Returns whether `target` is inside an ellipse with half-axes 0.6 * maxRadius (x) and maxRadius (y).
bool CheckPosInOval(vec3 centre, vec3 target, float maxRadius);
// Returns whether a circle crosses an edge of the visible area {min x, min y, max x, max y}. Sets `normal` to the
// normal of that edge.
bool CheckOutScreen(vec3 pos, float radius, vec4 screenBound, vec3& normal);

} // namespace MathHelper
