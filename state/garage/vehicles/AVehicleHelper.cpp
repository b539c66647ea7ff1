/*
 * Supplies vehicle lists and cells with scores, sprite names and a fixed order. The filter copies
 * the battle list from VehicleDatas, drops what doesn't match and hands the rest to the sort, so
 * filtered lists have the same order as sorted ones. No state is kept here, and the lists share
 * their vehicle objects with VehicleDatas.
 */
#include "state/garage/vehicles/AVehicleHelper.h"

#include "base/Format.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "rules/garage/VehicleWays.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "tables/enums.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>

float AVehicleHelper::GetVehicleScore(int stdVehicleID, int rank) {
  return VehicleScore(FactorySetup(std::uint32_t(stdVehicleID), rank));
}

std::string AVehicleHelper::GetBgSourceTypeNameByVehicleRDType(int type, int researchType) {
  using enum EVehicleType;
  // The index is the research type: 3 gives "2", while 4 and 7 both give "3". Types 0 to 2 have no
  // suffix, and neither has a number outside the array.
  constexpr std::array<std::string_view, 8> kSuffixes{"", "", "", "2", "3", "4", "5", "3"};
  const bool known = std::ranges::count(std::array{Vehicle_Razi, Vehicle_Helicopter, Vehicle_Vavova, Vehicle_Artillery},
                                        EVehicleType(type)) > 0;
  const bool suffixed = researchType >= 0 && researchType < int(kSuffixes.size());
  return known ? UICommonUtil::GetVehicleType(type, suffixed ? kSuffixes[std::size_t(researchType)] : "") : "";
}

std::string AVehicleHelper::GetVehicleQualitySpriteNameByqlev(int rank) {
  // Rank 0, a vehicle that isn't owned, shares the sprite of rank 1.
  return rank < 0 || rank > 5 ? "" : UICommonUtil::GetQuality2(std::max(rank, 1));
}

// ---- lists

AVehicleHelper::Vehicles AVehicleHelper::SortVehicleByRank(Vehicles list) {
  // The sort is ascending, so rank and score are negated to put high values first: rank 3 with a
  // score of 41.5 becomes (-3, -415, ...). The factor 10 keeps the one decimal in the integer. The
  // ID comes last, so that ties don't depend on the order of the input.
  const auto order = [](const VehicleDatas::Vehicle& vehicle) {
    const StdVehicle* row = vehicle->VehicleData();
    return std::tuple(-vehicle->CurRank, -int(vehicle->GradeScore() * 10), row ? row->unlock_level : 0,
                      row ? row->id : 0);
  };
  std::ranges::stable_sort(list, {}, order);
  return list;
}

AVehicleHelper::Vehicles AVehicleHelper::FilterVehicleBySelectType(DepotVehicleSelectType kind,
                                                                   std::span<const EVehicleType> types) {
  using enum EVehicleType;
  constexpr std::array kTypes{Vehicle_None, Vehicle_Razi, Vehicle_Helicopter, Vehicle_Vavova, Vehicle_Artillery};
  Vehicles list = VehicleDatas::Ins().CurVehicleBattleList();
  std::erase_if(list, [&](const VehicleDatas::Vehicle& vehicle) {
    const EVehicleType type = vehicle->VehicleType();
    // This applies to every kind, also to ID_ALL and ID_TimeLimit.
    if (!types.empty() && !std::ranges::count(types, type)) return true;
    if (kind == DepotVehicleSelectType::ID_TimeLimit) return !IsLent(*vehicle);
    // The kind is the index into kTypes, so that array must keep the order of the enumerators. A
    // kind beyond its end filters nothing.
    return kind != DepotVehicleSelectType::ID_ALL && std::size_t(kind) < kTypes.size() &&
           type != kTypes[std::size_t(kind)];
  });
  return SortVehicleByRank(std::move(list));
}
