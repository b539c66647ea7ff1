#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/DirectionArrow.h"

// Tells the player that a missile flies after them, and from where it comes.
class MissileWarningUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  Ref<engine::Node> mMissileNoticeObj;
  DirectionArrow mArrow;
};
