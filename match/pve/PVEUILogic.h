#pragma once

#include "match/FightBar.h"
#include "ui/Screen.h"
#include "ui/tabs/CommonTabUILogic.h"
#include "widgets/offers/PVEBattleSellUILogic.h"
#include "widgets/rewards/PveRewards.h"

#include <cstdint>
#include <memory>

// The start screen of a convoy or defence mission: description, difficulty, and the rewards of a victory. Its parameter
// is the mode's number.
class PVEUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void OnSelectDiff(std::shared_ptr<CommonTabData> tab);
  void OnShowPveDesc();
  void OnPveBuyRead();
  void ShowCurPVEFightReadyInfo();
  void OnClickCloseButton();

  std::uint32_t pveModeid_ = 4;
  int curDiffType_ = 1;  // PVEDifficultType
  CommonTabUILogic difficulties_;
  std::shared_ptr<PveRewards> rewards_;
  Ref<FightBar> fight_;
  Ref<PVEBattleSellUILogic> pveBSUI_;
};
