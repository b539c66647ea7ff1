#pragma once

#include "battle/hud/HudPanel.h"

// For battles without teams: the player's place among all, and their points.
class BattleMeleeModeTopUI final : public HudPanel {
public:
  void Bind() override;

private:
  void SyncMeleeScore();
};
