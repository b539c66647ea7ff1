#pragma once

#include "state/garage/vehicles/VehicleDatas.h"

#include <span>
#include <string>

// The filters for lists of vehicles. The enumerators are also text IDs.
enum class DepotVehicleSelectType : std::int32_t {
  ID_ALL = 0,
  ID_Razi = 1,
  ID_Helicopter = 2,
  ID_Vavova = 3,
  ID_VehicleArtillery = 4,
  ID_TimeLimit = 5,  // lent vehicles
};

// Helpers for lists and cells with vehicles, by rows of StdVehicle.
namespace AVehicleHelper {

using Vehicles = VehicleDatas::Vehicles;

float GetVehicleScore(int stdVehicleID, int rank);  // with all parts at the same rank; one decimal

// Names of sprites; empty if there is none. The research type is StdVehicle::have_type.
std::string GetBgSourceTypeNameByVehicleRDType(int type, int researchType);
std::string GetVehicleQualitySpriteNameByqlev(int rank);

// Higher ranks come first, then better scores, then vehicles that are unlocked earlier.
Vehicles SortVehicleByRank(Vehicles list);
// The sorted vehicles in the battle list; without `types`, of all types (EVehicleType).
Vehicles FilterVehicleBySelectType(DepotVehicleSelectType kind, std::span<const EVehicleType> types = {});

}  // namespace AVehicleHelper
