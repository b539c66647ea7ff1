#pragma once

#include "engine/component.h"
#include "engine/math/types.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

namespace engine {

class BoxCollider;
class Collider;
struct Mesh;

namespace physics {
class Shape;
class World;
}  // namespace physics

// The shortest way to move one collider out of another.
struct Push {
  Vec3 direction;  // of length 1
  float depth = 0;
};

// Shapes that queries can hit. There are no forces: vehicles move by their own rules. A collider counts while its node
// is active and it is enabled. Its node's place and layer are read at the moment of a query, so both may change freely.
class Collider : public Component {
public:
  // Grows with every collider made; results and ties follow it, so that all clients agree.
  const std::uint32_t serial;
  Bounds WorldBounds() const;

  void OnEnable() override;
  void OnDisable() override;

protected:
  Collider();
  void FormChanged();
  virtual std::shared_ptr<const physics::Shape> MakeShape(Vec3 scale) const = 0;  // null: nothing to hit
  virtual Pose Place() const;

private:
  friend class physics::World;
  friend std::optional<Push> Penetration(const BoxCollider& box, Pose at, const Collider& other, Pose otherAt);
  const physics::Shape* Form() const;

  mutable std::shared_ptr<const physics::Shape> shape_;
  mutable Vec3 scale_;  // for which it was made
  mutable bool formed_ = false;
  int body_ = -1;  // its number among the bodies of the world
};

class BoxCollider : public Collider {
public:
  static constexpr std::string_view kName = "BoxCollider";
  static void Describe(auto& v) {
    v("center", &BoxCollider::center_);
    v("size", &BoxCollider::size_);
  }
  // In the node's space.
  Vec3 Center() const { return center_; }
  Vec3 Size() const { return size_; }
  void SetCenter(Vec3 center) {
    center_ = center;
    FormChanged();
  }
  void SetSize(Vec3 size) {
    size_ = size;
    FormChanged();
  }

private:
  std::shared_ptr<const physics::Shape> MakeShape(Vec3 scale) const override;
  Vec3 center_, size_ = kOne;
};

// A mesh: hit from its front faces only, or, when convex, as the solid body around all its points.
class MeshCollider : public Collider {
public:
  static constexpr std::string_view kName = "MeshCollider";
  static void Describe(auto& v) {
    v("mesh", &MeshCollider::mesh_);
    v("convex", &MeshCollider::convex_);
  }
  const std::shared_ptr<const engine::Mesh>& Mesh() const { return mesh_; }
  bool Convex() const { return convex_; }
  void SetMesh(std::shared_ptr<const engine::Mesh> mesh, bool convex = false) {
    mesh_ = std::move(mesh);
    convex_ = convex;
    FormChanged();
  }

private:
  std::shared_ptr<const physics::Shape> MakeShape(Vec3 scale) const override;
  std::shared_ptr<const engine::Mesh> mesh_;
  bool convex_ = false;
};

using LayerMask = std::uint32_t;
constexpr LayerMask Layers(std::same_as<int> auto... layer) { return (0u | ... | (1u << layer)); }

struct RayHit {
  Vec3 point, normal;
  float distance = 0;
  Ref<Collider> collider;
};

// The nearest hit; of two at the same distance the one with the lower serial.
bool Raycast(Vec3 from, Vec3 direction, float length, LayerMask mask, RayHit* hit = nullptr);
bool Linecast(Vec3 from, Vec3 to, LayerMask mask, RayHit* hit = nullptr);

// Colliders that touch the shape, by serial, as many as fit. The result is how many were written.
std::size_t OverlapSphere(Vec3 center, float radius, LayerMask mask, std::span<Ref<Collider>> found);
std::size_t OverlapBox(Vec3 center, Vec3 half, Quat rotation, LayerMask mask, std::span<Ref<Collider>> found);

// How to move `box` out of `other`, each standing at the given pose; nothing when they don't overlap. Neither has to be
// enabled.
std::optional<Push> Penetration(const BoxCollider& box, Pose at, const Collider& other, Pose otherAt);

}  // namespace engine
