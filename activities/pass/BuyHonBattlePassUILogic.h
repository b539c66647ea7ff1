/*
 * Declares the honour shop once for both passes: the kind given to the constructor decides which
 * state and look the shared code reads.
 */
#pragma once

#include "activities/pass/PassOffer.h"
#include "widgets/currency/PlayerCurrencyUI.h"

// Sells honour for a pass, alone or with some levels.
class BuyHonBattlePassUILogic : public PassScreen {
public:
  BuyHonBattlePassUILogic() : BuyHonBattlePassUILogic(PassKind::Battle) {}
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

protected:
  explicit BuyHonBattlePassUILogic(PassKind kind) : PassScreen(kind) {}

private:
  void OnHelpBattlePassHelp() { Look().openHelp(); }
  // Honour state when the screen was shown; ReloadDatas compares it with the current one to notice
  // a purchase.
  bool mHadHonour = false;
  CellList<PassOffer> mCards;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
};

class CareerBuyHonBpUILogic : public BuyHonBattlePassUILogic {
public:
  CareerBuyHonBpUILogic() : BuyHonBattlePassUILogic(PassKind::Career) {}
};
