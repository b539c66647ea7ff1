#pragma once

#include "economy/giftbags/MonthCardUILogic.h"

// The monthly membership: its benefits, its price, and today's gifts.
class SubscriptionUILogic final : public CardScreen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnClickGetBtn();

  CellList<Cell<>> mPrivileges;
  CellList<PublicItemUI> mDaily, mFirst;
  std::shared_ptr<PriceButton> mBuy;
  std::shared_ptr<ClaimButton> mGet;
};
