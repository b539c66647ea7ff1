/*
 * Ties a vehicle's state, which the base class keeps, to the model that shows it: construction
 * starts the loading, and removal and torn tracks are passed on.
 */
#include "battle/vehicle/RaziVehicle.h"

RaziVehicle::RaziVehicle(const NewVehicle& made)
    : VehicleBase(made), mRaziVisual(std::make_unique<RaziVehicleVisual>(*this)) {
  // Not possible in the base constructor, where GetVehicleVisual() would still give null.
  LoadVehicleModel(made);
}

void RaziVehicle::DestoryVechicle() {
  VehicleBase::DestoryVechicle();
  mRaziVisual->DestoryVheicle();
}

namespace {
constexpr int BE_TrackBroken = 1;
}

void RaziVehicle::ApplyBattleEffect(EHitSide Side, int EffectType) {
  if (EffectType == BE_TrackBroken) mRaziVisual->BrokenTracks(Side, true);
}
void RaziVehicle::RemoveBattleEffect(int EffectType) {
  if (EffectType == BE_TrackBroken) mRaziVisual->BrokenTracks(EHitSide::HitSide_None, false);
}
