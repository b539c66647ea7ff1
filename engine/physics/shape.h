#pragma once

#include "engine/math/types.h"
#include "engine/physics/query.h"

#include <array>
#include <memory>
#include <optional>

namespace engine {
struct TerrainData;
}

// The geometry behind the queries. A shape has its form in metres, but no position or rotation: queries are converted
// to its own frame.
namespace engine::physics {

// The direction of a vector, however short; only zero has none.
inline Vec3 Unit(Vec3 v) {
  const float length = Length(v);
  return length > 0 ? v / length : v;
}

// A place and three axes of length 1.
struct Frame {
  Vec3 origin;
  std::array<Vec3, 3> axes{kRight, kUp, kForward};

  Frame() = default;
  explicit Frame(const Pose& p)
      : origin(p.position), axes{p.rotation * kRight, p.rotation * kUp, p.rotation * kForward} {}
  Vec3 TurnIn(Vec3 v) const { return {Dot(axes[0], v), Dot(axes[1], v), Dot(axes[2], v)}; }
  Vec3 TurnOut(Vec3 v) const { return axes[0] * v.x + axes[1] * v.y + axes[2] * v.z; }
  Vec3 In(Vec3 p) const { return TurnIn(p - origin); }
  Vec3 Out(Vec3 p) const { return origin + TurnOut(p); }
  Bounds Out(const Bounds& box) const;
};

struct Sphere {
  Vec3 center;
  float radius = 0;
  Bounds Box() const { return Bounds{center, center}.Grown(radius); }
  Sphere In(const Frame& frame) const { return {frame.In(center), radius}; }
};

// A turned box.
struct Block {
  Frame frame;  // at its middle
  Vec3 half;
  Bounds Box() const { return frame.Out(Bounds{-half, half}); }
  Block In(const Frame& other) const;
  float Reach(Vec3 direction) const;  // how far it extends from its middle
};

struct Contact {
  float distance = 0;
  Vec3 normal;  // of length 1
};

class Shape {
public:
  virtual ~Shape() = default;
  virtual Bounds Box() const = 0;
  // The first surface within `limit` that the ray meets from the outside.
  virtual std::optional<Contact> Cast(const Ray& ray, float limit) const = 0;
  virtual bool Touches(const Sphere& sphere) const = 0;
  virtual std::optional<Push> PushOut(const Block& block) const = 0;
};

// A solid box, anywhere in its frame.
std::shared_ptr<const Shape> BoxShape(Vec3 center, Vec3 half);
// The smallest convex body around all points of a mesh; null when it has none.
std::shared_ptr<const Shape> ConvexShape(const Mesh& mesh, Vec3 scale);
// The front faces of a mesh.
std::shared_ptr<const Shape> MeshShape(std::shared_ptr<const Mesh> mesh, Vec3 scale);
// Ground, hit from above only.
std::shared_ptr<const Shape> TerrainShape(std::shared_ptr<const TerrainData> data);

}  // namespace engine::physics
