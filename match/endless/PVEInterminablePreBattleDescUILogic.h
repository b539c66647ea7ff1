#pragma once

#include "battle/hud/modes/MissionBriefing.h"

// Before a battle of the endless mode: who calls for help, and what awaits the players.
class PVEInterminablePreBattleDescUILogic final : public MissionBriefing {
public:
  PVEInterminablePreBattleDescUILogic() : MissionBriefing(2, 2) {}
  static bool Introduce();

  void ShowUI(const Param& param) override;

private:
  Words Mission() const override;
};
