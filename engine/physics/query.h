#pragma once

#include "engine/component.h"
#include "engine/math/types.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

namespace engine {

struct Mesh;

// Shapes that queries can hit. There are no forces: vehicles move by their own rules. A collider counts while its node
// is active and it is enabled; its node's layer is read at the moment of a query, so layers may change freely.
class Collider : public Component {
public:
  // Grows with every collider made; results and ties follow it, so that all clients agree.
  const std::uint32_t serial;
  Bounds WorldBounds() const;

protected:
  Collider();
};

struct BoxCollider : Collider {
  static constexpr std::string_view kName = "BoxCollider";
  Vec3 center, size = kOne;  // in the node's space; call Refresh after changing them on an active node
  static void Describe(auto& v) {
    v("center", &BoxCollider::center);
    v("size", &BoxCollider::size);
  }
  void Refresh();
};

// A mesh: hit from its front faces only, or, when convex, as a solid body.
struct MeshCollider : Collider {
  static constexpr std::string_view kName = "MeshCollider";
  std::shared_ptr<const Mesh> mesh;
  bool convex = false;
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
std::size_t OverlapCapsule(Vec3 a, Vec3 b, float radius, LayerMask mask, std::span<Ref<Collider>> found);

// The shortest way to move `box` out of `other`, each standing at the given pose; nothing when they don't overlap.
struct Push {
  Vec3 direction;  // of length 1
  float depth = 0;
};
std::optional<Push> Penetration(const BoxCollider& box, Pose at, const Collider& other, Pose otherAt);

}  // namespace engine
