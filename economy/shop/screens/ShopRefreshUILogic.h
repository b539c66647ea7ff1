#pragma once

#include "economy/shop/screens/ShopCommonUILogic.h"
#include "ui/AnswerWait.h"

// The shop of surplus: a selection of goods that changes by itself, or when the player asks for others.
class ShopRefreshUILogic : public ShopCommonUILogic {
public:
  void LoadResource() override;
  void ReloadDatas() override;

protected:
  std::vector<ShopUI::GoodsOffer> Offers() const override;
  void EverySecond() override;

private:
  void OnClickRefreshButton();
  mutable std::vector<StdShopCommonItem> mRows;  // of the goods that are shown, in the form that goods have
  AnswerWait mRefreshing;
};
