/*
 * Finds what a vehicle's box touches now or would touch on its way. GatherColliders fills the
 * owner's list for the game frame, and CatchCollideResult picks scenery, vehicles or both from it.
 * FindClosetHitByBox sweeps the enlarged box through that selection and returns contacts, which
 * GetMostPenInfo and IsBlockedByPenBox then judge by depth and in pairs. The sweep resizes the
 * owner's real collider while it runs, so whatever depends on the box's centre has to be read
 * before that.
 */
#include "battle/movement/BoxCollision.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/movement/MoveAndRotLogic.h"
#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"

#include <algorithm>
#include <cmath>

using engine::Collider;
using engine::Quat;
using engine::Vec3;
using GameUtil::GetVectorAngle;

namespace {

constexpr float CollisionBoxScale = 1.3f, CollisionoffSet = 0.05f;
constexpr int CollisionDivsionPartCount = 3;

Ref<engine::BoxCollider> BoxOf(FrameLogicOwner& owner) {
  return RefCast<engine::BoxCollider>(owner.GetFrameLogicOwnerParamO(FrameParam::BoxCollider));
}

bool IsEscorted(const FrameLogicOwner& owner) {
  const auto* vehicle = dynamic_cast<const VehicleBase*>(&owner);
  return vehicle && vehicle->IsEscorted();
}

}  // namespace

// ---- nearby colliders

bool CanOwnerCollideToOther(const VehicleBase& self, const VehicleBase& other) {
  // The rule isn't symmetric: a helicopter collides just with helicopters, while a ground vehicle
  // also collides with a helicopter that is dead.
  if (self.IsHelicopter()) return other.IsHelicopter();
  return !other.IsHelicopter() || other.IsDie();
}

// Empties the list before it looks at the box, so an owner without a box doesn't keep colliders of
// an earlier game frame.
void GatherColliders(FrameLogicOwner& owner) {
  FrameColliders* result = owner.GetFrameCollideResult();
  const auto box = BoxOf(owner);
  if (!result) return;
  result->fill({});
  if (!box) return;
  const Vec3 place = owner.GetFrameLogicOwnerParamV(FrameParam::Location);
  const float radius = 0.5f * box->Size().z * CollisionBoxScale * (IsEscorted(owner) ? 1.2f : 1);
  std::size_t count = engine::OverlapSphere(
      GetSelfCollideBoxPos(owner, place), radius,
      engine::LayerMask(owner.GetFrameLogicOwnerParamI(FrameParam::CollisionLayerNoVehicle)), *result);
  const Battlefield* arena = Battlefield::Now();
  const auto* self = dynamic_cast<const VehicleBase*>(&owner);
  if (!arena || !self) return;
  for (const auto& [id, vehicle] : arena->GetAllVehicles()) {
    // The list has a fixed size. Scenery is stored first, so a full list drops the remaining
    // vehicles; without this test the write below would run past the end.
    if (count == result->size()) return;
    const auto& body = vehicle->GetBodyCollider();
    if (vehicle.get() == self || !body || !CanOwnerCollideToOther(*self, *vehicle)) continue;
    const float reach = vehicle->GetFrameLogicOwnerParamV(FrameParam::CollisionSize).z + 6;
    if (GameUtil::DistanceWithoutY(place, vehicle->GetFrameLogicOwnerParamV(FrameParam::Location)) < reach)
      (*result)[count++] = body;
  }
}

// Only colliders on the layers of vehicles can belong to a vehicle.
Ref<VehicleBase> VehicleOf(const Ref<Collider>& collider) {
  if (!collider) return {};
  const int layer = collider->Node().Layer();
  if (layer != GameActor::LAYER_ACTOR && layer != GameActor::LAYER_ACTOR_LOCAL) return {};
  return Battlefield::GetVehicleByCollisionGameObject(&collider->Node());
}

