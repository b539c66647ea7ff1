#include "battle/weapons/strikes/Spotter.h"

#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/app/GameManager.h"
#include "core/state/RunDatas.h"
#include "core/util/Geometry.h"

#include <map>

namespace {

// Shared by all drones, or each one would hide the vehicles that another one has spotted.
struct Lit : RunDatas<Lit> {
  std::map<std::pair<bool, int>, double> until;  // by kind of drone and vehicle; s
};

}  // namespace

void Spotter::Look(const VehicleBase& owner, engine::Vec3 place, float radius, float DeltaTime) {
  constexpr float kInterval = 0.2f, kKept = 0.35f;  // s
  const Battlefield* arena = Battlefield::Now();
  if (!arena || (mWaits -= DeltaTime) >= 0) return;
  mWaits = kInterval;
  const double now = GameManager::RealtimeSinceStartup();
  for (const auto& [id, vehicle] : arena->GetAllVehicles()) {
    if (vehicle->IsDie() || vehicle->IsTeam(owner)) continue;
    double& until = Lit::Ins().until[{mLight == &VehicleStatus::UAVLight, id}];
    if (GameUtil::DistanceWithoutY(vehicle->GetPosition(), place) <
        radius - vehicle->Data()[ActPropDef::ViewHideDistance])
      until = now + kKept;
    (*vehicle).*mLight = until > now;
  }
}

void Spotter::End() {
  Lit::Ins().until.clear();
  if (const Battlefield* arena = Battlefield::Now())
    for (const auto& [id, vehicle] : arena->GetAllVehicles()) (*vehicle).*mLight = false;
}
