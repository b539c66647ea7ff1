/*
 * Declares a popup that doesn't hide the screen before it and fills its item list anew on every
 * ReloadDatas.
 */
#pragma once

#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"

// The best rewards of the season's pass.
class BattlePassAdUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class AdvertItem;
  CellList<AdvertItem> mItems;
};
