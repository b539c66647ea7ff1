#pragma once

#include "economy/draws/PossiblePrize.h"
#include "ui/LooseCell.h"
#include "ui/lists/CellList.h"

namespace ShopUI {

// A group of a draw's possible results.
class ProviewItem : public LooseCell<> {
public:
  struct Group {
    std::string title;
    Items items;
  };
  using LooseCell<>::LooseCell;
  void LoadUI() override { need("MaterialsGrid", mProviewMaterialsItems); }
  void Show(const Group& group);

private:
  CellList<PossiblePrize> mProviewMaterialsItems;
};

// The possible results of a draw (StdPreview), over the draw's panel in the shop.
class ShopPreviewUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& preview) override;  // ID of the row of StdPreview
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  int mProviewID = 0;
  CellList<ProviewItem> mProviewItems;
};

}  // namespace ShopUI
