#pragma once

#include "battle/hud/HudPanel.h"

// Hull, turret and view from above, while the player looks through the scope. Up is north, as on the map.
class VehicleStateUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>& vehicle) override;

private:
  Ref<engine::Node> mOffset, mVehicleBody, mVehicleHead, mVehicleView;
};
