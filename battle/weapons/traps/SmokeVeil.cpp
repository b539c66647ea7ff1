/*
 * Draws smoke where a vehicle released it and records which helicopter it hides. CreateTarp starts
 * the effect and may add an entry to Veils, Hides searches those entries by vehicle id, and
 * DestroyBullet or the destructor takes the entry out.
 */
#include "battle/weapons/traps/SmokeVeil.h"

#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/util/Geometry.h"
#include "tables/rows_battle.h"

#include <algorithm>
#include <map>

namespace {

struct Veils : RunDatas<Veils> {
  std::map<const SmokeVeil*, int> vehicles;  // by veil: the id of the vehicle that it hides
};

}  // namespace

bool SmokeVeil::Hides(const VehicleBase& vehicle) {
  return std::ranges::any_of(Veils::Ins().vehicles,
                             [&](const auto& veil) { return veil.second == vehicle.GetVehicleID(); });
}

// The key is this object's address, so the entry must not outlive it. After DestroyBullet there is
// nothing left to erase, and this changes nothing.
SmokeVeil::~SmokeVeil() { Veils::Ins().vehicles.erase(this); }

void SmokeVeil::CreateTarp(engine::Vec3 FirePos) {
  constexpr int kHides = 3;  // StdTrap.trapType
  mFirePos = FirePos;        // the owner has moved on if the player joins later
  mEffect.Begin(TrapInfo->battleeffect, mFirePos, IsNew);
  if (VehicleOwer->IsHelicopter() && TrapInfo->trapType == kHides)
    Veils::Ins().vehicles[this] = VehicleOwer->GetVehicleID();
}

void SmokeVeil::OnUpdate(float) {
  constexpr int kFollows = 10001;  // StdTrap.equip_id
  if (VehicleOwer && TrapInfo->equip_id == kFollows) mEffect.MoveTo(mFirePos = VehicleOwer->GetPosition());
  // ViewDistance shortens the player's own sight: with 300 and 50 the smoke shows up to 250 m
  // away, height ignored.
  if (const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle())
    mEffect.Show(player->IsFreeView || GameUtil::DistanceWithoutY(mFirePos, player->GetPosition()) <=
                                           player->Data()[ActPropDef::ViewDistance] - ViewDistance);
}

void SmokeVeil::DestroyBullet() {
  Veils::Ins().vehicles.erase(this);
  mEffect.End();
}
