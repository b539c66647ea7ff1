#include "economy/draws/material/ShopMaterielLotterylUI.h"

#include "economy/draws/material/BuyItem.h"
#include "economy/draws/material/ShopMaterialNewLotteryManager.h"
#include "economy/draws/material/ShopMaterialNewLotteryUILogic.h"
#include "economy/draws/material/ShopWishListUI.h"
#include "tables/row_names.h"
#include "ui/motion/PageSlide.h"

namespace Manager = ShopMaterialNewLotteryManager;

namespace ShopUI {

void ShopMaterielLotterylUI::LoadResource() {
  need("BuyItems", mBuyItem);
  mBuyItem.OnNew([this](BuyItem& cell) {
    cell.OnSelect = {this, &ShopMaterielLotterylUI::OnSelect};
    cell.OnWish = {this, &ShopMaterielLotterylUI::OnClickWishListCallback};
  });
  mTypes.Init(Find<engine::Node>("VehicleTypeTabObj"));
  mTypes.OnClickTabCallBack = {this, &ShopMaterielLotterylUI::OnClickType};
  mDetails = AddSubUI<ShopMaterialNewLotteryUILogic>("MaterialNewLotterySub");
  mWishList = AddSubUI<ShopWishListUI>("WishPanel");
}

void ShopMaterielLotterylUI::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate, &ShopMaterielLotterylUI::ReloadDatas);
  if (mVehicleType && GetRootOwner()->IsCovered()) {
    if (mSelected) OnSelect(mSelected);
    return;
  }
  mTypes.LoadGrid(Manager::GetTabDataList(Manager::kVehicles));
  mTypes.OnClickTabByIndex(1);
}

void ShopMaterielLotterylUI::HideUI() {
  if (!GetRootOwner()->IsCovered() || GetSubTopUI() != mDetails) mSelected = nullptr;
  PopAllUI();
  Screen::HideUI();
}

void ShopMaterielLotterylUI::OnClickType(std::shared_ptr<CommonTabData> tab) {
  mVehicleType = int(tab->CustomID);
  ReloadDatas();
  SlideIn(Find<engine::Node>("BuyItems"));
}

void ShopMaterielLotterylUI::ReloadDatas() {
  std::vector<const StdShopLotteryDrop*> rows;
  for (int subtype = Manager::kVehicles; subtype < Manager::kTickets; ++subtype)
    rows.push_back(Manager::GetStdShopLotteryDrop(Manager::KeyOf(mVehicleType, subtype)));
  mBuyItem.Show(std::move(rows), &BuyItem::Show);
}

void ShopMaterielLotterylUI::OnSelect(const StdShopLotteryDrop* row) {
  mSelected = row;
  PushUIBase(mDetails, row->id);
}

void ShopMaterielLotterylUI::OnClickWishListCallback(const StdShopLotteryDrop*) {
  std::vector<std::uint32_t> options = {DrawShopId::Materials};
  for (int subtype = Manager::kVehicles + 1; subtype < Manager::kTickets; ++subtype)
    if (const auto* row = Manager::GetStdShopLotteryDrop(Manager::KeyOf(mVehicleType, subtype)))
      options.push_back(std::uint32_t(row->id));
  PushUIBase(mWishList, std::move(options));
}

}  // namespace ShopUI
