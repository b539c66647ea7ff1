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
  static constexpr std::size_t kParts = 6;  // number of parts of a vehicle

  std::vector<Factory> mFactoryInfoList;         // in display order
  std::uint32_t mCurrentFactoryId = 0;           // the selected factory
  std::uint32_t mCurrentSalvage_count_free = 0;  // remaining free searches

  void TakeList(const PROTO_VEHICLE_FACTORY::TSM_VEHICLEFACTORY& list);
  void Update(const Factory& factory);
  const Factory* GetCurrentFactoryInfo() const;  // null if the player's rank unlocks no factory
  const StdFactory* Row() const;                 // row of the selected factory

  static const StdFactory* FactoryOf(std::int64_t vehicle);     // null: no factory builds it
  static const StdFactory* FactoryOfPieces(std::int64_t item);  // null: no vehicle is made of them
  static bool IsTooEarly(const StdVehicle& vehicle);  // a factory builds it, but only a higher rank unlocks that one
  void SelectFactory(const StdFactory* row);          // if it isn't null, and the player's rank has unlocked it

  static bool IsWorking(const Factory& factory) { return factory.order_status == 1; }  // on an order
  static const StdVehicle* VehicleOf(const StdFactory* row);  // the vehicle that the factory builds
  static bool HasAllPieces(const StdFactory& row);            // the player can exchange them for this vehicle

  int GetOrderCount() const;  // remaining orders of today
  int GetFreeCount() const;   // free searches that lead to a vehicle that the player doesn't own
  // For red dots: a factory has a complete vehicle or order, or takes a free search; and how many of both there are.
  bool Waits(const Factory& factory) const;
  int CountWaiting() const;

  const StdFactoryParts* GetPartsInfo(std::uint32_t place) const;  // place: 1 to 6, of the selected factory's vehicle
  Items GetReward(std::size_t parts) const;  // reward of an order that ends with this number of parts
  Items GetConsume() const;                  // price of the next search
};

struct VehicleFactoryEvents : RunDatas<VehicleFactoryEvents> {
  VoidFunctionCallback OnChanged;
  TFunctionCallback<const std::vector<PROTO_VEHICLE_FACTORY::TSALVAGE>&> OnFound;  // called before OnChanged
};
