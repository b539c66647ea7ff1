#pragma once

#include "ui/LooseCell.h"

// The player's remaining play money, and when they get more: a `Purse` in the layout of any screen that sells for it.
//
//   std::shared_ptr<PurseView> mPurse;                  need("Purse", mPurse);
class PurseView : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;

private:
  void Refresh();
};
