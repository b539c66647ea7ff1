#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/DirectionArrow.h"

// Warns the player of a missile that follows them, and shows its direction.
class MissileWarningUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  Ref<engine::Node> mMissileNoticeObj;
  DirectionArrow mArrow;
};
