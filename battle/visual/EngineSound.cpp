#include "battle/visual/EngineSound.h"

#include "battle/vehicle/VehicleBase.h"
#include "core/setting/GameSetting.h"
#include "io/sound/SoundManager.h"
#include "scene/camera/CameraView.h"
#include "tables/rows_vehicle.h"

EngineSound::EngineSound(const VehicleBase& vehicle, const Ref<engine::Node>& model) : vehicle_(&vehicle) {
  const ::StdVehicle* row = vehicle.Data().StdVehicle();
  if (!row) return;
  moves_ = SoundManager::CreateAudioSource(row->move_sound, true, 0, model);
  idles_ = SoundManager::CreateAudioSource(row->idle_sound, true, 0, model);
}

void EngineSound::Update(float DeltaTime) {
  constexpr float kWait = 0.25f, kNear = 50;  // s, metres
  if (!vehicle_) return;
  heard_ = CameraView::Ins().bTopview ? 0 : heard_ + DeltaTime;
  const bool focused = vehicle_->IsCameraFocused();
  const bool near = GameSetting::Quality() != EQuality_Low && vehicle_->IsRenderable(true) &&
                    vehicle_->GetVehicleCameraDistance() < kNear;
  if (heard_ < kWait || vehicle_->IsDie() || !(focused || near)) return Stop();
  const bool moves = vehicle_->IsMoving() || vehicle_->IsRotating();
  SoundManager::PlaySound(moves ? moves_ : idles_, focused ? 0.5f : 0.25f, true);
  SoundManager::StopSound(moves ? idles_ : moves_, true);
}

void EngineSound::Stop() {
  for (const auto& sound : {moves_, idles_}) SoundManager::StopSound(sound, false);
}
