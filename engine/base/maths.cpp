/*
 * Wraps the standard maths functions and defines results for some inputs that they leave open.
 */
#include "engine/base/maths.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace engine {

float sine(float radians) { return std::sin(radians); }
float cosine(float radians) { return std::cos(radians); }
// Rounding can push x slightly past 1, where asin would return NaN.
float arcSine(float x) { return std::asin(std::clamp(x, -1.0f, 1.0f)); }
float arcCosine(float x) { return std::acos(std::clamp(x, -1.0f, 1.0f)); }
float arcTangent(float y, float x) { return std::atan2(y, x); }
float power(float base, float exponent) { return std::pow(base, exponent); }
double powerDouble(double base, double exponent) { return std::pow(base, exponent); }
float exponential(float x) { return std::exp(x); }

int32_t toInt(double x) {
  // The cast drops the fraction, so -2147483648.9 still fits. NaN fails both comparisons and gives
  // the minimum, like values out of range.
  return x > -2147483649.0 && x < 2147483648.0 ? static_cast<int32_t>(x) : std::numeric_limits<int32_t>::min();
}
int32_t toInt(float x) { return toInt(static_cast<double>(x)); }

// In the default rounding mode halves go to the even neighbour: 2.5 gives 2, 3.5 gives 4.
float roundEven(float x) { return std::nearbyint(x); }
double roundEven(double x) { return std::nearbyint(x); }

} // namespace engine
