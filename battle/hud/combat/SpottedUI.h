#pragma once

#include "battle/hud/HudPanel.h"

// Warns the player while an enemy sees them.
class SpottedUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  Ref<engine::Node> mFoundNoticeObj;
  bool mSpotted = false, mAlarmPlayed = false;  // the alarm, once a battle
  float mCheckTime = 0;                         // s until the next check
};