static engine::Pose PlaceOf(const Collider& collider, const Ref<VehicleBase>& vehicle) {
  return vehicle ? vehicle->GetBodyColliderPose()
                 : engine::Pose{collider.Node().Position(), collider.Node().Rotation()};
}
engine::Pose PlaceOf(const Collider& collider) {
  return PlaceOf(collider, VehicleOf(const_cast<Collider*>(&collider)));
}

NearColliders CatchCollideResult(FrameLogicOwner& owner, CalcOverLapCollidersType type) {
  NearColliders near;
  const FrameColliders* result = owner.GetFrameCollideResult();
  if (!result) return near;
  for (const Ref<Collider>& collider : *result) {
    if (!collider) continue;
    // OnlyVehicle skips colliders that have no vehicle, and OnlyStatic skips those that have one.
    // `All` needs no lookup.
    if (type != CalcOverLapCollidersType::All &&
        bool(VehicleOf(collider)) != (type == CalcOverLapCollidersType::OnlyVehicle))
      continue;
    near.Add(collider);
  }
  return near;
}

// ---- the vehicle's box

Quat GetDestRotation(FrameLogicOwner& owner, int rot) {
  // The heading is applied first, about the up axis, and the terrain's rotation then tilts the
  // result. Swapping the factors would turn the tilt along with the vehicle.
  return owner.GetFrameLogicOwnerParamQ(FrameParam::TerrainRotation) *
         engine::AngleAxis(GameUtil::GetRealRot(rot), engine::kUp);
}

Vec3 GetSelfCollideBoxPos(FrameLogicOwner& owner, Vec3 place) {
  const auto box = BoxOf(owner);
  return box ? place + owner.GetFrameLogicOwnerParamQ(FrameParam::Rot) * box->Center() : Vec3();
}

BoxCorners CatchColCheckPoints(FrameLogicOwner& owner, Vec3 center, Vec3 way, int rot) {
  const auto box = BoxOf(owner);
  if (!box) return {};
  const Vec3 size = box->Size();
  const bool flies = owner.GetFrameLogicOwnerParamI(FrameParam::IsHelicopter) == 1;
  // Lowers the corners by 0.3 of the box's height, where a height above 2.4 counts as 2: a box 3
  // high gives 0.6. Helicopters keep the centre's height.
  const Vec3 base = center + Vec3{0, (size.y > 2.4f ? 2.f : size.y) * (flies ? 0 : -0.3f), 0};
  const Quat turn = GetDestRotation(owner, rot);
  const Vec3 forward = turn * engine::kForward, right = turn * engine::kRight;
  const Vec3 direction = Normalize(Length(way) < 1e-4f ? GameUtil::Get2DDir(forward) : way);
  // Flips an axis that points against the direction, so for a reversing vehicle `front` is its
  // rear and the leading corners still come first. The corners go around the box;
  // FindCornerByHitNormal relies on that when it takes i + 1 and i + 3 as neighbours.
  const auto towards = [direction](Vec3 axis, float half) {
    return (Dot(GameUtil::Get2DDir(axis), direction) > 0 ? axis : -axis) * (half + CollisionoffSet);
  };
  const Vec3 front = towards(forward, size.z * 0.5f), side = towards(right, size.x * 0.5f);
  return {base + front - side, base + front + side, base - front + side, base - front - side};
}

// ---- contacts

