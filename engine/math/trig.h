#pragma once

#include <cstdint>

// Mathematics that gives the same bits on every machine: only + − × ÷ and square roots in double, rounded once to
// float. The system's library differs between versions and processors, so battles, and generators of what they read,
// must never call it (tools/check_maths.py). Angles are radians unless a name says degrees.
namespace trig {

inline constexpr double kPi = 3.14159265358979323846;
inline constexpr float kDegrees = 57.29578f;  // degrees in one radian

float Sin(float x);
float Cos(float x);
float Tan(float x);
float Asin(float x);  // outside −1 … 1 counts as the nearer end
float Acos(float x);
float Atan2(float y, float x);
float Exp(float x);
float Pow(float x, float power);  // below 0, x counts as 0

inline float SinDegrees(float x) { return Sin(float(double(x) * (kPi / 180))); }
inline float CosDegrees(float x) { return Cos(float(double(x) * (kPi / 180))); }

// Truncates like a plain cast, but is defined for every input: NaN is 0, values out of range are clamped.
std::int32_t TruncToInt(float x);

}  // namespace trig

using trig::TruncToInt;
