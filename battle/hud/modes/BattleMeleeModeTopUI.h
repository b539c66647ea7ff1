#pragma once

#include "battle/hud/HudPanel.h"

// Everybody fights for himself: the player's place among all, and his points.
class BattleMeleeModeTopUI final : public HudPanel {
public:
  void Bind() override;

private:
  void SyncMeleeScore();
};