namespace {

// The corner that touched the obstacle: the contact's normal points from it into the box.
Vec3 FindCornerByHitNormal(const BoxCorners& corners, Vec3 normal) {
  const float heading = GetVectorAngle(normal);
  for (std::size_t i = 0; i < corners.size(); ++i) {
    const float a = GetVectorAngle(corners[(i + 3) % 4] - corners[i]),
                b = GetVectorAngle(corners[(i + 1) % 4] - corners[i]);
    auto [low, high] = std::minmax({a, b});
    // The corner's edges enclose a sector that may cross zero. Edges at 80 and 350 then become 350
    // to 440, so a heading of 10 matches as 370 and one of 355 directly.
    if (high - low > 180) low = std::exchange(high, low + 360);
    if (heading + 360 < high || (low <= heading && heading <= high)) return corners[i];
  }
  // The zero vector stands for a corner that wasn't found; IsBlockedByPenBox skips such contacts.
  return {};
}

// A collider that may be in the way. Its pose is stored, since it doesn't change during the search.
struct Obstacle {
  Ref<Collider> collider;
  Ref<VehicleBase> vehicle;  // null for scenery
  engine::Pose place;
};

// In reverse order.
std::vector<Obstacle> ObstaclesOf(const NearColliders& colliders) {
  std::vector<Obstacle> obstacles;
  obstacles.reserve(colliders.count);
  for (std::size_t k = colliders.count; k-- > 0;)
    if (const Ref<Collider>& collider = colliders.items[k]) {
      const Ref<VehicleBase> vehicle = VehicleOf(collider);
      obstacles.push_back({collider, vehicle, PlaceOf(*collider, vehicle)});
    }
  return obstacles;
}

// Convex obstacles that would push the box down push it sideways instead.
void PushSideways(engine::Push& push, const MoveAndRotLogic* moving, Vec3 from, Vec3 obstacle) {
  const Vec3 towards = GameUtil::Get2DDir(obstacle - from);
  const Vec3 driving = moving ? moving->Get2DMoveDir() : Vec3();
  if (Length(driving) > 1e-5f) {
    if (Dot(towards, driving) <= 0) return;
    // A push along the driving direction is reversed. If the result still doesn't lead clearly
    // away from the obstacle, the direct way out replaces it.
    if (Dot(GameUtil::Get2DDir(push.direction), driving) > 0) push.direction = -push.direction;
    if (Dot(GameUtil::Get2DDir(push.direction), towards) > -0.2f) push.direction = -towards;
  } else {
    push.direction = -towards;
  }
  push.depth *= 2;
}

// Tests for contact along one step of the sweep. `travelled` receives the distance covered until then.
std::optional<engine::Push> CheckPenetration(FrameLogicOwner& owner, const engine::BoxCollider& box,
                                             const MoveAndRotLogic* moving, const Obstacle& obstacle, Vec3 center,
                                             Vec3 step, Quat rotation, Vec3& travelled) {
  const float length = Length(step);
  const Vec3 way = Normalize(step), lowered{0, -0.5f * box.Size().y, 0};
  // Probes are 0.2 apart: a step of 0.5 is tested at 0.2 and 0.4. The first probe runs even for a
  // step of no length, so a standing vehicle still finds what it touches.
  float along = std::min(length, 0.2f);
  for (int probe = 0; probe < 6; ++probe, along += 0.2f) {
    if (probe > 0 && along >= length) return {};
    const Vec3 at = center + way * along + lowered;
    auto push = engine::Penetration(box, {at, rotation}, *obstacle.collider, obstacle.place);
    if (!push) continue;
    // A mere touch gets a small depth, since GetMostPenInfo passes over contacts with a depth of
    // 0.
    if (push->depth < 1e-5f) push->depth = 0.001f;
    const auto* mesh = dynamic_cast<const engine::MeshCollider*>(obstacle.collider.get());
    if (mesh && mesh->Convex() && push->direction.y < 0) PushSideways(*push, moving, at, obstacle.place.position);
    if (IsEscorted(owner)) push->depth *= 1.5f;
    travelled = way * along;
    return push;
  }
  return {};
}

// Height grows by a further 1.3 but stops at 2.4: at scale 1, a height of 1.5 becomes 1.95 and one
// of 2 becomes 2.4.
Vec3 Enlarged(Vec3 size, float scale) {
  return {size.x * scale, std::min(size.y * CollisionBoxScale * scale, 2.4f), size.z * scale};
}

// Radius of a sphere around the box's node that contains the box in any rotation, with a margin for rounding.
float RadiusOf(const engine::BoxCollider& box) {
  const Vec3 scale = box.Node().WorldScale();
  return Length(Scale(box.Center(), scale)) + Length(Scale(box.Size(), scale)) / 2 + 0.1f;
}

// Enlarges a box and centres it on its node, as long as this object exists.
class EnlargedBox {
public:
  // From here on the collider's centre reads as zero, so callers use GetSelfCollideBoxPos before
  // they create this object. The destructor restores centre and size on early returns, too.
  EnlargedBox(engine::BoxCollider& box, float scale) : box_(box), size_(box.Size()), center_(box.Center()) {
    box.SetCenter({});
    box.SetSize(Enlarged(size_, scale));
  }
  ~EnlargedBox() {
    box_.SetCenter(center_);
    box_.SetSize(size_);
  }

private:
  engine::BoxCollider& box_;
  const Vec3 size_, center_;
};

}  // namespace

