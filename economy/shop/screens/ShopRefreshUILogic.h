#pragma once

#include "economy/shop/screens/ShopCommonUILogic.h"
#include "net/wait/AnswerWait.h"
#include "tables/rows_shop.h"

#include <utility>

// The shop of surplus goods: a selection that is refreshed automatically, or when the player pays for a refresh.
class ShopRefreshUILogic : public ShopCommonUILogic {
public:
  void LoadResource() override;
  void ReloadDatas() override;

protected:
  std::vector<ShopUI::GoodsOffer> Offers() const override;
  void EverySecond() override;

private:
  void OnClickRefreshButton();
  mutable std::vector<StdShopCommonItem> mRows;  // the displayed goods, converted to rows of the base class
  AnswerWait mRefreshing;
  std::pair<std::uint32_t, std::uint32_t> mSelection;  // the displayed one: its end, and the refreshes left then
};
