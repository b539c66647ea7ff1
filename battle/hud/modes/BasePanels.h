#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/TargetBar.h"

// The buildings of the base battle: the own side's and the enemy's, with what is left of them.
class BattleBasesUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  TargetBar mOwn, mEnemy;
};
