#pragma once

#include "ui/LooseCell.h"
#include "widgets/items/StarManager.h"

struct StdItem;

namespace ShopUI {

// A rare result of a draw, in large. It closes after 3 s, or with a tap.
class BigImgPanelUI : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void ShowUI(const StdItem& item, VoidFunctionCallback closed);
  void CloseUI();   // closes and runs the callback
  void CancelUI();  // closes without running the callback
  void Step(float seconds);

private:
  StarManager stars_;
  float bigImgTime_ = 0;
  VoidFunctionCallback onCloseCallback_;
};

}  // namespace ShopUI
