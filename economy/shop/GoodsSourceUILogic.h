#pragma once

#include "economy/shop/QuickBuy.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/GoodsSourceParam.h"

// Shows which items the player lacks, and where to get them; some can be bought directly. It follows the bag, and
// closes when nothing is missing any more. UISubsystem::ShowGoodsSource opens it.
class GoodsSourceUILogic : public Dialog<GoodsSourceParam> {
public:
  bool CanReflesh() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class GoodsSourceItemUI;
  class SourceItemProfile;

  void OnSelectGoodsSourceItem(const std::shared_ptr<ItemData>& item);
  void OnClickCashBuy(const std::shared_ptr<ItemData>& item, std::uint32_t count) { mBuyAlert->Init(item, count); }
  void ReceiveItems();
  void ForgetObtained();  // removes items that the player no longer lacks
  void OnQuitUI();

  CellList<GoodsSourceItemUI> mItems;
  CellList<SourceItemProfile> mSources;
  std::shared_ptr<ItemData> mChosen;
  bool mTitleAsks = false;  // the title already says "Where to get it"
  std::shared_ptr<CashBuyAleart> mCashBuy;
  std::shared_ptr<TwiceBuyAlert> mBuyAlert;
};
