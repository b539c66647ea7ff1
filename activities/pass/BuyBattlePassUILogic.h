#pragma once

#include "activities/pass/PassOffer.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/offers/Countdown.h"

// Offers of a pass: the honour track, with or without levels, and more levels for players who have it.
class BuyBattlePassUILogic : public PassScreen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool IsOutdated() const override { return mHonour && !mHadHonour && Pass().BattlePassHonorUnlock; }  // just bought

protected:
  BuyBattlePassUILogic(PassKind kind, bool honour) : PassScreen(kind), mHonour(honour) {}

private:
  const bool mHonour;  // true: sells the honour track; false: sells levels
  bool mHadHonour = false;
  CellList<PassOffer> mCards;
  std::shared_ptr<Countdown> mLeft;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
};

class BuyHonBattlePassUILogic : public BuyBattlePassUILogic {
public:
  BuyHonBattlePassUILogic() : BuyBattlePassUILogic(PassKind::Battle, true) {}
};
class BuyLevBattlePassUILogic : public BuyBattlePassUILogic {
public:
  BuyLevBattlePassUILogic() : BuyBattlePassUILogic(PassKind::Battle, false) {}
};
class CareerBuyHonBpUILogic : public BuyBattlePassUILogic {
public:
  CareerBuyHonBpUILogic() : BuyBattlePassUILogic(PassKind::Career, true) {}
};
class CareerBuyLevBpUILogic : public BuyBattlePassUILogic {
public:
  CareerBuyLevBpUILogic() : BuyBattlePassUILogic(PassKind::Career, false) {}
};
