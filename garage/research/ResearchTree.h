#pragma once

#include "state/garage/vehicles/Improvement.h"
#include "state/garage/vehicles/VehicleDatas.h"

#include <vector>

// The enumerators are also text IDs.
enum class RDVehicleSelectType : std::int32_t { ID_ALL = 0, ID_YetHave = 1, ID_NoYetHave = 2 };

// All vehicles that players can get, as in StdResearchTree.
namespace ResearchTree {

struct Entry {
  VehicleDatas::Vehicle vehicle;  // never null, and has a row
  VehicleRDType way;              // how players get the vehicle
  std::int32_t RdVehicleId;       // its order in the section
};

// The vehicle from which this one is promoted or converted; null if there is none.
VehicleDatas::Vehicle MadeOf(const AVehicle& vehicle);

// Whether the feature that sells or brings this vehicle is open to the player, and their rank high enough for it.
bool IsSourceOpen(const AVehicle& vehicle);

// All vehicles of the chain of promotions and conversions, from the first one on.
std::vector<VehicleDatas::Vehicle> FamilyOf(const AVehicle& vehicle);

// The available vehicles of one type and one way of getting them. Owned ones come first, by rank, then the ones that
// the player can get next.
std::vector<Entry> Vehicles(EVehicleType type, VehicleRDType way,
                            RDVehicleSelectType which = RDVehicleSelectType::ID_ALL);

struct VehicleStatistics {
  int OwnerNumber = 0, TotalNumber = 0;
};
VehicleStatistics StatisticsVehicleNum(EVehicleType type);

// Whether the vehicle needs a red dot: the player's rank unlocks its research, and they haven't looked at it yet; or
// its promotion waits for them.
bool IsNews(const AVehicle& vehicle);
bool HasNews(EVehicleType type);
int CountNews();                               // number of red dots in all classes
Improvement ImprovementIn(EVehicleType type);  // the best one that waits in a vehicle of this class
void RecordClickRankVehicleItem(const AVehicle& vehicle);

}  // namespace ResearchTree
