#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"

// Lists the sources of silver and materials, one card per source.
class SilverUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ReloadDatas() override;
  void EverySecond() override { mItems.Refresh(); }  // at midnight, for example, all of them have something new

private:
  class SupplyItem;
  CellList<SupplyItem> mItems;
};
