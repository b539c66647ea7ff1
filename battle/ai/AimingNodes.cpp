/*
 * Turns a vehicle's gun and judges whether a shot would reach the aimed target. AISetAimPos works
 * over several frames: it notes the vehicle's target and angle, turns the gun to a place, and puts
 * them back on "Clear". AIAimAtTarget and AIHasShot keep nothing between frames; both ask PointsAt
 * about the gun and cast a line against kHides. The aimed target belongs to the vehicle, so they
 * answer No while AISetAimPos has taken it away.
 */
#include "battle/ai/AimingNodes.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/nodegraph/OpClass.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"
#include "engine/math/trig.h"
#include "engine/physics/query.h"

using engine::Vec3;

void AimingNodes(OpClasses& classes) { classes.Add<AISetAimPos, AIAimAtTarget, AIHasShot>(); }

namespace {

constexpr engine::LayerMask kHides =
    engine::Layers(GameActor::LAYER_BUNKER, GameActor::LAYER_TERRAIN, GameActor::LAYER_BRIDGE, GameActor::LAYER_JUMP);

constexpr Vec3 kGun{0, 1.8f, 0};  // above the vehicle's place

// Positive when the way leads up: 10 metres off and 10 higher gives 45 degrees.
float PitchOf(Vec3 way) { return trig::Atan2(way.y, GameUtil::DistanceWithoutY(way)) * trig::kDegrees; }

bool PointsAt(const VehicleBase& vehicle, const VehicleBase& target) {
  constexpr float kNearly = 5;  // degrees
  if (GameUtil::Abs(GameUtil::DeltaAngle(vehicle.GetSimFireAngle(), vehicle.GetFireAngle())) >= kNearly) return false;
  if (vehicle.IsHelicopter() || !target.IsHelicopter()) return true;
  // The wanted pitch is clamped to what the gun can reach. If its limit is 30 degrees, a
  // helicopter at 50 counts as pointed at once the gun stands at 30.
  const float pitch = vehicle.GetClampYawAngle(PitchOf(target.GetPosition() - vehicle.GetPosition()));
  return GameUtil::Abs(GameUtil::DeltaAngle(vehicle.GetFireYawAngle(), pitch)) <= kNearly;
}

// Whether a shot at the target might hit a friend. Shots scatter.
bool FriendBetween(const VehicleBase& vehicle, const VehicleBase& target) {
  constexpr float kScatter = 0.04f;  // metres for each metre of the way
  const Vec3 gun = vehicle.GetPosition() + kGun, way = target.GetPosition() + engine::kUp - gun;
  return std::ranges::any_of(GameArenaManager::Manager()->GetVehicles(), [&](const VehicleBase* other) {
    if (other == &vehicle || !other->IsTeam(vehicle) || other->IsDie()) return false;
    const Vec3 to = other->GetPosition() + engine::kUp - gun;
    // The friend's place along the way, 0 at the gun and 1 at the target. The lower bound of 1
    // avoids a division by zero when both are at the same spot.
    const float along = Dot(to, way) / std::max(LengthSquared(way), 1.f);
    const float hull = Length(GameUtil::Flat(other->GetBodySize())) / 2;
    // Friends behind the gun or beyond the target don't matter. With the target 50 metres off and
    // a friend halfway, scatter adds 0.04 * 50 * 0.5 = 1 metre to half the diagonal of the
    // friend's body.
    return along > 0 && along < 1 && Length(to - way * along) < hull + kScatter * Length(way) * along;
  });
}

}  // namespace

void AISetAimPos::Restore() {
  VehicleBase& vehicle = AIVehicleBase();
  turningFinished_ = false;
  float angle = cacheAngle_;
  // A target that has died is not aimed at again; then only the noted angle comes back.
  if (cacheAimTarget_ && cacheAimTarget_->IsDie()) cacheAimTarget_ = {};
  if (cacheAimTarget_) {
    angle = GameUtil::GetLineAngle(vehicle.GetPosition(), cacheAimTarget_->GetPosition());
    vehicle.SetAimedTarget(cacheAimTarget_);
  }
  // Still kNone if nothing was ever noted: "Clear" then leaves the gun as it is.
  if (angle != kNone) vehicle.SetFireAngle(angle);
}

void AISetAimPos::Activated() {
  enum { Turning, Finished, Failed };
  if (HasImpulse(1)) return Restore();
  // Once finished, it neither turns the gun nor gives any output until "Clear".
  if (turningFinished_) return;
  VehicleBase& vehicle = AIVehicleBase();
  // Must come before the target is dropped below, and not again while turning: by then the vehicle
  // would return the new angle.
  if (!cacheAimTarget_ && cacheAngle_ == kNone) {
    cacheAimTarget_ = vehicle.GetAimedTarget();
    cacheAngle_ = vehicle.GetFireAngle();
  }
  const Vec3 to = GetVarValueVec(0), from = vehicle.GetPosition();
  if (GameUtil::Vector3Equals(to, {})) return ActiveOutputLink(Failed);
  // Aims from 2.5 above the vehicle to 0.5 above the place: on level ground 20 metres away that is
  // a pitch of about -5.7 degrees.
  vehicle.SetFireYawAngle(PitchOf(to + Vec3{0, 0.5f, 0} - (from + Vec3{0, 2.5f, 0})));
  vehicle.SetAimedTarget({});
  vehicle.SetAimedTargetDump({});
  vehicle.SetFireAngle(GameUtil::GetLineAngle(from, to));
  turningFinished_ = vehicle.IsFireAngleAlignmentCamera();
  ActiveOutputLink(turningFinished_ ? Finished : Turning);
}

void AIAimAtTarget::Activated() {
  const VehicleBase& vehicle = AIVehicleBase();
  const Ref<VehicleBase>& target = vehicle.GetAimedTarget();
  const auto seesIt = [&] {
    return vehicle.IsHelicopter() || target->IsHelicopter() ||
           !engine::Linecast(target->GetPosition() + engine::kUp, vehicle.GetPosition() + engine::kUp, kHides);
  };
  // The null check has to stay first, as PointsAt and seesIt both dereference the target.
  ActiveOutputLink(target && !target->IsDie() && !vehicle.IsDie() && PointsAt(vehicle, *target) && seesIt() ? 0 : 1);
}

bool IsCovered(const VehicleBase& vehicle, const VehicleBase& target) {
  return engine::Linecast(target.GetPosition() + engine::kUp, vehicle.GetPosition() + kGun, kHides);
}

void AIHasShot::Activated() {
  enum { Yes, No };
  const VehicleBase& vehicle = AIVehicleBase();
  const Ref<VehicleBase>& target = vehicle.GetAimedTarget();
  const bool sees = target && !target->IsDie() && !vehicle.IsDie() && !IsCovered(vehicle, *target);
  // Without bAtOnce a clear line is enough. `sees` comes first because it also guarantees that
  // there is a target to dereference.
  const bool ready = !bAtOnce || (sees && PointsAt(vehicle, *target) && !FriendBetween(vehicle, *target));
  ActiveOutputLink(sees && ready ? Yes : No);
}
