#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"

// Where silver and materials come from: a card for each place.
class SilverUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ReloadDatas() override;

private:
  class SupplyItem;
  CellList<SupplyItem> mItems;
};
