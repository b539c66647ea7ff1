/*
 * Fills the table that maps a vehicle type to the function that makes it, and registers one
 * component with the engine.
 */
#include "battle/vehicle/Register.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/RaziVehicle.h"
#include "battle/visual/VehicleBattleCurve.h"

void RegisterVehicles() {
  using enum EVehicleType;
  // One class serves all these types; code that differs asks GetVehicleType().
  for (const EVehicleType type : {Vehicle_Razi, Vehicle_Helicopter, Vehicle_Vavova, Vehicle_GunTurret,
                                  Vehicle_MachineGunTurret, Vehicle_Roadblock, Vehicle_EscortCar, Vehicle_Artillery,
                                  Vehicle_Blockhouse})
    VehicleClasses::Ins().make[type] = [](const NewVehicle& made) { return std::make_shared<RaziVehicle>(made); };
  engine::RegisterComponent<VehicleBattleCurve>();
}
