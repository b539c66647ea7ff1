/*
 * Carries a turret from its seat to a place near the wreck, on a quadratic curve with one raised
 * control point. Begin draws the course, Step advances it, and End reseats the turret, without
 * which a further Begin is ignored. Both ends are recomputed during the flight, so it follows a
 * wreck that still moves.
 */
#include "battle/visual/TurretFlight.h"

#include "battle/vehicle/VehicleBase.h"
#include "core/util/Random.h"

#include <algorithm>

using engine::Lerp;
using engine::Vec3;

void TurretFlight::Begin(VehicleBase& vehicle, const Ref<engine::Node>& turret) {
  if (turret_ || !turret) return;
  vehicle_ = &vehicle;
  turret_ = turret;
  seat_ = turret->LocalPosition();
  place_ = turret->Position();
  rotation_ = turret->Rotation();
  delay_ = 0.1f;
  clock_ = 0;
  haste_ = 1.5f;
  Throw();
}

// All clients get the same random numbers, and different ones after each respawn.
void TurretFlight::Throw() {
  Rand random(vehicle_->GetVehicleID() * 7919 + vehicle_->GetFrameLogicOwnerParamI(FrameParam::LastReliveGameTurn));
  const auto side = [&random] {  // never straight up
    const float share = FRandom::RangedRandom(random, 0.25f, 0.7f);
    return FRandom::RangedRandom(random, 0, 2) ? share : -share;
  };
  const bool high = FRandom::RangedRandom(random, 0, 2);
  const float reach = high ? FRandom::RangedRandom(random, 10.f, 14.f) : FRandom::RangedRandom(random, 7.5f, 12.5f);
  way_ = Vec3{side(), 0, side()} * reach;
  rise_ = high ? 20 : 10;
  // High flights tumble, the others spin like a plate.
  axis_ = high ? Normalize(Cross(engine::kUp, way_)) : engine::kUp;
  spin_ = high ? 810 : FRandom::RangedRandom(random, -120.f, 120.f);
}

void TurretFlight::Step(float time) {
  if (!turret_) return;
  delay_ -= time;
  if (delay_ < 0 && clock_ < 1) {
    // Haste drops from 1.5 to 1 within 0.4 s, so the whole flight takes about 0.73 s.
    haste_ = std::max(1.f, haste_ - 1.25f * time);
    clock_ = std::min(1.f, clock_ + haste_ * time * 1.2f);
    const Vec3 from = turret_->Parent()->PointToWorld(seat_);
    Vec3 to = vehicle_->GetPosition() + way_;
    GameActor::SampleTerrainHeight(to + engine::kUp * 5, to.y, 0, false, true);
    // The curve gets only half as high as its control point: a rise of 20 lifts its middle by 10
    // m.
    const Vec3 middle = (from + to) * 0.5f + engine::kUp * rise_;
    place_ = Lerp(Lerp(from, middle, clock_), Lerp(middle, to, clock_), clock_);
    // The spin fades to nothing as the clock nears 1.
    rotation_ = engine::AngleAxis((1 - clock_) * spin_ * time, axis_) * rotation_;
    if (clock_ == 1) {
      // The turret ends flat on the ground, on its roof or on its ring, whichever is nearer.
      Vec3 ground = engine::kUp;
      GameActor::SampleTerrainNormal(to + engine::kUp * 5, ground, false);
      const Vec3 up = rotation_ * engine::kUp;
      rotation_ = engine::FromToRotation(up, Dot(up, ground) < 0 ? -ground : ground) * rotation_;
    }
  }
  if (delay_ >= 0) return;
  // Written after the landing too, or the turret would move with the hull, its parent.
  turret_->SetPosition(place_);
  turret_->SetRotation(rotation_);
}

void TurretFlight::End() {
  if (turret_) turret_->SetLocalPosition(seat_);
  turret_ = nullptr;
}
