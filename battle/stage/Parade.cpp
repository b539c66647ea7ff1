#include "battle/stage/Parade.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

using engine::Vec3;

void ShowParade(GameArenaManager& arena, VehicleBase& first) {
  constexpr int kColumns = 7, kFirstID = 20000;
  constexpr float kApart = 9, kAhead = 14;  // metres
  const engine::Quat heading = engine::AngleAxis(first.GetAngle(), engine::kUp);
  int index = 0;
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>()) {
    const float side = float(index % kColumns) - float(kColumns - 1) / 2, ahead = float(index / kColumns);
    const Vec3 place = first.GetPosition() + heading * Vec3{side * kApart, 0, kAhead + ahead * kApart * 1.3f};
    const float turned = first.GetAngle() + 155;  // they show their front and a side
    arena.CreateRemoteVehicle({.ArenaCamp = first.ArenaCamp + 1,
                               .VehicleID = kFirstID + index++,
                               .Name = row.res_id,
                               .StdVehicleID = row.id,
                               .ResFinishedCallback = [&row, place, turned](Ref<VehicleBase> vehicle) {
                                 if (!vehicle) return;
                                 vehicle->SetMaxHp(int(row.max_hp));
                                 vehicle->SetHp(int(row.max_hp));
                                 vehicle->SetLogicPosition({place.x, vehicle->GetVehicleTerrainHeight(place), place.z});
                                 vehicle->SetLogicAngle(turned);
                                 vehicle->SetInitFireAngle(turned);
                                 vehicle->SynVheicleStateImmediate(0);
                               }});
  }
}
