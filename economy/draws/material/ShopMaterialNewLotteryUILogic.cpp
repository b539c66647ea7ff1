/*
 * Shows one draw of materials: it takes a row of StdShopLotteryDrop, previews its first prizes and
 * offers the ways to draw. ShowUI settles the row, and ReloadDatas fills the panel from it again
 * after each lottery update. Ticket draws use a second layout, in which IsLotteryAll switches the
 * heading, the buttons and what Back does. The wish panel is a sub-screen, pushed when the BuyItem
 * cell calls OnWish.
 */
#include "economy/draws/material/ShopMaterialNewLotteryUILogic.h"

#include "economy/draws/material/ShopWishListUI.h"
#include "economy/shop/ShopMainUILogic.h"
#include "tables/row_names.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/offers/VehicleIn.h"

#include <algorithm>

namespace Manager = ShopMaterialNewLotteryManager;

// One prize: a vehicle or a weapon. A tap shows the vehicle.
class ShopMaterialNewLotteryUILogic::LotteryPreviewItem : public LooseCell<ShopMaterialPreviewData> {
public:
  using LooseCell<ShopMaterialPreviewData>::LooseCell;
  void LoadUI() override {
    need("VehicleScore", mVehicle);
    AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { mVehicle->Open(); }});
  }
  void Show(const ShopMaterialPreviewData& prize) {
    mTData = prize;
    const auto* item = GetMetaData<StdItem>(prize.ID);
    if (!item) return;
    UpdateTexture("ShowIcon", prize.Picture);
    UpdateLabel("NameLabel", L(item->item_name));
    for (const char* mark : {"OwnLabel", "Owned"}) UpdateActive(mark, prize.IsOwned());
    mVehicle->Show(std::uint32_t(prize.ID));
  }

private:
  std::shared_ptr<VehicleIn> mVehicle;
};

void ShopMaterialNewLotteryUILogic::LoadResource() {
  need("MaterialShowGrid", mPreviewItemList);
  need("MaterialShowGrid2", mPreviewVehicleItemList);
  need("CurrencyLotteryObj", mBuyItem);
  mBuyItem->OnWish = {this, &ShopMaterialNewLotteryUILogic::OnWish};
  need("ItemLotteryButton", mItemLotteryButton);
  need("ItemLotteryTenButton", mItemLotteryTenButton);
  mItemLotteryTenButton->SetQuiet();
  need("OddsButton", mOdds);
  need("PreviewButton").click(this, &ShopMaterialNewLotteryUILogic::OpenPreview);
  ClosesWith("BackButton", &ShopMaterialNewLotteryUILogic::Back);
  mWishList = AddSubUI<ShopWishListUI>("WishPanel");
}

void ShopMaterialNewLotteryUILogic::ShowUI(const Param& param) {
  mRow = param.Row<StdShopLotteryDrop>();
  // Without a row, as for a tab that passes a subtype, this falls back to the ticket row for 1
  // draw. It is set before Screen::ShowUI, so whatever the base starts there already finds the new
  // row.
  if (!mRow) mRow = Manager::GetLotteryAllStdShopLotteryDrop(1);
  Screen::ShowUI(param);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate, &ShopMaterialNewLotteryUILogic::ReloadDatas);
}

void ShopMaterialNewLotteryUILogic::HideUI() {
  PopAllUI();
  Screen::HideUI();
}

void ShopMaterialNewLotteryUILogic::ReloadDatas() {
  if (!mRow) return;
  constexpr std::size_t kShown = 5;
  auto prizes = Manager::GetStdPreviewDataList(Manager::KeyOf(*mRow));
  // The list comes in display order, so cutting it keeps the foremost prizes: 12 become 5. The
  // minimum matters for short lists, since resize(5) on 3 prizes would add two blank ones.
  prizes.resize(std::min(prizes.size(), kShown));
  const bool vehicles = mRow->Subtypes == Manager::kVehicles;
  UpdateActive("MaterialShowGrid2", vehicles);
  UpdateActive("ItemView", !vehicles);
  (vehicles ? mPreviewVehicleItemList : mPreviewItemList).Show(std::move(prizes), &LotteryPreviewItem::Show);
  UpdateLabel("Heading", IsLotteryAll() ? L("ID_ShopMaterial_Des") : Manager::NameOf(*mRow));
  UpdateActive("BackButton", !IsLotteryAll());
  UpdateActive("TicketLotteryObj", IsLotteryAll());
  mOdds->Show(std::to_string(mRow->id),
              L(mRow->Subtypes == Manager::kTickets ? "ID_Draw_TicketsHelp" : "ID_Draw_MaterialsHelp"));
  mBuyItem->Show(IsLotteryAll() ? nullptr : mRow);
  if (!IsLotteryAll()) return;
  // The rows for 1 and 10 draws are looked up separately; a button whose row doesn't exist keeps
  // its earlier state.
  for (const auto& [button, count] : {std::pair(mItemLotteryButton, 1), {mItemLotteryTenButton, 10}})
    if (const auto* row = Manager::GetLotteryAllStdShopLotteryDrop(count))
      button->ShowOffer(DrawShopId::Materials, std::uint32_t(row->id));
}

// The tickets' tab has nothing to go back to, so there the Back key closes the shop.
void ShopMaterialNewLotteryUILogic::Back() {
  IsLotteryAll() ? GetOwner()->OnCloseUI(nullptr) : GetOwner()->PopUIBase();
}

void ShopMaterialNewLotteryUILogic::OnWish(const StdShopLotteryDrop* row) {
  // The panel expects the shop first and then the entries, so row 6 of shop 2002 becomes {2002,
  // 6}.
  PushUIBase(mWishList, std::vector<std::uint32_t>{std::uint32_t(row->shopID), std::uint32_t(row->id)});
}

void ShopMaterialNewLotteryUILogic::OpenPreview() {
  // The shop may be several owners up, so the search climbs one by one. It ends with null if no
  // ShopMainUILogic is found, and then the tap has no effect.
  auto owner = GetOwner();
  while (owner && !RefCast<ShopMainUILogic>(owner)) owner = owner->GetOwner();
  if (const auto shop = RefCast<ShopMainUILogic>(owner); shop && mRow) shop->OpenPreviewUI(mRow->preview);
}
