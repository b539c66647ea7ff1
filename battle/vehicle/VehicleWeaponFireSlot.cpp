/*
 * Finds the nodes named firepos in a weapon's model and hangs a base node on each, so that the
 * starting points of shells move with the barrel.
 */
#include "battle/vehicle/VehicleWeaponFireSlot.h"

#include "core/util/SceneUtil.h"

VehicleWeaponFireSlot::VehicleWeaponFireSlot(Ref<engine::Node> InTurret)
    : Turret(InTurret),
      TurretBaseLPositions(InTurret->LocalPosition()),
      FireParticlePoses(GameUtil::FindSubGameObjects(InTurret, "firepos", true)) {
  constexpr float kBehind = 0.75f;  // fraction of the barrel's length
  for (const auto& muzzle : FireParticlePoses) {
    // Must come before Forward() is read below, which depends on this rotation.
    muzzle->SetLocalRotation({});
    const float barrel = Length(muzzle->Position() - Turret->Position());
    const auto base = engine::Node::New("_FireBase_", muzzle);
    // With a barrel of 2 m the base lies 1.5 m behind the muzzle.
    base->SetPose(muzzle->Position() - muzzle->Forward() * (barrel * kBehind), muzzle->Rotation());
    FireBasePoses.push_back(base);
  }
  if (FireParticlePoses.empty()) FireParticlePoses = FireBasePoses = {Turret};
}

engine::Vec3 VehicleWeaponFireSlot::MainFirePos() const {
  if (!FireBasePoses.empty() && FireBasePoses.front()) return FireBasePoses.front()->Position();
  return Turret ? Turret->Position() : engine::Vec3();
}
