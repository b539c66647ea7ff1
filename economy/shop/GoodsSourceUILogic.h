#pragma once

#include "economy/shop/GoodsSourceParam.h"
#include "economy/shop/QuickBuy.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

// Tells what the player lacks for something, and where to get it; some of it can be bought at once. It follows the bag
// and closes when nothing is missing any more. Shown by UISubsystem::ShowGoodsSource.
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
  void ForgetObtained();  // what the player has enough of by now
  void OnQuitUI();

  CellList<GoodsSourceItemUI> mItems;
  CellList<SourceItemProfile> mSources;
  bool mTitleAsks = false;  // "Where to get it" is the title already
  std::shared_ptr<CashBuyAleart> mCashBuy;
  std::shared_ptr<TwiceBuyAlert> mBuyAlert;
};
