/*
 * Handles a hit in two independent parts: it records the time and the id of an enemy hitter on any
 * vehicle, then shakes the camera if that vehicle has its focus.
 */
#include "battle/vehicle/HitReaction.h"

#include "battle/vehicle/VehicleBase.h"
#include "core/app/GameManager.h"
#include "scene/camera/CameraFallow.h"
#include "scene/effects/CameraBattleEffect.h"
#include "tables/rows_equip.h"
#include "tables/store.h"

#include <algorithm>

void OnBeHitted(VehicleBase& vehicle, const Ref<VehicleBase>& Hitter, std::int64_t HitterEquipID,
                std::uint32_t ServerAddShakeValue) {
  constexpr float kUnknownShake = 0.001f, kLeast = 0.0001f, kMost = 0.5f;  // metres
  if (Hitter && !vehicle.IsTeam(*Hitter)) {
    vehicle.LastBeAttackTime = GameManager::RealtimeSinceStartup();
    vehicle.LastRemoteAttackId = Hitter->GetVehicleID();
  }
  if ((Hitter && Hitter->IsTeam()) || !vehicle.IsCameraFocused()) return;
  const auto* equip = GetMetaData<StdEquip>(HitterEquipID);
  // For an unknown weapon and a server value of 5000, this is 0.05 + 0.001 = 0.051. A sum above
  // 0.5 is cut below.
  const float shake = float(ServerAddShakeValue) / 100000 + (equip ? equip->hitted_shake : kUnknownShake);
  CameraFallow::EnableShakeEffect(std::clamp(shake, kLeast, kMost), 0);
  if (equip && equip->show_break_screen) CameraBattleEffect::ShowBrokenRandom();
}
