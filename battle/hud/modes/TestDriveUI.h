#pragma once

#include "battle/hud/HudPanel.h"

// The test drive's buttons: another target, and the return to the lobby.
class TestDriveUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  void OnCreatTargetVehicle(Ref<engine::Node>);

  Ref<engine::Sprite> mCreatTargetCD;
  float mCreateCDTime = 0;  // s until another target can be requested
};
