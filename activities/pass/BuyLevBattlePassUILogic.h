/*
 * Declares the level shop once for both passes: the kind given to the constructor decides which
 * state and look the shared code reads.
 */
#pragma once

#include "activities/pass/PassOffer.h"
#include "widgets/currency/PlayerCurrencyUI.h"

// Sells more levels of a pass, once the player has its honour.
class BuyLevBattlePassUILogic : public PassScreen {
public:
  BuyLevBattlePassUILogic() : BuyLevBattlePassUILogic(PassKind::Battle) {}
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

protected:
  // Protected, so that a derived class can name another pass while outside code gets the default
  // one.
  explicit BuyLevBattlePassUILogic(PassKind kind) : PassScreen(kind) {}

private:
  void OnHelpBattlePassHelp() { Look().openHelp(); }
  CellList<PassOffer> mCards;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
};

class CareerBuyLevBpUILogic : public BuyLevBattlePassUILogic {
public:
  CareerBuyLevBpUILogic() : BuyLevBattlePassUILogic(PassKind::Career) {}
};
