/*
 * Makes the solid box, aligned to the axes of its own space. Bounds, rays and spheres are answered
 * straight from center and half size, which must not be negative. Only a block goes through the
 * general polytope code: Body works out points and planes for that one call, while the index
 * tables fit boxes of any size and are computed at compile time.
 */
#include "engine/physics/box_tree.h"
#include "engine/physics/polytope.h"

namespace engine::physics {
namespace {

// Corner i of a box has the higher x if bit 0 is set, the higher y for bit 1, the higher z for bit 2. Face 2a is on the
// low side of axis a, face 2a + 1 on the high side.
constexpr auto kEdges = [] {
  std::array<Polytope::Edge, 12> edges;
  std::size_t count = 0;
  for (int a = 0; a < 3; ++a)
    for (int side = 0; side < 4; ++side) {
      // For a = 0 and side = 1, b is 1, c is 2 and only highB is set: the edge runs from corner 2
      // to corner 3, between faces 3 and 4.
      const int b = (a + 1) % 3, c = (a + 2) % 3, highB = side & 1, highC = side >> 1;
      const int corner = highB << b | highC << c;
      edges[count++] = {std::uint16_t(corner), std::uint16_t(corner | 1 << a), std::uint16_t(2 * b + highB),
                        std::uint16_t(2 * c + highC)};
    }
  return edges;
}();

constexpr auto kTriangles = [] {
  std::array<Polytope::Corners, 12> triangles;
  std::size_t count = 0;
  for (int face = 0; face < 6; ++face) {
    const int a = face / 2, b = 1 << (a + 1) % 3, c = 1 << (a + 2) % 3, corner = (face & 1) << a;
    triangles[count++] = {std::uint16_t(corner), std::uint16_t(corner | b), std::uint16_t(corner | b | c)};
    triangles[count++] = {std::uint16_t(corner), std::uint16_t(corner | b | c), std::uint16_t(corner | c)};
  }
  return triangles;
}();

struct Body {
  std::array<Vec3, 8> points;
  std::array<Polytope::Face, 6> faces;

  Body(Vec3 center, Vec3 half) {
    for (std::size_t i = 0; i < 8; ++i)
      points[i] = center + Vec3{i & 1 ? half.x : -half.x, i & 2 ? half.y : -half.y, i & 4 ? half.z : -half.z};
    for (int i = 0; i < 6; ++i) {
      Vec3 normal;
      normal[i / 2] = i & 1 ? 1 : -1;
      // With center.x = 5 and half.x = 2 the high face gets height 7 and the low one -5 + 2 = -3,
      // the plane x = 3.
      faces[std::size_t(i)] = {normal, Dot(normal, center) + half[i / 2]};
    }
  }
  // The spans point into this Body, so the result must not outlive it. The temporary in
  // SolidBox::PushOut lasts until the call has returned.
  operator Polytope() const { return {points, faces, kEdges, kTriangles}; }
};

class SolidBox final : public Shape {
public:
  SolidBox(Vec3 center, Vec3 half) : center_(center), half_(half) {}

  Bounds Box() const override { return {center_ - half_, center_ + half_}; }

  std::optional<Contact> Cast(const Ray& ray, float limit) const override {
    const RayTest test({ray.origin - center_, ray.direction});
    float near = -1, far = limit;
    int side = 0;
    for (int i = 0; i < 3; ++i) {
      // Has the sign of the direction, so that -reach is the plane the ray crosses first on this
      // axis and reach the one where it leaves.
      const float reach = test.inverse[i] < 0 ? -half_[i] : half_[i];
      const float enter = (-reach - test.origin[i]) * test.inverse[i];
      if (enter > near) {
        near = enter;
        side = i;
      }
      far = std::min(far, (reach - test.origin[i]) * test.inverse[i]);
    }
    // A ray that starts inside the box has only negative entry distances and counts as a miss.
    if (near < 0 || near > far) return {};
    Vec3 normal;
    normal[side] = test.inverse[side] < 0 ? 1 : -1;
    return Contact{near, normal};
  }

  bool Touches(const Sphere& sphere) const override {
    const Vec3 from = sphere.center - center_, closest = Max(-half_, Min(half_, from));
    return LengthSquared(from - closest) <= sphere.radius * sphere.radius;
  }

  std::optional<Push> PushOut(const Block& block) const override {
    return physics::PushOut(Body(center_, half_), block);
  }

private:
  Vec3 center_, half_;
};

}  // namespace

std::shared_ptr<const Shape> BoxShape(Vec3 center, Vec3 half) { return std::make_shared<SolidBox>(center, half); }

}  // namespace engine::physics
