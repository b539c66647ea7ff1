#pragma once

#include "battle/hud/modes/MissionBriefing.h"

// The briefing before a battle of endless mode.
class PVEInterminablePreBattleDescUILogic final : public MissionBriefing {
public:
  PVEInterminablePreBattleDescUILogic() : MissionBriefing(2, 2) {}
  static bool Introduce();

  void ShowUI(const Param& param) override;

private:
  Words Mission() const override;
};
