#include "battle/vehicle/WreckSlide.h"

#include "battle/actions/MovementActions.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"
#include "core/util/Random.h"

#include <algorithm>
#include <array>
#include <cmath>

using engine::Vec3;

namespace {

constexpr float kFastest = 12.5f, kSlides = 1 / 3.f;  // metres per second; s

// How many metres are free in this direction, measured from the end of the hull.
float FreeWay(VehicleBase& vehicle, Vec3 way, float wanted) {
  constexpr float kOverGround = 0.8f, kGap = 0.1f;
  const float half = vehicle.GetBodySize().z / 2;
  const Vec3 center = vehicle.Logic().position + engine::kUp * kOverGround;
  // Scenery may already touch the hull, so its ray starts in the centre. The ray for vehicles starts outside the hull,
  // which it would hit otherwise.
  const auto free = [&](float from, FrameParam layers) {
    engine::RayHit hit;
    const float length = half - from + wanted;
    const auto mask = engine::LayerMask(vehicle.GetFrameLogicOwnerParamI(layers));
    return engine::Raycast(center + way * from, way, length, mask, &hit) ? hit.distance - (half - from) - kGap : wanted;
  };
  return std::max(
      0.f, std::min(free(0, FrameParam::CollisionLayerNoVehicle), free(half + kGap, FrameParam::CollisionLayer)));
}

// Where a helicopter crashes: at a random place nearby without obstacles, or else right below it. All clients get the
// same random numbers, and different ones after each respawn.
Vec3 CrashPlace(VehicleBase& helicopter) {
  constexpr float kNear = 5, kFar = 15, kOverGround = 2;  // metres
  constexpr int kTries = 8;
  const Vec3 from = helicopter.Logic().position;
  const auto obstacles = engine::LayerMask(helicopter.GetFrameLogicOwnerParamI(FrameParam::CollisionLayerNoVehicle));
  Rand random(helicopter.GetVehicleID() * 7919 + helicopter.GetFrameLogicOwnerParamI(FrameParam::LastReliveGameTurn));
  for (int i = 0; i < kTries; ++i) {
    const float heading = FRandom::RangedRandom(random, 0.f, 360.f), away = FRandom::RangedRandom(random, kNear, kFar);
    Vec3 place = from + GameUtil::GetAngleVector(heading) * away;
    if (!GameActor::SampleTerrainHeight(place, place.y, 0, false, true)) continue;
    const Vec3 hull = place + engine::kUp * kOverGround;
    std::array<Ref<engine::Collider>, 1> touched;
    if (!engine::Linecast(from, hull, obstacles) && engine::OverlapSphere(hull, kOverGround, obstacles, touched) == 0)
      return place;
  }
  Vec3 place = from;
  GameActor::SampleTerrainHeight(from, place.y, 0, true, true);
  return place;
}

}  // namespace

Vec3 WreckRest(VehicleBase& vehicle) {
  if (vehicle.Flies()) return CrashPlace(vehicle);
  const LogicBody& body = vehicle.Logic();
  if (!body.Built() || vehicle.IsStaticVehicle()) return body.position;
  const float ground = vehicle.GetVehicleTerrainHeight(body.position);
  const float speed = std::min(std::abs(vehicle.GetCurSpeed()), kFastest);
  float distance = 0;
  if (vehicle.IsInAir()) {
    distance = speed * std::max(0.f, body.position.y - ground) / WreckFallSpeed();
  } else {
    const float brakes = vehicle.Data()[ActPropDef::MoveDesc] / 2000;  // half as hard as with a driver
    distance = std::max(0.f, speed * kSlides - brakes * kSlides * kSlides / 2);
  }
  // The visible body lags behind the position. This shows the direction, even without an order.
  Vec3 way = GameUtil::Flat(body.Rotation() * engine::kForward);
  if (Dot(way, body.position - body.pose.position) < 0) way = -way;
  Vec3 rest = body.position + way * (distance > 0.1f ? FreeWay(vehicle, way, distance) : 0);
  rest.y = vehicle.GetVehicleTerrainHeight(rest);
  return rest;
}

float WreckFallSpeed() { return 3 * float(MoveSettings::Ins().GRAVITY) / 1000; }

void ComeToRest(VehicleBase& wreck, Vec3 rest) {
  const float angle = wreck.Logic().angle;
  wreck.ShowAt(rest, angle);
  LockStepManager& engine = LockStepManager::Instance();
  if (!engine.IsReady() || !wreck.IsLogicOwnerControlSyncLocation()) return;
  engine.AddAction(SyncLocationFrameAction(wreck.GetVehicleID(), rest,
                                           SyncLocationFrameAction::SyncLocationSource::MoveAndRot, angle, true));
}
