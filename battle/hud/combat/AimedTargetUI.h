#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/ScreenFollower.h"

#include <array>

// Four corners that pulse around the enemy that the player aims at and can hit.
class AimedTargetUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  engine::Vec2 HalfSize() const;  // of the target on the screen, units

  Ref<engine::Node> mBox;
  Ref<ScreenFollower> mFollower;
  Ref<engine::Panel> mPanel;
  std::array<Ref<engine::Node>, 4> mCorners;
  Ref<VehicleBase> mTarget;
  float mAlpha = 0;
};
