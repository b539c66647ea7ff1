/*
 * Picks one of two engine loops, driving or idling, and sets the pitch of both from a smoothed
 * engine speed. The constructor creates the sources from the vehicle's row; without a row they
 * stay null. Update first decides whether the vehicle is to be heard, and otherwise stops both.
 */
#include "battle/visual/EngineSound.h"

#include "battle/sound/SoundManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/setting/GameSetting.h"
#include "scene/camera/CameraView.h"
#include "tables/rows_vehicle.h"

#include <algorithm>
#include <cmath>

EngineSound::EngineSound(const VehicleBase& vehicle, const Ref<engine::Node>& model) : vehicle_(&vehicle) {
  const ::StdVehicle* row = vehicle.Data().StdVehicle();
  if (!row) return;
  moves_ = SoundManager::CreateAudioSource(row->move_sound, true, 0, model);
  idles_ = SoundManager::CreateAudioSource(row->idle_sound, true, 0, model);
}

void EngineSound::Update(float DeltaTime, bool mayMove) {
  constexpr float kWait = 0.25f, kNear = 50;  // s, metres
  if (!vehicle_) return;
  // The map's view sets the clock back to 0, so the engine stays silent there and for 0.25 s
  // afterwards.
  heard_ = CameraView::Ins().bTopview ? 0 : heard_ + DeltaTime;
  const bool focused = vehicle_->IsCameraFocused();
  const bool near = GameSetting::Quality() != EQuality_Low && vehicle_->IsRenderable(true) &&
                    vehicle_->GetVehicleCameraDistance() < kNear;
  if (heard_ < kWait || vehicle_->IsDie() || !(focused || near)) return Stop();
  const bool turns = mayMove && vehicle_->IsRotating(), moves = turns || (mayMove && vehicle_->IsMoving());
  // Turning on the spot counts as at least 0.3, so that the engine is heard working although the
  // vehicle gets nowhere.
  const float speed = moves ? std::abs(vehicle_->GetSimulateMoveAccSpeed()) : 0, turning = turns ? 0.3f : 0;
  turns_ = engine::Lerp(turns_, std::min(1.f, std::max(speed, turning)), engine::Clamp01(DeltaTime * 3));
  // so that vehicles of one type don't sound exactly alike
  const float own = 0.97f + 0.02f * float(vehicle_->GetVehicleID() % 4);
  // A helicopter's pitch hardly changes: 0.95 to 1.05 in flight, against 0.72 to 1.15 for other
  // vehicles.
  const bool steady = vehicle_->IsHelicopter();
  if (moves_) moves_->pitch = own * engine::Lerp(steady ? 0.95f : 0.72f, steady ? 1.05f : 1.15f, turns_);
  if (idles_) idles_->pitch = own * engine::Lerp(1, steady ? 1 : 1.3f, turns_);
  SoundManager::PlaySound(moves ? moves_ : idles_, focused ? 0.5f : 0.25f, true);
  SoundManager::StopSound(moves ? idles_ : moves_, true);
}

void EngineSound::Stop() {
  for (const auto& sound : {moves_, idles_}) SoundManager::StopSound(sound, false);
}
