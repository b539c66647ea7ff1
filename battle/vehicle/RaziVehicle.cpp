#include "battle/vehicle/RaziVehicle.h"

RaziVehicle::RaziVehicle(const NewVehicle& made)
    : VehicleBase(made), mRaziVisual(std::make_unique<RaziVehicleVisual>(*this)) {
  LoadVehicleModel(made);
}

void RaziVehicle::DestoryVechicle() {
  VehicleBase::DestoryVechicle();
  mRaziVisual->DestoryVheicle();
}
