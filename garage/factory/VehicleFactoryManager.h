#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_VEHICLE_FACTORY.h"
#include "rules/economy/Prices.h"

#include <vector>

struct StdFactory;
struct StdFactoryParts;
struct StdVehicle;

// The factories in which the player builds vehicles, from the server.
struct VehicleFactoryManager : LoginDatas<VehicleFactoryManager> {
  using Factory = PROTO_VEHICLE_FACTORY::TFACTORY;
  static constexpr std::size_t kParts = 6;  // of a vehicle

  std::vector<Factory> mFactoryInfoList;         // in the order in which they are shown
  std::uint32_t mCurrentFactoryId = 0;           // the one that they look at
  std::uint32_t mCurrentSalvage_count_free = 0;  // searches that cost nothing

  void TakeList(const PROTO_VEHICLE_FACTORY::TSM_VEHICLEFACTORY& list);
  void Update(const Factory& factory);
  const Factory* GetCurrentFactoryInfo() const;  // null while their rank opens none
  const StdFactory* Row() const;                 // of that one

  static const StdVehicle* VehicleOf(const StdFactory* row);  // that it makes

  int GetOrderCount() const;  // remaining orders of today
  int GetFreeCount() const;   // searches that cost nothing and lead to a vehicle that they don't have

  const StdFactoryParts* GetPartsInfo(std::uint32_t place) const;  // 1 to 6, of the current one's vehicle
  Items GetReward(std::size_t parts) const;                        // of an order that ends with this many
  Items GetConsume() const;                                        // of the next search
};

struct VehicleFactoryEvents : RunDatas<VehicleFactoryEvents> {
  VoidFunctionCallback OnChanged;
  TFunctionCallback<const std::vector<PROTO_VEHICLE_FACTORY::TSALVAGE>&> OnFound;  // before OnChanged
};
