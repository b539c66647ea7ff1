#pragma once

#include "garage/paint/screens/PaintItemUI.h"
#include "ui/lists/CellList.h"

#include <vector>

// Announces new and discounted paints, over the paint shop, unless the player has hidden it for today.
class PaintNewGoodsUI : public Screen {
public:
  static bool IsCanDisplayUI() { return IsToDayShow() && IsHavenewGoods(); }
  static bool IsToDayShow();
  static bool IsHavenewGoods();  // whether the player lacks any of them, and hasn't seen it here
  static void GetGoods(std::vector<const StdPaint*>& newGoods, std::vector<const StdPaint*>& discountGoods);

  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnClickOKButton();

  CellList<PaintItemUI> mNewGoods, mDiscountGoods;
};
