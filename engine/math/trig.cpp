#include "engine/math/trig.h"

#include <cfloat>
#include <cmath>
#include <limits>

static_assert(FLT_EVAL_METHOD == 0, "intermediate results must have the precision of their type");

namespace trig {
namespace {

// The series of sine and cosine. Up to π/4 the omitted terms are below the precision of double.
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

// Sine of x plus `quarters` quarter turns.
double Wave(double x, int quarters) {
  if (!(std::fabs(x) < 1e9)) return 0;  // too large for an angle, or not a number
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

constexpr double kLog2 = 0.69314718055994531;

double Exponential(double x) {
  x = !(x > -800) ? -800 : x > 800 ? 800 : x;  // beyond ±800, a float holds only 0 and infinity
  const double twos = std::floor(x / kLog2 + 0.5), rest = x - twos * kLog2;
  double sum = 1;
  for (int n = 14; n > 0; --n) sum = 1 + sum * rest / n;
  return std::ldexp(sum, int(twos));
}

double Logarithm(double x) {  // above 0
  int twos = 0;
  const double half = std::frexp(x, &twos), slope = (half - 1) / (half + 1), s = slope * slope;  // half: 0.5 … 1
  double sum = 0;
  for (int n = 33; n > 0; n -= 2) sum = 1.0 / n + sum * s;
  return 2 * slope * sum + twos * kLog2;
}

double Clamp(float x) { return x > 1 ? 1 : x < -1 ? -1 : double(x); }

// ---- Faster versions with identical results
//
// The functions above define the results to the last bit. The approximations below differ from them by less than
// kMaxError, relative to the result. If all values in that range round to the same float, that float is the result.
// Otherwise, in about one call in 10 000, the exact function is called.

constexpr double kMaxError = 1e-12;

template <class F> float Rounded(double near, F&& exact) {
  const float low = float(near * (1 - kMaxError)), high = float(near * (1 + kMaxError));
  return low == high ? low : float(exact());
}

// 1 + s·(c₁ + s·(c₂ + …)), with separate sums of even and odd powers: the processor computes both at once.
template <std::size_t N> double Series(const double (&c)[N], double s) {
  static_assert(N % 2 == 0);
  const double square = s * s;
  double even = c[N - 2], odd = c[N - 1];
#pragma GCC unroll 8
  for (std::size_t i = N - 2; i > 0; i -= 2) {
    even = c[i - 2] + square * even;
    odd = c[i - 1] + square * odd;
  }
  return even + s * odd;
}
constexpr double kSin[] = {1,           -1. / 6,        1. / 120,        -1. / 5040,
                           1. / 362880, -1. / 39916800, 1. / 6227020800, -1. / 1307674368000};
constexpr double kCos[] = {1,          -1. / 2,       1. / 24,        -1. / 720,
                           1. / 40320, -1. / 3628800, 1. / 479001600, -1. / 87178291200};
constexpr double kAtan[] = {1,       -1. / 3,  1. / 5,  -1. / 7,  1. / 9,  -1. / 11, 1. / 13, -1. / 15,
                            1. / 17, -1. / 19, 1. / 21, -1. / 23, 1. / 25, -1. / 27, 1. / 29, -1. / 31};

float QuickWave(double x, int quarters) {
  const auto exact = [=] { return Wave(x, quarters); };
  if (!(std::fabs(x) < 1e9)) return float(exact());
  const double sought = x * (2 / kPi) + 0.5;
  std::int64_t turns = static_cast<std::int64_t>(sought);
  turns -= double(turns) > sought;
  const double rest = (x - double(turns) * 1.5707963267341256) - double(turns) * 6.0771005065061922e-11;
  const std::int64_t quarter = turns + quarters;
  const double wave = quarter & 1 ? Series(kCos, rest * rest) : Series(kSin, rest * rest) * rest;
  return Rounded(quarter & 2 ? -wave : wave, exact);
}

float QuickAngle(double y, double x) {
  const auto exact = [=] { return Angle(y, x); };
  const double ax = std::fabs(x), ay = std::fabs(y), less = ay < ax ? ay : ax, more = ay < ax ? ax : ay;
  if (!(more > 0)) return float(exact());
  // Steeper than 22.5°: computed relative to 45°, so that the series stays short.
  const bool steep = less > more * 0.41421356237309503;
  const double slope = steep ? (less - more) / (less + more) : less / more;
  double angle = slope * Series(kAtan, slope * slope);
  if (steep) angle += kPi / 4;
  if (ay > ax) angle = kPi / 2 - angle;
  if (x < 0) angle = kPi - angle;
  return Rounded(y < 0 ? -angle : angle, exact);
}

}  // namespace

float Sin(float x) { return QuickWave(x, 0); }
float Cos(float x) { return QuickWave(x, 1); }
float Tan(float x) { return float(Wave(x, 0) / Wave(x, 1)); }
float Asin(float x) { return QuickAngle(Clamp(x), std::sqrt((1 - Clamp(x)) * (1 + Clamp(x)))); }
float Acos(float x) { return QuickAngle(std::sqrt((1 - Clamp(x)) * (1 + Clamp(x))), Clamp(x)); }
float Atan2(float y, float x) { return QuickAngle(y, x); }
float Exp(float x) { return float(Exponential(x)); }
float Pow(float x, float power) {
  if (!(x > 0)) return power == 0 ? 1 : 0;
  return float(Exponential(Logarithm(x) * double(power)));
}

std::int32_t TruncToInt(float x) {
  using Limits = std::numeric_limits<std::int32_t>;
  if (!(x == x)) return 0;
  if (x >= 2147483648.0f) return Limits::max();
  if (x <= -2147483648.0f) return Limits::min();
  return static_cast<std::int32_t>(x);
}

}  // namespace trig
