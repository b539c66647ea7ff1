/*
 * Decides whether the player is watching and moves the camera's target from vehicle to vehicle.
 * Watchable collects the candidates, Step finds the neighbour of the vehicle that is followed now,
 * and Watch makes the switch. No position is stored between calls, so each step builds the list
 * again.
 */
#include "battle/hud/ArenaWatch.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/HudModes.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "core/state/GlobalDatas.h"
#include "scene/camera/CameraFallow.h"

#include <algorithm>

namespace {

// Excludes buildings and the convoy's truck, which only drives.
bool Fights(const VehicleBase& vehicle) {
  const EVehicleType type = vehicle.GetVehicleType();
  return !vehicle.IsStaticVehicle() && type != EVehicleType::Vehicle_Blockhouse &&
         type != EVehicleType::Vehicle_EscortCar;
}

}  // namespace

bool ArenaWatch::IsWatching() {
  if (GlobalDatas::Datas().IsLookBattle) return true;
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  // A player who has no vehicle or whose vehicle still lives isn't watching, whatever the mode.
  if (!own || !own->IsDie()) return false;
  return HudMode::Current().WatchesAfterDeath() ||
         (GameArenaManager::IsPveBattleMode() && own->RelivePveRemainCount == 0);
}

std::vector<Ref<VehicleBase>> ArenaWatch::Watchable() {
  std::vector<Ref<VehicleBase>> all;
  const GameArenaManager* arena = GameArenaManager::Manager();
  const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr;
  if (!own) return all;
  for (const auto& [id, vehicle] : arena->GetAllVehicles())
    if (Fights(*vehicle) && (own->CanLookEnemy || own->IsTeam(*vehicle))) all.push_back(vehicle.get());
  // Spectators see a battle from the side of the vehicle that they watch, so that shouldn't change with every step.
  std::ranges::stable_partition(all, [&own](const Ref<VehicleBase>& one) { return own->IsTeam(*one); });
  return all;
}

void ArenaWatch::Watch(const Ref<VehicleBase>& vehicle) {
  VehicleLocalPlayer* player = VehicleLocalPlayer::LocalPlayer();
  if (!player || !vehicle || vehicle->IsDie()) return;
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (arena && CameraFallow::IsCameraFreeView()) arena->SetWatchView(EWatchViewMode::FallowView);
  player->SwitchCameraTarget(vehicle);
}

void ArenaWatch::Step(int way) {
  std::vector<Ref<VehicleBase>> all = Watchable();
  const Ref<VehicleBase> now = VehicleLocalPlayer::GetVehicle();
  // The followed vehicle stays in the list even as a wreck, because the step counts from its
  // place.
  std::erase_if(all, [&](const Ref<VehicleBase>& one) { return one->IsDie() && one != now; });
  const auto at = std::ranges::find(all, now);
  if (all.empty()) return;
  // Adding count keeps the remainder from being negative: with 3 vehicles, -1 from the first gives
  // (-1 + 3) % 3 = 2, the last. If the followed vehicle isn't in the list, the first one is taken.
  const std::ptrdiff_t count = std::ssize(all), index = at == all.end() ? 0 : at - all.begin() + way;
  Watch(all[std::size_t((index + count) % count)]);
}
