/*
 * Connects colliders and the public queries with the physics world. A collider makes its shape
 * when it is first needed and again after a change of form or scale. Rays and overlaps are checked
 * or converted here and answered by the World, while Penetration compares two colliders directly,
 * at poses that the caller chooses. StraightFlight saves queries by remembering which layers are
 * near a path.
 */
#include "engine/physics/query.h"

#include "engine/assets/asset.h"
#include "engine/physics/flight.h"
#include "engine/physics/world.h"

#include <limits>

namespace engine {

using physics::Block;
using physics::Frame;
using physics::Sphere;
using physics::World;

// ---- colliders

Collider::Collider() : serial(Module<World>().NextSerial()) {}

void Collider::OnEnable() {
  Node().Watch();
  // Enabling takes the same way as a later change: the shape is marked as outdated and the world
  // refreshes the collider.
  FormChanged();
}
void Collider::OnDisable() { Module<World>().Remove(*this); }

void Collider::FormChanged() {
  formed_ = false;
  if (Running()) Module<World>().Refresh(*this);
}

Pose Collider::Place() const { return {Node().Position(), Node().Rotation()}; }

const physics::Shape* Collider::Form() const {
  const Vec3 scale = Node().WorldScale();
  // The flag is separate from the pointer because null is a valid result, as for a MeshCollider
  // without a mesh. The pointer returned belongs to the collider and may become invalid when the
  // shape is made again.
  if (!formed_ || scale != scale_) {
    shape_ = MakeShape(scale);
    scale_ = scale;
    formed_ = true;
  }
  return shape_.get();
}

Bounds Collider::WorldBounds() const {
  const physics::Shape* shape = Form();
  const Pose place = Place();
  return shape ? Frame(place).Out(shape->Box()) : Bounds{place.position, place.position};
}

static Vec3 Half(const BoxCollider& box, Vec3 scale) {
  const Vec3 half = Scale(box.Size(), scale) * 0.5f;
  // A negative scale must not give a negative size: (-3, 1, 1) becomes (3, 1, 1).
  return Max(half, -half);
}

std::shared_ptr<const physics::Shape> BoxCollider::MakeShape(Vec3 scale) const {
  return physics::BoxShape(Scale(center_, scale), Half(*this, scale));
}

std::shared_ptr<const physics::Shape> MeshCollider::MakeShape(Vec3 scale) const {
  if (!mesh_) return nullptr;
  return convex_ ? physics::ConvexShape(*mesh_, scale) : physics::MeshShape(mesh_, scale);
}

// ---- queries

static bool CastRay(Vec3 from, Vec3 direction, float length, LayerMask mask, RayHit* hit, LayerMask* near) {
  direction = physics::Unit(direction);
  // One infinite or NaN coordinate spoils the sum, so a single test covers all three. The
  // comparisons are false for NaN, too.
  const bool valid = std::isfinite(from.x + from.y + from.z) && LengthSquared(direction) > 0 && length >= 0;
  // Infinity stands for a miss in the ray tests, so the limit must stay finite or missed boxes
  // would pass as hits.
  return valid &&
         Module<World>().Cast({from, direction}, std::min(length, std::numeric_limits<float>::max()), mask, hit, near);
}

bool Raycast(Vec3 from, Vec3 direction, float length, LayerMask mask, RayHit* hit) {
  return CastRay(from, direction, length, mask, hit, nullptr);
}

bool Linecast(Vec3 from, Vec3 to, LayerMask mask, RayHit* hit) {
  return Raycast(from, to - from, Distance(from, to), mask, hit);
}

bool LinecastBothWays(Vec3 from, Vec3 to, LayerMask mask, RayHit& hit) {
  LayerMask near = 0;
  const float length = Distance(from, to);
  if (CastRay(from, to - from, length, mask, &hit, &near)) return true;
  // Only layers that the first cast reported as near are asked again; without any, the way back is
  // skipped.
  if (!near || !CastRay(to, from - to, length, near, &hit, nullptr)) return false;
  // The second ray runs the other way, so its normal points along the line until it is turned.
  hit.normal = -hit.normal;
  return true;
}

LayerMask StraightFlight::Near(Vec3 from, Vec3 to, LayerMask mask) {
  constexpr float kAhead = 60, kAside = 0.005f;  // metres; kAside must be below the margin of the world's boxes
  World& world = Module<World>();
  // Whether a place lies on the stretch already asked about. With the initial length of -1 nothing
  // does, so the first call always queries the world.
  const auto known = [&](Vec3 place) {
    const float along = Dot(place - from_, way_);
    return along >= 0 && along <= length_ && Distance(from_ + way_ * along, place) < kAside;
  };
  // Layers already near stay in the answer; only the others are checked for changes. A shell that
  // moves 2 m per frame asks once and then stays on this line for up to 60 m.
  if (mask == mask_ && known(from) && known(to)) return near_ | world.ChangedSince(asked_, mask & ~near_);
  from_ = from;
  way_ = physics::Unit(to - from);
  length_ = std::max(kAhead, Distance(from, to));
  mask_ = mask;
  near_ = world.Near({from_, way_}, length_, mask);
  asked_ = world.Changes();
  return near_;
}

std::size_t OverlapSphere(Vec3 center, float radius, LayerMask mask, std::span<Ref<Collider>> found) {
  return Module<World>().Overlap(Sphere{center, radius}, mask, found);
}

std::size_t OverlapBox(Vec3 center, Vec3 half, Quat rotation, LayerMask mask, std::span<Ref<Collider>> found) {
  return Module<World>().Overlap(Block{Frame({center, rotation}), half}, mask, found);
}

std::optional<Push> Penetration(const BoxCollider& box, Pose at, const Collider& other, Pose otherAt) {
  const physics::Shape* shape = other.Form();
  if (!shape) return {};
  const Vec3 scale = box.Node().WorldScale(), half = Half(box, scale), center = Scale(box.Center(), scale);
  // Most candidates are far apart: a bounding sphere around the box, valid for any rotation, rules them out quickly.
  constexpr float kMargin = 0.01f;
  // The box's position as seen from the other collider. The scale is already part of the shape, so
  // only rotation and offset are undone.
  const Vec3 from = Inverse(otherAt.rotation) * (at.position - otherAt.position);
  const Bounds bounds = shape->Box();
  // The offset of the center counts in full because it may point anywhere. Half sizes (3, 4, 0)
  // without an offset give up beyond 5.01.
  if (Distance(from, Max(bounds.min, Min(bounds.max, from))) > Length(half) + Length(center) + kMargin) return {};

  Block block{Frame(at), half};
  block.frame.origin = block.frame.Out(center);
  const Frame frame(otherAt);
  // The shape works in its own space. Turning the direction back is enough: without scale, the
  // depth is the same in both.
  std::optional<Push> push = shape->PushOut(block.In(frame));
  if (push) push->direction = frame.TurnOut(push->direction);
  return push;
}

}  // namespace engine
