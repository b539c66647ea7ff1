#pragma once

#include "activities/pass/BattlePassUILogic.h"
#include "widgets/currency/PlayerCurrencyUI.h"

// Both passes of the season, one at a time. The parameter is a PassKind. The career pass has a tab once the player's
// rank unlocks it.
class BattlePassMainUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }  // the pass shows its own stage

private:
  void Choose(PassKind kind);
  void GoToBattlePass() { Choose(PassKind::Battle); }
  void GoToCareer() { Choose(PassKind::Career); }

  PassKind mKind = PassKind::Battle;
  Ref<BattlePassUILogic> mBattlePassUILogic;
  Ref<CareerBpUILogic> mCareerBpUILogic;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
};
