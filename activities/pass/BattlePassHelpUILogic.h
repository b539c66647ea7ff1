/*
 * Declares one help popup for both passes. The PassKind given to the constructor decides which
 * texts and how many pages Look() supplies, so a subclass only has to name its kind.
 */
#pragma once

#include "activities/pass/PassScreen.h"
#include "widgets/offers/PageTurner.h"

// Explains a pass, in a few pictures.
class BattlePassHelpUILogic : public PassScreen {
public:
  BattlePassHelpUILogic() : BattlePassHelpUILogic(PassKind::Battle) {}
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  // Names no page, unlike ShowUI, which asks for page 0.
  void ReloadDatas() override { mPages->Show(Look().helpPages); }

protected:
  explicit BattlePassHelpUILogic(PassKind kind) : PassScreen(kind) {}

private:
  void SetShow(int page);
  std::shared_ptr<PageTurner> mPages;
};

class CareerBpHelpUILogic : public BattlePassHelpUILogic {
public:
  CareerBpHelpUILogic() : BattlePassHelpUILogic(PassKind::Career) {}
};
