/*
 * Connects the battle to the rest of the program: it fills the table from vehicle type to class,
 * registers components with the engine and sets two hooks in Services. It must run before the
 * first vehicle is made, as the table starts without these entries.
 */
#include "battle/arena/Register.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/nodegraph/SpawnPoint.h"
#include "battle/vehicle/ArtilleryVehicle.h"
#include "battle/vehicle/HelicopterVehicle.h"
#include "battle/visual/VehicleBattleCurve.h"
#include "core/Services.h"

void RegisterVehicles() {
  using enum ::EVehicleType;
  auto& classes = VehicleClasses::Ins().make;
  // These seven types share one class. Entries are assigned by key, so registering again replaces
  // them instead of adding more.
  for (const ::EVehicleType type : {Vehicle_Razi, Vehicle_Vavova, Vehicle_GunTurret, Vehicle_MachineGunTurret,
                                    Vehicle_Roadblock, Vehicle_EscortCar, Vehicle_Blockhouse})
    classes[type] = [](const NewVehicle& made) { return std::make_shared<RaziVehicle>(made); };
  classes[Vehicle_Artillery] = [](const NewVehicle& made) { return std::make_shared<ArtilleryVehicle>(made); };
  classes[Vehicle_Helicopter] = [](const NewVehicle& made) { return std::make_shared<HelicopterVehicle>(made); };
  engine::RegisterComponent<VehicleBattleCurve>();
  engine::RegisterComponent<SpawnPoint>();
  // Plain function pointers, so users of Services can call them without including the battle's
  // headers.
  Services::Ins().InRaceBattle = &GameArenaManager::IsPveRaceMode;
  Services::Ins().ShowBattleControls = &GameArenaManager::ShowArenaCanvas;
}
