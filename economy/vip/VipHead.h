#pragma once

#include "ui/LooseCell.h"

// How far the player has come on the way to the next VIP level: a `VipHead` in the layout.
class VipHead : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void Refresh();
};
