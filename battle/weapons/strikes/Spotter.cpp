#include "battle/weapons/strikes/Spotter.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/util/Geometry.h"

void Spotter::Look(const VehicleBase& owner, engine::Vec3 place, float radius, float DeltaTime) {
  constexpr float kInterval = 0.2f;  // s
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (!arena || (mWaits -= DeltaTime) >= 0) return;
  mWaits = kInterval;
  for (const auto& [id, vehicle] : arena->GetAllVehicles())
    if (!vehicle->IsDie() && !vehicle->IsTeam(owner))
      (*vehicle).*mLight = GameUtil::DistanceWithoutY(vehicle->GetPosition(), place) <
                           radius - vehicle->Data()[ActPropDef::ViewHideDistance];
}

void Spotter::End() {
  if (const GameArenaManager* arena = GameArenaManager::Manager())
    for (const auto& [id, vehicle] : arena->GetAllVehicles()) (*vehicle).*mLight = false;
}
