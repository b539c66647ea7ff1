/*
 * Scores a vehicle set-up in five categories and builds the set-up that a vehicle has at another
 * rank. Both work with a VehicleSetup, so a raised one can be scored like the present one.
 */
#include "state/garage/vehicles/VehicleProperties.h"

#include "state/garage/vehicles/AVehicle.h"
#include "tables/store.h"

#include <algorithm>

namespace {

// A missing vehicle row or a type without its own column weighs 0, so such a vehicle scores 0
// throughout.
float WeightFor(const StdVehicle* vehicle, const StdPropRadar& row) {
  switch (vehicle ? EVehicleType(vehicle->type) : EVehicleType::Vehicle_None) {
    case EVehicleType::Vehicle_Razi: return row.param_razi;
    case EVehicleType::Vehicle_Helicopter: return row.param_copter;
    case EVehicleType::Vehicle_Vavova: return row.param_vavova;
    case EVehicleType::Vehicle_Artillery: return row.param_rocket;
    default: return 0;
  }
}

}  // namespace

std::array<float, 5> VehiclePropertyManager::GetRadarParam(const VehicleSetup& setup) {
  std::array<float, 5> sums{};
  std::vector<int> counted;  // the vehicle's own value comes first, then those of its weapons
  constexpr auto kAll = PropertyShowInUI(~0);
  for (const PropertyChange& one : PropertyChanges(setup, setup, kAll)) {
    const auto* row = GetMetaData<StdPropRadar>(one.row->Id);
    if (!row || !std::ranges::count(std::array{1, 2, 3, 4, 5}, row->radartype)) continue;
    if (std::ranges::count(counted, int(row->id))) continue;
    counted.push_back(int(row->id));
    // A reversed property scores more the lower it is: with a reverse of 10, a value of 4 counts
    // as 6.
    const float value = row->reverse != 0 ? row->reverse - one.now : one.now;
    sums[std::size_t(row->radartype) - 1] += value * WeightFor(GetMetaData<StdVehicle>(setup.vehicle), *row);
  }
  // Only the top is cut off: 1.3 becomes 1, while a negative sum would stay.
  for (float& sum : sums) sum = std::min(sum, 1.0f);
  return sums;
}

VehicleSetup VehiclePropertyManager::Raised(const AVehicle& vehicle, int rank) {
  VehicleSetup setup = vehicle.Setup(rank);
  setup.rank = rank;  // other players' vehicles have their own
  const bool highest = vehicle.VehicleData() && rank >= vehicle.VehicleData()->rank_max;
  for (PROTO_VEHICLE::stBasePart& part : setup.All<PROTO_VEHICLE::stBasePart>()) {
    const auto* row = GetMetaData<StdFightparts>(part.PartStdID);
    const auto most = std::uint32_t(row ? row->rank_max : rank);
    // Below the highest rank, a part is lifted to that rank but not past its own maximum: at rank
    // 5, a part of rank 3 with a maximum of 4 gets 4.
    part.Rank = highest ? most : std::min(std::max(part.Rank, std::uint32_t(rank)), most);
  }
  return setup;
}
