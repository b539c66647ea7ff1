/*
 * Puts the displayed values of several vehicles side by side and judges them against the first
 * vehicle. CompareVehicles collects the values in a sorted map, with one column per vehicle, and
 * then flattens it into rows with headings; Against later works on such a row.
 */
#include "state/garage/comparison/VehicleComparison.h"

#include <cmath>
#include <map>
#include <tuple>

CompareAVehicleProperty::Verdict CompareAVehicleProperty::Against(std::size_t vehicle) const {
  // Signs are ignored and all shells count: three shells of 100 make 300 and beat a single one of
  // 250.
  const auto of = [this](std::size_t which) { return std::abs(values[which]) * float(shells[which]); };
  const float value = of(vehicle), first = of(0);
  const bool lessIsBetter = row->VehicleContrast != 0;
  // 0 means that the vehicle has no such weapon, which is neither better nor worse.
  if (value == 0 || value == first || (lessIsBetter && first == 0)) return Verdict::Even;
  // With 300 against 250, this is Better if more is better, and Worse if less is.
  return (value < first) == lessIsBetter ? Verdict::Better : Verdict::Worse;
}

std::vector<CompareAVehicleProperty> CompareVehicles(std::span<const VehicleSetup> vehicles) {
  // By weapon, display order and property.
  std::map<std::tuple<PropertyChange::Weapon, int, int>, CompareAVehicleProperty> table;
  for (std::size_t i = 0; i < vehicles.size(); ++i) {
    if (!vehicles[i].vehicle) continue;
    // The setup is compared with itself because only its current values are needed.
    for (const PropertyChange& one : PropertyChanges(vehicles[i], vehicles[i], PropertyShowInUI::SHOW_VEHICLEDETAIL)) {
      const std::tuple place{one.weapon, int(one.row->Displayorder), int(one.row->Id)};
      CompareAVehicleProperty& row =
          table.try_emplace(place, CompareAVehicleProperty{one.row, one.weapon}).first->second;
      // The index goes into arrays of three, so callers may pass three vehicles at most.
      row.values[i] = one.now;
      row.shells[i] = one.shells;
    }
  }
  std::vector<CompareAVehicleProperty> rows;
  for (const auto& [place, one] : table) {
    // The map sorts by weapon first, so a weapon's rows are adjacent and get one heading. Rows
    // without a weapon kind get none.
    if (one.weapon.kind && (rows.empty() || rows.back().weapon != one.weapon)) rows.push_back({nullptr, one.weapon});
    rows.push_back(one);
  }
  return rows;
}
