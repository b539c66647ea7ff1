#pragma once

#include "battle/hud/HudPanel.h"

// Warns the player when an enemy sees them, and shows an eye as long as that lasts.
class SpottedUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  Ref<engine::Node> mFoundNoticeObj, mWords;
  float mWordsTime = 0;                         // s for which the words are still shown
  bool mSpotted = false, mAlarmPlayed = false;  // the alarm, once a battle
  float mCheckTime = 0;                         // s until the next check
};
