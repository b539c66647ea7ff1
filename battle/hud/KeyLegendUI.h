#pragma once

#include "battle/hud/HudPanel.h"
#include "core/setting/Setting.h"

// What the keys do: during the first battles, until the player has had some time to try them. Who plays with his
// fingers has no use for it.
class KeyLegendUI final : public HudPanel {
public:
  static constexpr Setting<int> BattlesPlayed{"PrefsType_BattlesPlayed", 0, "battles that began on this device"};

  void Bind() override;
  void Update(float seconds) override;

private:
  float mShownTime = 0;  // s, since the fight began
  Ref<engine::Node> mKeys, mDrive, mTurn, mSlide;
};
