/*
 * Finds out what a vehicle may become, by following the link in its row, and which function has to
 * be unlocked for that.
 */
#include "rules/garage/Remoulding.h"

#include "tables/rows_vehicle.h"
#include "tables/store.h"

Remoulding RemouldingOf(std::int64_t vehicle) {
  const auto* row = GetMetaData<StdVehicleSkill>(vehicle);
  // A missing row or a zero link ends as kind 0, and so as None.
  const auto* next = row && row->LifteVehicleSkill ? GetMetaData<StdVehicleSkill>(row->LifteVehicleSkill) : nullptr;
  const int kind = next ? next->Vehicletype : 0;
  return kind == 1 ? Remoulding::Rebuilt : kind == 2 ? Remoulding::Converted : Remoulding::None;
}

FunctionType FunctionOf(Remoulding remoulding) {
  return remoulding == Remoulding::Rebuilt     ? FunctionType::VehicleRemould
         : remoulding == Remoulding::Converted ? FunctionType::VehicleTransform
                                               : FunctionType::None;
}