// Stops at the first step with a contact, once the other obstacles have been tested in that step.
// `way` then holds the whole steps before it, so it is zero if the first step touches; the
// distance within the step is in RealVdist. Without a contact `way` is unchanged.
std::vector<PenBoxInfo> FindClosetHitByBox(FrameLogicOwner& owner, const MoveAndRotLogic* moving, float scale,
                                           Vec3& way, int rot, const NearColliders& colliders) {
  std::vector<PenBoxInfo> contacts;
  const auto box = BoxOf(owner);
  if (!box) return contacts;
  const float length = Length(way);
  const Vec3 direction = Normalize(way), step = direction * std::min(length / CollisionDivsionPartCount, 0.5f);
  const Vec3 start = GetSelfCollideBoxPos(
      owner, moving ? moving->CheckPointPos() : owner.GetFrameLogicOwnerParamV(FrameParam::Location));
  const Quat rotation = GetDestRotation(owner, rot);
  const int now = LockStepManager::Instance().GameTurn();
  std::vector<Obstacle> obstacles = ObstaclesOf(colliders);
  // Most vehicles are too far away for any step: remove them once, instead of testing them at each step.
  const Vec3 size = Enlarged(box->Size(), scale);
  // The farthest the sweep can get from `start`: half the box's diagonal, half its height because
  // CheckPenetration lowers it, the way, and one spare step. Scenery isn't removed by this, since
  // RadiusOf works for boxes and scenery can have other shapes.
  const float reach = (Length(Scale(size, box->Node().WorldScale())) + size.y) / 2 + length + Length(step);
  std::erase_if(obstacles, [&](const Obstacle& obstacle) {
    const auto* other = obstacle.vehicle ? dynamic_cast<const engine::BoxCollider*>(obstacle.collider.get()) : nullptr;
    return other && Distance(start, obstacle.place.position) > reach + RadiusOf(*other);
  });
  if (obstacles.empty()) return contacts;
  const EnlargedBox enlarged(*box, scale);
  Vec3 center = start;
  for (int i = 0;; ++i, center += step) {
    std::vector<Ref<VehicleBase>> vehicles;  // to count each one once
    for (const Obstacle& obstacle : obstacles) {
      Vec3 travelled;
      const auto push = CheckPenetration(owner, *box, moving, obstacle, center, step, rotation, travelled);
      if (!push) continue;
      Vec3 normal = push->direction;
      // Ground under the box, with a normal of (0, 1, 0), is left without a direction and skipped
      // below, while a slope's (0.6, 0.8, 0) becomes (1, 0, 0).
      if (normal.y > 1e-4f) normal.y = 0;
      normal = Normalize(normal);
      if (Length(normal) < 0.001f) continue;
      if (obstacle.vehicle) {
        // The vehicle is noted after the check of the normal, so a collider without a usable one
        // doesn't hide the vehicle's other colliders.
        if (std::ranges::find(vehicles, obstacle.vehicle) != vehicles.end()) continue;
        vehicles.push_back(obstacle.vehicle);
      }
      contacts.push_back({.Normal = normal,
                          .PenDis = std::max(push->depth, length * 0.5f),
                          .Col = obstacle.collider,
                          .RealVdist = travelled,
                          .Point = FindCornerByHitNormal(CatchColCheckPoints(owner, center, step, rot), normal),
                          .GameTurn = now});
    }
    if (!contacts.empty()) {
      way = center - start;
      return contacts;
    }
    // Ends after six steps at the latest, or when the next step would go past the way. A way of no
    // length gets one pass.
    if (i > 4 || length <= 1e-6f || Length(center + step - start) > length) return contacts;
  }
}

