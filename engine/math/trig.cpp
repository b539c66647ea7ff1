#include "engine/math/trig.h"

#include <cfloat>
#include <cmath>
#include <limits>

static_assert(FLT_EVAL_METHOD == 0, "intermediate results must have the precision of their type");

namespace trig {
namespace {

// The series of sine and cosine; below π/4 the terms left out lie under the precision of double.
double SinSeries(double x) {
  const double s = x * x;
  double sum = 1;
  for (int n = 17; n > 1; n -= 2) sum = 1 - sum * s / double(n * (n - 1));
  return sum * x;
}
double CosSeries(double x) {
  const double s = x * x;
  double sum = 1;
  for (int n = 18; n > 0; n -= 2) sum = 1 - sum * s / double(n * (n - 1));
  return sum;
}

// Sine of x turned forward by `quarters` quarter turns.
double Wave(double x, int quarters) {
  if (!(std::fabs(x) < 1e9)) return 0;  // no angle any more
  const double turns = std::floor(x * (2 / kPi) + 0.5);
  // π/2 in two pieces, so that the difference keeps its precision.
  const double rest = (x - turns * 1.5707963267341256) - turns * 6.0771005065061922e-11;
  switch ((static_cast<std::int64_t>(turns) + quarters) & 3) {
    case 0: return SinSeries(rest);
    case 1: return CosSeries(rest);
    case 2: return -SinSeries(rest);
    default: return -CosSeries(rest);
  }
}

// Arc tangent of 0 … 1: halving the angle twice brings it below 0.2, where the series is short.
double AtanUnit(double x) {
  x = x / (1 + std::sqrt(1 + x * x));
  x = x / (1 + std::sqrt(1 + x * x));
  const double s = x * x;
  double sum = 0;
  for (int n = 21; n > 0; n -= 2) sum = 1.0 / n - sum * s;
  return 4 * x * sum;
}

double Angle(double y, double x) {
  const double ax = std::fabs(x), ay = std::fabs(y);
  if (!(ax > 0 || ay > 0)) return 0;
  double angle = ay <= ax ? AtanUnit(ay / ax) : kPi / 2 - AtanUnit(ax / ay);
  if (x < 0) angle = kPi - angle;
  return y < 0 ? -angle : angle;
}

double Clamp(float x) { return x > 1 ? 1 : x < -1 ? -1 : double(x); }

}  // namespace

float Sin(float x) { return float(Wave(x, 0)); }
float Cos(float x) { return float(Wave(x, 1)); }
float Tan(float x) { return float(Wave(x, 0) / Wave(x, 1)); }
float Asin(float x) { return float(Angle(Clamp(x), std::sqrt((1 - Clamp(x)) * (1 + Clamp(x))))); }
float Acos(float x) { return float(Angle(std::sqrt((1 - Clamp(x)) * (1 + Clamp(x))), Clamp(x))); }
float Atan2(float y, float x) { return float(Angle(y, x)); }

std::int32_t TruncToInt(float x) {
  using Limits = std::numeric_limits<std::int32_t>;
  if (!(x == x)) return 0;
  if (x >= 2147483648.0f) return Limits::max();
  if (x <= -2147483648.0f) return Limits::min();
  return static_cast<std::int32_t>(x);
}

}  // namespace trig
