#pragma once

#include "economy/recharge/WalletView.h"
#include "state/economy/recharge/FirstRechargeDataManager.h"
#include "ui/Screen.h"
#include "widgets/offers/ClaimButton.h"
#include "widgets/offers/NotToday.h"
#include "widgets/offers/PriceButton.h"

// Base of the screens that reward a payment on several days: shows the offer and its price.
class FirstRechargeScreen : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;

protected:
  using Offer = FirstRechargeDataManager::Offer;
  using Award = FirstRechargeDataManager::Award;
  FirstRechargeType Type() const { return CurrentRechargeParam.Type; }
  void ShowOffer(const Offer& offer);  // shows the offer's texts, and its price until it is bought
  static std::string DayName(int day);
  static Claim ClaimOf(Award state) {
    return state == Award::Now ? Claim::Now : state == Award::Taken ? Claim::Taken : Claim::NotYet;
  }

  FirstRechargeParam CurrentRechargeParam;

private:
  std::shared_ptr<PriceButton> mBuy;
  std::shared_ptr<WalletView> mWallet;
  std::shared_ptr<NotToday> mNotToday;
};
