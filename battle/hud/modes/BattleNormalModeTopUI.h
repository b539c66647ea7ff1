#pragma once

#include "battle/hud/HudPanel.h"

#include <map>
#include <vector>

// Two sides fight: an icon for each vehicle, grey once it is destroyed, and the kills of both, or their shares of the
// flag in the middle. A layout may leave out the enemies, when they come in waves.
class BattleNormalModeTopUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>& vehicle) override;

private:
  void UpdateVehicleStates();
  void UpdateGameScores();

  std::vector<Ref<engine::Node>> mTeam, mEnemies;  // the icon from which each line is made
  Ref<engine::Label> mTeamKillCountText, mEnemyKillCountText;
  std::map<int, Ref<engine::Sprite>> mVehicleStates;  // by vehicle
};
