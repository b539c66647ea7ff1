/*
 * Plain value types for vectors, colours, rotations, matrices and simple shapes, with their short
 * operations inline. A position, a Quat and a scale are composed into a Mat4, which then carries
 * points, directions and boxes. Default values are neutral: no rotation, the identity matrix,
 * opaque white, an empty box. The types don't enforce their rules, so a Quat must be kept at
 * length 1 by whoever builds it, with Normalize where needed.
 */
#pragma once

#include <array>
#include <cmath>
#include <cstdint>
#include <limits>

// Left-handed: x right, y up, z forward; metres, seconds, degrees. Heading 0 looks along +z and grows towards +x.
// Vectors are columns; front faces run clockwise. Everything here gives the same bits on every machine.
namespace engine {

// NaN fails both comparisons and comes back unchanged.
template <class T> constexpr T Clamp(T value, T low, T high) { return value < low ? low : value > high ? high : value; }
constexpr float Clamp01(float t) { return Clamp(t, 0.0f, 1.0f); }
// Doesn't extrapolate: t = 1.5 gives the same as t = 1.
constexpr float Lerp(float a, float b, float t) { return a + (b - a) * Clamp01(t); }

struct Vec2 {
  float x = 0, y = 0;
  friend constexpr Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
  friend constexpr Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
  friend constexpr Vec2 operator*(Vec2 a, float s) { return {a.x * s, a.y * s}; }
  friend constexpr bool operator==(Vec2 a, Vec2 b) = default;
};
constexpr float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
inline float Length(Vec2 a) { return std::sqrt(Dot(a, a)); }

struct Vec3 {
  float x = 0, y = 0, z = 0;
  // Any index other than 0 and 1 means z.
  constexpr float operator[](int i) const { return i == 0 ? x : i == 1 ? y : z; }
  constexpr float& operator[](int i) { return i == 0 ? x : i == 1 ? y : z; }
  friend constexpr Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
  friend constexpr Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
  friend constexpr Vec3 operator-(Vec3 a) { return {-a.x, -a.y, -a.z}; }
  friend constexpr Vec3 operator*(Vec3 a, float s) { return {a.x * s, a.y * s, a.z * s}; }
  friend constexpr Vec3 operator*(float s, Vec3 a) { return a * s; }
  // Needs s ≠ 0; Normalize tests the length before it divides.
  friend constexpr Vec3 operator/(Vec3 a, float s) { return {a.x / s, a.y / s, a.z / s}; }
  constexpr Vec3& operator+=(Vec3 b) { return *this = *this + b; }
  constexpr Vec3& operator-=(Vec3 b) { return *this = *this - b; }
  constexpr Vec3& operator*=(float s) { return *this = *this * s; }
  // Exact, component by component; Near() leaves room for rounding.
  friend constexpr bool operator==(Vec3 a, Vec3 b) = default;
};
inline constexpr Vec3 kUp{0, 1, 0}, kForward{0, 0, 1}, kRight{1, 0, 0}, kOne{1, 1, 1};

constexpr float Dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
// Right × up is forward and up × forward is right; swapping the arguments flips the sign.
constexpr Vec3 Cross(Vec3 a, Vec3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
constexpr Vec3 Scale(Vec3 a, Vec3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
// Saves the square root where lengths are only compared; the limit must then be squared too.
constexpr float LengthSquared(Vec3 a) { return Dot(a, a); }
inline float Length(Vec3 a) { return std::sqrt(Dot(a, a)); }
inline float Distance(Vec3 a, Vec3 b) { return Length(a - b); }
inline Vec3 Normalize(Vec3 a) {  // zero for what has no direction
  const float length = Length(a);
  // The test also fails for NaN, which thus becomes zero as well.
  return length > 1e-5f ? a / length : Vec3{};
}
constexpr Vec3 Lerp(Vec3 a, Vec3 b, float t) { return a + (b - a) * Clamp01(t); }
// Closer than 1e-5, since the limit is squared.
constexpr bool Near(Vec3 a, Vec3 b) { return LengthSquared(a - b) < 1e-10f; }
// Works on each axis separately, so the result can be a point that is neither a nor b.
constexpr Vec3 Min(Vec3 a, Vec3 b) { return {a.x < b.x ? a.x : b.x, a.y < b.y ? a.y : b.y, a.z < b.z ? a.z : b.z}; }
constexpr Vec3 Max(Vec3 a, Vec3 b) { return {a.x > b.x ? a.x : b.x, a.y > b.y ? a.y : b.y, a.z > b.z ? a.z : b.z}; }
float Angle(Vec3 a, Vec3 b);  // degrees between two directions, 0 … 180

struct Vec4 {
  float x = 0, y = 0, z = 0, w = 0;
  friend constexpr bool operator==(Vec4 a, Vec4 b) = default;
};

// Red, green, blue, alpha from 0 to 1, in gamma space.
struct Color {
  // White is neutral when colours are multiplied.
  float r = 1, g = 1, b = 1, a = 1;
  friend constexpr bool operator==(Color a, Color b) = default;
};
constexpr Color Lerp(Color a, Color b, float t) {
  return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

constexpr Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
constexpr std::uint32_t PackColor(Color c) {  // 8 bits each, red lowest
  // Clamping keeps each part within its byte, and adding 0.5 rounds to the nearest: 0.5 becomes
  // 128. Opaque red packs to 0xFF0000FF.
  const auto byte = [](float part) { return std::uint32_t(Clamp01(part) * 255 + 0.5f); };
  return byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24;
}

// For a turn by θ, x, y and z are the axis times sin θ/2, and w is cos θ/2.
struct Quat {
  float x = 0, y = 0, z = 0, w = 1;
  // Turns by b first, then by a; the order matters.
  friend constexpr Quat operator*(Quat a, Quat b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
  }
  // The same as q · v · q⁻¹ with fewer multiplications, but only for a quaternion of length 1.
  friend constexpr Vec3 operator*(Quat q, Vec3 v) {
    const Vec3 u{q.x, q.y, q.z}, t = Cross(u, v) * 2.0f;
    return v + t * q.w + Cross(u, t);
  }
  // Compares numbers, not rotations: q and −q turn alike but are unequal.
  friend constexpr bool operator==(Quat a, Quat b) = default;
};
// The conjugate, which is the inverse only at length 1.
constexpr Quat Inverse(Quat q) { return {-q.x, -q.y, -q.z, q.w}; }
constexpr float Dot(Quat a, Quat b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
Quat Normalize(Quat q);
Quat AngleAxis(float degrees, Vec3 axis);
Quat FromEuler(Vec3 degrees);  // turns about z first, then x, then y
Vec3 ToEuler(Quat q);          // each 0 … 360
Quat LookRotation(Vec3 forward, Vec3 up = kUp);
Quat FromToRotation(Vec3 from, Vec3 to);
Quat Slerp(Quat a, Quat b, float t);
Quat Nlerp(Quat a, Quat b, float t);  // cheaper, the same for small angles

// Column-major as OpenGL takes it: m[column * 4 + row], translation in column 3.
struct Mat4 {
  std::array<float, 16> m{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
  // For example, (0, 3) is m[12], the x of the translation.
  constexpr float operator()(int row, int column) const { return m[std::size_t(column * 4 + row)]; }
  constexpr float& operator()(int row, int column) { return m[std::size_t(column * 4 + row)]; }
  constexpr Vec3 Column(int c) const { return {(*this)(0, c), (*this)(1, c), (*this)(2, c)}; }
  friend constexpr bool operator==(const Mat4&, const Mat4&) = default;
};
Mat4 operator*(const Mat4& a, const Mat4& b);
Mat4 Compose(Vec3 position, Quat rotation, Vec3 scale);
Mat4 Inverse(const Mat4& m);  // of any matrix that has one; else the identity
// Takes the last row as 0 0 0 1 and doesn't divide by w, so it doesn't suit a matrix from
// Perspective.
constexpr Vec3 TransformPoint(const Mat4& m, Vec3 p) {
  return m.Column(0) * p.x + m.Column(1) * p.y + m.Column(2) * p.z + m.Column(3);
}
// Leaves out the translation, as directions and offsets need it; scale still changes the length.
constexpr Vec3 TransformVector(const Mat4& m, Vec3 v) {
  return m.Column(0) * v.x + m.Column(1) * v.y + m.Column(2) * v.z;
}
Mat4 Perspective(float fovDegrees, float aspect, float near, float far);  // fov is vertical
Mat4 Orthographic(float halfHeight, float aspect, float near, float far);

// An axis-aligned box; empty until a point is added.
struct Bounds {
  // The limits are reversed so that the first point added replaces both.
  Vec3 min{1e30f, 1e30f, 1e30f}, max{-1e30f, -1e30f, -1e30f};
  // One axis is enough, since Add() fills all three together.
  constexpr bool Empty() const { return min.x > max.x; }
  // An empty box gives a centre of 0 and a negative size, so ask Empty() first.
  constexpr Vec3 Center() const { return (min + max) * 0.5f; }
  constexpr Vec3 Size() const { return max - min; }
  constexpr Vec3 Extents() const { return (max - min) * 0.5f; }
  constexpr void Add(Vec3 p) {
    min = Min(min, p);
    max = Max(max, p);
  }
  // Adding an empty box changes nothing.
  constexpr void Add(const Bounds& b) {
    min = Min(min, b.min);
    max = Max(max, b.max);
  }
  constexpr Bounds Grown(float by) const { return {min - kOne * by, max + kOne * by}; }
  // Boxes that share only a face or a corner touch too, so Holds() includes points on the surface.
  constexpr bool Touches(const Bounds& b) const {
    return min.x <= b.max.x && max.x >= b.min.x && min.y <= b.max.y && max.y >= b.min.y && min.z <= b.max.z &&
           max.z >= b.min.z;
  }
  constexpr bool Holds(Vec3 p) const { return Touches({p, p}); }
};
Bounds Transform(const Mat4& m, const Bounds& b);

struct Ray {
  Vec3 origin, direction;  // of length 1
  constexpr Vec3 At(float distance) const { return origin + direction * distance; }
};

struct Plane {  // n·p + d ≥ 0 is inside
  Vec3 normal;
  float d = 0;
  // The distance from the plane if the normal has length 1. With the normal up and d = −2, a point
  // at height 5 gives 3.
  constexpr float Side(Vec3 p) const { return Dot(normal, p) + d; }
};

// A placement without scale.
struct Pose {
  Vec3 position;
  Quat rotation;
};

struct Rect {  // y grows upwards
  float x = 0, y = 0, width = 0, height = 0;
  friend constexpr bool operator==(Rect a, Rect b) = default;
};

}  // namespace engine
