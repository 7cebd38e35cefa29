// Numbers that must come out the same to the last bit in every build. The bodies stand in a source file, because
// constants folded by the compiler differ from the library in the last bit.
#pragma once

#include <cstdint>

namespace engine {

inline constexpr float kPi = 3.14159265358979f;
inline constexpr float kDegrees = 180.0f / kPi; // radians × kDegrees
inline constexpr float kRadians = kPi / 180.0f; // degrees × kRadians

float sine(float radians);
float cosine(float radians);
float arcSine(float x); // outside [-1, 1] counts as the nearer end
float arcCosine(float x);
float arcTangent(float y, float x); // the angle of (x, y), -pi to pi
float power(float base, float exponent);
double powerDouble(double base, double exponent);
float exponential(float x);

// The only way from a float to an integer: truncates; what is not a number or lies outside int32 gives INT32_MIN.
int32_t toInt(float x);
int32_t toInt(double x);
// To the nearest whole number, halves to the even one.
float roundEven(float x);
double roundEven(double x);

} // namespace engine
