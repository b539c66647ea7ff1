/*
 * Converts rotations between quaternions, Euler angles and axis directions, and builds, multiplies
 * and inverts matrices. Basis is the step in between: ToEuler and Compose read the axes of a
 * quaternion, and LookRotation builds axes and turns them back into one. Sines and arc functions
 * come from trig, not from the system's library, so that results stay equal on every machine.
 * Input without a direction or an inverse gives the identity or, for an angle, 0.
 */
#include "engine/math/types.h"

#include "engine/math/trig.h"

namespace engine {
namespace {

// A rotation as the directions of the rotated axes.
struct Basis {
  Vec3 x, y, z;
};

Basis AxesOf(Quat q) { return {q * kRight, q * kUp, q * kForward}; }

// Needs axes of length 1 at right angles. Each branch divides by four times one component of the
// result, chosen so that it is well away from 0. A quarter turn about y has the trace 1, so s =
// 2.83, y = 2 / 2.83 = 0.707 and w = s / 4 = 0.707.
Quat FromBasis(const Basis& b) {
  const float trace = b.x.x + b.y.y + b.z.z;
  Quat q;
  if (trace > 0) {
    const float s = std::sqrt(trace + 1) * 2;
    q = {(b.y.z - b.z.y) / s, (b.z.x - b.x.z) / s, (b.x.y - b.y.x) / s, s / 4};
  } else if (b.x.x > b.y.y && b.x.x > b.z.z) {
    const float s = std::sqrt(1 + b.x.x - b.y.y - b.z.z) * 2;
    q = {s / 4, (b.y.x + b.x.y) / s, (b.z.x + b.x.z) / s, (b.y.z - b.z.y) / s};
  } else if (b.y.y > b.z.z) {
    const float s = std::sqrt(1 + b.y.y - b.x.x - b.z.z) * 2;
    q = {(b.y.x + b.x.y) / s, s / 4, (b.z.y + b.y.z) / s, (b.z.x - b.x.z) / s};
  } else {
    const float s = std::sqrt(1 + b.z.z - b.x.x - b.y.y) * 2;
    q = {(b.z.x + b.x.z) / s, (b.z.y + b.y.z) / s, s / 4, (b.x.y - b.y.x) / s};
  }
  return Normalize(q);
}

// One added turn is enough, because the arc functions return −π … π.
float Turn(float radians) {  // from 0 to below 360
  const float degrees = radians * trig::kDegrees, positive = degrees < 0 ? degrees + 360 : degrees;
  // A tiny negative angle plus 360 rounds to 360 itself, which must become 0.
  return positive < 360 ? positive : 0;
}

}  // namespace

float Angle(Vec3 a, Vec3 b) {
  const float lengths = std::sqrt(LengthSquared(a) * LengthSquared(b));
  if (lengths < 1e-15f) return 0;
  // Rounding can bring the quotient slightly above 1; Acos counts that as 1.
  return trig::Acos(Dot(a, b) / lengths) * trig::kDegrees;
}

Quat Normalize(Quat q) {
  const float length = std::sqrt(Dot(q, q));
  return length > 1e-15f ? Quat{q.x / length, q.y / length, q.z / length, q.w / length} : Quat{};
}

Quat AngleAxis(float degrees, Vec3 axis) {
  if (degrees == 0) return {};  // common: most rotations are about one axis only
  // A quaternion holds half the angle: 90° about y gives y = w = 0.707.
  const Vec3 v = Normalize(axis) * trig::SinDegrees(degrees / 2);
  return v == Vec3{} ? Quat{} : Quat{v.x, v.y, v.z, trig::CosDegrees(degrees / 2)};
}

Quat FromEuler(Vec3 e) { return AngleAxis(e.y, kUp) * AngleAxis(e.x, kRight) * AngleAxis(e.z, kForward); }

// The turned forward axis is (sin y · cos x, −sin x, cos y · cos x), so its height gives x and its
// other parts give y. The heights of the right and up axes give z.
Vec3 ToEuler(Quat q) {
  const Basis b = AxesOf(q);
  const float x = trig::Asin(-b.z.y);
  // Here cos x is almost 0 and the usual quotients are mostly rounding error. Turns about y and z
  // also have the same effect, so y takes both.
  if (std::fabs(b.z.y) > 0.99999f)
    return {Turn(x), Turn(trig::Atan2(-b.x.z, b.x.x)), 0};  // looking straight up or down
  return {Turn(x), Turn(trig::Atan2(b.z.x, b.z.z)), Turn(trig::Atan2(b.x.y, b.y.y))};
}

Quat LookRotation(Vec3 forward, Vec3 up) {
  const Vec3 z = Normalize(forward);
  if (z == Vec3{}) return {};
  // `up` needn't be at right angles to `forward`; it only has to point elsewhere than along the
  // same line.
  const Vec3 x = Normalize(Cross(up, z));
  if (x == Vec3{}) return FromToRotation(kForward, z);
  return FromBasis({x, Cross(z, x), z});
}

Quat FromToRotation(Vec3 from, Vec3 to) {
  const Vec3 a = Normalize(from), b = Normalize(to);
  const float cosine = Dot(a, b);
  // For opposite directions the cross product vanishes, and any axis at right angles to `a` will
  // do.
  if (cosine < -0.999999f) {
    const Vec3 side = Cross(kUp, a);
    return AngleAxis(180, LengthSquared(side) > 1e-6f ? side : kRight);
  }
  const Vec3 axis = Cross(a, b);
  // The cross product has the length sin θ, and (sin θ, 1 + cos θ) points the same way as (sin
  // θ/2, cos θ/2). Normalizing therefore gives the half angle without trigonometry.
  return Normalize(Quat{axis.x, axis.y, axis.z, 1 + cosine});
}

Quat Nlerp(Quat a, Quat b, float t) {
  // q and −q are the same rotation; the negative weight takes the one nearer to `a`, so the turn
  // goes the short way.
  const float wb = Dot(a, b) < 0 ? -Clamp01(t) : Clamp01(t), wa = 1 - Clamp01(t);
  return Normalize(Quat{a.x * wa + b.x * wb, a.y * wa + b.y * wb, a.z * wa + b.z * wb, a.w * wa + b.w * wb});
}

Quat Slerp(Quat a, Quat b, float t) {
  t = Clamp01(t);
  float cosine = Dot(a, b);
  if (cosine < 0) {
    b = {-b.x, -b.y, -b.z, -b.w};
    cosine = -cosine;
  }
  float wa = 1 - t, wb = t;
  // Below about 1.8° between the quaternions the sine gets too small to divide by, and the plain
  // weights are close enough.
  if (cosine < 0.9995f) {
    const float angle = trig::Acos(cosine), sine = trig::Sin(angle);
    wa = trig::Sin((1 - t) * angle) / sine;
    wb = trig::Sin(t * angle) / sine;
  }
  return Normalize(Quat{a.x * wa + b.x * wb, a.y * wa + b.y * wb, a.z * wa + b.z * wb, a.w * wa + b.w * wb});
}

// The product applies b first, then a.
Mat4 operator*(const Mat4& a, const Mat4& b) {
  Mat4 out;
  for (int c = 0; c < 4; ++c)
    for (int r = 0; r < 4; ++r)
      out(r, c) = a(r, 0) * b(0, c) + a(r, 1) * b(1, c) + a(r, 2) * b(2, c) + a(r, 3) * b(3, c);
  return out;
}

// Scales first, then rotates, then moves: each scaled axis becomes a column.
Mat4 Compose(Vec3 position, Quat rotation, Vec3 scale) {
  const Basis b = AxesOf(rotation);
  const Vec3 x = b.x * scale.x, y = b.y * scale.y, z = b.z * scale.z;
  return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

Mat4 Inverse(const Mat4& m) {
  // Cofactors from the 2 × 2 determinants of the upper and the lower two rows.
  const auto det = [&m](int r, int i, int j) { return m(r, i) * m(r + 1, j) - m(r, j) * m(r + 1, i); };
  const float s0 = det(0, 0, 1), s1 = det(0, 0, 2), s2 = det(0, 0, 3), s3 = det(0, 1, 2), s4 = det(0, 1, 3),
              s5 = det(0, 2, 3);
  const float c0 = det(2, 0, 1), c1 = det(2, 0, 2), c2 = det(2, 0, 3), c3 = det(2, 1, 2), c4 = det(2, 1, 3),
              c5 = det(2, 2, 3);
  // The determinant, expanded along the upper two rows.
  const float all = s0 * c5 - s1 * c4 + s2 * c3 + s3 * c2 - s4 * c1 + s5 * c0;
  if (all == 0) return {};
  Mat4 out;
  const float k = 1 / all;
  out(0, 0) = (m(1, 1) * c5 - m(1, 2) * c4 + m(1, 3) * c3) * k;
  out(0, 1) = (-m(0, 1) * c5 + m(0, 2) * c4 - m(0, 3) * c3) * k;
  out(0, 2) = (m(3, 1) * s5 - m(3, 2) * s4 + m(3, 3) * s3) * k;
  out(0, 3) = (-m(2, 1) * s5 + m(2, 2) * s4 - m(2, 3) * s3) * k;
  out(1, 0) = (-m(1, 0) * c5 + m(1, 2) * c2 - m(1, 3) * c1) * k;
  out(1, 1) = (m(0, 0) * c5 - m(0, 2) * c2 + m(0, 3) * c1) * k;
  out(1, 2) = (-m(3, 0) * s5 + m(3, 2) * s2 - m(3, 3) * s1) * k;
  out(1, 3) = (m(2, 0) * s5 - m(2, 2) * s2 + m(2, 3) * s1) * k;
  out(2, 0) = (m(1, 0) * c4 - m(1, 1) * c2 + m(1, 3) * c0) * k;
  out(2, 1) = (-m(0, 0) * c4 + m(0, 1) * c2 - m(0, 3) * c0) * k;
  out(2, 2) = (m(3, 0) * s4 - m(3, 1) * s2 + m(3, 3) * s0) * k;
  out(2, 3) = (-m(2, 0) * s4 + m(2, 1) * s2 - m(2, 3) * s0) * k;
  out(3, 0) = (-m(1, 0) * c3 + m(1, 1) * c1 - m(1, 2) * c0) * k;
  out(3, 1) = (m(0, 0) * c3 - m(0, 1) * c1 + m(0, 2) * c0) * k;
  out(3, 2) = (-m(3, 0) * s3 + m(3, 1) * s1 - m(3, 2) * s0) * k;
  out(3, 3) = (m(2, 0) * s3 - m(2, 1) * s1 + m(2, 2) * s0) * k;
  return out;
}

// The −1 sets w to −z, so the view looks along −z, unlike kForward. Depth runs from −1 at `near`
// to 1 at `far`: with 1 and 3, z = −1 gives (2 − 3) / 1 = −1 and z = −3 gives (6 − 3) / 3 = 1.
Mat4 Perspective(float fovDegrees, float aspect, float near, float far) {
  const float f = 1 / trig::Tan(fovDegrees / 2 / trig::kDegrees);
  Mat4 out;
  out.m = {f / aspect, 0, 0, 0, 0, f, 0, 0, 0, 0, (far + near) / (near - far), -1, 0, 0, 2 * far * near / (near - far),
           0};
  return out;
}

Mat4 Orthographic(float halfHeight, float aspect, float near, float far) {
  Mat4 out;
  out(0, 0) = 1 / (halfHeight * aspect);
  out(1, 1) = 1 / halfHeight;
  out(2, 2) = 2 / (near - far);
  out(2, 3) = (far + near) / (near - far);
  return out;
}

Bounds Transform(const Mat4& m, const Bounds& b) {
  // An empty box has negative extents, which the sums below would turn into nonsense.
  if (b.Empty()) return b;
  const Vec3 center = TransformPoint(m, b.Center()), half = b.Extents();
  // Absolute values add up the farthest any corner gets along a world axis, without visiting eight
  // corners. A cube with half size 1, turned 45° about y, reaches 0.707 + 0.707 = 1.41 along x.
  const auto reach = [&](int r) {
    return std::fabs(m(r, 0)) * half.x + std::fabs(m(r, 1)) * half.y + std::fabs(m(r, 2)) * half.z;
  };
  const Vec3 extents{reach(0), reach(1), reach(2)};
  return {center - extents, center + extents};
}

}  // namespace engine
