/*
 * Fills two kinds of cells from static tables: the signs of the recommended vehicle types, and one
 * enemy vehicle's picture, signs and name.
 */
#include "activities/tower/TowerCells.h"

#include "resources/GamePathHelper.h"
#include "state/activities/tower/TowerFloor.h"
#include "tables/enums.h"
#include "tables/rows_activity.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/vehicles/VehicleSigns.h"

#include <utility>

// Dereferences the floor unchecked, so it must not be null; the tower's screens return early when
// no floor is selected.
void RecommendVehicle::ReloadDatas(const StdClimbingTower* floor) {
  using enum EVehicleType;
  constexpr std::pair<const char*, EVehicleType> kSigns[] = {{"RecommendItemRazi_1", Vehicle_Razi},
                                                             {"RecommendItemHelicopter_2", Vehicle_Helicopter},
                                                             {"RecommendItemArmoredCar_3", Vehicle_Vavova},
                                                             {"RecommendItemArtillery_8", Vehicle_Artillery}};
  // Signs that don't apply are switched off as well, so nothing remains from the floor shown
  // before.
  for (const auto& [sign, type] : kSigns) UpdateActive(sign, TowerFloor::IsGood(*floor, int(type)));
}

void TOCInfoVehicle::ReloadDatas(std::uint32_t vehicle) {
  const auto* row = GetMetaData<StdVehicle>(vehicle);
  // An id without a row leaves the cell's contents untouched.
  if (!row) return;
  UpdateTexture("VehicleSprite", GamePathHelper::GetIconPath(row->item_icon));
  VehicleSigns(RootObj).Show(vehicle);
  UpdateLabel("VehicleNameLabel", LParsed(row->name));
}
