/*
 * Keeps one object per vehicle and the list of those that the server has sent. Of creates an
 * object on first use and stores it in `all_`; AddVehicle puts that object into the list, and
 * UpdateVehicle fills it from the record. DelVehicle takes it off the list and resets it, so
 * pointers held by others stay valid. Whenever a rank changes, the parts are updated before the
 * score.
 */
#include "state/garage/vehicles/VehicleDatas.h"

#include "engine/log.h"
#include "state/garage/vehicles/LoanTimes.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace {
bool Has(const VehicleDatas::Vehicle& vehicle, std::uint32_t id) { return std::uint32_t(vehicle->Id()) == id; }
}  // namespace

VehicleDatas::Vehicles VehicleDatas::CurVehicleBattleList() const {
  Vehicles list;
  // The projection dereferences each pointer, so that the predicate can be a method of AVehicle.
  std::ranges::copy_if(CurVehiclesHaveList, std::back_inserter(list), &AVehicle::IsBattleList, &Vehicle::operator*);
  return list;
}

int VehicleDatas::GetLastingVehicleBattleNum() const {
  // Counts the vehicles for which IsLent is false: of three with one lent, the result is 2.
  return int(std::ranges::count(CurVehicleBattleList(), false, [](const Vehicle& one) { return IsLent(*one); }));
}

VehicleDatas::Vehicle VehicleDatas::GetVehicleById(int id) const {
  const auto found =
      std::ranges::find_if(CurVehiclesHaveList, [id](const Vehicle& one) { return Has(one, std::uint32_t(id)); });
  return found == CurVehiclesHaveList.end() ? nullptr : *found;
}

bool VehicleDatas::IsOwnVehicleById(int id) const {
  const Vehicle vehicle = GetVehicleById(id);
  return vehicle && vehicle->IsOwn();
}

bool VehicleDatas::CheckAllBattleVehicleIsneedItem(std::uint32_t item) const {
  return StringMessageLoc::GameLanguage() == SystemLanguage::ChineseSimplified &&
         std::ranges::any_of(CurVehiclesHaveList, [item](const Vehicle& one) {
           return one->IsBattleList() && MayBeChanged(*one) && one->VehicleIsNeedItem(item);
         });
}

VehicleDatas::Vehicle VehicleDatas::Of(std::uint32_t id) {
  // This test must come before `all_[id]`, which would insert a null entry for an unknown ID.
  // RefreshParts dereferences every entry.
  if (!GetMetaData<StdVehicle>(id)) return nullptr;
  Vehicle& vehicle = all_[id];
  if (!vehicle) vehicle = std::make_shared<AVehicle>(id);
  return vehicle;
}

// Vehicles are removed one by one with DelVehicle, because clearing the list would leave the old
// record and rank in those that the new list lacks.
void VehicleDatas::TakeList(const std::vector<AVehicle::Record>& records) {
  while (!CurVehiclesHaveList.empty()) DelVehicle(std::uint32_t(CurVehiclesHaveList.back()->Id()));
  for (const AVehicle::Record& record : records) AddVehicle(record);
}

void VehicleDatas::AddVehicle(const AVehicle::Record& record) {
  // A second record for a listed vehicle is dropped entirely; it doesn't even update the first.
  if (GetVehicleById(int(record.VehicleStdID))) return;
  const Vehicle vehicle = Of(record.VehicleStdID);
  if (!vehicle) return engine::LogWarning("vehicle {0} is newer than this game", record.VehicleStdID);
  // The vehicle must be in the list before UpdateVehicle runs, which finds it there and otherwise
  // does nothing.
  CurVehiclesHaveList.push_back(vehicle);
  UpdateVehicle(record);
}

bool VehicleDatas::DelVehicle(std::uint32_t id) {
  const Vehicle vehicle = GetVehicleById(int(id));
  if (!vehicle) return false;
  std::erase(CurVehiclesHaveList, vehicle);
  // The record goes first, so that the parts and the score below are computed for a vehicle that
  // is no longer owned.
  vehicle->SetServerDataVehicle({});
  vehicle->CurRank = 0;
  vehicle->VehicleUseing = vehicle->VehicleTimeOut = false;
  vehicle->UpdateVehicleBasePart();
  vehicle->GetVehicleScore(false);
  return true;
}

void VehicleDatas::UpdateVehicle(const AVehicle::Record& record) {
  const Vehicle vehicle = GetVehicleById(int(record.VehicleStdID));
  if (!vehicle) return;
  AVehicle::Record dated = record;
  // Turns seconds after the login into a date: with a login at 1,700,000,000 a DueTime of 3600
  // becomes 1,700,003,600. The values 0 and 1 stay as they are.
  dated.DueTime = LoanTimes::Ins().EndOf(record);
  vehicle->SetServerDataVehicle(dated);
  if (record.DueTime == 1) vehicle->VehicleTimeOut = true;  // only a new loan ends this: other records keep the date
  vehicle->CurRank = int(record.Rank);
  vehicle->UpdateVehicleBasePart();
  vehicle->GetVehicleScore(false);
}

void VehicleDatas::RefreshParts() {
  // Goes through `all_` and not just the player's list, since vehicles in research have ranks of
  // parts, too.
  for (const auto& [id, vehicle] : all_) {
    vehicle->UpdateVehicleBasePart();
    vehicle->GetVehicleScore(false);
  }
}

void VehicleDatas::UpdateVehicleBasePart(const PROTO_VEHICLE::stBasePart& part) {
  // Stores the rank in the list only. The vehicles' own BasePartList is updated separately, for
  // all of them by RefreshParts.
  const auto found = std::ranges::find(VehiclesBasePartList, part.PartStdID, &PROTO_VEHICLE::stBasePart::PartStdID);
  if (found == VehiclesBasePartList.end())
    VehiclesBasePartList.push_back(part);
  else
    found->Rank = part.Rank;
}
