/*
 * Computes angles, crossings, point tests and curves from plain vector arithmetic, without shared
 * state. Turning towards an angle and blending angles rest on DeltaAngle, which finds the shorter
 * way. The rectangle test splits into two triangle tests, and these compare signed areas in the
 * plane that PrimaryAxis selects.
 */
#include "core/util/Geometry.h"

#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tables/helpers.h"

#include <algorithm>

namespace GameUtil {
namespace {

// Twice the signed area of a triangle, projected onto the plane of components i and j.
float Area2(Vec3 d, Vec3 e, Vec3 f, int i, int j) {
  return (e[i] - d[i]) * (f[j] - d[j]) - (f[i] - d[i]) * (e[j] - d[j]);
}

// The index of the largest component; the last one if several are equal.
int PrimaryAxis(Vec3 v) {
  const float x = Abs(v.x), y = Abs(v.y), z = Abs(v.z);
  if (x > y) return x > z ? 0 : 2;
  return y > z ? 1 : 2;
}

bool InUnit(float share) { return share >= 0 && share <= 1; }

}  // namespace

bool Vector3Equals(Vec3 a, Vec3 b) {
  const auto near = [](float p, float q) { return Abs(p - q) < 0.0001f; };
  return near(a.x, b.x) && near(a.y, b.y) && near(a.z, b.z);
}

bool CheckIsNaN(Vec3& v) {
  bool found = false;
  // NaN is the only value that differs from itself.
  for (int i = 0; i < 3; ++i)
    if (v[i] != v[i]) {
      v[i] = 0;
      found = true;
    }
  return found;
}

float Angle(Vec3 from, Vec3 to, Vec3 normal, bool fixAngle) {
  float angle = engine::Angle(from, to);
  if (Dot(normal, Cross(from, to)) < 0) angle = -angle;
  return fixAngle && angle < 0 ? angle + 360 : angle;
}

float GetVectorAngle(Vec3 dir, bool useY) {
  if (!useY) dir = GetNormalizedVector3Y0(dir);
  const float angle = trig::Acos(dir.z) * trig::kDegrees;  // a length just above 1 counts as 1
  // The arc cosine is the same on both sides of the z axis, so the sign of x decides: +x gives 90,
  // -x gives 270. Straight ahead gives 360, which the next line turns into 0.
  const float heading = dir.x > 0 ? angle : 360 - angle;
  return heading < 360 ? heading : heading - 360;
}

float Angle0To360(float angle) {
  if (angle > 360) angle -= 360;
  return angle < 0 ? angle + 360 : angle;
}

float ClampAngle(float angle, float min, float max) {
  // Angles above 180 become negative first, so that limits around 0 work: 350 counts as -10, is
  // clamped to -5 by -5 … 5, and returns as 355.
  angle = engine::Clamp(angle > 180 ? angle - 360 : angle, min, max);
  return angle < 0 ? angle + 360 : angle;
}

float DeltaAngle(float from, float to) {
  // Rounding down also works for negative ways: from 350 to 10 the way is -340, or -1 turn and a
  // rest of 20. From 10 to 350 the rest is 340, which becomes -20.
  const float way = to - from, turns = std::floor(way / 360);  // exact on every machine
  const float rest = way - turns * 360;
  return rest > 180 ? rest - 360 : rest;
}

float MoveTowardsAngle(float from, float to, float most) {
  const float way = DeltaAngle(from, to);
  // Within reach the result is `to` itself, without rounding errors. Otherwise it isn't wrapped:
  // from 350 towards 20 by at most 15 gives 365.
  return Abs(way) <= most ? to : from + (way < 0 ? -most : most);
}

PROTO_ARENA_LOGIC::TPosition ToServerPos(Vec3 pos) { return {.x = pos.x, .y = pos.y, .z = pos.z}; }

Vec3 ToVector3(std::string_view text, char separator) {
  const auto [x, y, z] = ReadVector(text, separator);
  return {x, y, z};
}

std::optional<Vec3> IsLineSegmentCrossed(Vec3 start1, Vec3 end1, Vec3 start2, Vec3 end2, bool useY) {
  if (!useY)
    for (Vec3* point : {&start1, &end1, &start2, &end2}) point->y = 0;
  // The points where the two lines are closest, as distances from their starts.
  const Vec3 way1 = Normalize(end1 - start1), way2 = Normalize(end2 - start2), apart = start1 - start2;
  const float a = Dot(way1, way2), b = Dot(way1, apart), c = Dot(way2, apart), slant = 1 - a * a;
  // The first start is then projected onto the second line, at distance c. If rounding lifts a
  // above 1, both directions agree and b / a gives the same place.
  float along1 = 0, along2 = a > 1 ? b / a : c;  // when they are parallel
  if (slant >= 0.00001f) {
    along1 = (a * c - b) / slant;
    along2 = (c - a * b) / slant;
  }
  const Vec3 point = start1 + way1 * along1;
  // Lines in space can pass each other, so a gap below 0.01 counts as a crossing. The negated
  // comparison also rejects NaN.
  if (!(Distance(point, start2 + way2 * along2) < 0.01f)) return {};
  // So far the lines were endless; the boxes limit the crossing to the segments.
  if (!IsPointInAABB(start1, end1, point) || !IsPointInAABB(start2, end2, point)) return {};
  return point;
}

bool IsPointInsideTriangle(Vec3 a, Vec3 b, Vec3 c, Vec3 normal, Vec3 point) {
  // Leaving out the normal's largest component keeps the projected triangle from collapsing into a
  // line.
  const int axis = PrimaryAxis(normal), i = (axis + 1) % 3, j = (axis + 2) % 3;
  const float area = Area2(a, b, c, i, j);
  if (area == 0) return point == a;
  // Each share is the point's weight for one corner. Dividing by the whole signed area makes the
  // order of the corners irrelevant.
  const float shareA = Area2(point, b, c, i, j) / area, shareB = Area2(a, point, c, i, j) / area;
  return InUnit(shareA) && InUnit(shareB) && InUnit(1 - shareA - shareB);
}

bool IsPointInsideRectangle(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec3 normal, Vec3 point) {
  return IsPointInsideTriangle(a, b, c, normal, point) || IsPointInsideTriangle(c, d, a, normal, point);
}

Vec3 LerpVector3(Vec3 start, Vec3 middle, Vec3 end, float at, float middleAt) {
  if (at < middleAt) return Lerp(start, middle, at / middleAt);
  // The lower limit avoids a division by zero when middleAt is 1.
  return Lerp(middle, end, (at - middleAt) / std::max(0.01f, 1 - middleAt));
}

float SinInterSlerp(float max, float current, bool normalize) {
  if (max < 0.000001f) return current;
  // A quarter of a sine wave: half of max already yields about 0.71 of the height.
  const float share = trig::Sin(std::min(current, max) / max * 1.5707964f);
  return normalize ? share : share * max;
}

std::vector<Vec3> GetBeizerList(Vec3 start, Vec3 control, Vec3 end, int segments) {
  std::vector<Vec3> points;
  for (int k = 1; k <= segments; ++k) {
    const float t = float(k) / float(segments), u = 1 - t;
    // The three weights add up to 1; with two segments, the first point takes a quarter of start,
    // half of control and a quarter of end.
    points.push_back(start * (u * u) + control * (2 * u * t) + end * (t * t));
  }
  return points;
}

float CalcResultOfOneEleTwoOrderEquation(float a, float b, float c) {
  if (a == 0) return -c / b;
  return (-b + std::sqrt(b * b - 4 * a * c)) / (2 * a);
}

}  // namespace GameUtil
