#pragma once

#include "economy/draws/DrawOdds.h"
#include "widgets/items/ItemDialogUILogic.h"

#include <algorithm>

// Uses an item from the bag, or opens it if it is a box.
class UseItemUILogic : public ItemDialogUILogic {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnClickFunctionButton() override { Use(Picked()); }
  void OnClickFOneKeyButton() override;
  std::uint32_t Most() const override { return std::max(Openable(), 1u); }
  void OnClickPreviewButton();
  void Use(std::uint32_t count);
  void UseAll(std::uint32_t agreed);
  std::uint32_t Openable() const;  // how many boxes can be opened with the player's keys
  bool CheckItemIsExist() const;   // whether there are enough keys; if not, tells the player which one is missing

  std::shared_ptr<OddsButton> mOdds;
};
