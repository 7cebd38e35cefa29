/*
 * Checks the geometry helpers in the x-y plane, comparing vectors with a tolerance of 1e-5.
 * Headings start at +y and grow clockwise, while RotateAngle and the angles of the oval turn
 * counterclockwise from +x. Mixing the two conventions is what these numbers would reveal.
 */
#include "game/shell/math_helper.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

void expectNear(vec3 a, vec3 b) { EXPECT_LT(glm::length(a - b), 1e-5f) << a.x << ", " << a.y << ", " << a.z; }

TEST(MathHelper, MeasuresHeadingsClockwiseFromUp) {
  EXPECT_FLOAT_EQ(MathHelper::Forward2Angle({0, 1, 0}), 0);
  EXPECT_FLOAT_EQ(MathHelper::Forward2Angle({1, 0, 0}), 90);
  // Headings to the left are given as 270, not as -90.
  EXPECT_FLOAT_EQ(MathHelper::Forward2Angle({-1, 0, 0}), 270);
  expectNear(MathHelper::GetForwardByAngle(90), {1, 0, 0});
  expectNear(MathHelper::RotateAngle({1, 0, 0}, 90), {0, 1, 0});
  expectNear(MathHelper::GetQuaternionByForward({1, 0, 0}) * vec3(0, 1, 0), {1, 0, 0});
  expectNear(MathHelper::HeadingToTarget({3, 3, 0}, {3, -1, 0}) * vec3(0, 1, 0), {0, -1, 0});
  // The third vector is the axis that decides the sign: reversing it turns 90 into -90.
  EXPECT_FLOAT_EQ(MathHelper::AngleSigned({1, 0, 0}, {0, 1, 0}, {0, 0, 1}), 90);
  EXPECT_FLOAT_EQ(MathHelper::AngleSigned({1, 0, 0}, {0, 1, 0}, {0, 0, -1}), -90);
}

TEST(MathHelper, ComputesPositionsAndBounds) {
  // The points differ in z alone. The result is a zero vector, so z doesn't count and no division
  // by a zero length may occur.
  expectNear(MathHelper::GetForward({1, 2, 9}, {1, 2, 0}), vec3(0));
  // At 90 degrees the second radius counts: 1 + 2 = 3 on the y axis.
  expectNear(MathHelper::GetOvalPosition({1, 1, 0}, 4, 2, 90), {1, 3, 0});
  // The oval reaches 10 along y but 0.6 * 10 = 6 along x, and its edge belongs to it.
  EXPECT_TRUE(MathHelper::CheckPosInOval(vec3(0), {6, 0, 0}, 10));
  EXPECT_TRUE(MathHelper::CheckPosInOval(vec3(0), {0, 10, 0}, 10));
  EXPECT_FALSE(MathHelper::CheckPosInOval(vec3(0), {6.1f, 0, 0}, 10));
  expectNear(MathHelper::MoveTowards(vec3(0), {4, 0, 0}, 1), {1, 0, 0});
  // A step longer than the distance stops at the target, while a negative one moves away from it.
  expectNear(MathHelper::MoveTowards(vec3(0), {4, 0, 0}, 5), {4, 0, 0});
  expectNear(MathHelper::MoveTowards(vec3(0), {4, 0, 0}, -1), {-1, 0, 0});

  vec3 normal;
  // The position is beyond the left and the top edge. The left one is checked first.
  EXPECT_TRUE(MathHelper::CheckOutScreen({-9, 9, 0}, 1, {-9, -9, 9, 9}, normal));
  expectNear(normal, {-1, 0, 0});
  EXPECT_FALSE(MathHelper::CheckOutScreen(vec3(0), 1, {-9, -9, 9, 9}, normal));
  // The normal is also written when the position is inside; it must not keep the value of the
  // previous call.
  expectNear(normal, vec3(0));
  EXPECT_FALSE(MathHelper::floatNotEqual(1, 1.0000005f));
  EXPECT_TRUE(MathHelper::floatNotEqual(1, 1.00001f));
}

} // namespace
