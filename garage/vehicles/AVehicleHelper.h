#pragma once

#include "garage/vehicles/VehicleDatas.h"

#include <span>
#include <string>

// The kinds by which lists of vehicles are filtered. The names of the numbers are the ids of their texts.
enum class DepotVehicleSelectType : std::int32_t {
  ID_ALL = 0,
  ID_Razi = 1,
  ID_Helicopter = 2,
  ID_Vavova = 3,
  ID_VehicleArtillery = 4,
  ID_TimeLimit = 5,  // lent ones
};

// What lists and cells ask about vehicles in general, by rows of StdVehicle.
namespace AVehicleHelper {

using Vehicles = VehicleDatas::Vehicles;

float GetVehicleScore(int stdVehicleID, int rank);  // with all its parts at the same rank; one decimal

// Sprites; empty for what has none. The research type is StdVehicle::have_type.
std::string GetBgSpriteNameByVehicleRDType(int researchType);
std::string GetBgSourceTypeNameByVehicleRDType(int type, int researchType);
std::string GetVehicleQualitySpriteNameByqlev(int rank);

std::string SecondOneBrings(const AVehicle& vehicle);  // "A second one brings 3000 Silver"; empty when they have none

// Higher ranks first, then better scores, then what is open earlier.
Vehicles SortVehicleByRank(Vehicles list);
// Those that go into battle, sorted; without types all kinds of them (EVehicleType).
Vehicles FilterVehicleBySelectType(DepotVehicleSelectType kind, std::span<const EVehicleType> types = {});
Vehicles FilterVehicleByVehicleScore(DepotVehicleSelectType kind, float min, float max);  // both 0: whatever score

}  // namespace AVehicleHelper
