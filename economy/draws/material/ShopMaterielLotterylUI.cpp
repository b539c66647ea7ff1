/*
 * Lists the draws of one vehicle type as cells and opens a draw's details or the wish panel over
 * them. A tab sets mVehicleType, Rows turns it and mSubtype into table rows, and ReloadDatas shows
 * these. mSelected can outlive a hide under a covering screen, which lets ShowUI restore the
 * details.
 */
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
  // A vehicle type is already chosen and the root screen is covered, so the player is coming back:
  // the tab and the subtype stay, and param isn't read.
  if (mVehicleType && GetRootOwner()->IsCovered()) {
    if (mSelected) OnSelect(mSelected);
    return;
  }
  const auto subtype = param.Int().value_or(0);  // or the shop's number
  // Subtypes 1 to 3 pass, while a shop number such as 2002 becomes 0 and shows all three.
  mSubtype = subtype < Manager::kTickets ? int(subtype) : 0;
  const auto types = Manager::GetTabDataList(mSubtype ? mSubtype : Manager::kVehicles);
  mTypes.LoadGrid(types);
  if (!types.empty()) mTypes.OnClickTabByIndex(types.front()->TabIndex);
}

void ShopMaterielLotterylUI::HideUI() {
  // Must run before PopAllUI, after which the details would no longer be on top and the selection
  // would be lost.
  if (!GetRootOwner()->IsCovered() || GetSubTopUI() != mDetails) mSelected = nullptr;
  PopAllUI();
  Screen::HideUI();
}

void ShopMaterielLotterylUI::OnClickType(std::shared_ptr<CommonTabData> tab) {
  mVehicleType = int(tab->CustomID);
  ReloadDatas();
  SlideIn(Find<engine::Node>("BuyItems"));
}

std::vector<const StdShopLotteryDrop*> ShopMaterielLotterylUI::Rows() const {
  std::vector<const StdShopLotteryDrop*> rows;
  // Entries can be null where a vehicle type lacks a draw, so users of the list must check them.
  for (int subtype = Manager::kVehicles; subtype < Manager::kTickets; ++subtype)
    if (!mSubtype || mSubtype == subtype)
      rows.push_back(Manager::GetStdShopLotteryDrop(Manager::KeyOf(mVehicleType, subtype)));
  return rows;
}

void ShopMaterielLotterylUI::ReloadDatas() { mBuyItem.Show(Rows(), &BuyItem::Show); }

void ShopMaterielLotterylUI::OnSelect(const StdShopLotteryDrop* row) {
  mSelected = row;
  PushUIBase(mDetails, row);
}

void ShopMaterielLotterylUI::OnClickWishListCallback(const StdShopLotteryDrop*) {
  // The shop goes first, then the rows with a wish. Subtype 1 has none and is left out, so a page
  // with all subtypes gives up to three numbers.
  std::vector<std::uint32_t> options = {DrawShopId::Materials};
  for (const StdShopLotteryDrop* row : Rows())
    if (row && row->Subtypes != Manager::kVehicles) options.push_back(std::uint32_t(row->id));
  PushUIBase(mWishList, std::move(options));
}

}  // namespace ShopUI
