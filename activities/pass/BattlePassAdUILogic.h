#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"

// What the season's pass has that nothing else brings.
class BattlePassAdUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ReloadDatas() override;

private:
  class AdvertItem;
  CellList<AdvertItem> mItems;
};
