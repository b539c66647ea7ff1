#pragma once

#include "battle/hud/HudPanel.h"
#include "battle/hud/parts/TargetBar.h"

// The buildings of the base battle on both sides, with their hit points.
class BattleBasesUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;

private:
  TargetBar mOwn, mEnemy;
};
