/*
 * Both classes report the vehicles that Splash finds around a fallen shell: one puts them all into
 * a single hit record, the other adds a hit for each and, for the local vehicle, the shell's fall.
 */
#include "battle/weapons/skills/ArtillerySkill.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/bullets/BattleBulletBase.h"
#include "core/util/Geometry.h"

using namespace PROTO_ARENA_LOGIC;

TCM_BULLET_HIT ArtillerySkill::HitRecord(const BattleBulletBase& Bullet) const {
  TCM_BULLET_HIT record = CannonSkill::HitRecord(Bullet);
  record.vehiclePos = record.hitPos;
  record.targetType = 1;
  // Emptied first, so that nothing from the cannon's record stands beside the splash entries.
  record.HitInfo.clear();
  for (const auto& [vehicle, info] : Splash(Bullet)) record.HitInfo.push_back(info);
  return record;
}

void ArtilleryCassetteSkill::OnBulletSkillDestoryCallback(BattleBulletBase& Bullet) {
  for (const auto& [vehicle, info] : Splash(Bullet)) AddHit(Bullet, info, vehicle->GetPosition());
  if (mOwner->IsLocalVehicle()) AddBulletFall(Bullet);  // the record doesn't name a vehicle
}
