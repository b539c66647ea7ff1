#pragma once

#include "match/FightBar.h"
#include "ui/Screen.h"

class PVEInterminableRewardUILogic;

// The way into the endless mode: its story, how far the player has come, and what the waves bring.
class PVEInterminableMainUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void OnClickCloseButton();

  Ref<PVEInterminableRewardUILogic> mRewardUILogic;
  Ref<FightBar> mFight;
};
