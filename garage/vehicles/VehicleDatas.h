#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "garage/vehicles/AVehicle.h"

#include <map>

// The player's vehicles, as the server has them. Only its messages change them (VehicleMessages.cpp).
struct VehicleDatas : LoginDatas<VehicleDatas> {
  using Vehicle = std::shared_ptr<AVehicle>;
  using Vehicles = std::vector<Vehicle>;

  Vehicles CurVehiclesHaveList;            // in the order of their arrival
  Vehicles CurVehicleBattleList() const;   // those that they may take into battle
  int GetLastingVehicleBattleNum() const;  // of these, the ones that they have for good
  Vehicle GetVehicleById(int id) const;    // or null
  // Any existing vehicle: the player's own or, until they have it, the catalogue's. It stays the same object when they
  // get it. Null for an id without a row.
  Vehicle Of(std::uint32_t id);
  bool IsOwnVehicleById(int id) const;
  // The item upgrades one of the vehicles that the player fights with. Only the Chinese edition marks such items.
  bool CheckAllBattleVehicleIsneedItem(std::uint32_t item) const;

  Vehicles CacheLimitVehicleList;                   // lent ones that have expired: reports still refer to them
  std::vector<std::uint32_t> CurUseingVehicleList;  // in a battle now
  std::vector<PROTO_VEHICLE::stBasePart>
      VehiclesBasePartList;  // the ranks of all their parts, and of those they research
  std::map<std::uint32_t, std::uint32_t>
      mGoldVehicleDiscount;  // by vehicle: what is left of its price, in ten-thousandths

  void TakeList(const std::vector<AVehicle::Record>& records);  // all that they have now
  void AddVehicle(const AVehicle::Record& record);              // ignored if they have it already, or it is unknown
  // Existing references to the vehicle then say that it isn't owned.
  bool DelVehicle(std::uint32_t id);
  void UpdateVehicle(const AVehicle::Record& record);  // never adds one
  void UpdateVehicleBasePart(const PROTO_VEHICLE::stBasePart& part);
  void RefreshParts();  // all vehicles look up the ranks of their parts

private:
  std::map<std::uint32_t, Vehicle> all_;  // those that were requested
};

// What an update of a vehicle that they own has changed. Only a higher rank is celebrated.
struct VehicleUpdate {
  std::uint32_t id;
  int rankBefore, rank;
  PROTO_VEHICLE::VEHICLE_UPDATE_REASON reason;
};

// For screens that show them.
struct VehicleEvents : RunDatas<VehicleEvents> {
  TFunctionCallback<std::uint32_t> OnReceiveAddVhicle, OnReceiveDelVhicle, OnReceiveUpdateVehicle;  // its id
  TFunctionCallback<const VehicleUpdate&> OnUpdated;  // after OnReceiveUpdateVehicle
  VoidFunctionCallback OnRefused;                     // a request was refused
  VoidFunctionCallback OnReceiveVehicleRemouldUpdate, OnReceiveVehicleDiscount;
  VoidFunctionCallback OnReceiveVehicleList, OnReceiveUseingVehicle, OnReceiveVehicleTimeout,
      OnReceiveUpdateVehicleBasePart;
};
