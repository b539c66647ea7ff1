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
  // Any vehicle that there is: the player's own or, until they have it, the catalogue's. It is the same object then:
  // who holds it sees it become theirs. Null for an id without row.
  Vehicle Of(std::uint32_t id);
  bool IsOwnVehicleById(int id) const;
  // The item improves one of those that go into battle. Only the Chinese edition marks such items.
  bool CheckAllBattleVehicleIsneedItem(std::uint32_t item) const;

  Vehicles CacheLimitVehicleList;                   // lent ones that have gone: reports still name them
  std::vector<std::uint32_t> CurUseingVehicleList;  // in a battle now
  std::vector<PROTO_VEHICLE::stBasePart>
      VehiclesBasePartList;  // the ranks of all their parts, and of those they research
  std::map<std::uint32_t, std::uint32_t>
      mGoldVehicleDiscount;  // by vehicle: what is left of its price, in ten-thousandths

  void TakeList(const std::vector<AVehicle::Record>& records);  // all that they have now
  void AddVehicle(const AVehicle::Record& record);     // nothing when they have it already, or the game doesn't know it
  bool DelVehicle(std::uint32_t id);                   // who still holds the vehicle sees that it isn't owned
  void UpdateVehicle(const AVehicle::Record& record);  // never adds one
  void UpdateVehicleBasePart(const PROTO_VEHICLE::stBasePart& part);
  void RefreshParts();  // all vehicles look up the ranks of their parts

private:
  std::map<std::uint32_t, Vehicle> all_;  // as far as somebody has asked for them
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
  VoidFunctionCallback OnRefused;                     // what they asked for isn't granted
  VoidFunctionCallback OnReceiveVehicleRemouldUpdate, OnReceiveVehicleDiscount;
  VoidFunctionCallback OnReceiveVehicleList, OnReceiveUseingVehicle, OnReceiveVehicleTimeout,
      OnReceiveUpdateVehicleBasePart;
};
