#pragma once

#include "widgets/items/ItemDialogUILogic.h"

// Sells an item from the bag.
class SellItemUILogic : public ItemDialogUILogic {
public:
  void ReloadDatas() override;

private:
  void OnClickFunctionButton() override { Sell(Picked()); }
  void OnClickFOneKeyButton() override;
  void Sell(std::uint32_t count);
  void SellAll(std::uint32_t agreed);
};

// The same, for items with other options besides selling.
class CompoundToSellSubLogic : public SellItemUILogic {};
