#pragma once

#include "rules/economy/Prices.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"

// The content of a gift; the fewer items, the larger they are. The layout has "OneAvailable", "SecondAvailable" and
// "MoreAvailable", of which one is visible. A single item also gets its name and amount, and a weapon its type.
class DailyGiftAvailableInfo : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void RefreshAvailableInfo(const Items& items);

private:
  CellList<PublicRewardItem> mOne, mTwo, mMore;
};
