#pragma once

#include <cmath>

// A place or a way seen from above, in metres.
struct MapSpot {
  float x = 0, z = 0;

  friend constexpr MapSpot operator+(MapSpot a, MapSpot b) { return {a.x + b.x, a.z + b.z}; }
  friend constexpr MapSpot operator-(MapSpot a, MapSpot b) { return {a.x - b.x, a.z - b.z}; }
  friend constexpr MapSpot operator*(MapSpot a, float s) { return {a.x * s, a.z * s}; }
  friend constexpr MapSpot operator/(MapSpot a, float s) { return {a.x / s, a.z / s}; }
  friend constexpr bool operator==(MapSpot a, MapSpot b) = default;
};
constexpr float Dot(MapSpot a, MapSpot b) { return a.x * b.x + a.z * b.z; }
inline float Length(MapSpot way) { return std::sqrt(Dot(way, way)); }
// How far `way` leads away from a line with this direction of length 1.
inline float Aside(MapSpot way, MapSpot along) { return std::abs(way.x * along.z - way.z * along.x); }
