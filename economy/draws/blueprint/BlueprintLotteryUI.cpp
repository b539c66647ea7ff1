#include "economy/draws/blueprint/BlueprintLotteryUI.h"

#include "base/Format.h"
#include "economy/shop/ShopMainUILogic.h"
#include "tables/rows_general.h"
#include "tables/rows_item.h"
#include "tables/rows_lottery.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

void BlueprintLotteryUI::LoadResource() {
  for (Side& side : mSides) {
    for (const StdShopLotteryDrop& row : GetMetaDataMap<StdShopLotteryDrop>())
      if (!side.row && row.shopID == int(mBlueprintLotteryID) && row.lotteryType == side.lotteryType) side.row = &row;
    const auto object = Find<engine::Node>(side.object);
    UpdateActive(object, side.row != nullptr);
    if (!side.row) continue;
    side.offer = MakeCell<DrawOffer>(GetUIGameObject(object, "Draw"));
    const auto* other = GetMetaData<StdOther>(side.certain);
    const auto* drop = other ? GetMetaData<StdDrop>(other->type_int) : nullptr;
    UpdateLabel(GetUIComponet<engine::Label>(object, "NumLable"), Format("× {0}", drop ? drop->count1 : 0));
    UpdateLabel(GetUIComponet<engine::Label>(object, "DescLable2"), L(side.row->des));
  }
  mSides[1].offer->SetQuiet();
  need("PreviewButton").click({*this, [this](const Ref<engine::Node>&) {
                                 const auto shop = RefCast<ShopMainUILogic>(GetOwner());
                                 if (shop && mSides[0].row) shop->OpenPreviewUI(mSides[0].row->preview);
                               }});
}

void BlueprintLotteryUI::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  Listen(ShopLotteryEvents::Ins().OnReceiveShopLotteryUpdate, &BlueprintLotteryUI::ReloadDatas);
}

void BlueprintLotteryUI::ReloadDatas() {
  for (const Side& side : mSides) {
    if (!side.offer) continue;
    const auto id = std::uint32_t(side.row->id);
    side.offer->ShowOffer(mBlueprintLotteryID, id,
                          L(side.lotteryType > 1 ? "ID_BluePrint_Smoke_ten" : "ID_BluePrint_Smoke_once"));
    if (const auto* offer = ShopLotteries::Ins().GetShopLottery(mBlueprintLotteryID, id))
      UpdateLabel("SureLabel", DrawOffer::TextOfGuarantee(*offer));
  }
}
