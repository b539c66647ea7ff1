#pragma once

#include "state/economy/giftbags/TimedBagDatas.h"
#include "widgets/offers/GoodsView.h"

Goods GoodsOf(const TimedBag& bag);

// A timed gift bag in any layout that a `GoodsView` fills, with its price and remaining time. It also sells the bag.
class BagView : public GoodsView {
public:
  using GoodsView::GoodsView;
  void LoadUI() override;
  void ShowBag(const TimedBag& bag);

private:
  std::uint32_t mId = 0;
};
