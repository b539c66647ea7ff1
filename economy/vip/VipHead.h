#pragma once

#include "ui/LooseCell.h"

// The player's VIP level and the progress to the next one: a `VipHead` in the layout.
class VipHead : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void Refresh();
};
