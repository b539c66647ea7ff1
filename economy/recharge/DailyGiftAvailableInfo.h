#pragma once

#include "rules/economy/Prices.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"

// What is in a gift, the larger the fewer items there are: the layout has "OneAvailable", "SecondAvailable" and
// "MoreAvailable", of which one is seen. A single item also gets its name and amount.
class DailyGiftAvailableInfo : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void RefreshAvailableInfo(const Items& items);

private:
  CellList<PublicRewardItem> mOne, mTwo, mMore;
};
