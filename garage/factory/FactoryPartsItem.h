#pragma once

#include "garage/factory/VehicleFactoryUILogic.h"

// An object on the conveyor belt: a part of the vehicle, or a material.
class VehicleFactoryUILogic::FactoryPartsItem : public Cell<> {
public:
  using Cell<>::Cell;
  void InitItem(const PROTO_VEHICLE_FACTORY::TSALVAGE& found);
};
