#pragma once

#include "engine/audio/source.h"

class VehicleBase;

// The engine of a vehicle: one loop while it drives, higher with its speed, and one while it stands. The vehicle that
// the camera follows is the loudest, others can only be heard from near.
class EngineSound {
public:
  EngineSound() = default;
  EngineSound(const VehicleBase& vehicle, const Ref<engine::Node>& model);
  void Update(float DeltaTime, bool mayMove = true);  // each frame; with `mayMove` false it idles, whatever its speed
  void Stop();                                        // at once

private:
  const VehicleBase* vehicle_ = nullptr;
  Ref<engine::AudioSource> moves_, idles_;
  float heard_ = 0;  // s since the model came, or since the map's view ended
  float turns_ = 0;  // how fast it turns over: 0 … 1
};
