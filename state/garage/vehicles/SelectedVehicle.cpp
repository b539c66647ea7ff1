/*
 * Picks the vehicle to fight with and remembers it in two preferences: the last one selected, and
 * the last one that wasn't lent. Get keeps the current vehicle while it can fight, and otherwise
 * goes through the saved ones before it takes the best of the sorted list. Select and a new pick
 * in Get both store their result through Remember.
 */
#include "state/garage/vehicles/SelectedVehicle.h"

#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "state/garage/vehicles/VehicleRights.h"

#include <algorithm>
#include <utility>

// What the player selects again when a lent vehicle's time is over.
static std::string OwnKey() { return GlobalDatas::Datas().Uid + "_SelectedOwnVehicle"; }

SelectedVehicle::Vehicle SelectedVehicle::Get() {
  const auto fights = [](const Vehicle& one) { return one && one->IsBattleList() && !one->VehicleTimeOut; };
  if (fights(vehicle)) return vehicle;
  const auto list = AVehicleHelper::FilterVehicleBySelectType(DepotVehicleSelectType::ID_ALL);
  const auto ready = std::ranges::find_if(list, fights);
  const int id = GamePrefs::GetIntValue(PrefsTyp_SelectVehicleID);
  const Vehicle last = VehicleDatas::Ins().GetVehicleById(id);
  // After Forget the saved ID is 0. The permanent vehicle is then skipped too, although its key
  // still exists, so that the best one is picked.
  const Vehicle own = id ? VehicleDatas::Ins().GetVehicleById(GamePrefs::GetIntValue(OwnKey())) : nullptr;
  // If none can fight, the current vehicle stays, even an expired one. Only without a current one
  // does the first of the list step in.
  if (fights(last))
    vehicle = last;
  else if (fights(own))
    vehicle = own;
  else if (ready != list.end())
    vehicle = *ready;
  else if (!vehicle && !list.empty())
    vehicle = list.front();
  Remember();
  return vehicle;
}

// Also stores a vehicle that was selected by default, so that a better new one doesn't replace it.
void SelectedVehicle::Remember() const {
  // An expired loan isn't stored, so it can't overwrite the IDs needed to find a replacement.
  if (!vehicle || vehicle->VehicleTimeOut) return;
  GamePrefs::SetIntValue(PrefsTyp_SelectVehicleID, vehicle->Id());
  if (!IsLent(*vehicle)) GamePrefs::SetIntValue(OwnKey(), vehicle->Id());
}

void SelectedVehicle::Select(Vehicle selected) {
  vehicle = std::move(selected);
  Remember();
}

void SelectedVehicle::Forget() {
  vehicle = {};
  GamePrefs::SetIntValue(PrefsTyp_SelectVehicleID, 0);
}
