#pragma once

#include "battle/vehicle/ActorProperty.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tables/enums.h"

#include <span>

struct StdVehicle;

// The values of a vehicle: the numbers of its table row, as upgrades and skills change them. Those that the battle's
// logic uses, and those that the server can change, are properties (ActorProperty.h); the rest is in the row.
class VehicleData {
public:
  VehicleData() = default;
  explicit VehicleData(const ::StdVehicle* row);  // without a row all is 0

  const ::StdVehicle* StdVehicle() const { return row_; }
  EVehicleType VehicleType() const;
  ActorProperty& GetProperty() { return property_; }
  const ActorProperty& GetProperty() const { return property_; }
  float operator[](ActPropDef def) const { return property_.GetActorPropertyF(def); }

  void SetMoveSpeed(float speed);        // thousandths; a vehicle that is faster comes down to it
  void SetFireLightTime(float time);     // ms
  bool IsNeedSyncFireLightTime = false;  // it has changed

  // Takes the properties that concern the vehicle itself.
  void UpdateServerProps(std::span<const PROTO_ARENA_LOGIC::TProp> props);

  float HelicopterHeight = 0;  // metres

private:
  const ::StdVehicle* row_ = nullptr;
  ActorProperty property_;
};
