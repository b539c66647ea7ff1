#pragma once

#include "economy/giftbags/TimedBagDatas.h"
#include "widgets/offers/GoodsView.h"

Goods GoodsOf(const TimedBag& bag);

// A timed bag in any layout that a `GoodsView` fills, with its price and the time that is left. It sells the bag.
class BagView : public GoodsView {
public:
  using GoodsView::GoodsView;
  void LoadUI() override;
  void ShowBag(const TimedBag& bag);

private:
  std::uint32_t mId = 0;
};
