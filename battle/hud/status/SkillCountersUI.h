#pragma once

#include "battle/hud/HudPanel.h"

#include <array>

// How many more hits are needed for a skill, for the vehicle that the player drives or watches.
class SkillCountersUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>& vehicle) override { mVehicle = vehicle; }

private:
  struct Item {
    Ref<engine::Node> object;
    Ref<engine::Label> name, value, most;
  };
  Ref<VehicleBase> mVehicle;
  std::array<Item, 3> mItems;
};