bool IgnoreObstaclesBeingLeft(FrameLogicOwner& owner, const MoveStep& step, NearColliders& colliders) {
  constexpr float kInside = 0.3f, kSame = 0.01f;  // metres; a wall that is only scraped still blocks
  const auto box = BoxOf(owner);
  if (!box) return false;
  const Vec3 offset = GetSelfCollideBoxPos(owner, {});
  const EnlargedBox whole(*box, 1);
  const Vec3 lowered = offset + Vec3{0, -0.5f * box->Size().y, 0};
  const auto depth = [&](const Collider& obstacle, Vec3 place, int rot) {
    const auto push =
        engine::Penetration(*box, {place + lowered, GetDestRotation(owner, rot)}, obstacle, PlaceOf(obstacle));
    return push ? push->depth : 0;
  };
  // Compares at the same height, since vehicles leave a river up its bank.
  const Vec3 to{step.to.x, step.from.y, step.to.z};
  NearColliders kept;
  for (const Ref<Collider>& collider : colliders.All()) {
    const float now = collider && !VehicleOf(collider) ? depth(*collider, step.from, step.fromRot) : 0;
    // From 0.5 deep, a step that ends at 0.505 drops the obstacle and one that ends at 0.52 keeps
    // it. Vehicles and empty entries have `now` at 0 and are kept by the first test, before
    // `*collider` is read.
    if (now < kInside || depth(*collider, to, step.toRot) > now + kSame) kept.Add(collider);
  }
  const bool any = kept.count < colliders.count;
  colliders = kept;
  return any;
}

bool IsRecent(const PenBoxInfo& contact) { return LockStepManager::Instance().GameTurn() - contact.GameTurn <= 1; }

const PenBoxInfo* GetMostPenInfo(std::span<const PenBoxInfo> contacts) {
  const PenBoxInfo* deepest = nullptr;
  for (const PenBoxInfo& contact : contacts)
    if (IsRecent(contact) && contact.PenDis > (deepest ? deepest->PenDis : 0)) deepest = &contact;
  return deepest;
}

// Examines pairs of recent contacts with different colliders. The first pair that gives a verdict
// ends the search, and None means that no pair did.
MutilHitResult IsBlockedByPenBox(std::span<const PenBoxInfo> contacts, Vec3 center, Vec3 direction, int turn) {
  using enum MutilHitResult;
  for (const PenBoxInfo& a : contacts) {
    for (std::size_t k = contacts.size(); k-- > 0;) {
      const PenBoxInfo& b = contacts[k];
      if (&a == &b || !IsRecent(a) || !IsRecent(b) || a.Col == b.Col) continue;
      const float apart = Distance(a.Point, b.Point);
      // Two contacts at the same corner with the same normal count as one, so they can't hold the
      // vehicle between them.
      if ((apart < 0.001f && Dot(a.Normal, b.Normal) > 0.999f) || a.Point == Vec3() || b.Point == Vec3()) continue;
      if (Dot(a.Normal, direction) < -0.2f || Dot(b.Normal, direction) < -0.2f) return Blocked;
      if (apart <= 1 || turn == 0) continue;
      const auto outside = [&](const PenBoxInfo& c) {
        return GameUtil::DeltaAngle(GetVectorAngle(c.Normal), GetVectorAngle(center - c.Point));
      };
      // A turn beyond 270 degrees comes from a heading that wrapped around: -300000 is really 60
      // degrees to the right, and 300000 is 60 to the left.
      const bool right = turn < -270000 || (turn > 0 && turn <= 270000);
      const bool caught = right ? outside(a) < 0 && outside(b) < 0 : outside(a) > 0 && outside(b) > 0;
      return caught ? Blocked : NoSlerp;
    }
  }
  return None;
}
