#pragma once

#include "economy/shop/GoodsSourceParam.h"
#include "economy/shop/QuickBuy.h"
#include "ui/dialogs/RecordDialog.h"

#include <memory>
#include <vector>

namespace engine {
class Grid;
class ScrollView;
}  // namespace engine

// Tells what the player lacks for something, and where to get it; some of it can be bought at once. It follows the bag
// and closes when nothing is missing any more. Shown by UISubsystem::ShowGoodsSource.
class GoodsSourceUILogic : public RecordDialog<GoodsSourceParam> {
public:
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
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
  void OnQuitUI(Ref<engine::Node>);

  Ref<engine::Node> mItemProfile, mSourceItem;  // templates
  Ref<engine::Grid> mItemGrid, mSourceGrid;
  Ref<engine::ScrollView> mItemScrollView, mSourceScrollView;
  std::vector<std::shared_ptr<GoodsSourceItemUI>> mListGoodsSourceItem;
  std::vector<std::shared_ptr<SourceItemProfile>> mListSourceItem;
  std::shared_ptr<CashBuyAleart> mCashBuy;
  std::shared_ptr<TwiceBuyAlert> mBuyAlert;
};
