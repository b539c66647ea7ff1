#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "state/garage/vehicles/AVehicle.h"

#include <map>

// The player's vehicles, as the server has them. Only its messages change them (VehicleMessages.cpp).
struct VehicleDatas : LoginDatas<VehicleDatas> {
  using Vehicle = std::shared_ptr<AVehicle>;
  using Vehicles = std::vector<Vehicle>;

  Vehicles CurVehiclesHaveList;            // in the order of their arrival
  Vehicles CurVehicleBattleList() const;   // vehicles that are in the battle list
  int GetLastingVehicleBattleNum() const;  // of these, the number of permanent ones
  Vehicle GetVehicleById(int id) const;    // or null
  // Any existing vehicle: the player's own, or the catalogue's until they own it. It stays the same object when the
  // player gets it. Null for an ID without a row.
  Vehicle Of(std::uint32_t id);
  bool IsOwnVehicleById(int id) const;
  // Whether an upgrade of a vehicle in the battle list needs this item. Only the Chinese edition marks such items.
  bool CheckAllBattleVehicleIsneedItem(std::uint32_t item) const;

  std::vector<std::uint32_t> CurUseingVehicleList;  // in a battle now
  // Ranks of the parts of owned vehicles, and of vehicles in research.
  std::vector<PROTO_VEHICLE::stBasePart> VehiclesBasePartList;
  std::map<std::uint32_t, std::uint32_t> mGoldVehicleDiscount;  // by vehicle: the reduced price in ten-thousandths
  bool mDiscountsAreWeekly = false;                             // else only the server knows when they end

  void TakeList(const std::vector<AVehicle::Record>& records);  // replaces all owned vehicles
  void AddVehicle(const AVehicle::Record& record);              // ignores vehicles that are unknown or already owned
  // The AVehicle object stays, with rank 0 (not owned).
  bool DelVehicle(std::uint32_t id);
  void UpdateVehicle(const AVehicle::Record& record);  // never adds a vehicle
  void UpdateVehicleBasePart(const PROTO_VEHICLE::stBasePart& part);
  void RefreshParts();  // updates the ranks of all vehicles' parts

private:
  std::map<std::uint32_t, Vehicle> all_;  // all vehicles that Of() has returned
};

// What an update of an owned vehicle has changed. Only a higher rank is celebrated.
struct VehicleUpdate {
  std::uint32_t id;
  int rankBefore, rank;
  PROTO_VEHICLE::VEHICLE_UPDATE_REASON reason;
};

// For screens that show vehicles.
struct VehicleEvents : RunDatas<VehicleEvents> {
  // with the vehicle's ID
  TFunctionCallback<std::uint32_t> OnReceiveAddVhicle, OnReceiveDelVhicle, OnReceiveUpdateVehicle;
  TFunctionCallback<const VehicleUpdate&> OnUpdated;  // after OnReceiveUpdateVehicle
  VoidFunctionCallback OnRefused;                     // a request was refused
  VoidFunctionCallback OnReceiveVehicleRemouldUpdate, OnReceiveVehicleDiscount;
  VoidFunctionCallback OnReceiveVehicleList, OnReceiveUseingVehicle, OnReceiveVehicleTimeout,
      OnReceiveUpdateVehicleBasePart;
};
