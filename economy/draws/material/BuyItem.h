#pragma once

#include "economy/draws/DrawOdds.h"
#include "widgets/offers/DrawOffer.h"

struct StdShopLotteryDrop;

// A draw of materials with its price, and the progress to the best prize or the player's wish. A `BuyItem` in the
// layout, which can contain any of these: a "Picture" of the possible results, "SupplyLabel", "WishPanel",
// "ProgressText".
class BuyItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void Show(const StdShopLotteryDrop* row);  // null: hidden

  TFunctionCallback<const StdShopLotteryDrop*> OnSelect;  // a tap on the picture
  TFunctionCallback<const StdShopLotteryDrop*> OnWish;

private:
  void ShowProgress(const ShopLotteries::Offer& offer);
  std::shared_ptr<DrawOffer> mBuyButton;
  std::shared_ptr<OddsButton> mOdds;
  const StdShopLotteryDrop* mRow = nullptr;
};
