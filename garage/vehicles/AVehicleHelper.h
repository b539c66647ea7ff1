#pragma once

#include <string>

// What lists and cells ask about vehicles in general, by rows of StdVehicle.
namespace AVehicleHelper {

float GetVehicleScore(int stdVehicleID, int rank);  // with all its parts at the same rank; one decimal

// Sprites; empty for what has none.
std::string GetBgSourceTypeNameByVehicleRDType(int type, int researchType);  // StdVehicle::type and have_type
std::string GetVehicleQualitySpriteNameByqlev(int rank);

}  // namespace AVehicleHelper
