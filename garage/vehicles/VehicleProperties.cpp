/*
 * Works out a vehicle's figures from table rows, as a list for screens and as five sums for a
 * radar. Both start from AllOf, which merges the parts and weapons into the values of the
 * vehicle's rank. Only the list then gets an averaged armour entry, loses what the asking screen
 * doesn't show and is sorted. Nothing is kept between calls.
 */
#include "garage/vehicles/VehicleProperties.h"

#include "garage/vehicles/AVehicle.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/store.h"

#include <algorithm>

namespace {

constexpr int kFront = 3, kSide = 4, kRear = 5, kArmour = 209;  // StdPropShow

// What the three sides have on average, for lists that show one number.
void AddArmour(std::vector<PropShowProperty>& all) {
  const auto* row = GetMetaData<StdPropShow>(kArmour);
  const auto isSide = [](const PropShowProperty& one) {
    return one.Row().Id == kFront || one.Row().Id == kSide || one.Row().Id == kRear;
  };
  const auto sides = std::ranges::count_if(all, isSide);
  // Without any side there is nothing to divide by, and the list stays as it was.
  if (!row || sides == 0) return;
  float sum = 0;
  for (const PropShowProperty& one : all)
    if (isSide(one)) sum += one.PropValue();
  // Divides by the sides found, not by three: 300, 200 and 100 give 200, and so do 300 and 100
  // alone.
  all.emplace_back(*row, sum / float(sides));
}

std::vector<PropShowProperty> AllOf(const AVehicle& vehicle) {
  using namespace VehiclePropertyManager;
  const StdVehicle* row = vehicle.VehicleData();
  if (!row) return {};
  const auto rowsOf = [](std::int64_t props, std::int64_t convert) {
    return GetPropertys(GetMetaData<StdFightProp>(props), GetMetaData<StdFightConvert>(convert));
  };
  // Rank 0 reads the values of rank 1, and the parts below do the same.
  auto all = rowsOf(VehicleProps(*row, std::max(vehicle.CurRank, 1)), row->fight_convert_id);
  for (const VehicleBasePart& part : vehicle.BasePartList)
    if (part.ProtoBasePart)
      MergeProperty(rowsOf(PartProps(*part.ProtoBasePart, std::max(part.CurPartRank, 1)),
                           part.ProtoBasePart->std_fight_convert_id), all);
  // A vehicle without weapons of its own is counted with its default ones.
  for (const auto& weapon : vehicle.EquipInfos.empty() ? vehicle.GetProtoDefaultWeaponInfo(false) : vehicle.EquipInfos)
    if (const auto* equip = GetMetaData<StdEquip>(weapon.stdid))
      MergeProperty(rowsOf(EquipProps(*equip, int(weapon.rank), int(weapon.level)), equip->fightconvertid), all);
  return all;
}

float WeightFor(EVehicleType type, const StdPropRadar& row) {
  switch (type) {
    case EVehicleType::Vehicle_Razi: return row.param_razi;
    case EVehicleType::Vehicle_Helicopter: return row.param_copter;
    case EVehicleType::Vehicle_Vavova: return row.param_vavova;
    case EVehicleType::Vehicle_Artillery: return row.param_rocket;
    default: return 0;
  }
}

}  // namespace

std::vector<PropShowProperty> VehiclePropertyManager::GetPropertys(const AVehicle& vehicle, PropertyShowInUI shown) {
  auto all = AllOf(vehicle);
  // This must precede the filter, which may remove the sides that the average needs.
  AddArmour(all);
  // ShowType is a set of bits: an entry with 6 stays for a screen asking with 2 or 4 and goes for
  // 1.
  std::erase_if(all, [shown](const PropShowProperty& one) { return (one.Row().ShowType & int(shown)) == 0; });
  std::ranges::stable_sort(all, {}, [](const PropShowProperty& one) { return one.Row().Displayorder; });
  return all;
}

std::array<float, 5> VehiclePropertyManager::GetRadarParam(const AVehicle& vehicle) {
  std::array<float, 5> sums{};
  for (const PropShowProperty& one : AllOf(vehicle)) {
    const auto* row = GetMetaData<StdPropRadar>(one.Row().Id);
    // Types 1 to 5 become indexes 0 to 4; another number would write outside the array.
    if (!row || row->radartype < 1 || row->radartype > 5) continue;
    // A reverse other than 0 turns the scale round: with 10, a value of 4 counts as 6.
    const float value = row->reverse != 0 ? row->reverse - one.PropValue() : one.PropValue();
    sums[std::size_t(row->radartype) - 1] += value * WeightFor(vehicle.VehicleType(), *row);
  }
  // Capped after adding, since several properties may share a type: 0.7 and 0.6 end as 1.
  for (float& sum : sums) sum = std::min(sum, 1.0f);
  return sums;
}
