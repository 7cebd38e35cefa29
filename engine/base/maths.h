// Maths functions with bit-identical results in every build. They are not inline, because constants folded by the
// compiler can differ from the library's result in the last bit.
#pragma once

#include <cstdint>

namespace engine {

inline constexpr float kPi = 3.14159265358979f;
inline constexpr float kToDegrees = 180.0f / kPi;
inline constexpr float kToRadians = kPi / 180.0f;

float sine(float radians);
float cosine(float radians);
float arcSine(float x); // clamps x to [-1, 1], like arcCosine
float arcCosine(float x);
float arcTangent(float y, float x); // angle of the vector (x, y), from -pi to pi
float power(float base, float exponent);
double powerDouble(double base, double exponent);
float exponential(float x);

// Truncates. Returns INT32_MIN for NaN and for values outside int32. Use these for every conversion from float to int.
int32_t toInt(float x);
int32_t toInt(double x);
// Rounds to the nearest integer, halves to the even one.
float roundEven(float x);
double roundEven(double x);

} // namespace engine
