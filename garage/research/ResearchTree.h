#pragma once

#include "garage/vehicles/VehicleDatas.h"

#include <vector>

// The names of the numbers are the ids of their texts.
enum class RDVehicleSelectType : std::int32_t { ID_ALL = 0, ID_YetHave = 1, ID_NoYetHave = 2 };

// Every vehicle that players can get, as StdResearchTree names them.
namespace ResearchTree {

struct Entry {
  VehicleDatas::Vehicle vehicle;  // has a row
  VehicleRDType way;              // how one comes by it
  std::int32_t RdVehicleId;       // its place among its neighbours
};

// What this one is made of: promoted, recast or reformed. Null for all others.
VehicleDatas::Vehicle MadeOf(const AVehicle& vehicle);

// All of its family, from the first one on: what it was made of, and what it leads to.
std::vector<VehicleDatas::Vehicle> FamilyOf(const AVehicle& vehicle);

// Those of one class that one way leads to, as far as they are open by now. The player's own come first, the highest
// rank before the others, then what they could get next.
std::vector<Entry> Vehicles(EVehicleType type, VehicleRDType way,
                            RDVehicleSelectType which = RDVehicleSelectType::ID_ALL);

struct VehicleStatistics {
  int OwnerNumber = 0, TotalNumber = 0;
};
VehicleStatistics StatisticsVehicleNum(EVehicleType type);

// A red dot marks what the player could research since the last rank, until they have looked at it.
bool IsNews(const AVehicle& vehicle);
bool HasNews(EVehicleType type);
int CountNews();  // of all classes
void RecordClickRankVehicleItem(const AVehicle& vehicle);

}  // namespace ResearchTree
