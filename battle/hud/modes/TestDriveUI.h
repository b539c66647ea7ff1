#pragma once

#include "battle/hud/HudPanel.h"

// The test drive's buttons: another target, and the way home.
class TestDriveUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  void OnCreatTargetVehicle(Ref<engine::Node>);

  Ref<engine::Sprite> mCreatTargetCD;
  float mCreateCDTime = 0;  // s until it may ask again
};
