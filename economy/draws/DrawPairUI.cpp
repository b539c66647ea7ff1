/*
 * Fills a shop panel with a single draw and a draw of several. LoadResource finds the table row of
 * each side and makes its offer, and ReloadDatas shows both offers again after each update of the
 * shop's lotteries.
 */
#include "economy/draws/DrawPairUI.h"

#include "base/Format.h"
#include "economy/shop/ShopMainUILogic.h"
#include "tables/rows_lottery.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

void DrawPairUI::LoadResource() {
  for (Side& side : mSides) {
    // The first matching row wins. A lotteryType of 1 belongs to the left side, 2 or more to the
    // right.
    for (const StdShopLotteryDrop& row : GetMetaDataMap<StdShopLotteryDrop>())
      if (!side.row && std::uint32_t(row.shopID) == mShop && (row.lotteryType > 1) == side.ten) side.row = &row;
    const auto object = Find<engine::Node>(side.object);
    UpdateActive(object, side.row != nullptr);
    // The side is hidden and gets no offer, which is what ReloadDatas checks before it uses the
    // row.
    if (!side.row) continue;
    side.offer = MakeCell<DrawOffer>(GetUIGameObject(object, "Draw"));
    if (side.ten) side.offer->SetQuiet();
    UpdateLabel(GetUIComponet<engine::Label>(object, "NumLable"), Format("× {0}", NumberOf(side.ten)));
    UpdateLabel(GetUIComponet<engine::Label>(object, "DescLable2"), L(side.row->des));
  }
  need("PreviewButton").click({*this, [this](const Ref<engine::Node>&) {
                                 const auto shop = RefCast<ShopMainUILogic>(GetOwner());
                                 // Both sides share the preview of the left row.
                                 if (shop && mSides[0].row) shop->OpenPreviewUI(mSides[0].row->preview);
                               }});
}

void DrawPairUI::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate, &DrawPairUI::ReloadDatas);
}

void DrawPairUI::ReloadDatas() {
  for (const Side& side : mSides) {
    if (!side.offer) continue;
    const auto id = std::uint32_t(side.row->id);
    side.offer->ShowOffer(mShop, id, L(side.ten ? mSeveral : "ID_BluePrint_Smoke_once"));
    // The sides write to the same label. The right one comes last, so its text stays if both have
    // an offer.
    if (const auto* offer = ShopLotteries::Ins().GetShopLottery(mShop, id))
      UpdateLabel("SureLabel", DrawOffer::TextOfGuarantee(*offer));
  }
}
