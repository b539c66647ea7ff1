#pragma once

#include "engine/math/trig.h"
#include "engine/math/types.h"

#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>
#include <string_view>
#include <vector>

namespace PROTO_ARENA_LOGIC {
struct TPosition;
}

// Vectors and angles as battles compute them: every result has the same bits on every machine. The ground plane is x–z;
// angles are degrees, and a heading runs from +z (0) towards +x (90).
namespace GameUtil {

using engine::Vec3;

// Flat vectors.
constexpr Vec3 Flat(Vec3 v) { return {v.x, 0, v.z}; }
inline Vec3 GetNormalizedVector3Y0(Vec3 v) { return Normalize(Flat(v)); }
inline Vec3 Get2DDir(Vec3 dir) { return GetNormalizedVector3Y0(dir); }
inline float DistanceWithoutY(Vec3 a, Vec3 b) { return Distance(Flat(a), Flat(b)); }
inline float DistanceWithoutY(Vec3 v) { return Length(Flat(v)); }

// Comparisons.
inline constexpr float OPERATIONAL_PRECISION = 0.001f;
constexpr float Abs(float f) { return f < 0 ? -f : f; }
bool Vector3Equals(Vec3 a, Vec3 b);  // every component to 0.0001
bool CheckIsNaN(Vec3& v);            // true if a component is NaN; such components become 0

// Angles between directions. The sign is that of the turn about `normal`; with `fixAngle` the result is 0 … 360.
float Angle(Vec3 from, Vec3 to, Vec3 normal, bool fixAngle);
// The heading, from 0 to below 360. With `useY` the direction counts as it is and must have length 1.
float GetVectorAngle(Vec3 dir, bool useY = false);
inline float GetLineAngle(Vec3 from, Vec3 to) { return GetVectorAngle(to - from); }
inline Vec3 GetAngleVector(float angle) { return {trig::SinDegrees(angle), 0, trig::CosDegrees(angle)}; }
inline Vec3 RotateAroundAxis(Vec3 v, float angle, Vec3 axis) { return engine::AngleAxis(angle, axis) * v; }

float Angle0To360(float angle);                                                       // moves it by one turn at most
constexpr float Signed180(float angle) { return angle > 180 ? angle - 360 : angle; }  // of 0 … 360
float DeltaAngle(float from, float to);  // the shorter way, above -180 up to 180
inline float LerpAngle(float from, float to, float t) { return from + DeltaAngle(from, to) * engine::Clamp01(t); }
float MoveTowardsAngle(float from, float to, float most);

// Rotations in the lock-step logic are whole thousandths of a degree, of which the last digit doesn't count.
inline constexpr std::int32_t CALC_MUL = 1000;
inline std::int32_t GetCalcRot(float rot) { return TruncToInt(rot * float(CALC_MUL)); }
inline float GetRealRot(std::int32_t calcRot) { return float(calcRot / 10 * 10) / float(CALC_MUL); }

// Other forms of a position.
PROTO_ARENA_LOGIC::TPosition ToServerPos(Vec3 pos);
template <class Position> Vec3 ToGamePos(const Position& pos) { return {pos.x, pos.y, pos.z}; }
Vec3 ToVector3(std::string_view text, char separator);  // "1,2,3"; the zero vector for another number of parts

// Where two segments cross, on the ground plane unless `useY`. Parallel ones only when the first begins on the second.
std::optional<Vec3> IsLineSegmentCrossed(Vec3 start1, Vec3 end1, Vec3 start2, Vec3 end2, bool useY = false);
// Whether the point lies in the box with these two corners, or on its surface.
constexpr bool IsPointInAABB(Vec3 a, Vec3 b, Vec3 point) { return engine::Bounds{Min(a, b), Max(a, b)}.Holds(point); }
// Whether a point is inside a flat polygon, seen along the main axis of its normal. Edges are inside.
bool IsPointInsideTriangle(Vec3 a, Vec3 b, Vec3 c, Vec3 normal, Vec3 point);
bool IsPointInsideRectangle(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec3 normal, Vec3 point);

// A curve that rises from 0 to `max`, or to 1 when normalized, and slows down on the way like a sine.
float SinInterSlerp(float max, float current, bool normalize);

// The largest turn in one lock-step frame of `frameLength` milliseconds, at `rotSpeed` degrees per second.
inline float GetMaxRotPerGameTurn(std::int32_t frameLength, float rotSpeed) {
  return float(frameLength) * rotSpeed / 1000;
}

// ---- Nothing in the game calls what follows.
constexpr bool Equal(float a, float b) { return Abs(a - b) < OPERATIONAL_PRECISION; }
constexpr bool IsZero(float f) { return Abs(f) < 8 * std::numeric_limits<float>::denorm_min(); }  // as good as exactly
float ClampAngle(float angle, float min, float max);  // limits around 0, as -10 … 10; the result is 0 … 360
// From `start` over `middle`, which it reaches at `middleAt`, to `end` at 1.
Vec3 LerpVector3(Vec3 start, Vec3 middle, Vec3 end, float at, float middleAt);
// Points on a curve that bends towards `control`; the start isn't among them, the end is the last.
std::vector<Vec3> GetBeizerList(Vec3 start, Vec3 control, Vec3 end, int segments);
// A root of ax² + bx + c = 0: the larger one for a > 0, the smaller one for a < 0. No number when there is none.
float CalcResultOfOneEleTwoOrderEquation(float a, float b, float c);

}  // namespace GameUtil
