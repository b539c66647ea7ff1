#pragma once

#include "match/FightBar.h"
#include "ui/Screen.h"
#include "widgets/items/PublicItemScrollViewControl.h"

#include <memory>

class PVEInterminableRewardUILogic;

// The start screen of endless mode: its story, the player's progress, and the rewards of the waves.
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
  std::unique_ptr<PublicItemScrollViewControl> mEach;  // what every battle brings
};
