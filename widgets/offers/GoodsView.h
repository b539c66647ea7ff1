#pragma once

#include "widgets/items/PublicItemUI.h"
#include "widgets/offers/Countdown.h"
#include "widgets/offers/PriceButton.h"

#include <string>
#include <vector>

// Something that is offered: a bag, a pack, a card.
struct Goods {
  std::string name{}, text{};
  std::string picture{};            // its path
  Items items{};                    // the best first
  std::vector<std::string> tags{};  // "New"; the discount is reckoned from the price
  Price price{};
  std::string done{};      // "Bought": it has no price any more
  std::int64_t until = 0;  // Unix seconds; 0: always
  std::string left{};      // "2 left today"
};

// Fills the widgets that the layout contains: "Name", "Words", "Picture", "Items" with a `PublicItem`, "Tags" with a
// "TagLabel" in each, "Left", a `Countdown` by that name, and a `PriceButton` called "BuyButton". A screen shows one,
// or a list:
//
//   CellList<GoodsView> mGoods;                         need("GoodsGrid", mGoods);
//   mGoods.OnNew([this](GoodsView& cell) { cell.OnBuy = {this, &MineUILogic::Buy}; });
//   mGoods.Show(AllGoods(), &GoodsView::ShowGoods);
class GoodsView : public LooseCell<Goods> {
public:
  using LooseCell<Goods>::LooseCell;
  void LoadUI() override;
  void ShowGoods(const Goods& goods);

  Callback<void(GoodsView&)> OnBuy;  // for in-game money and items: they have agreed, and can pay
  VoidFunctionCallback OnEnd;        // its time is up

  PriceButton* Buy() const { return mBuy.get(); }  // null when the layout has none

private:
  std::shared_ptr<PriceButton> mBuy;
  std::shared_ptr<Countdown> mCountdown;
  CellList<PublicItemUI> mItems;
  CellList<LooseCell<>> mTags;
  bool mHasLeft = true;
};
