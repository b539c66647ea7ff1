/*
 * Decides which part of a vehicle a hit struck, and remembers the last enemy that hit it. The part
 * found by GetHitPart is what GetHitArmor takes to choose the armour, and both fall back on the
 * side that the visual reports.
 */
#include "battle/vehicle/VehicleHits.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/bullets/BattleBulletBase.h"
#include "core/app/GameManager.h"
#include "core/util/EffectRandom.h"
#include "tables/rows_vehicle.h"

using engine::Vec3;
using namespace PROTO_ARENA_LOGIC;

// Valid only because the object is part of a VehicleBase; a VehicleHits on its own must not call
// it.
VehicleBase& VehicleHits::Self() { return static_cast<VehicleBase&>(*this); }
const VehicleBase& VehicleHits::Self() const { return static_cast<const VehicleBase&>(*this); }

EHitPoint VehicleHits::GetHitPart(const Ref<engine::Node>& Obj, Vec3 HitPos, Vec3 HitNormal) const {
  constexpr float kBelow = -0.7071f;  // a normal less than 45 degrees from straight down
  if (Self().IsHelicopter() && HitNormal.y < kBelow) return eHitPoint_below;
  const VehicleVisual* visual = Self().GetVehicleVisual();
  if (visual && visual->IsVehicleTurret(Obj)) return eHitPoint_turret;
  // Tanks without a turret count some hits as turret hits, with the probability in their row.
  const StdVehicle* row = Self().Data().StdVehicle();
  // The row's value is in ten-thousandths: 2500 turns a quarter of these hits into turret hits.
  // The draw is repeated on each call, so the same hit can give different parts.
  if (row && row->is_turret == 0 && !Self().IsHelicopter() &&
      EffectRandom::Between(0, 1) < float(row->hit_turret_probability) / 10000)
    return eHitPoint_turret;
  switch (GetHitSide(HitPos)) {
    case EHitSide::HitSide_Front: return eHitPoint_front;
    case EHitSide::HitSide_Back: return eHitPoint_back;
    default: return eHitPoint_side;
  }
}

::EHitArmor VehicleHits::GetHitArmor(EHitPoint HPoint, Vec3 HitPos) const {
  const VehicleVisual* visual = Self().GetVehicleVisual();
  if (HPoint == eHitPoint_turret) return ::EHitArmor::HitArmor_turret;
  return visual ? visual->GetHitArmor({}, HitPos) : ::EHitArmor::HitArmor_front;
}

EHitSide VehicleHits::GetHitSide(Vec3 HitPos) const {
  const VehicleVisual* visual = Self().GetVehicleVisual();
  return visual ? visual->GetHitSide(HitPos) : EHitSide::HitSide_None;
}

void VehicleHits::OnBeHitted(const BattleBulletBase& Bullet, Vec3 HitPos) {
  const Ref<VehicleBase>& hitter = Bullet.BulletOwer();
  // Set before the team check, so a friendly hit moves the position but leaves the attacker and
  // time alone.
  mLastHitPosition = hitter && hitter->IsLocalVehicle() ? HitPos : Self().GetPosition();
  if (!hitter || Self().IsTeam(*hitter)) return;
  LastBeAttackTime = GameManager::RealtimeSinceStartup();
  LastRemoteAttackId = hitter->GetVehicleID();
}
