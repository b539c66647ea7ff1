/*
 * Tells which sets a list of vehicles completes and which vehicles a set's bonus reaches.
 * CompleteWith flattens the whole table through PlacesOf once, keeps the result for the life of
 * the process and tests the caller's vehicles against it. CountsFor works from the row alone and
 * doesn't ask whether the set is complete.
 */
#include "rules/garage/Collections.h"

#include "base/Format.h"
#include "tables/enums.h"
#include "tables/store.h"

#include <map>

namespace {

constexpr int kPlaces = 10, kVariants = 3;

EVehicleType TypeOf(std::int32_t kind) {  // a DepotVehicleSelectType
  switch (kind) {
    case 1: return EVehicleType::Vehicle_Razi;
    case 2: return EVehicleType::Vehicle_Helicopter;
    case 3: return EVehicleType::Vehicle_Vavova;
    case 4:
    case 8: return EVehicleType::Vehicle_Artillery;
    default: return EVehicleType::Vehicle_None;
  }
}

}  // namespace

std::vector<std::vector<std::int32_t>> Collections::PlacesOf(const StdCollection& set) {
  std::vector<std::vector<std::int32_t>> places;
  for (int place = 1; place <= kPlaces; ++place) {
    std::vector<std::int32_t> vehicles;
    // The cell vehicleid_2_3 holds the third choice for place 2. Zero cells are skipped, and a
    // place without a vehicle is dropped, since no list could ever fill it.
    for (int variant = 1; variant <= kVariants; ++variant)
      if (const auto vehicle = set.GetIntProperty(Format("vehicleid_{0}_{1}", place, variant)))
        vehicles.push_back(vehicle);
    if (!vehicles.empty()) places.push_back(std::move(vehicles));
  }
  return places;
}

std::vector<Collections::Complete> Collections::CompleteWith(const std::vector<std::int32_t>& vehicles) {
  if (vehicles.empty()) return {};
  using Places = std::vector<std::vector<std::int32_t>>;
  static const std::map<std::int32_t, Places> sets = [] {  // cached, since every VehicleSetup needs them
    std::map<std::int32_t, Places> all;
    for (const StdCollection& set : GetMetaDataMap<StdCollection>()) all[set.id] = PlacesOf(set);
    return all;
  }();
  const auto taken = [&](const std::vector<std::int32_t>& place) {
    return std::ranges::any_of(place,
                               [&](std::int32_t one) { return std::ranges::find(vehicles, one) != vehicles.end(); });
  };
  std::vector<Complete> complete;
  for (const auto& [id, places] : sets)
    if (std::ranges::all_of(places, taken)) complete.push_back({id});
  return complete;
}

bool Collections::CountsFor(const StdCollection& set, const StdVehicle& vehicle) {
  constexpr int kClass = 2, kOne = 3;  // StdCollection::sphere
  // For a class, a sphere_param of 0 admits all vehicles, while 4 and 8 both admit artillery.
  if (set.sphere == kClass) return !set.sphere_param || vehicle.type == int(TypeOf(set.sphere_param));
  // Spheres other than these two set no limit.
  return set.sphere != kOne || vehicle.id == set.sphere_param;
}
