#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/ScreenFollower.h"

#include <vector>

// A light above the position from which an invisible enemy fires.
class FireLightsUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  struct Light {
    Ref<engine::Node> object;
    Ref<ScreenFollower> follower;
    Ref<VehicleBase> vehicle;
    double ends = 0;  // Clock::Now(); 0: it isn't shown
  };
  void OnFired(Ref<VehicleBase> vehicle);
  std::vector<Light> mLights;
};
