#pragma once

#include "economy/draws/DrawOdds.h"
#include "economy/draws/material/BuyItem.h"
#include "economy/draws/material/ShopMaterialNewLotteryManager.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/offers/DrawOffer.h"

#include <memory>

class ShopWishListUI;

// One draw of materials in detail: its best prizes, its progress and its wish. It is opened with a row of
// StdShopLotteryDrop, or as a tab of the shop with the subtype of the draws that are paid with tickets.
class ShopMaterialNewLotteryUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  class LotteryPreviewItem;
  bool IsLotteryAll() const { return mRow && mRow->Subtypes == ShopMaterialNewLotteryManager::kTickets; }
  void OnWish(const StdShopLotteryDrop* row);
  void OpenPreview();
  void Back();

  const StdShopLotteryDrop* mRow = nullptr;
  CellList<LotteryPreviewItem> mPreviewItemList, mPreviewVehicleItemList;
  std::shared_ptr<BuyItem> mBuyItem;
  std::shared_ptr<DrawOffer> mItemLotteryButton, mItemLotteryTenButton;
  std::shared_ptr<OddsButton> mOdds;
  Ref<ShopWishListUI> mWishList;
};
