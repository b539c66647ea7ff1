#pragma once

#include "battle/hud/HudPanel.h"

#include <string>

std::string MeleePlaceText(int place);  // "3rd"

// For battles without teams: the player's place among all, and their points. Spectators see those of whom they watch.
class BattleMeleeModeTopUI final : public HudPanel {
public:
  void Bind() override;
  void Update(float seconds) override;
  void Follow(const Ref<VehicleBase>&) override { SyncMeleeScore(); }

private:
  void SyncMeleeScore();
};
