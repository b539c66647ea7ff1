#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/vehicle/BattleEvents.h"

// A banner for special kills of the player: the battle's first, and several in a row.
class BattleKillEffectUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  void OnStreak(const BattleEvents::Streak& streak);
  static bool Concerns(const struct StdTitlemodule& row,
                       const VehicleBase& killer);  // whether the player sees the banner
  Ref<engine::Node> mUIRoot;
  float mPlayTotalTime = 0;  // s that it is still shown
};
