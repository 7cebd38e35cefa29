// The planar geometry of the battle. The plane is x-y; angles are degrees; a heading is measured from +y toward +x; a
// positive turn about z goes from +x toward +y.
#pragma once

#include "engine/base/types.h"

namespace MathHelper {
using engine::quat;
using engine::vec3;
using engine::vec4;

inline bool IsZero(vec3 v) { return v.x == 0 && v.y == 0 && v.z == 0; }
// Differ by more than rounding.
bool floatNotEqual(float a, float b);

// ---- directions
// The unit vector in the plane from `self` to `target`; zero when they stand on one spot.
inline vec3 GetForward(vec3 target, vec3 self) {
  return engine::normalizeOrZero(vec3(target.x - self.x, target.y - self.y, 0));
}
vec3 RotateAngle(vec3 direction, float angle);
vec3 RotateForward(vec3 direction, float angle); // the same, of length 1
// From one direction to another, 0 to 180, with the sign of their cross product along the axis.
float AngleSigned(vec3 from, vec3 to, vec3 axis);

// ---- headings
vec3 GetForwardByAngle(float angle);
float Forward2Angle(vec3 forward);            // 0 to 360
float GetHeading(vec3 self, vec3 target);     // radians, 0 to 2 pi
quat HeadingToTarget(vec3 self, vec3 target); // turns +y toward the target
quat GetQuaternionByForward(vec3 forward);    // turns +y along the direction
quat RotateQuaternion(quat rotation, float angle);

// ---- places
vec3 MoveTowards(vec3 current, vec3 target, float maxDistance); // a negative distance leads away
inline vec3 GetCirclePos(float angle, float radius) { return radius * GetForwardByAngle(angle); }
// The angle covered on a circle of that radius.
float SpeedToCircleAngle(float speed, float deltaTime, float radius);
vec3 GetOvalPosition(vec3 centre, float width, float height, float angle); // the angle from +x toward +y
// An upright ellipse, 0.6 times as wide as high.
bool CheckPosInOval(vec3 centre, vec3 target, float maxRadius);
// Whether a circle crosses the visible area {min x, min y, max x, max y}, and the normal of the side it crosses.
bool CheckOutScreen(vec3 pos, float radius, vec4 screenBound, vec3& normal);

} // namespace MathHelper
