#pragma once

#include "activities/pass/BattlePassUILogic.h"
#include "widgets/currency/PlayerCurrencyUI.h"

// Both passes of the season, one at a time. It is shown with a PassKind; the career has its tab from its rank on.
class BattlePassMainUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }  // the pass has a stage of its own

private:
  void Choose(PassKind kind);
  void GoToBattlePass() { Choose(PassKind::Battle); }
  void GoToCareer() { Choose(PassKind::Career); }

  PassKind mKind = PassKind::Battle;
  Ref<BattlePassUILogic> mBattlePassUILogic;
  Ref<CareerBpUILogic> mCareerBpUILogic;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
};
